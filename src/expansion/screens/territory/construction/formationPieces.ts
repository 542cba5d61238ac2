/*
 * Holds what the formation pages share: finding a plate's diagram, measuring wear, wording effects
 * and status, and drawing icons, titles and cards. The lookups and texts work on plain records and
 * diagrams, and the drawing functions return builders that run once a slot is given. Wear enters
 * through the strength fraction, which scales the numbers in the effect text.
 */
import { GRADE_NAMES } from '../../../../base/Grade';
import { getArrayPlateDefinition } from '../../../../catalogs/recipes/ArrayPlateCatalog';
import {
  getFormationIconPath,
  getZhentuDefinition,
  type ZhentuDefinition,
} from '../../../../catalogs/recipes/ZhentuCatalog';
import type { Color } from '../../../../engine';
import {
  type Build,
  button,
  column,
  gradeColor,
  grow,
  type Item,
  palette,
  picture,
  type RowButton,
  row,
  shape,
  tag,
} from '../../../../ui';
import type { FixedFormationRecord } from '../../../formations/FixedFormationRecord';
import { WorldFixedFormationService } from '../../../formations/WorldFixedFormationService';
import { line } from '../territoryPieces';

export interface Status {
  readonly word: string;
  readonly color: Color;
}

/**
 * Goes from the plate template to its plate definition and from there to the diagram. An undefined
 * id is accepted so that callers can pass an optional field straight in, but they must handle
 * null.
 */
export function findDiagram(plateTemplateId: string | undefined): ZhentuDefinition | null {
  return getZhentuDefinition(getArrayPlateDefinition(plateTemplateId)?.zhentuId);
}

export const isDamaged = (formation: FixedFormationRecord) =>
  formation.currentDurability < formation.maxDurability;

/**
 * Without the guard a maximum of zero would divide by zero; such a formation counts as whole.
 * Otherwise 45 of 60 gives 0.75.
 */
export const getStrength = ({ currentDurability, maxDurability }: FixedFormationRecord) =>
  maxDurability > 0 ? currentDurability / maxDurability : 1;

/** `strength` is the share of its durability that a standing formation has left. */
export function describeEffect(diagram: ZhentuDefinition, strength = 1): string {
  // Rounded after scaling: an effect of 25 at strength 0.5 is 12.5 and reads as 13%.
  const percent = Math.round((diagram.percentEffect ?? 0) * strength);
  // Trap and conceal have no number, so wear does not alter their text. A type without its own
  // case gets the cultivation wording of the default.
  switch (diagram.formationType) {
    case 'kill':
      return `独立攻击 ${Math.round((diagram.attack ?? 0) * strength)}`;
    case 'guard':
      return `本格我方受到伤害降低 ${percent}%`;
    case 'empower':
      return `本格我方气血、攻击、防御、攻速 +${percent}%`;
    case 'suppress':
      return `本格敌方气血、攻击、防御、攻速 -${percent}%`;
    case 'trap':
      return '本格敌方无法主动撤退';
    case 'illusion':
      return `本格敌方 ${percent}% 概率攻击落空`;
    case 'conceal':
      return '隐藏本格其他固定阵法';
    default:
      return `本格驻守成员修炼速度 +${percent}%`;
  }
}

export function getFormationStatus(formation: FixedFormationRecord): Status {
  const { active, cellId, currentDurability } = formation;
  // The order sets the priority: lost land hides everything else, and spent durability hides the
  // active flag. An active formation at zero durability therefore reads as ruined, not as running.
  if (!WorldFixedFormationService.isPlayerTerritory(cellId))
    return { word: '领地失守·停阵', color: palette.cinnabar };
  if (currentDurability <= 0) return { word: '阵基损毁', color: palette.cinnabar };
  if (active) return { word: isDamaged(formation) ? '运转中·受损' : '运转中', color: palette.jade };
  if (isDamaged(formation)) return { word: '已停阵·受损', color: palette.cinnabar };
  return { word: '已停阵', color: palette.inkSoft };
}

export function formationIcon({ formationType }: ZhentuDefinition, size: number): Build {
  return slot =>
    picture(slot, getFormationIconPath('array_plate', 'fixed', formationType), { width: size, height: size });
}

/** Stands in for the icon where there is no formation. */
export function emptySocket(size: number): Build {
  // The radii scale with `size`: at 240 the outer circle spans about 211, inside the square that
  // is set as the node's size.
  return slot =>
    shape(slot, drawing =>
      drawing
        .circle(0, 0, 0.44 * size)
        .fill(palette.gold, 0.1)
        .stroke(palette.gold, 3, 0.6)
        .circle(0, 0, 0.3 * size)
        .stroke(palette.gold, 2, 0.4),
    ).node.setSize(size, size);
}

/** Grade and name in the grade's colour, followed by the status if there is one. */
export function formationTitle(
  { grade, formationName }: ZhentuDefinition,
  status?: Status,
  name = formationName,
): Build {
  return slot =>
    row(slot, { gap: 14, justify: slot.align }, [
      line(`${GRADE_NAMES[grade]} · ${name}`, 'label', gradeColor(grade)),
      status && (slot => tag(slot, status.word, status.color)),
    ]);
}

/** A row of a list of slots or plates: a picture, a few lines and one button. */
export function formationCard(height: number, icon: Build, lines: readonly Item[], action: RowButton): Build {
  // What remains of the action is spread last, so a caller can set `enabled` or `kind` and also
  // override the default width and text size.
  const { label, run, ...style } = action;
  return slot =>
    row(slot, { name: 'FormationCard', height, background: 'card', padding: { x: 22 }, gap: 16 }, [
      icon,
      grow(slot => column(slot, { height: 0, gap: 8, align: 'start' }, lines)),
      slot => button(slot, label, () => run(slot), { width: 150, size: 28, ...style }),
    ]);
}
