import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import type { Color, GameNode, Graphics } from '../../engine';
import {
  type Build,
  button,
  column,
  divider,
  fixed,
  grid,
  grow,
  type Item,
  palette,
  picture,
  progressBar,
  row,
  spacer,
  text,
  wash,
} from '../../ui';
import { getAbundanceTint, getGradeTextTint, getValueTint } from '../../world/cells/MapTintScales';
import type { CellDetailedResourcePreview, CellResourceEntry } from '../../world/resources/CellResourceRules';
import type { CellAction, CellActionKind } from './cellActions';
import { type CellReport, UNKNOWN_COLOR } from './cellReports';

const WIDTH = 840;
const PADDING = { x: 44, top: 38, bottom: 40 };
const LIGHT_INK = 0xf7f2e3;
const DISABLED_INK = 0xb4bcb4;
const MAX_VALUE = 100;
const MAX_ABUNDANCE = 5;
const MAX_DEPOSITS = 3;
const TOTAL_WIDTH = 128;
const DEPOSIT_HEIGHT = 76;
const ICON = { disc: 60, picture: 52 };
const PIP = { radius: 9, step: 23 };
const ACTION_NAMES = ['WorldCellActionLeft', 'WorldCellActionRight'];

function heading({ title, landmass, owner, terrain }: CellReport): Build {
  const line = (main: Build, aside: string): Build => {
    return slot =>
      row(slot, { gap: 20 }, [
        grow(main),
        slot => text(slot, aside, { style: 'detail', color: palette.goldBright }),
      ]);
  };
  return slot =>
    column(slot, { gap: 4 }, [
      line(slot => text(slot, title, { style: 'title', color: LIGHT_INK }), landmass),
      line(slot => text(slot, owner, { color: palette.parchment }), terrain),
    ]);
}

function meter(name: string, value: number): Build {
  const { color } = getValueTint(value);
  return slot =>
    row(slot, { height: 48, gap: 8 }, [
      fixed(TOTAL_WIDTH, slot => text(slot, `${name} ${value}`, { style: 'label', color })),
      grow(slot => progressBar(slot, value / MAX_VALUE, { height: 16, color })),
    ]);
}

function drawPips(drawing: Graphics, left: number, filled: number, color: Color): void {
  const { radius, step } = PIP;
  for (let pip = 0; pip < MAX_ABUNDANCE; pip++) {
    const x = left + radius + pip * step;
    drawing
      .moveTo(x - radius, 0)
      .lineTo(x, radius)
      .lineTo(x + radius, 0)
      .lineTo(x, -radius);
    drawing.fill(pip < filled ? color : palette.parchment, pip < filled ? 1 : 0.16);
  }
}

/** The icons are outlined in ink, so they need paper behind them. */
function depositIcon(parent: GameNode, itemId: string): void {
  const background = wash(palette.paperShade, 1, ICON.disc / 2);
  const disc = row(parent, { width: ICON.disc, height: ICON.disc, background }, []);
  picture(disc, getItemDefinition(itemId)!.iconPath, { width: ICON.picture, height: ICON.picture });
}

function deposit({ id, name, abundance, grade }: CellResourceEntry): Build {
  const { color } = getGradeTextTint(grade);
  const background = wash(palette.parchment, 0.08, ICON.disc / 2);
  return slot =>
    row(slot, { height: ICON.disc, gap: 6, padding: { right: 8 }, background }, [
      slot => depositIcon(slot, id),
      grow(slot => text(slot, `${name}${abundance}`, { style: 'detail', color })),
    ]);
}

function deposits(name: string, total: number, entries: readonly CellResourceEntry[]): Build {
  const { color } = getAbundanceTint(total);
  const pips = (drawing: Graphics, width: number) => drawPips(drawing, -width / 2, total, color);
  const totals: Build = slot =>
    column(slot, { gap: 4, align: 'start', justify: 'center' }, [
      slot => text(slot, `${name} ${total}`, { style: 'label', color }),
      slot => row(slot, { height: 2 * PIP.radius, background: pips }, []),
    ]);
  const list: Build = slot =>
    entries.length > 0
      ? grid(slot, { height: 0, columns: MAX_DEPOSITS, gap: 8 }, entries.slice(0, MAX_DEPOSITS).map(deposit))
      : text(slot, `此地不产${name}`, { style: 'detail', color: UNKNOWN_COLOR });
  return slot => row(slot, { height: DEPOSIT_HEIGHT, gap: 8 }, [fixed(TOTAL_WIDTH, totals), grow(list)]);
}

function listResources(resources: CellDetailedResourcePreview | null): Item[] {
  if (!resources) {
    const unknown = ['人口', '灵气', '矿石', '草药'].map(
      (name): Build =>
        slot =>
          text(slot, `${name} 未知`, { color: UNKNOWN_COLOR }),
    );
    return [slot => row(slot, { height: 56, justify: 'between' }, unknown)];
  }
  const { population, aura, ore, oreEntries, herb, herbEntries } = resources;
  return [
    slot => row(slot, { gap: 36 }, [grow(meter('人口', population)), grow(meter('灵气', aura))]),
    deposits('矿石', ore, oreEntries),
    deposits('草药', herb, herbEntries),
  ];
}

function summaryLine({ headline, color, detail }: CellReport['summary']): Build {
  return slot =>
    row(slot, { gap: 18 }, [
      slot =>
        row(slot, { width: 0, height: 52, padding: { x: 18 }, background: wash(color, 0.16) }, [
          slot => text(slot, headline, { style: 'label', color }),
        ]),
      detail !== undefined && grow(slot => text(slot, detail, { style: 'detail', color: LIGHT_INK })),
    ]);
}

function actionRow(actions: readonly CellAction[], act: (kind: CellActionKind) => void): Build {
  const buttons = actions.map(({ kind, label, enabled }, index) =>
    grow(slot => {
      const made = button(slot, label, () => enabled && act(kind), {
        name: ACTION_NAMES[index],
        kind: kind === 'conquer' || kind === 'beast_tide' ? 'cinnabar' : 'jade',
        size: enabled ? undefined : 32,
        enabled,
        sound: enabled,
      });
      if (!enabled) made.label.color = DISABLED_INK;
    }),
  );
  return slot => row(slot, { gap: 24 }, buttons);
}

/** The body of the cell popup, as high as its contents. */
export function cellCard(
  parent: GameNode,
  report: CellReport,
  act: (kind: CellActionKind) => void,
): GameNode {
  const { resources, summary, rareMaterialHint, actions } = report;
  return column(
    parent,
    { name: 'WorldCellInfoPanel', width: WIDTH, height: 0, padding: PADDING, gap: 14, background: 'lacquer' },
    [
      heading(report),
      divider(),
      ...listResources(resources),
      divider(),
      summaryLine(summary),
      rareMaterialHint !== '' &&
        (slot => text(slot, rareMaterialHint, { style: 'detail', align: 'left', color: summary.color })),
      actions.length > 0 && spacer(1),
      actions.length > 0 && actionRow(actions, act),
    ],
  );
}
