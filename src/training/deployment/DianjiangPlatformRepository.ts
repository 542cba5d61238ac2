/*
 * Keeps the sect's saved teams and lets the rest of the game change them through checked calls.
 * Presets are stored by roster index, while callers pass and receive member ids, so resolveTeam
 * translates on the way in and toView on the way out, into copies. Reads go through getState,
 * which first clears out members who are gone from a loaded game. Changes made by callers end in
 * commit, whose flag separates configuration from what the autonomous runner writes. ensureStarted
 * has to run so that fallen members leave their teams.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { once } from '../../base/once';
import { toWholeNumber } from '../../base/rounding';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { TaskRepository } from '../../tasks/TaskRepository';
import {
  type DeploymentAutonomySettings,
  type DeploymentPreset,
  type DeploymentPresetView,
  type DeploymentSupplySlots,
  FIRST_AUTONOMOUS_ACTION_MONTHS,
  readAutonomy,
  readPresetName,
  readSupplySlots,
  setPresetMembers,
} from './DeploymentPreset';
import {
  DIANJIANG_PLATFORM_ID,
  type DianjiangPlatformState,
  dianjiangPlatformSection,
  getPresetCapacityAt,
  readPreset,
} from './DianjiangPlatformSection';

export const PRESET_IS_DEPLOYED = '编队正在行动，返宗后方可整编';
export const NO_MEMBER_SELECTED = '请至少选择一名成员';

export interface MemberSupplyPlan {
  readonly memberId: string;
  readonly supplies: DeploymentSupplySlots;
}

const getRosterCheck = perSave(() => ({ isDone: false }));

/** Also deletes the presets that are left empty. Returns whether anybody was removed. */
function removeMembers(state: DianjiangPlatformState, isGone: (rosterIndex: number) => boolean): boolean {
  // Collected before anything changes, because isGone no longer matches a preset once its members
  // are filtered. A preset that loses everybody has an undefined leader for a moment, until the
  // filter on the presets drops it.
  const affected = state.presets.filter(preset => preset.memberRosterIndices.some(isGone));
  for (const preset of affected) {
    setPresetMembers(
      preset,
      preset.memberRosterIndices.filter(index => !isGone(index)),
    );
  }
  state.presets = state.presets.filter(preset => preset.memberRosterIndices.length > 0);
  return affected.length > 0;
}

/** The first read of a loaded game drops the members who are gone. An empty roster proves nothing about them. */
function getState(): DianjiangPlatformState {
  const { state } = dianjiangPlatformSection;
  const check = getRosterCheck();
  if (!check.isDone && DiscipleRepository.getRuntimeRosterView().length > 0) {
    // Left unset while the roster is empty, so a read that comes too early is followed by a real
    // check later.
    check.isDone = true;
    removeMembers(state, index => {
      const member = DiscipleRepository.getByRosterIndex(index);
      return !member || isFallen(member);
    });
  }
  return state;
}

function findPreset(presetId: string | null): DeploymentPreset | undefined {
  return getState().presets.find(({ id }) => id === presetId);
}

function commit(isConfiguration = true): void {
  dianjiangPlatformSection.commit({ isConfiguration });
}

function toView(preset: DeploymentPreset): DeploymentPresetView {
  const { leaderRosterIndex, memberRosterIndices } = preset;
  // Members whose index no longer resolves are skipped, so the view can list fewer members than
  // the preset stores. If the leader is the missing one, the first member found takes the place,
  // and null remains when nobody is found.
  const memberIds = memberRosterIndices.flatMap(
    index => DiscipleRepository.getByRosterIndex(index)?.id ?? [],
  );
  // Field by field: the autonomy asks for views hundreds of times a month, and a rest pattern is slow.
  return {
    id: preset.id,
    name: preset.name,
    teamFormationTemplateId: preset.teamFormationTemplateId,
    nextAutonomousDecisionAtMonth: preset.nextAutonomousDecisionAtMonth,
    nextAutonomousExplorationAtMonth: preset.nextAutonomousExplorationAtMonth,
    autonomousStatus: preset.autonomousStatus,
    leaderId: DiscipleRepository.getByRosterIndex(leaderRosterIndex)?.id ?? memberIds[0] ?? null,
    memberIds,
    autonomy: { ...preset.autonomy },
    activeAutonomousTaskId: preset.activeAutonomousTaskId ?? null,
  };
}

/** The roster indices of a team that may form this preset, the leader first. */
function resolveTeam(
  presetId: string | null,
  memberIds: readonly string[],
  leaderId: string | null,
): ActionResult<number[]> {
  // A set keeps insertion order and drops repeats: members a, b, c with leader b become b, a, c. A
  // leader outside the list is ignored and the first member leads instead.
  const ids = new Set(
    leaderId !== null && memberIds.includes(leaderId) ? [leaderId, ...memberIds] : memberIds,
  );
  if (ids.size === 0) return refuse(NO_MEMBER_SELECTED);
  // Unknown ids vanish here, so a shorter list means that somebody selected is not in the roster.
  // Index 0 survives, as ?? replaces only null and undefined.
  const indices = [...ids].flatMap(id => DiscipleRepository.getRosterIndex(id) ?? []);
  if (indices.length < ids.size) return refuse('所选成员名册信息已变化，请重新选择');
  const fallen = indices.map(index => DiscipleRepository.getByRosterIndex(index)!).find(isFallen);
  if (fallen) return refuse(`${fallen.name}已经陨落，无法编入队伍`);
  // The preset being rebuilt may keep its own members; for a new one presetId is null and every
  // stored preset counts.
  for (const other of getState().presets) {
    const shared = other.memberRosterIndices.find(index => indices.includes(index));
    if (other.id === presetId || shared === undefined) continue;
    return refuse(`${DiscipleRepository.getByRosterIndex(shared)!.name}已编入“${other.name}”`);
  }
  return succeed(indices);
}

/** The deployment platform's presets: named teams with their duties and supply plans. A member is in at most one. */
export class DianjiangPlatformRepository {
  private static readonly listen = once(() => {
    GameTimeService.onMonthPassed(
      () => void BuildingRepository.resolveCompletedUpgrade(DIANJIANG_PLATFORM_ID),
      'DianjiangPlatformRepository',
    );
    DiscipleRepository.onFallen(({ id }) => DianjiangPlatformRepository.removeMemberFromAllPresets(id));
  });

  static ensureStarted(): void {
    DianjiangPlatformRepository.ensureInitialized();
    DianjiangPlatformRepository.listen();
  }

  static ensureInitialized(): void {
    getState();
  }

  static onChanged(listener: () => void): () => void {
    return dianjiangPlatformSection.onChanged(() => listener());
  }

  /** Like `onChanged`, but not for what the autonomous runner writes. */
  static onConfigurationChanged(listener: () => void): () => void {
    return dianjiangPlatformSection.onChanged(({ isConfiguration }) => isConfiguration && listener());
  }

  // Presets

  static getPresetCapacity(): number {
    return getPresetCapacityAt(BuildingRepository.getLevel(DIANJIANG_PLATFORM_ID));
  }

  static listPresets(): DeploymentPresetView[] {
    return getState().presets.map(toView);
  }

  static getPreset(presetId: string): DeploymentPresetView | null {
    const preset = findPreset(presetId);
    return preset ? toView(preset) : null;
  }

  static getMembers({ memberIds }: Pick<DeploymentPresetView, 'memberIds'>): DiscipleRecord[] {
    return memberIds.flatMap(id => DiscipleRepository.getById(id) ?? []);
  }

  /** Only autonomous actions carry a preset's id; sending its members by hand doesn't deploy it. */
  static hasActiveDeployment(presetId: string): boolean {
    return TaskRepository.getActiveRuntimeView().some(task => task.headquartersPresetId === presetId);
  }

  /** Creates a preset when `presetId` is null, otherwise rebuilds that one. A plate of another class is left out. */
  static savePreset(
    presetId: string | null,
    name: string,
    memberIds: readonly string[],
    leaderId: string | null,
    plateId: string | null = null,
  ): ActionResult<{ presetId: string }> {
    // All refusals come before the first write, so a refused call leaves the stored teams and the
    // sequence alone.
    const state = getState();
    if (presetId !== null && DianjiangPlatformRepository.hasActiveDeployment(presetId)) {
      return refuse(PRESET_IS_DEPLOYED);
    }
    const team = resolveTeam(presetId, memberIds, leaderId);
    if (!team.ok) return team;
    const fields = {
      name: readPresetName(name, state.sequence),
      leaderRosterIndex: team.value[0],
      teamFormationTemplateId: findTeamPlate(plateId)?.productId ?? null,
    };
    let preset = findPreset(presetId);
    if (preset) {
      // Object.assign returns the same preset with its new leader already set. As that leader is
      // the first of the team, setPresetMembers keeps it and merely drops the plans of those who
      // left.
      setPresetMembers(Object.assign(preset, fields), team.value);
    } else {
      if (presetId !== null) return refuse('该编队已不存在');
      if (state.presets.length >= DianjiangPlatformRepository.getPresetCapacity()) {
        return refuse('点将台编队预设位已满');
      }
      // The sequence is written in base 36: 35 gives deployment_z, 36 gives deployment_10.
      // readPreset still receives the old number from the postfix increment below, and removing a
      // preset doesn't lower the sequence, so a later preset gets a different id.
      const id = `deployment_${state.sequence.toString(36)}`;
      const stored = { ...fields, id, memberRosterIndices: team.value };
      preset = readPreset(stored, state.sequence++, GameTimeService.totalMonths);
      state.presets.push(preset);
    }
    commit();
    return succeed({ presetId: preset.id });
  }

  /** False while the preset is deployed. */
  static removePreset(presetId: string): boolean {
    const state = getState();
    // A running task still carries the preset's id, so the preset must outlive it.
    if (!findPreset(presetId) || DianjiangPlatformRepository.hasActiveDeployment(presetId)) return false;
    state.presets = state.presets.filter(({ id }) => id !== presetId);
    commit();
    return true;
  }

  /** For a member who falls or leaves the sect. Call it while the member still has a roster index. */
  static removeMemberFromAllPresets(memberId: string): void {
    // A member without a roster index matches no stored number, so nothing changes and nothing is
    // committed.
    const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
    if (removeMembers(getState(), index => index === rosterIndex)) commit();
  }

  // Supply plans

  /** A copy of the member's plan; null without one. */
  static getMemberSupplies(memberId: string): DeploymentSupplySlots | null {
    const { presets } = getState();
    const rosterIndex = presets.length > 0 ? DiscipleRepository.getRosterIndex(memberId) : null;
    if (rosterIndex === null) return null;
    const plan = presets.find(preset => preset.memberSupplies[rosterIndex])?.memberSupplies[rosterIndex];
    return plan ? readSupplySlots(plan) : null;
  }

  static setMemberSupplies(presetId: string, memberId: string, supplies: DeploymentSupplySlots): boolean {
    return DianjiangPlatformRepository.setMembersSupplies(presetId, [{ memberId, supplies }]);
  }

  /** Writes all plans, or none if one of the members isn't in the preset. */
  static setMembersSupplies(presetId: string, plans: readonly MemberSupplyPlan[]): boolean {
    const preset = findPreset(presetId);
    // -1 marks an unknown member. It isn't among the preset's members, so the membership test
    // fails and the whole batch is turned down before the first plan is written.
    const indices = plans.map(({ memberId }) => DiscipleRepository.getRosterIndex(memberId) ?? -1);
    if (!preset || plans.length === 0) return false;
    if (!indices.every(index => preset.memberRosterIndices.includes(index))) return false;
    for (const [place, { supplies }] of plans.entries()) {
      // Copied, so later changes to the caller's object don't reach the save. readSupplySlots also
      // cuts or pads both lists to the fixed slot count.
      preset.memberSupplies[indices[place]] = readSupplySlots(supplies);
    }
    commit();
    return true;
  }

  // Autonomy

  static setAutonomy(presetId: string, settings: DeploymentAutonomySettings): boolean {
    const preset = findPreset(presetId);
    if (!preset) return false;
    // readAutonomy builds a new object, so this reference still holds the old flags for the
    // comparison.
    const before = preset.autonomy;
    preset.autonomy = readAutonomy(settings);
    const isSwitchedOn = (flag: keyof DeploymentAutonomySettings) => preset.autonomy[flag] && !before[flag];
    // Only a switch from off to on starts a wait. Turning on the master switch in month 20 puts
    // both dates at 26; turning on just explore moves the exploration date alone, and saving
    // unchanged settings moves neither.
    const firstMonth = GameTimeService.totalMonths + FIRST_AUTONOMOUS_ACTION_MONTHS;
    if (isSwitchedOn('enabled')) preset.nextAutonomousDecisionAtMonth = firstMonth;
    if (isSwitchedOn('enabled') || isSwitchedOn('explore')) {
      preset.nextAutonomousExplorationAtMonth = firstMonth;
    }
    commit();
    return true;
  }

  static updateAutonomousState(
    presetId: string,
    taskId: string | null,
    nextDecisionMonth: number,
    statusText: string,
  ): void {
    const preset = findPreset(presetId);
    if (!preset) return;
    // Without this test, a report of the same state would still alert the listeners. An absent
    // task id counts as null.
    const isUnchanged =
      (preset.activeAutonomousTaskId ?? null) === taskId &&
      preset.nextAutonomousDecisionAtMonth === nextDecisionMonth &&
      preset.autonomousStatus === statusText;
    if (isUnchanged) return;
    // The field is optional in the save, so no task means no key; toView turns that back into
    // null.
    if (taskId === null) delete preset.activeAutonomousTaskId;
    else preset.activeAutonomousTaskId = taskId;
    preset.nextAutonomousDecisionAtMonth = nextDecisionMonth;
    preset.autonomousStatus = statusText;
    // Marked as no configuration, so onConfigurationChanged stays quiet while onChanged still
    // fires.
    commit(false);
  }

  static updateExplorationSchedule(presetId: string, month: number): void {
    const preset = findPreset(presetId);
    const dueMonth = toWholeNumber(month);
    // NaN and infinities are turned down, as is a date that is already set once converted to a
    // whole number, so repeated calls don't commit.
    if (!preset || !Number.isFinite(month) || preset.nextAutonomousExplorationAtMonth === dueMonth) return;
    preset.nextAutonomousExplorationAtMonth = dueMonth;
    commit(false);
  }
}
