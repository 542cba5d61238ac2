/*
 * Assembles whole lineups for commissions: equals, a boss with equal followers, or the tutorial
 * beast. Equals are generated one after another at a shared realm and then given the combat
 * profile of the median member. Whether their power is close enough is for the caller to check
 * with `hasBalancedTaskCombatPower`. Failure is reported as an empty list, never as a shorter
 * lineup.
 */
import { compareIds } from '../../base/collation';
import type { Grade } from '../../base/Grade';
import { rollByKey } from '../../base/random';
import type { Steps } from '../../core/time/steps';
import { NO_PENDING_GONGFA } from '../../members/clearedFields';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { applyWildBeastForm } from '../../members/npc/WorldCreatureCombatRules';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import {
  type DangerLoadouts,
  type EnemyBand,
  type EnemyVariant,
  getTaskGradeNpcRealmRange,
  type NpcLoadoutGrades,
} from '../terrain/TaskDangerRules';
import { generateMemberAtRealm, generateMemberAtRealmSteps, rollRealm } from './GroupMembers';
import type { WorldNpcGroupMember } from './WorldNpcGroup';

/**
 * A roll of 0.69 gives the regular band, 0.7 already the strong one.
 */
const REGULAR_BAND_CHANCE = 0.7;
/** The maximum power ratio between the strongest and the weakest of a balanced lineup. */
const HIGHEST_POWER_RATIO = 1.01;

/**
 * `highestWudao` is a ceiling, not a fixed value: a skill of 35 drops to 20, one of 12 stays.
 */
const INJURED_BEAST = {
  name: '受伤的低阶山兽',
  bodyMultiplier: 0.7,
  highestWudao: 20,
  loadout: { gongfa: 'common', weapon: 'common', shentong: null } satisfies NpcLoadoutGrades,
};

export function rollBand(key: string): EnemyBand {
  return rollByKey(key) < REGULAR_BAND_CHANCE ? 'regular' : 'strong';
}

/** Copies what determines combat power, but not portrait, name or age. */
function copyCombatProfile(from: DiscipleRecord, to: DiscipleRecord): void {
  to.realm = from.realm;
  to.realmCeiling = from.realmCeiling;
  to.spiritRootId = from.spiritRootId;
  to.currentGongfaId = from.currentGongfaId;
  to.boneRoot = from.boneRoot;
  to.insight = from.insight;
  to.skills.wudao = from.skills.wudao;
  // Copied one by one, so that no two members share a talent object.
  to.talents = from.talents.map(talent => ({ ...talent }));
  to.equippedWeaponProductId = from.equippedWeaponProductId;
  to.equippedActiveShentongId = from.equippedActiveShentongId;
  to.worldCreatureKind = from.worldCreatureKind;
  to.innateBodyStatMultiplier = from.innateBodyStatMultiplier;
  Object.assign(to, NO_PENDING_GONGFA);
  // A weapon instance and current HP belong to one person, so both are cleared rather than copied.
  to.equippedWeaponInstanceId = null;
  to.currentHp = null;
}

/** Gives every member the combat profile of the median one. */
export function normalizeBalancedCombatProfiles(members: readonly WorldNpcGroupMember[]): void {
  if (members.length < 2) return;
  // Ties are settled by id, so the reference doesn't depend on the order of the list.
  const byPower = members
    .map(member => ({ member, power: calculateDiscipleCombatPower(member.disciple) }))
    .sort((a, b) => a.power - b.power || compareIds(a.member.id, b.member.id));
  // An even count takes the upper of the two middle members: powers of 90, 100, 110 and 130 make
  // 110 the reference.
  const reference = byPower[Math.floor(members.length / 2)].member;
  for (const member of members) {
    if (member !== reference) copyCombatProfile(reference.disciple, member.disciple);
  }
}

export function hasBalancedTaskCombatPower(members: readonly WorldNpcGroupMember[]): boolean {
  // A single member has nobody to differ from and passes without a look at its power; an empty
  // list fails.
  if (members.length < 2) return members.length === 1;
  const powers = members.map(member => calculateDiscipleCombatPower(member.disciple));
  const weakest = Math.min(...powers);
  // With 1000 as the weakest, 1005 passes and 1011 fails. A power of zero is refused, since a
  // ratio means nothing there.
  return weakest > 0 && Math.max(...powers) <= weakest * HIGHEST_POWER_RATIO;
}

/** Generates equals at one realm, with the leader last. Produces no lineup if any member fails to generate. */
export function* generateBalancedTaskMembersSteps(
  id: string,
  danger: string,
  count: number,
  loadout: NpcLoadoutGrades,
  variant: EnemyVariant,
  grade: Grade,
): Steps<WorldNpcGroupMember[]> {
  // Band and realm are rolled once for all; different realms would pull the members apart before
  // they are levelled.
  const range = getTaskGradeNpcRealmRange(grade, rollBand(`${id}:danger-band`), variant === 'martial');
  const realm = rollRealm(`${id}:shared-realm`, range);
  const members: WorldNpcGroupMember[] = [];
  for (let index = 0; index < count; index++) {
    // A lineup of one consists of its leader.
    const isLeader = index === count - 1;
    const member = yield* generateMemberAtRealmSteps(
      `${id}:member:${index}`,
      danger,
      realm,
      isLeader,
      loadout,
    );
    if (!member) return [];
    members.push(member);
  }
  // Needs the complete list, because the median is unknown before. Ids and leadership are not
  // touched.
  normalizeBalancedCombatProfiles(members);
  return members;
}

/** Generates equal followers and then their boss. Produces no lineup if any member fails to generate. */
export function* generateBossTaskMembersSteps(
  id: string,
  danger: string,
  count: number,
  { regular, leader }: DangerLoadouts,
  variant: EnemyVariant,
  grade: Grade,
): Steps<WorldNpcGroupMember[]> {
  // A count of 1 gives no followers. The empty list then equals the wanted number and doesn't
  // count as a failure, so the boss stands alone.
  const followerCount = Math.max(0, count - 1);
  const followers = yield* generateBalancedTaskMembersSteps(
    `${id}:followers`,
    danger,
    followerCount,
    regular,
    variant,
    grade,
  );
  if (followers.length < followerCount) return [];
  // The balanced lineup marks its last member as leader, but here that role belongs to the boss.
  for (const follower of followers) follower.isLeader = false;

  // Without a loadout for leaders, the boss gets the regular band and equipment and stands out
  // only by its role.
  const range = getTaskGradeNpcRealmRange(grade, leader ? 'strong' : 'regular', variant === 'martial');
  const realm = rollRealm(`${id}:leader-realm`, range);
  const boss = yield* generateMemberAtRealmSteps(`${id}:leader`, danger, realm, true, leader ?? regular);
  return boss ? [...followers, boss] : [];
}

/** Generates the single tutorial beast, which a new sect's fighters always beat. */
export function generateOpeningAidTutorialMembers(
  id: string,
  danger: string,
  count: number,
): WorldNpcGroupMember[] {
  // The story has one beast. For any other count, the empty list fails the caller's check of the
  // member count.
  if (count !== 1) return [];
  const { name, bodyMultiplier, highestWudao, loadout } = INJURED_BEAST;
  const beast = generateMemberAtRealm(`${id}:injured-beast`, danger, 0, true, loadout);
  if (!beast) return [];
  const { disciple } = beast;
  // The beast is generated as an equipped fighter first, so form, name and the lower skill have to
  // be applied afterwards.
  applyWildBeastForm(disciple, bodyMultiplier);
  disciple.name = name;
  disciple.skills.wudao = Math.min(highestWudao, disciple.skills.wudao);
  // No current HP is stored: the injury shows in the weaker body, not in missing health.
  disciple.currentHp = null;
  return [beast];
}
