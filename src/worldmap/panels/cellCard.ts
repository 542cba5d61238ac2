/*
 * Draws the body of the cell popup from a finished report, without looking up any rules about the
 * cell. Small builders each return a function that fills a slot, and cellCard stacks them in one
 * column: title, owner, resources, summary, hints and buttons. Parts without content are passed as
 * false and take no line. Taps go back to the caller through act, with the kind of the chosen
 * action.
 */
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import type { Color, GameNode, Graphics } from '../../engine';
import {
  type Build,
  button,
  column,
  divider,
  fixed,
  gradeColor,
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
import type { CellDetailedResourcePreview, CellResourceEntry } from '../../world/resources/CellResourceRules';
import type { CellAction, CellActionKind } from './cellActions';
import type { CellReport } from './cellReports';

const WIDTH = 840;
const PADDING = { x: 48, bottom: 46 };
/** The height of the title band on the popup's plate. */
const BAND_HEIGHT = 120;
/**
 * The value at which a meter is full: 45 fills the bar to 0.45.
 */
const MAX_VALUE = 100;
const MAX_ABUNDANCE = 5;
/**
 * Both the number of columns and the most deposits shown, so the grid stays on one row.
 */
const MAX_DEPOSITS = 3;
const TOTAL_WIDTH = 128;
const DEPOSIT_HEIGHT = 76;
const ICON_SIZE = 60;
const PIP = { radius: 9, step: 23 };
/**
 * Given out by position, so a lone action gets the left name. The territory guide finds the
 * buttons by these names, which therefore have to change in both places.
 */
const ACTION_NAMES = ['WorldCellActionLeft', 'WorldCellActionRight'];

function titleBand({ title, landmass }: CellReport): Item {
  return fixed(BAND_HEIGHT, slot =>
    row(slot, { gap: 16, justify: 'center' }, [
      slot => text(slot, title, { style: 'title', color: palette.parchment }),
      slot => text(slot, landmass, { style: 'detail', color: palette.goldBright }),
    ]),
  );
}

function ownerLine({ owner, terrain }: CellReport): Build {
  return slot =>
    row(slot, { height: 56, gap: 20 }, [
      grow(slot => text(slot, owner, { style: 'label' })),
      slot => text(slot, terrain, { color: palette.accent }),
    ]);
}

function meter(name: string, value: number, color: Color): Build {
  return slot =>
    row(slot, { height: 48, gap: 8 }, [
      fixed(TOTAL_WIDTH, slot => text(slot, `${name} ${value}`, { style: 'label' })),
      grow(slot => progressBar(slot, value / MAX_VALUE, { color })),
    ]);
}

/**
 * Draws the full set of pips as diamonds and fades those beyond the given number, so the maximum
 * stays visible. With 3 filled, the last two are drawn at an opacity of 0.2.
 */
function drawPips(drawing: Graphics, left: number, filled: number, color: Color): void {
  const { radius, step } = PIP;
  for (let pip = 0; pip < MAX_ABUNDANCE; pip++) {
    // Centres start one radius in from the left edge: 9, 32, 55, 78 and 101. The last diamond ends
    // at 110, within the 128 of the totals column.
    const x = left + radius + pip * step;
    drawing
      .moveTo(x - radius, 0)
      .lineTo(x, radius)
      .lineTo(x + radius, 0)
      .lineTo(x, -radius);
    drawing.fill(color, pip < filled ? 1 : 0.2);
  }
}

function deposit({ id, name, abundance, grade }: CellResourceEntry): Build {
  const color = gradeColor(grade);
  // A little lower than the row that holds it, 68 against 76.
  return slot =>
    row(slot, { height: DEPOSIT_HEIGHT - 8, gap: 4, padding: { x: 6 }, background: wash(color, 0.12) }, [
      slot => picture(slot, getItemDefinition(id)!.iconPath, { width: ICON_SIZE, height: ICON_SIZE }),
      grow(slot => text(slot, `${name}${abundance}`, { style: 'detail', bold: true, color })),
    ]);
}

function deposits(name: string, total: number, entries: readonly CellResourceEntry[], color: Color): Build {
  // The drawing's origin is the middle of the node, so the left edge lies at minus half the width.
  const pips = (drawing: Graphics, width: number) => drawPips(drawing, -width / 2, total, color);
  const totals: Build = slot =>
    column(slot, { gap: 4, align: 'start', justify: 'center' }, [
      slot => text(slot, `${name} ${total}`, { style: 'label' }),
      slot => row(slot, { height: 2 * PIP.radius, background: pips }, []),
    ]);
  // Entries past the third are left out without a sign, in the order in which the report lists
  // them. An empty list gets a sentence in place of the grid.
  const list: Build = slot =>
    entries.length > 0
      ? grid(slot, { height: 0, columns: MAX_DEPOSITS, gap: 8 }, entries.slice(0, MAX_DEPOSITS).map(deposit))
      : text(slot, `此地不产${name}`, { style: 'detail', color: palette.inkSoft });
  return slot => row(slot, { height: DEPOSIT_HEIGHT, gap: 8 }, [fixed(TOTAL_WIDTH, totals), grow(list)]);
}

function listResources(resources: CellDetailedResourcePreview | null): Item[] {
  // Null stands for resources that are not known. One row of names then replaces the meters and
  // deposits, so the card is lower.
  if (!resources) {
    const unknown = ['人口', '灵气', '矿石', '草药'].map(
      (name): Build =>
        slot =>
          text(slot, `${name} 未知`, { color: palette.inkSoft }),
    );
    return [slot => row(slot, { height: 56, justify: 'between' }, unknown)];
  }
  const { population, aura, ore, oreEntries, herb, herbEntries } = resources;
  return [
    slot =>
      row(slot, { gap: 36 }, [
        grow(meter('人口', population, palette.gold)),
        grow(meter('灵气', aura, palette.jade)),
      ]),
    deposits('矿石', ore, oreEntries, palette.accent),
    deposits('草药', herb, herbEntries, palette.jade),
  ];
}

function summaryLine({ headline, color, detail }: CellReport['summary']): Build {
  return slot =>
    row(slot, { gap: 18 }, [
      slot =>
        row(slot, { width: 0, height: 52, padding: { x: 18 }, background: wash(color, 1) }, [
          slot => text(slot, headline, { style: 'label', color: palette.paper }),
        ]),
      detail !== undefined && grow(slot => text(slot, detail, { style: 'detail' })),
    ]);
}

function actionRow(actions: readonly CellAction[], act: (kind: CellActionKind) => void): Build {
  const buttons = actions.map(({ kind, label, enabled }, index) =>
    grow(slot =>
      button(slot, label, () => enabled && act(kind), {
        name: ACTION_NAMES[index],
        kind: kind === 'conquer' || kind === 'beast_tide' ? 'danger' : 'primary',
        size: enabled ? undefined : 32,
        enabled,
        sound: enabled,
      }),
    ),
  );
  // The buttons share the width evenly through grow, so a single action spans the row.
  return slot => row(slot, { gap: 24 }, buttons);
}

/** The body of the cell popup, as high as its contents. */
export function cellCard(
  parent: GameNode,
  report: CellReport,
  act: (kind: CellActionKind) => void,
): GameNode {
  // The hints differ in how they are absent: the material hint is an empty string, the war hint
  // undefined.
  const { resources, summary, rareMaterialHint, warHint, actions } = report;
  return column(
    parent,
    { name: 'WorldCellInfoPanel', width: WIDTH, height: 0, padding: PADDING, gap: 14, background: 'popup' },
    [
      titleBand(report),
      ownerLine(report),
      divider(),
      ...listResources(resources),
      divider(),
      summaryLine(summary),
      rareMaterialHint !== '' &&
        (slot => text(slot, rareMaterialHint, { style: 'detail', align: 'left', color: summary.color })),
      warHint !== undefined && (slot => text(slot, warHint, { style: 'detail', align: 'left' })),
      actions.length > 0 && spacer(1),
      actions.length > 0 && actionRow(actions, act),
    ],
  );
}
