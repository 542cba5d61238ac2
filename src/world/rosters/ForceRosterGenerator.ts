/*
 * Generates the members of the other forces, both as whole rosters and as single recruits. A
 * roster is built by rolling its size, the holders of each post and a sorted list of realms, then
 * pairing posts with realms from the top down and adding tier, craft, gongfa, weapon and shentong.
 * These rolls share one random stream seeded by the force's id, so adding, removing or reordering
 * a draw changes everything after it. The work is written as generators that pause between
 * members, and finishSteps runs them through at once.
 */
import { fnv1a32, mulberry32, pickWeighted, rollBetween } from '../../base/random';
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import type { ShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { WeaponType } from '../../catalogs/WeaponType';
import { finishSteps, type Steps } from '../../core/time/steps';
import type { DiscipleIdentity, SectPeakId } from '../../members/DiscipleTypes';
import { type AptitudeTier, getAptitudeTierRank } from '../../members/npc/AptitudeTier';
import { type GeneratedNpc, generateNpc } from '../../members/npc/NpcGenerator';
import { NPC_SPECIALTIES, type NpcSpecialty } from '../../members/npc/NpcSpecialty';
import { PEAK_BY_SKILL } from '../../members/peaks';
import {
  type ForceDefinition,
  listForces,
  resolveForceSurname,
  resolveForceTradition,
  resolveForceWeapon,
} from '../forces/ForceCatalog';
import { resolveForceGongfaInheritance, resolveForceMemberGongfaId } from '../forces/ForceGongfaInheritance';
import {
  resolveForceMemberShentongId,
  resolveForceShentongInheritance,
} from '../forces/ForceShentongInheritance';
import { FORCE_POST_SLOTS, type ForceRosterPositionRole, getForceRosterPositionRoles } from './ForcePosts';
import {
  type CountRange,
  FORCE_ROSTER_STRUCTURES,
  type ForceRosterStructure,
  getForceRosterStructure,
  getLowestTierForRealm,
  HIGHEST_LOW_REALM,
  isFillBand,
  LOW_REALM_SHARE,
  ROSTER_REALM_LIMITS,
} from './ForceRosterStructureTable';
import { calculateForceRosterMonthlySupply, getForceRosterMonthlySupplyBudget } from './ForceRosterSupply';
import { assignForceMemberWeapons, resolveForceWeaponBranch } from './ForceWeaponAllocation';

/** The levels from which a force has an heir and a steward, and from which it has a supreme elder. */
const HEIR_LEVEL = 3;
/**
 * Must agree with the level given for the first slot in FORCE_POST_SLOTS, as HEIR_LEVEL must with
 * the heir's and steward's slots. Otherwise a post could be required but never generated.
 */
const SUPREME_LEVEL = 7;
/** The minimum number of members in the outer post, however small the roster. */
const MIN_OUTER_MEMBERS = 3;

/** In a newly generated roster, only blood relatives have the clan's surname. */
const KIN_IDENTITIES: ReadonlySet<DiscipleIdentity> = new Set<DiscipleIdentity>([
  'family_patriarch',
  'family_head',
  'family_heir',
  'family_elder',
  'family_house_master',
  'family_direct_line',
  'family_collateral',
  'dynasty_taishang',
  'dynasty_emperor',
  'dynasty_prince',
  'dynasty_king',
]);

/** What all members of a force have in common. */
interface ForceHeritage {
  /**
   * The craft that roster members lean towards, and that every recruit follows.
   */
  readonly tradition: NpcSpecialty;
  readonly weapon: WeaponType | undefined;
  /**
   * Given only to blood relatives in a roster, but to every recruit.
   */
  readonly surname: string | undefined;
  /**
   * Shared by all members, including those whose own craft differs from the tradition.
   */
  readonly peak: SectPeakId;
  readonly roles: readonly ForceRosterPositionRole[];
  readonly gongfaPool: readonly GongfaDefinition[];
  readonly shentongPool: readonly ShentongDefinition[];
}

/**
 * Does not reject an unknown type. It then returns empty roles, which the roster generator checks
 * for.
 */
function resolveHeritage(force: ForceDefinition): ForceHeritage {
  const tradition = resolveForceTradition(force);
  return {
    tradition,
    weapon: resolveForceWeapon(force),
    surname: resolveForceSurname(force),
    peak: force.type === 'sect' ? PEAK_BY_SKILL[tradition] : 'main',
    roles: getForceRosterPositionRoles(force.type),
    gongfaPool: resolveForceGongfaInheritance(force),
    shentongPool: resolveForceShentongInheritance(force),
  };
}

/** Rolls the number of holders for each of the nine posts. */
function drawPostCounts(
  force: ForceDefinition,
  structure: ForceRosterStructure,
  total: number,
  random: () => number,
): number[] {
  const { supreme, high, manager, core, outerRatio } = structure;
  // Small rosters would round down to almost nothing, so both ends have a floor. With a total of
  // 20 and a ratio of 0.1, the lower end is 3 instead of 2.
  const outer: CountRange = [
    Math.max(MIN_OUTER_MEMBERS, Math.floor(total * outerRatio[0])),
    Math.max(5, Math.floor(total * outerRatio[1])),
  ];
  const counts = [supreme, high, manager, core, outer].map(range => rollBetween(random, ...range));
  const fewest = [supreme[0], high[0], manager[0], core[0], MIN_OUTER_MEMBERS];
  // The 1 is the acting head, who is not among the rolled counts. This is a function because the
  // counts change below and the remainder must follow them.
  const countBase = () => total - 1 - counts.reduce((sum, count) => sum + count);
  // The lowest post must not be empty, so take members from the other posts, lowest first.
  for (let post = counts.length - 1; post >= 0; post--) {
    // With a total of 20 and counts of 0, 2, 3, 4 and 12, the base would be -2, so 3 are missing.
    // The outer post can give up 9 and drops to 9, which leaves a base of 1.
    const missing = Math.max(0, 1 - countBase());
    counts[post] -= Math.min(missing, counts[post] - fewest[post]);
  }
  if (countBase() < 1) throw new Error(`[ForceRosterGenerator] ${force.name} 职位人数超出全宗容量`);

  // Takes the extra elder from the base post, since the remainder is computed again in the return.
  if (force.level >= SUPREME_LEVEL) counts[0] = Math.max(1, counts[0]);
  const heir = force.level >= HEIR_LEVEL ? 1 : 0;
  const steward = heir;
  const [elders, highCount, managers, cores, outers] = counts;
  // The heir is taken from the core members and the steward from the outer ones, so the sum stays
  // at the total. For level 7, a total of 30 and counts of 1, 2, 3, 4 and 9, this gives 1, 1, 1,
  // 2, 3, 3, 1, 8 and 10. The order must match FORCE_POST_SLOTS. From level 3 there must be a core
  // member to take, because a negative count makes Array throw.
  return [elders, 1, heir, highCount, managers, cores - heir, steward, outers - steward, countBase()];
}

/** The realms of all members, the highest first. */
function drawRealms(structure: ForceRosterStructure, total: number, random: () => number): number[] {
  const realms: number[] = [];
  for (const band of structure.bands) {
    const room = total - realms.length;
    // A fill band takes all the room left, so a band listed after it adds nobody.
    const count = isFillBand(band) ? room : Math.min(room, rollBetween(random, ...band.count));
    for (let i = 0; i < count; i++) realms.push(rollBetween(random, ...band.realms));
  }
  // Posts are listed from the top as well, so this order is what gives the highest posts the
  // highest realms.
  return realms.sort((a, b) => b - a);
}

function drawTier(structure: ForceRosterStructure, realm: number, random: () => number): AptitudeTier {
  const { maxTier, tierBuckets } = structure;
  const lowest = getLowestTierForRealm(realm);
  // The last match is the right one only if the buckets are listed by rising minRealm.
  const bucket = tierBuckets.findLast(({ minRealm }) => minRealm <= realm);
  // Drops tiers whose realm limit is below the realm already rolled.
  const candidates = bucket?.tiers.filter(({ value }) => ROSTER_REALM_LIMITS[value] >= realm) ?? [];
  if (candidates.length === 0) return lowest;
  const isAllowed = (tier: AptitudeTier) => getAptitudeTierRank(tier) <= getAptitudeTierRank(maxTier);
  const drawn = pickWeighted(
    random,
    candidates.filter(({ value }) => isAllowed(value)),
  );
  // If nothing was drawn, the lowest tier that can hold the realm is used, unless it exceeds the
  // force's maximum, which then takes precedence.
  return drawn ?? (isAllowed(lowest) ? lowest : maxTier);
}

function drawSpecialty(tradition: NpcSpecialty, bias: number, random: () => number): NpcSpecialty {
  if (random() < bias) return tradition;
  // Leaving out the tradition makes the bias its exact chance. With a bias of 0.7, a roll of 0.65
  // keeps the tradition, while 0.8 leads to an even draw among the others.
  const others = NPC_SPECIALTIES.filter(specialty => specialty !== tradition);
  return others[Math.floor(random() * others.length)];
}

/** Generates a force's whole roster, one member per step. Depends only on the force's catalog entry. */
export function* generateForceRosterSteps(force: ForceDefinition): Steps<GeneratedNpc[]> {
  const heritage = resolveHeritage(force);
  const { tradition, weapon, surname, peak, roles } = heritage;
  if (roles.length === 0) {
    throw new Error(`[ForceRosterGenerator] ${force.name} 不支持的势力类型 ${force.type}`);
  }
  const structure = getForceRosterStructure(force.level);
  const random = mulberry32(fnv1a32(force.id));
  const total = rollBetween(random, ...structure.total);
  const postCounts = drawPostCounts(force, structure, total, random);
  const realms = drawRealms(structure, total, random);
  // Turns the counts into one slot number per member: 0, 1 and 2 holders become the slots 1, 2, 2.
  const posts = postCounts.flatMap((count, slot) => Array<number>(count).fill(slot));

  const members: GeneratedNpc[] = [];
  for (const [index, realm] of realms.entries()) {
    const slot = posts[index] ?? roles.length - 1;
    const { positionId, identity } = roles[slot];
    const [category] = FORCE_POST_SLOTS[slot];
    const aptitudeTier = drawTier(structure, realm, random);
    const specialty = drawSpecialty(tradition, structure.specialtyBias[category], random);
    const member = generateNpc({
      seed: fnv1a32(`${force.id}|${positionId}|${index}`),
      forceId: force.id,
      aptitudeTier,
      specialty,
      realm,
      identity,
      positionId,
      peak,
      preferredWeapon: specialty === 'wudao' ? weapon : undefined,
      surname: KIN_IDENTITIES.has(identity) ? surname : undefined,
      forceLevel: force.level,
    });
    member.disciple.currentGongfaId = resolveForceMemberGongfaId(
      member.disciple,
      specialty,
      heritage.gongfaPool,
    );
    members.push(member);
    yield;
  }
  // Runs after the last pause, once the roster is complete, because weapons are assigned across
  // the whole list. Recruits go through the same order of gongfa, weapon and shentong.
  assignForceMemberWeapons(members, force);
  assignShentong(members, force, heritage);
  checkRoster(force, members);
  return members;
}

function assignShentong(
  members: readonly GeneratedNpc[],
  force: ForceDefinition,
  { shentongPool }: ForceHeritage,
): void {
  const weapon = resolveForceWeaponBranch(force);
  for (const { disciple } of members) {
    disciple.equippedActiveShentongId = resolveForceMemberShentongId(disciple, weapon, shentongPool);
  }
}

function checkRoster({ name, type, level }: ForceDefinition, members: readonly GeneratedNpc[]): void {
  const low = members.filter(({ disciple }) => disciple.realm <= HIGHEST_LOW_REALM).length;
  // Rounded up, so a fraction of a member counts as a whole one: a share of 0.6 of 41 members
  // requires 25.
  const required = Math.ceil(members.length * LOW_REALM_SHARE);
  if (low < required) {
    throw new Error(
      `[ForceRosterGenerator] ${name} 炼气/筑基层仅 ${low}/${members.length}，低于持续招新金字塔下限 ${required}`,
    );
  }
  const supply = calculateForceRosterMonthlySupply(members);
  const budget = getForceRosterMonthlySupplyBudget({ type, level });
  // Too few beginners stop the generation, but exceeding the budget only warns, and the full
  // roster is still returned.
  if (supply > budget) {
    console.warn(
      `[ForceRosterGenerator] ${name} 月供养 ${supply} 超出${level}阶 NPC 名册预算 ${budget}，请检查人物生成结果与名册配置；保留完整名册并继续存档。`,
    );
  }
}

export function generateForceRoster(force: ForceDefinition): GeneratedNpc[] {
  return finishSteps(generateForceRosterSteps(force));
}

/** The forces that have rosters: all of the catalog. */
export function listForceDefinitions(): ForceDefinition[] {
  // Leaves out forces whose type has no posts, for which the roster generator would throw.
  return listForces().filter(
    ({ type, level }) => getForceRosterPositionRoles(type).length > 0 && level in FORCE_ROSTER_STRUCTURES,
  );
}

export interface ForceRoster {
  readonly force: ForceDefinition;
  readonly members: GeneratedNpc[];
}

/** Generates the rosters of all forces, one member per step, and yields the progress as a fraction. */
export function* generateAllForceRostersSteps(): Steps<ForceRoster[], number> {
  const forces = listForceDefinitions();
  const getMostMembers = ({ level }: ForceDefinition) => getForceRosterStructure(level).total[1];
  // Actual sizes are only known once rolled, so progress is measured against the largest possible
  // ones.
  const most = forces.reduce((sum, force) => sum + getMostMembers(force), 0);
  const rosters: ForceRoster[] = [];
  let finished = 0;
  for (const force of forces) {
    const steps = generateForceRosterSteps(force);
    let drawn = 0;
    let step = steps.next();
    while (!step.done) {
      // The inner steps yield no value, so they are driven by hand and replaced by a fraction.
      yield (finished + ++drawn) / most;
      step = steps.next();
    }
    rosters.push({ force, members: step.value });
    // Adds the maximum, not the actual size. If two forces allow 10 and 20 members and the first
    // has 8, progress goes from 8/30 to 11/30.
    finished += getMostMembers(force);
  }
  return rosters;
}

const heritageByForceId = new Map<string, ForceHeritage>();

/** Cached for recruiting, since resolving it scans two catalogs. */
function getHeritage(force: ForceDefinition): ForceHeritage {
  // The id alone is the key, so a changed definition with the same id would still get the heritage
  // resolved first.
  const known = heritageByForceId.get(force.id);
  if (known) return known;
  const heritage = resolveHeritage(force);
  heritageByForceId.set(force.id, heritage);
  return heritage;
}

/**
 * Recruits have a fixed age, whereas roster members leave theirs to generateNpc.
 */
const RECRUIT_AGE = 16;

/**
 * Generates one recruit for the lowest post, in steps that each fit into a frame. The caller sets name and location.
 */
export function* generateForceRecruitSteps(
  force: ForceDefinition,
  seed: number,
  aptitudeTier: AptitudeTier,
): Steps<GeneratedNpc> {
  const heritage = getHeritage(force);
  const { tradition, weapon, surname, peak, roles } = heritage;
  // The last role is the lowest post. The type must have posts, since this isn't checked here as
  // it is for rosters.
  const { identity, positionId } = roles.at(-1)!;
  const recruit = generateNpc({
    seed,
    forceId: force.id,
    aptitudeTier,
    specialty: tradition,
    realm: 1,
    identity,
    positionId,
    peak,
    preferredWeapon: weapon,
    surname,
    age: RECRUIT_AGE,
  });
  // The recruit is still incomplete at each pause, so callers must use only the value returned at
  // the end.
  yield;
  const { disciple } = recruit;
  disciple.currentGongfaId = resolveForceMemberGongfaId(disciple, tradition, heritage.gongfaPool);
  yield;
  assignForceMemberWeapons([recruit], force);
  yield;
  assignShentong([recruit], force, heritage);
  return recruit;
}
