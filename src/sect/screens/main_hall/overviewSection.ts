/*
 * Builds two parts of the main hall: an overview with the sect's seal, level and key figures, and
 * a scroll with its founding vow. The figures are read from the repositories once, when the
 * section is built, and don't update by themselves. Both parts take the vow from the same helper,
 * so they show the same words.
 */
import { DEFAULT_SECT_NAME, getSetup, START_PURSUIT_NAMES } from '../../../core/save/StartSetupData';
import type { GameNode } from '../../../engine';
import { WorldConquestCenter } from '../../../expansion/conquest/WorldConquestCenter';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import type { DiscipleIdentity } from '../../../members/DiscipleTypes';
import {
  column,
  fixed,
  formatNumber,
  grid,
  grow,
  palette,
  picture,
  row,
  section,
  sectionHeading,
  tag,
  text,
  wash,
} from '../../../ui';
import { EconomyRepository } from '../../economy/EconomyRepository';
import { formatSectLevel } from '../../SectLevelConfig';

const SEAL_SIZE = 240;
/** The height of the seal's empty middle. */
const SEAL_TEXT_HEIGHT = 168;
/**
 * The line height as a multiple of the font size. It is used both to choose the size and to draw
 * the text, and the two must agree for the name to fit.
 */
const SEAL_LINE_SPACING = 1.08;
const SCROLL_HEIGHT = 150;

const ELDERS: readonly DiscipleIdentity[] = ['elder', 'supreme_elder'];
/**
 * Members with one of these identities are not counted as disciples. The sect master and the peak
 * masters aren't counted as elders either, so the two figures need not add up to the number of
 * living members.
 */
const OFFICE_HOLDERS: readonly DiscipleIdentity[] = [...ELDERS, 'sect_master', 'peak_master'];

interface Figure {
  readonly icon: string;
  readonly name: string;
  readonly value: number;
}

function getMotto(): string {
  // Falls back twice: without a setup the lookup uses an empty key, and a pursuit that has no name
  // gets that of `path_formation`.
  return START_PURSUIT_NAMES[getSetup()?.pursuit ?? ''] ?? START_PURSUIT_NAMES.path_formation;
}

function listFigures(): Figure[] {
  const members = DiscipleRepository.listLiving();
  const count = (identities: readonly DiscipleIdentity[]) =>
    members.filter(({ identity }) => identities.includes(identity)).length;
  // The game has no rules for fortune and righteousness; both are always 0.
  return [
    { icon: 'shengwang', name: '声望', value: EconomyRepository.getShengWang() },
    { icon: 'qiyun', name: '气运', value: 0 },
    { icon: 'jiangyu', name: '疆域', value: WorldConquestCenter.getPlayerTerritoryIds().size },
    { icon: 'dizi', name: '弟子', value: members.length - count(OFFICE_HOLDERS) },
    { icon: 'zhanglao', name: '长老', value: count(ELDERS) },
    { icon: 'daoyi', name: '道义', value: 0 },
  ];
}

function sectSeal(parent: GameNode): void {
  // Spreading splits by code point, so a rare character outside the basic plane stays whole. An
  // empty name also gives the default, which is why this uses `||`.
  const characters = [...(getSetup()?.sectName || DEFAULT_SECT_NAME)];
  // One character goes on each line, and the size shrinks until the column fits. Two characters
  // would allow 77 and are held to 56; four give 168 / (1.08 × 4), rounded down to 38.
  const size = Math.min(56, Math.floor(SEAL_TEXT_HEIGHT / (SEAL_LINE_SPACING * characters.length)));
  picture(parent, 'textures/common/sect_seal', {
    width: SEAL_SIZE,
    height: SEAL_SIZE,
    // The radius leaves 8 units at the edge for the stroke: a width of 240 gives 112.
    fallback: (drawing, width) =>
      drawing
        .circle(0, 0, width / 2 - 8)
        .fill(palette.paperShade)
        .stroke(palette.cinnabar, 8),
  });
  text(parent, characters.join('\n'), {
    name: 'SectName',
    width: 0,
    size,
    lineHeight: size * SEAL_LINE_SPACING,
    bold: true,
    color: palette.inkDeep,
  });
}

function figureCell(parent: GameNode, { icon, name, value }: Figure): void {
  column(parent, { gap: 4 }, [
    slot => picture(slot, `textures/common/icons/${icon}`, { width: 66, height: 66 }),
    slot => text(slot, `${name} ${formatNumber(value)}`, { style: 'detail', bold: true }),
  ]);
}

export function overviewSection(parent: GameNode, level: number): void {
  // Six figures in three columns make two rows.
  const figures = listFigures().map(figure => (cell: GameNode) => figureCell(cell, figure));
  section(parent, '宗门总览', { align: 'center' }, [
    slot =>
      row(slot, { gap: 12 }, [
        fixed(SEAL_SIZE, slot =>
          column(slot, {}, [sectSeal, slot => text(slot, formatSectLevel(level), { style: 'label' })]),
        ),
        grow(slot => grid(slot, { columns: 3, rowGap: 28 }, figures)),
      ]),
    slot => tag(slot, `道统·${getMotto()}`),
  ]);
}

/** The vow that the sect took at its founding, on an open scroll. */
export function mottoSection(parent: GameNode): void {
  column(parent, { gap: 10 }, [
    slot => sectionHeading(slot, '开宗明义'),
    slot => {
      // The scroll is added before the text that belongs on top of it.
      picture(slot, 'textures/common/juanzhou', {
        width: slot.width,
        height: SCROLL_HEIGHT,
        sliced: true,
        fallback: wash(palette.gold),
      });
      text(slot, `开宗明义 · 宏愿：${getMotto()}`, { style: 'heading', color: palette.accent });
    },
  ]);
}
