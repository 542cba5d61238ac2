/*
 * Holds the fixed scales for a force's favour and the rules that read them: the named tiers, the
 * default favour and diplomacy, and the threshold for publishing commissions. The functions depend
 * only on their arguments and these constants, so stored favour has to be passed in by the caller.
 */
import { hashSeed } from '../base/random';
import type { ForceAlignment, ForceDefinition } from '../world/forces/ForceCatalog';
import type { ForceDiplomacyState } from './ForceRelationRecord';

/**
 * Both bounds are inclusive whole numbers, so favour must be rounded before it is matched: 20.5
 * would fall between neutral, which ends at 20, and kind, which starts at 21.
 */
export interface ForceRelationTier {
  readonly key: string;
  readonly name: string;
  readonly min: number;
  readonly max: number;
  readonly desc: string;
}

/** Highest first. */
export const FORCE_RELATION_TIERS: readonly ForceRelationTier[] = Object.freeze([
  { key: 'intimate', name: '亲密', min: 81, max: 100, desc: '关系亲密无间，守望相助。' },
  { key: 'friendly', name: '友好', min: 61, max: 80, desc: '双方交好，往来密切。' },
  { key: 'well', name: '交好', min: 41, max: 60, desc: '关系良好，常有往来。' },
  { key: 'kind', name: '亲善', min: 21, max: 40, desc: '态度和善，互有好感。' },
  { key: 'neutral', name: '中立', min: 1, max: 20, desc: '无甚恩怨，各守本分。' },
  { key: 'cold', name: '冷淡', min: -20, max: 0, desc: '关系疏淡，互不热络。' },
  { key: 'hostile', name: '敌视', min: -40, max: -21, desc: '心存芥蒂，暗中戒备。' },
  { key: 'grudge', name: '仇视', min: -60, max: -41, desc: '积怨已久，视若仇雠。' },
  { key: 'enemy', name: '敌对', min: -80, max: -61, desc: '公开为敌，势不两立。' },
  { key: 'hatred', name: '仇恨', min: -100, max: -81, desc: '深仇大恨，不死不休。' },
]);

export const FORCE_DIPLOMACY_NAMES: Readonly<Record<ForceDiplomacyState, string>> = Object.freeze({
  none: '无',
  alliance: '同盟',
  trade: '贸易',
  vassal: '附庸',
  subordinate: '下宗',
  war: '交战',
});

/** The least favour at which a force publishes commissions on the player's board. */
export const TASK_HALL_MIN_FORCE_FAVOR = -20;

const FAVOR_BY_ALIGNMENT: Readonly<Record<ForceAlignment, number>> = {
  righteous: 20,
  neutral: 0,
  demonic: -20,
};

/** A force's favour toward the player before anything has happened: its alignment's, give or take 10. */
export function defaultFavor({ id, alignment }: ForceDefinition): number {
  // The remainder runs from 0 to 20, so the offset runs from -10 to 10. A demonic force with a
  // remainder below 10 starts under -20 and publishes no commissions by default.
  const signedHash = hashSeed(id) | 0;
  return FAVOR_BY_ALIGNMENT[alignment] + (Math.abs(signedHash) % 21) - 10;
}

/** Every force's diplomacy toward the player before anything has happened. */
export function defaultDiplomacy(): ForceDiplomacyState {
  return 'none';
}

export function relationTierFor(favor: number): ForceRelationTier {
  // Only min is compared, so the descending order of the tiers decides the match. Values below
  // -100 and NaN match nothing and get the last tier.
  return FORCE_RELATION_TIERS.find(({ min }) => min <= Math.round(favor)) ?? FORCE_RELATION_TIERS.at(-1)!;
}

export function isTaskHallForceFavorEligible(favor: number): boolean {
  return Number.isFinite(favor) && Math.round(favor) >= TASK_HALL_MIN_FORCE_FAVOR;
}

/**
 * An omitted or undefined favour means the default one, not the favour stored in the game.
 */
export function canForcePublishTask(force: ForceDefinition, favor = defaultFavor(force)): boolean {
  return isTaskHallForceFavorEligible(favor);
}
