/*
 * Generates single fighters of the wild, cultivators as well as beasts, from text keys. The key
 * fixes the realm where it is rolled and, together with the attempt number, each seed; an NPC that
 * can't be generated or equipped is dropped and the next seed is tried. Functions whose names end
 * in `Steps` pause before each attempt, so the work can be spread out, while the others run to the
 * end at once. All of them give null when the attempts run out.
 */
import type { Grade } from '../../base/Grade';
import { fnv1a32, rollBetween, rollByKey } from '../../base/random';
import { finishSteps, type Steps } from '../../core/time/steps';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { type GeneratedNpc, generateNpc, type NpcGenerationRequest } from '../../members/npc/NpcGenerator';
import {
  applyWildBeastForm,
  isYaoxiuRealm,
  WILD_BEAST_BODY_STAT_MULTIPLIER,
} from '../../members/npc/WorldCreatureCombatRules';
import {
  type EnemyBand,
  type EnemyVariant,
  getEnemyTier,
  getEnemyTierOfRealm,
  getTaskDangerNpcRealmRange,
  getTaskGradeNpcRealmRange,
  type NpcLoadoutGrades,
  type RealmRange,
} from '../terrain/TaskDangerRules';
import { assignLoadout } from './NpcLoadout';
import type { WorldNpcGroupMember } from './WorldNpcGroup';

/** Some seeds give an NPC who can't reach the realm or use the equipment; then the next seed is tried. */
const MEMBER_ATTEMPTS = 48;
/**
 * Tide beasts need no equipment, so an attempt fails only if the generation itself does.
 */
const BEAST_TIDE_ATTEMPTS = 24;

type MemberSteps = Steps<WorldNpcGroupMember | null>;
type WildRequest = Pick<NpcGenerationRequest, 'forceId' | 'aptitudeTier' | 'realm' | 'positionId'>;

/**
 * An exception is taken as a sign of an unsuitable seed and becomes null, so that the search can
 * go on.
 */
function tryGenerateNpc(request: WildRequest, seed: number): GeneratedNpc | null {
  try {
    return generateNpc({ ...request, seed, specialty: 'wudao', identity: 'wild_cultivator' });
  } catch {
    return null;
  }
}

/** Yields before every attempt. `finish` completes the generated NPC or rejects it. */
function* findMemberSteps(
  key: string,
  request: WildRequest,
  isLeader: boolean,
  finish: (npc: GeneratedNpc, seed: number) => boolean,
  attempts = MEMBER_ATTEMPTS,
): MemberSteps {
  for (let attempt = 0; attempt < attempts; attempt++) {
    yield;
    // Attempts use `key:0`, `key:1` and so on. The first seed that succeeds is found again on
    // every run, which makes the member repeatable.
    const seed = fnv1a32(`${key}:${attempt}`);
    const npc = tryGenerateNpc(request, seed);
    // `finish` changes the NPC in place and may replace its id, as for tides, so the fields are
    // read only afterwards.
    if (!npc || !finish(npc, seed)) continue;
    const { aptitudeTier, specialty, disciple } = npc;
    return { id: disciple.id, seed, aptitudeTier, specialty, isLeader, disciple };
  }
  return null;
}

/** Picks a realm deterministically by key. */
export function rollRealm(key: string, [lowest, highest]: RealmRange): number {
  // The roll depends on the key alone and is the same however often it is taken.
  return rollBetween(() => rollByKey(key), lowest, highest);
}

/**
 * For callers that have already settled the realm, such as lineups whose members share one.
 */
export function* generateMemberAtRealmSteps(
  key: string,
  danger: string,
  realm: number,
  isLeader: boolean,
  loadout: NpcLoadoutGrades,
): MemberSteps {
  // The aptitude tier depends on the loadout too, since the NPC must be able to use what it is
  // given.
  const request = {
    forceId: 'wild',
    aptitudeTier: getEnemyTier(realm, loadout),
    realm,
    positionId: isLeader ? 'wild_leader' : 'wild_combatant',
  };
  const member = yield* findMemberSteps(key, request, isLeader, (npc, seed) =>
    assignLoadout(npc, loadout, seed),
  );
  // Worth a warning, because one missing member can make a whole lineup fail.
  if (!member) {
    const role = isLeader ? '首领' : '敌人';
    console.warn(`[WorldNpcGenerator] 无法生成满足${danger}档配置的野外${role}：${key}`);
  }
  return member;
}

export function* generateMemberSteps(
  key: string,
  danger: string,
  isLeader: boolean,
  loadout: NpcLoadoutGrades,
  band: EnemyBand,
  variant: EnemyVariant,
  taskGrade?: Grade,
): MemberSteps {
  const isMartial = variant === 'martial';
  // A grade overrides danger in the choice of realms; danger then only appears in the warning.
  const range = taskGrade
    ? getTaskGradeNpcRealmRange(taskGrade, band, isMartial)
    : getTaskDangerNpcRealmRange(danger, band, isMartial);
  // Leader and follower of a group arrive with the same key. Role and band keep them apart, as in
  // `id:leader:strong` and `id:regular:regular`; otherwise their rolls and seeds would be linked.
  const roleKey = `${key}:${isLeader ? 'leader' : 'regular'}:${band}`;
  return yield* generateMemberAtRealmSteps(roleKey, danger, rollRealm(roleKey, range), isLeader, loadout);
}

/**
 * Returns true so that it can end a `finish` function: a beast is never rejected.
 */
function becomeBeast(disciple: DiscipleRecord): true {
  applyWildBeastForm(disciple, WILD_BEAST_BODY_STAT_MULTIPLIER);
  return true;
}

/** Generates a beast. From a certain realm on, it has human form and carries human weapons. */
export function* generateNonhumanMemberSteps(
  key: string,
  danger: string,
  isLeader: boolean,
  loadout: NpcLoadoutGrades,
  band: EnemyBand,
): MemberSteps {
  const realm = rollRealm(`${key}:realm`, getTaskDangerNpcRealmRange(danger, band, false));
  // These are generated and equipped like cultivators and only marked as creatures afterwards, so
  // unlike other beasts they can fail for lack of equipment.
  if (isYaoxiuRealm(realm)) {
    const member = yield* generateMemberAtRealmSteps(key, danger, realm, isLeader, loadout);
    if (member) member.disciple.worldCreatureKind = 'yaoxiu';
    return member;
  }
  // Without equipment to satisfy, the tier follows from the realm alone.
  const request = {
    forceId: 'wild',
    aptitudeTier: getEnemyTierOfRealm(realm),
    realm,
    positionId: isLeader ? 'wild_beast_leader' : 'wild_beast',
  };
  return yield* findMemberSteps(`${key}:beast`, request, isLeader, npc => becomeBeast(npc.disciple));
}

export function generateMemberAtRealm(
  ...args: Parameters<typeof generateMemberAtRealmSteps>
): WorldNpcGroupMember | null {
  return finishSteps(generateMemberAtRealmSteps(...args));
}

/** Creates one beast of a tide, with the id that the tide uses for it. */
export function createBeastTideCombatMember(
  tideGroupId: string,
  memberId: string,
  realm: number,
  speciesName: string,
  isLeader: boolean,
): WorldNpcGroupMember | null {
  // Generation gets a whole realm of at least 1: 3.8 becomes 3, and 0.4 becomes 1.
  const wholeRealm = Math.max(1, Math.floor(realm));
  const request = {
    forceId: 'beast_tide',
    aptitudeTier: getEnemyTierOfRealm(wholeRealm),
    realm: wholeRealm,
    positionId: isLeader ? 'beast_tide_leader' : 'beast_tide_minion',
  };
  // Runs before the member is assembled, so the member and its record carry the same id.
  const finish = ({ disciple }: GeneratedNpc) => {
    disciple.id = memberId;
    disciple.name = isLeader ? `${speciesName}王` : speciesName;
    return becomeBeast(disciple);
  };
  // Includes both ids, so beasts of one tide differ, while each comes out the same when it is
  // created again.
  const key = `${tideGroupId}:${memberId}:beast-tide`;
  return finishSteps(findMemberSteps(key, request, isLeader, finish, BEAST_TIDE_ATTEMPTS));
}
