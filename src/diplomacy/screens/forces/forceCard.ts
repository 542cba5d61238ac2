/*
 * Draws a force as one row: an upright seal, then the name with its level and a line of facts,
 * then a badge for the relation. All of it follows from the ForceStanding passed in. Being
 * defeated or a vassal takes precedence over favour in the badge, and over the usual facts in the
 * text. The plaque, the height and the two status colours are exported because the drawer and the
 * screens build on them.
 */
import type { Color, GameNode } from '../../../engine';
import { getSectLevelDefinition } from '../../../sect/SectLevelConfig';
import {
  addPiece,
  column,
  grow,
  type Painter,
  palette,
  picture,
  row,
  type StackStyle,
  tag,
  text,
  wash,
} from '../../../ui';
import {
  FORCE_ALIGNMENT_NAMES,
  FORCE_TYPE_NAMES,
  type ForceAlignment,
  type ForceType,
  getForceClassificationLabel,
} from '../../../world/forces/ForceCatalog';
import { relationTierFor } from '../../ForceRelation';
import type { ForceStanding } from './ForceStanding';

/**
 * The panel's list and the popup both reserve exactly this much for a card before it is drawn.
 */
export const FORCE_CARD_HEIGHT = 140;
export const VASSAL_COLOR = 0x4e6898;
export const DEFEATED_COLOR = 0x5c5c5c;

const SEAL_SIZE = { width: 50, height: 100 };
const BADGE_SIZE = { width: 116, height: 54 };

/**
 * File names under textures/force. The record type makes a new ForceType without a picture fail to
 * compile.
 */
const SEAL_FILES: Readonly<Record<ForceType, string>> = {
  sect: 'zongmen',
  dynasty: 'huangchao',
  merchant: 'shanghui',
  family: 'shijia',
  escort: 'biaoju',
};

const ALIGNMENT_COLORS: Readonly<Record<ForceAlignment, Color>> = {
  righteous: 0x326e48,
  neutral: 0x926c30,
  demonic: 0x963c34,
};

/**
 * Keyed by plain strings, so the compiler doesn't notice a missing tier: each key that
 * relationTierFor can return needs an entry here, or the badge has no fill.
 */
const TIER_COLORS: Readonly<Record<string, Color>> = {
  intimate: 0x2c8050,
  friendly: 0x409460,
  well: 0x5c8e4c,
  kind: 0x7c924e,
  neutral: 0xb2965c,
  cold: 0x948874,
  hostile: 0x9e6e44,
  grudge: 0xa8543e,
  enemy: 0xaa3e3a,
  hatred: 0x902824,
};
const GOLD_RIMMED_TIERS = ['hostile', 'grudge', 'enemy', 'hatred'];

/** A few characters written downwards on an upright picture. */
export function uprightPlaque(
  parent: GameNode,
  word: string,
  file: string,
  { width, height }: { width: number; height: number },
): void {
  // Spreading the word splits it into characters, and the line breaks put each on a line of its
  // own: 宗门 becomes two lines.
  const node = addPiece(parent, 'Plaque', {}, width, height);
  picture(node, `textures/force/${file}`, { width, height, fallback: wash(palette.bark, 1) });
  text(node, [...word].join('\n'), { style: 'label', color: palette.paper });
}

/**
 * Defeated and vassal come from the same runtime status, so they never hold together. A vassal
 * with a tribute of 300 reads 月供300; the 0 stands in when there is no amount.
 */
function describeForce({ force, runtime, isDefeated, isVassal, isOverlord }: ForceStanding): string {
  const { landmass, alignment } = force;
  if (isVassal) return `本宗附庸 · ${landmass} · 月供${runtime?.monthlyTribute ?? 0}`;
  if (isOverlord) return `本宗宗主 · ${landmass} · 上供三成月收入`;
  const lead = isDefeated ? '已覆灭' : FORCE_ALIGNMENT_NAMES[alignment];
  return `${lead} · ${landmass} · ${getForceClassificationLabel(force)}`;
}

/**
 * The rim is left out for defeated and vassal forces. The tier 'enemy' gives 0xaa3e3a with the
 * gold rim, while 'cold' gives 0x948874 with an undefined one.
 */
function describeBadge({
  favor,
  isDefeated,
  isVassal,
}: ForceStanding): [word: string, fill: Color, rim?: Color] {
  if (isDefeated) return ['覆灭', DEFEATED_COLOR];
  if (isVassal) return ['附庸', VASSAL_COLOR];
  const { key, name } = relationTierFor(favor);
  return [name, TIER_COLORS[key], GOLD_RIMMED_TIERS.includes(key) ? 0xd6aa4f : undefined];
}

function relationBadge(parent: GameNode, standing: ForceStanding): void {
  // The default covers both a missing rim and an undefined one.
  const [word, fill, rim = palette.inkSoft] = describeBadge(standing);
  // The shape is centred on the origin: 116 by 54 starts at -58, -27, and a radius of 27 makes the
  // ends half circles.
  const background: Painter = (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(fill)
      .stroke(rim, 3);
  row(parent, { name: 'RelationBadge', ...BADGE_SIZE, justify: 'center', background }, [
    slot => text(slot, word, { style: 'label', color: palette.white }),
  ]);
}

/** A force's seal, name, level and relation to the sect. */
export function forceCard(parent: GameNode, standing: ForceStanding, style: StackStyle): void {
  const { name, type, level, alignment } = standing.force;
  // Only defeat overrides the alignment colour; a vassal keeps it, although its line of facts
  // doesn't name the alignment.
  const color = standing.isDefeated ? DEFEATED_COLOR : ALIGNMENT_COLORS[alignment];
  // The caller's style is spread last, so its values win over the ones set here.
  row(parent, { name: 'ForceCard', height: FORCE_CARD_HEIGHT, gap: 22, ...style }, [
    slot => uprightPlaque(slot, FORCE_TYPE_NAMES[type], SEAL_FILES[type], SEAL_SIZE),
    grow(slot =>
      column(slot, { height: 0, gap: 6, align: 'start' }, [
        slot =>
          row(slot, { gap: 16 }, [
            slot => text(slot, name, { style: 'heading' }),
            slot => tag(slot, getSectLevelDefinition(level).title, palette.bark),
          ]),
        slot => text(slot, describeForce(standing), { style: 'detail', color }),
      ]),
    ),
    slot => relationBadge(slot, standing),
  ]);
}
