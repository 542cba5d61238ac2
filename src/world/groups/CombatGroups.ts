/*
 * Turns a cell and its danger, or a graded commission, into an enemy group stored in
 * `wildNpcGroups` of the current save. The request is first reduced to an id: a group already
 * stored under it is reused, otherwise members are generated from keys built on that id, so the
 * same request repeats the same rolls. Generation can pause between steps, and the game may change
 * meanwhile. The save and the store are therefore checked again before anything is written.
 */
import type { Grade } from '../../base/Grade';
import { fnv1a32 } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { sumPower } from '../../members/stats/CombatPowerService';
import { isOwnCell } from '../cells/cellLookup';
import type { WorldCell } from '../cells/WorldCell';
import {
  type DangerLoadouts,
  type EnemyVariant,
  resolveDangerLoadouts,
  TASK_GRADE_LOADOUT_DANGER,
} from '../terrain/TaskDangerRules';
import type { CellFacts } from './CellFacts';
import { generateMemberSteps } from './GroupMembers';
import {
  generateBalancedTaskMembersSteps,
  generateBossTaskMembersSteps,
  generateOpeningAidTutorialMembers,
  hasBalancedTaskCombatPower,
  rollBand,
} from './TaskLineups';
import type { WorldNpcGroup, WorldNpcGroupMember } from './WorldNpcGroup';

/** The enemy lineup of a commission. */
export interface TaskFormation {
  /**
   * Must contain more than spaces; its hash is part of the group's id.
   */
  identityKey: string;
  /** 1 to 8 */
  memberCount: number;
  /**
   * `balanced` asks for members of nearly equal combat power, `boss` for equal followers and one
   * leader.
   */
  kind: 'balanced' | 'boss';
}

export interface CombatGroupOptions {
  /**
   * Without it, a request for one of the player's own cells gives null.
   */
  allowPlayerTerritory?: boolean;
  /** `standard` when absent. */
  variant?: EnemyVariant;
  /**
   * Takes the place of danger when loadout and realm are chosen. Required whenever `taskFormation`
   * is given.
   */
  taskGrade?: Grade;
  /** Lets commissions of one grade meet different enemies on one cell. */
  taskIdentityKey?: string;
  /**
   * Has its own identity key, so `taskIdentityKey` is ignored when this is present.
   */
  taskFormation?: TaskFormation;
  /**
   * Has an effect only together with `taskFormation`, whose member count must then be 1.
   */
  openingAidTutorialCombat?: boolean;
}

/** A resolved request: everything that determines the group's id and members. */
interface GroupPlan {
  readonly id: string;
  /**
   * With a grade, it no longer affects strength; it is still recorded on the group and named in
   * warnings.
   */
  readonly danger: string;
  readonly variant: EnemyVariant;
  readonly grade: Grade | undefined;
  readonly formation: TaskFormation | undefined;
  readonly isOpeningAid: boolean;
}

const LARGEST_FORMATION = 8;

/**
 * An entry whose member list is empty counts as absent, so its lineup can be generated again.
 * Defeat is not considered here.
 */
export function getExistingGroup(groupId: string): WorldNpcGroup | null {
  const group = getCurrentSave()?.world.wildNpcGroups?.[groupId];
  return group && Array.isArray(group.members) && group.members.length > 0 ? group : null;
}

export function getGroupCombatPower(group: Pick<WorldNpcGroup, 'members'>): number {
  return sumPower(group.members.map(({ disciple }) => disciple));
}

/**
 * Checks at run time what the types promise. Counts 1 and 8 pass; 0, 2.5 and 9 fail.
 */
function isValidFormation({ identityKey, memberCount, kind }: TaskFormation): boolean {
  return (
    Number.isInteger(memberCount) &&
    memberCount >= 1 &&
    memberCount <= LARGEST_FORMATION &&
    typeof identityKey === 'string' &&
    identityKey.trim() !== '' &&
    (kind === 'balanced' || kind === 'boss')
  );
}

/**
 * Keeps free text, which may contain colons, out of the ids.
 */
const hashText = (text: string) => fnv1a32(text).toString(36);

/**
 * The id is both the storage key in the save and the root of the random keys, so a changed format
 * orphans stored groups and produces other enemies. Danger 中 on `cell_1` gives
 * `wild:realm-v2:cell_1:中`. Commission ids leave danger out, because their grade decides the
 * strength.
 */
function createGroupId(cellId: string, danger: string, options: CombatGroupOptions): string {
  const { variant = 'standard', taskGrade, taskIdentityKey = '', taskFormation } = options;
  if (taskFormation) {
    const { kind, memberCount, identityKey } = taskFormation;
    return `wild:task-lineup-v2:${taskGrade}:${variant}:${kind}:${memberCount}:${hashText(identityKey)}:${cellId}`;
  }
  if (taskGrade) {
    // A blank identity key falls back to the cell id, so such commissions of one grade and variant
    // share a group on that cell.
    return `wild:task-threat-v1:${taskGrade}:${variant}:${hashText(taskIdentityKey.trim() || cellId)}:${cellId}`;
  }
  return `wild:${variant === 'standard' ? 'realm-v2' : 'martial-max-grade-v4'}:${cellId}:${danger}`;
}

function* generateFormationSteps(
  { id, danger, variant, grade, isOpeningAid }: GroupPlan,
  { kind, memberCount }: TaskFormation,
  loadouts: DangerLoadouts,
): Steps<WorldNpcGroupMember[]> {
  // Calling a generator function runs none of its body, so this lineup costs nothing when the
  // tutorial takes the other path below.
  const lineup =
    kind === 'boss'
      ? generateBossTaskMembersSteps(id, danger, memberCount, loadouts, variant, grade!)
      : generateBalancedTaskMembersSteps(id, danger, memberCount, loadouts.regular, variant, grade!);
  const members = isOpeningAid ? generateOpeningAidTutorialMembers(id, danger, memberCount) : yield* lineup;
  // The generators report failure as an empty list, which ends up here. Returning an empty list in
  // turn keeps the caller from storing a partial lineup.
  if (members.length !== memberCount) {
    console.warn(
      `[WorldNpcGenerator] 任务敌群人数不足：${id}，需要 ${memberCount} 人，实际 ${members.length} 人`,
    );
    return [];
  }
  // Boss lineups skip this check, since their leader is meant to stand out.
  if (kind === 'balanced' && !hasBalancedTaskCombatPower(members)) {
    console.warn(`[WorldNpcGenerator] 任务敌群逐人战力校准失败：${id}`);
    return [];
  }
  return members;
}

/** Generates one enemy on a safe cell, or a leader and a follower on a dangerous one. */
function* generateThreatSteps(
  { id, danger, variant, grade }: GroupPlan,
  { regular, leader }: DangerLoadouts,
): Steps<WorldNpcGroupMember[]> {
  if (!leader) {
    // The band has a key of its own, so this roll is separate from the member's realm roll.
    const band = rollBand(`${id}:danger-band`);
    const loner = yield* generateMemberSteps(id, danger, false, regular, band, variant, grade);
    return loner ? [loner] : [];
  }
  // The leader comes first because there is no group without one, while a missing follower is
  // tolerated. Both may use the same id as key, since role and band are added to it later.
  const head = yield* generateMemberSteps(id, danger, true, leader, 'strong', variant, grade);
  if (!head) return [];
  const follower = yield* generateMemberSteps(id, danger, false, regular, 'regular', variant, grade);
  return follower ? [follower, head] : [head];
}

function* generateGroupMembersSteps(plan: GroupPlan): Steps<WorldNpcGroupMember[]> {
  const { danger, variant, grade, formation } = plan;
  // A graded request looks up its loadout through the danger assigned to the grade, not through
  // the cell's danger.
  const loadouts = resolveDangerLoadouts(grade ? TASK_GRADE_LOADOUT_DANGER[grade] : danger, variant);
  if (formation) return yield* generateFormationSteps(plan, formation, loadouts);
  return yield* generateThreatSteps(plan, loadouts);
}

/** A stored lineup is reused only while it is intact. */
function isIntact({ members }: WorldNpcGroup, formation: TaskFormation | undefined): boolean {
  // Groups without a formation have no fixed size, so any that still has members will do.
  if (!formation) return true;
  return (
    members.length === formation.memberCount &&
    (formation.kind !== 'balanced' || hasBalancedTaskCombatPower(members))
  );
}

/**
 * Returns the enemies of a cell or of a commission there, generated deterministically on first request. Null if the
 * cell can't hold a group, or if another game was loaded during generation.
 */
export function* getOrCreateCombatGroupSteps(
  cellData: Pick<CellFacts, 'getDisplayName'>,
  cell: WorldCell,
  danger: string,
  options: CombatGroupOptions = {},
): Steps<WorldNpcGroup | null> {
  // Kept for comparison after generation, when another save may be current.
  const save = getCurrentSave();
  if (!save || cell.isWater) return null;
  if (isOwnCell(cell) && !options.allowPlayerTerritory) return null;

  const { variant = 'standard', taskGrade: grade, taskFormation: formation } = options;
  // The grade is checked here so that the lineup generators can rely on having one.
  if (formation && (!grade || !isValidFormation(formation))) {
    const { identityKey, memberCount } = formation;
    console.warn(`[WorldNpcGenerator] 非法任务战斗编组：${identityKey || '(empty)'} / ${memberCount}`);
    return null;
  }
  const id = createGroupId(cell.id, danger, options);
  const stored = getExistingGroup(id);
  // A damaged lineup is not replaced: the request gives null and the stored group stays as it is.
  if (stored) return isIntact(stored, formation) ? stored : null;

  // Read before the first pause, so that its cleanup mark still counts if the entry is gone when
  // generation ends.
  const emptied = save.world.wildNpcGroups?.[id];
  const isOpeningAid = options.openingAidTutorialCombat === true;
  const members = yield* generateGroupMembersSteps({ id, danger, variant, grade, formation, isOpeningAid });
  // Writing into a save that is no longer current would lose the group, and its caller would fight
  // enemies the loaded game doesn't know.
  if (members.length === 0 || getCurrentSave() !== save) return null;
  // Another request for this id may have finished during a pause. Its group wins, so that both
  // callers hold the same object.
  const storedMeanwhile = getExistingGroup(id);
  if (storedMeanwhile) return storedMeanwhile;

  const group: WorldNpcGroup = {
    id,
    cellId: cell.id,
    locationName: cellData.getDisplayName(cell),
    danger,
    createdAtMonth: GameTimeService.totalMonths,
    members,
  };
  if (grade) group.taskGrade = grade;
  // The collection is created only now, so a failed generation leaves the save unchanged.
  const groups = (save.world.wildNpcGroups ??= {});
  // Groups that were permanent in older saves stay exempt from cleanup when they are regenerated.
  const wasKept = [emptied, groups[id]].some(entry => entry && entry.taskCleanupVersion !== 1);
  // With no earlier entry, `wasKept` is false and the mark is set. One earlier entry without the
  // mark is enough to leave it off.
  if (grade && !wasKept) group.taskCleanupVersion = 1;
  groups[id] = group;
  return group;
}
