/*
 * Creates the groups of a tide and generates their beasts on demand. A group stores just ids,
 * realms and a seed; `getBeast` turns an id into a beast and keeps it for as long as the group
 * object lives. `createGroupSteps` rolls a new group and estimates its power from samples, while
 * `listBeastsSteps` yields the full herd for a battle or a panel. The slow work is split into
 * steps, so a caller can spread it out.
 */
import { groupBy } from '../../base/groupBy';
import { mixSeed, mulberry32 } from '../../base/random';
import type { Steps } from '../../core/time/steps';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { WorldNpcGroupMember } from '../../world/groups/WorldNpcGroup';
import { listMinionRealms, rollLeaderRealm, rollMinionCount, startLeg } from './BeastTideRules';
import type { BeastTideEvent, BeastTideGroup } from './WorldBeastTideState';

/** The beasts are not stored but generated from their ids, which takes too long to repeat for every look at the map. */
const beastsByGroup = new WeakMap<BeastTideGroup, Map<string, WorldNpcGroupMember | null>>();

function getBeast(group: BeastTideGroup, id: string, realm: number): WorldNpcGroupMember | null {
  // The cache hangs on the group object itself: a group read from a save starts empty, and the
  // beasts go when their group does.
  const beasts = beastsByGroup.get(group) ?? new Map<string, WorldNpcGroupMember | null>();
  beastsByGroup.set(group, beasts);
  // Asks with `has`, because null is a valid entry and must not be generated again. The realm
  // counts only the first time an id is seen; later calls return the beast already made.
  if (!beasts.has(id)) {
    const isLeader = id === group.leaderId;
    beasts.set(
      id,
      WorldNpcGenerator.createBeastTideCombatMember(group.id, id, realm, group.speciesName, isLeader),
    );
  }
  return beasts.get(id)!;
}

export function getLeaderBeast(group: BeastTideGroup): WorldNpcGroupMember | null {
  return getBeast(group, group.leaderId, group.leaderRealm);
}

/** The leader, then the minions from the strongest down. One step for each beast. */
export function* listBeastsSteps(group: BeastTideGroup, sectLevel: number): Steps<WorldNpcGroupMember[]> {
  const minions: WorldNpcGroupMember[] = [];
  for (const [index, realm] of listMinionRealms(group, sectLevel).entries()) {
    const minion = getBeast(group, group.minionIds[index], realm);
    if (!minion) continue;
    // Numbered by place in the id list, before the sorting below, so index 0 is always 01 and a
    // beast keeps its name. The numbers need not run in order in the sorted result.
    minion.disciple.name = `${group.speciesName}·${String(index + 1).padStart(2, '0')}`;
    minions.push(minion);
    yield;
  }
  minions.sort((a, b) => b.disciple.realm - a.disciple.realm);
  const leader = getLeaderBeast(group);
  return leader ? [leader, ...minions] : minions;
}

/** One beast of each realm stands for all minions of that realm. */
function* estimatePowerSteps(group: BeastTideGroup, sectLevel: number): Steps<number> {
  const getPower = (beast: WorldNpcGroupMember | null, fallback: number) =>
    beast ? calculateDiscipleCombatPower(beast.disciple) : fallback;
  // The fallbacks apply where no beast could be generated. A leader of realm 8 then counts (8 +
  // 2)³ = 1000, and three minions of realm 4 add 3 × (4 + 2)² = 108, which makes 1108.
  let power = getPower(getLeaderBeast(group), (group.leaderRealm + 2) ** 3);
  for (const [realm, { length }] of groupBy(listMinionRealms(group, sectLevel), realm => realm)) {
    yield;
    // The sample has an id of its own that is not in `minionIds`, so it is cached beside the real
    // minions without ever appearing among them.
    power += length * getPower(getBeast(group, `${group.id}_realm_${realm}`, realm), (realm + 2) ** 2);
  }
  return Math.max(1, Math.round(power));
}

/** Makes the tide's next group, waiting at the start of its route. */
export function* createGroupSteps(
  cells: WorldMapCellData,
  { seed: tideSeed, groups, sectLevelSnapshot, beginsAtMonth }: BeastTideEvent,
  sequence: number,
  route: readonly WorldCell[],
): Steps<BeastTideGroup> {
  // Counts the groups already in the tide, so the caller must add each new group before creating
  // the next; otherwise two groups would get the same number and id. The route needs at least one
  // cell.
  const number = groups.length + 1;
  // The sequence is written in base 36: sequence 36 and the second group give
  // beast_tide_group_10_2.
  const id = `beast_tide_group_${sequence.toString(36)}_${number}`;
  const seed = mixSeed(tideSeed, number, route.length);
  const random = mulberry32(seed);
  // Both rolls draw from the same random sequence, so swapping them would give other herds for the
  // same seed.
  const leaderRealm = rollLeaderRealm(random, sectLevelSnapshot);
  const length = rollMinionCount(random, sectLevelSnapshot);
  const group: BeastTideGroup = {
    id,
    seed,
    speciesName: WorldNpcGenerator.getBeastTideSpeciesName(cells, route[0], seed),
    leaderId: `${id}_leader`,
    leaderRealm,
    minionIds: Array.from({ length }, (_, index) => `${id}_m${index + 1}`),
    combatPower: 1,
    routeCellIds: route.map(cell => cell.id),
    routeIndex: 0,
    currentCellId: route[0].id,
    moveStartedAtMonth: 0,
    nextMoveAtMonth: 0,
    status: 'omen',
    rewardGranted: false,
  };
  // The first leg is timed from the month the herds appear, not from the month of the omen.
  startLeg(group, beginsAtMonth);
  // Comes last because the estimate needs the finished ids and realms; until then the power of 1
  // is a mere filler. The leader generated here stays cached for the returned group.
  group.combatPower = yield* estimatePowerSteps(group, sectLevelSnapshot);
  return group;
}
