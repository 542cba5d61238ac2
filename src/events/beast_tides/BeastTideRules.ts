/*
 * Holds the figures and dice of the beast tides: scales and intervals, the strength of leaders and
 * minions, the pace of the march and the rewards. Some rolls draw from a generator that the caller
 * passes in; the others seed their own from the group, so they come out the same whenever they are
 * repeated. Nothing is stored here, and `startLeg` is the one function that writes, into the group
 * it is given.
 */
import type { Grade } from '../../base/Grade';
import { mixSeed, mulberry32, pickOne, rollBetween } from '../../base/random';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { listMaterialValueDefinitions } from '../../catalogs/items/MaterialValueTable';
import type { BeastTideEvent, BeastTideGroup } from './WorldBeastTideState';

export type BeastTideScale = BeastTideEvent['scale'];

export const MIN_TERRITORY_CELLS = 10;
/**
 * A toast in `TidePass` spells out ten months as fixed text, so a change here needs one there.
 */
export const OMEN_MONTHS = 10;

/** `due` is the field of the record that holds the next tide of this scale. */
export const TIDE_SCALES = {
  small: {
    name: '小兽潮',
    groups: 1,
    interval: [180, 360],
    due: 'nextSmallEventAtMonth',
    salt: 1,
    setting: 'smallBeastTide',
  },
  large: {
    name: '大兽潮',
    groups: 3,
    interval: [1800, 2400],
    due: 'nextLargeEventAtMonth',
    salt: 2,
    setting: 'largeBeastTide',
  },
} as const;

/** By sect level, from 1. The leader is one or two realms stronger in a quarter of the groups. */
const LEADER_REALMS = [10, 16, 23, 29, 31, 36, 41, 46, 50, 56, 69, 74];
/**
 * Read at `sectLevel - 1`, like the leader realms. Both tables have 12 entries, so levels have to
 * lie between 1 and 12.
 */
const LING_SHI_REWARDS = [5e3, 1e4, 3e4, 1e5, 3e5, 7e5, 2e6, 5e6, 1e7, 2e7, 3e7, 5e7];
/** One entry for every two sect levels. */
const PRESTIGE_REWARDS = [6, 15, 35, 80, 180, 450];

export function getEventDisplayName(event: Pick<BeastTideEvent, 'scale'> | null | undefined): string {
  return (event && TIDE_SCALES[event.scale]?.name) || '兽潮';
}

/**
 * Groups still in the omen, marching or engaged count as in play.
 */
export function isInPlay({ status }: BeastTideGroup): boolean {
  return status !== 'defeated' && status !== 'escaped';
}

/** The group that stands for the tide in notices and on the affairs list. */
export function getLeadGroup({ groups }: BeastTideEvent): BeastTideGroup | undefined {
  // Once all groups are finished the first one stands in; the result is undefined for an empty
  // list.
  return groups.find(isInPlay) ?? groups[0];
}

export function getStrongestLeaderRealm({ groups }: BeastTideEvent): number {
  // The 0 keeps an empty list from giving -Infinity.
  return Math.max(0, ...groups.map(({ leaderRealm }) => leaderRealm));
}

export function rollInterval(random: () => number, scale: BeastTideScale): number {
  const [shortest, longest] = TIDE_SCALES[scale].interval;
  return rollBetween(random, shortest, longest);
}

export function rollLeaderRealm(random: () => number, sectLevel: number): number {
  // One draw serves both thresholds. At sect level 3 the leader has realm 23, from 0.75 on 24 and
  // from 0.95 on 25.
  const draw = random();
  return LEADER_REALMS[sectLevel - 1] + Number(draw >= 0.75) + Number(draw >= 0.95);
}

export function rollMinionCount(random: () => number, sectLevel: number): number {
  // Level 1 starts from 26 minions. At level 12 the base is 48, so a roll of 16 just reaches the
  // cap of 64.
  return Math.min(64, 24 + 2 * sectLevel + rollBetween(random, 0, 16));
}

/** One realm for each minion, in the order of their ids. */
export function listMinionRealms(
  { seed, leaderRealm, minionIds }: BeastTideGroup,
  sectLevel: number,
): number[] {
  // A leader of realm 36 gives 27 to 32 with the middle at 29: 85% of the minions are rolled from
  // 27 to 29, the others from 30 to 32. At sect level 1 the range is 1 to 9 whatever the leader.
  const low = sectLevel === 1 ? 1 : Math.max(1, leaderRealm - 9);
  const high = sectLevel === 1 ? 9 : Math.max(low, leaderRealm - 4);
  const middle = Math.floor((low + high) / 2);
  return minionIds.map((_, index) => {
    // Each minion has its own generator, seeded by its place in the list, so a realm needn't be
    // saved. Dropping an id would shift the realms of those behind it.
    const random = mulberry32(mixSeed(seed, index + 1, 20903));
    return random() < 0.85 ? rollBetween(random, low, middle) : rollBetween(random, middle + 1, high);
  });
}

/** Starts the 4 or 5 months that the group spends on its current cell. */
export function startLeg(group: BeastTideGroup, month: number): void {
  group.moveStartedAtMonth = month;
  // The length depends on the seed and the place on the route, so starting the same leg again
  // gives the same length, counted from the new month.
  group.nextMoveAtMonth = month + 4 + (mixSeed(group.seed, group.routeIndex, 17841) % 2);
}

export interface BeastTideReward {
  readonly lingShi: number;
  readonly prestige: number;
  readonly material: { readonly itemId: string; readonly quantity: number } | null;
}

export function rollReward(groupSeed: number, sectLevel: number): BeastTideReward {
  // Seeded by group and level, so the reward of a group is settled before it is beaten and
  // repeating the call changes nothing.
  const random = mulberry32(mixSeed(groupSeed, sectLevel, 29412));
  const kind = random() < 0.5 ? 'ore' : 'herb';
  const grade: Grade = sectLevel <= 6 ? 'dao' : 'immortal';
  const materials = listMaterialValueDefinitions().filter(
    material => material.grade === grade && getItemDefinition(material.itemId)?.kind === kind,
  );
  const itemId = pickOne(random, materials)?.itemId;
  // Starts over at level 7, where the grade rises. Level 8 gives step 1: 5 to 10 pieces of ore, or
  // 2 to 3 herbs.
  const step = (sectLevel - 1) % 6;
  const [least, most] = kind === 'ore' ? [3 + 2 * step, 6 + 4 * step] : [1 + step, 2 + step];
  // Two levels share a prestige entry: levels 1 and 2 read index 0, levels 11 and 12 index 5.
  // Without a matching material the reward is money and prestige alone.
  return {
    lingShi: LING_SHI_REWARDS[sectLevel - 1],
    prestige: PRESTIGE_REWARDS[Math.floor((sectLevel - 1) / 2)],
    material: itemId ? { itemId, quantity: rollBetween(random, least, most) } : null,
  };
}
