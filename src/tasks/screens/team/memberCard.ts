/*
 * Lays out one member of the list: the strip that is always there and the drawer that unfolds with
 * stats and loadout. Both draw ready-made texts and do no combat calculations of their own. The
 * list needs a drawer's height before it is built, so `getDrawerHeight` repeats the layout of
 * `memberDrawer` in numbers. The two share their paddings, gaps and column widths, and a change to
 * one has to be made in the other.
 */
import type { Color, GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  type Build,
  column,
  divider,
  fixed,
  grow,
  measureTextHeight,
  palette,
  picture,
  progressBar,
  row,
  text,
  wash,
} from '../../../ui';
import type { Line, MemberTexts } from './memberTexts';

export const CARD_HEIGHT = 120;

const PORTRAIT_SIZE = 92;
const DRAWER_PAPER = 'textures/world/world_team_member_detail_drawer_v1';
const DRAWER_PADDING = { x: 32, y: 20 };
const DRAWER_GAP = 10;
const STATS_HEIGHT = 72;
/** The column with power and active technique. The rest is just wide enough for the health of an immortal. */
const STATE_WIDTH = 214;
const NAME_WIDTH = 132;
const ACTION_WIDTH = 200;

function getHealthColor(ratio: number): Color {
  // Both limits belong to the lower band: 30 of 120 is 0.25 and gets the first color, 66 of 120 is
  // 0.55 and gets the second.
  if (ratio <= 0.25) return 0x893027;
  return ratio <= 0.55 ? 0xb07a30 : 0x467c52;
}

/** A person's strip in the list. Its right end stays free for the list's arrow. */
export function memberCard(card: GameNode, member: DiscipleRecord, texts: MemberTexts): void {
  const color = getHealthColor(texts.healthRatio);
  // An empty `shentong` becomes `false` below, which leaves its line out; `readiness` is shown
  // either way.
  const { shentong, readiness } = texts;
  const background = wash(palette.gold, 0.14);
  // The name is how the tests find and tap a person's row, so it has to keep its prefix and the
  // id.
  row(card, { name: `Member_${member.id}`, padding: { left: 18, right: 52 }, gap: 16, background }, [
    slot => memberPortrait(slot, member, PORTRAIT_SIZE, { ring: color }),
    grow(slot =>
      column(slot, { height: 0, gap: 4, align: 'start' }, [
        slot =>
          row(slot, { gap: 14 }, [
            slot => text(slot, member.name, { style: 'label' }),
            grow(slot => text(slot, texts.realm, { style: 'caption' })),
          ]),
        slot => progressBar(slot, texts.healthRatio, { color, height: 16 }),
        slot => text(slot, texts.health, { style: 'caption', color: palette.ink }),
      ]),
    ),
    fixed(STATE_WIDTH, slot =>
      column(slot, { height: 0 }, [
        slot =>
          row(slot, { gap: 8, justify: 'center' }, [
            slot => text(slot, '战力', { style: 'caption' }),
            slot => text(slot, texts.power, { style: 'detail', bold: true, color: palette.accent }),
          ]),
        !!shentong && (slot => text(slot, shentong, { style: 'detail' })),
        slot => text(slot, readiness, { style: 'caption' }),
      ]),
    ),
  ]);
}

function figure(parent: GameNode, [name, value]: Line, color: Color = palette.ink): void {
  column(parent, { height: 0 }, [
    slot => text(slot, name, { style: 'caption' }),
    slot => text(slot, value, { style: 'detail', bold: true, color }),
  ]);
}

function loadoutLine(parent: GameNode, [name, value]: Line): void {
  row(parent, { align: 'start' }, [
    fixed(NAME_WIDTH, slot => text(slot, name, { style: 'detail', color: palette.accent })),
    grow(slot => text(slot, value, { style: 'detail', wrap: true })),
  ]);
}

export function getDrawerHeight({ loadout }: MemberTexts, width: number, hasAction: boolean): number {
  // The width in which a value wraps. For a drawer 1000 wide it is 1000 - 64 - 132 = 804, and with
  // a button another 210 less, 594. `hasAction` must agree with whether `memberDrawer` gets an
  // `action`, or lines wrap differently than measured.
  const valueWidth = width - 2 * DRAWER_PADDING.x - NAME_WIDTH - (hasAction ? ACTION_WIDTH + DRAWER_GAP : 0);
  const lines = loadout.reduce(
    (sum, [, value]) => sum + measureTextHeight(value, 'detail', valueWidth) + DRAWER_GAP,
    0,
  );
  // Without any loadout this is 40 + 72 + 20 = 132. Two values 30 high add 80 and make 212. Each
  // line brings a gap, one more than the column puts between them, and that spare 10 is what is
  // left for the divider.
  return 2 * DRAWER_PADDING.y + STATS_HEIGHT + 2 * DRAWER_GAP + lines;
}

/** The person's combat stats and loadout. `action` builds the button in the lower right corner. */
export function memberDrawer(drawer: GameNode, { stats, loadout }: MemberTexts, action?: Build): void {
  // The drawer must have its final size by now, as the paper is stretched to it.
  const { width, height } = drawer;
  picture(drawer, DRAWER_PAPER, { width, height, sliced: true, fallback: wash(palette.paperShade, 1) });
  // Health is two figures, so it gets twice the room.
  const figures = stats.map((stat, index) => grow(slot => figure(slot, stat), index === 0 ? 2 : 1));
  const lines = loadout.map(line => (slot: GameNode) => loadoutLine(slot, line));
  column(drawer, { padding: DRAWER_PADDING, gap: DRAWER_GAP }, [
    fixed(STATS_HEIGHT, slot => row(slot, {}, figures)),
    divider(),
    slot =>
      row(slot, { gap: DRAWER_GAP, align: 'end' }, [
        grow(slot => column(slot, { gap: DRAWER_GAP }, lines)),
        action && fixed(ACTION_WIDTH, action),
      ]),
  ]);
}
