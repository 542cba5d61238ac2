/*
 * Drives the current tide and tells the rest of the game about it. Three signals set it going: a
 * passed month, a change on the task board and the end of a battle. Changes to an active tide go
 * through `update`, which hands them to a fresh `TidePass` and then sends at most one
 * notification; without an active tide the month goes to the schedule instead. The remaining
 * methods read the groups for the map and the panels. `ensureStarted` has to be called before the
 * signals are heard.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { interpolate, type MapPoint } from '../../base/MapPoint';
import { once } from '../../base/once';
import { clamp } from '../../base/rounding';
import type { TaskCombatOutcome } from '../../combat/task/TaskCombatResult';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import { finishSteps, type Steps } from '../../core/time/steps';
import { getMonthsUntil } from '../../core/time/timePoints';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { findCellName, getCellPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getEventDisplayName, isInPlay } from './BeastTideRules';
import { type BattleMethod, TidePass } from './TidePass';
import { getLeaderBeast } from './tideBeasts';
import { findTideGroup, getActiveTide, listGroupBeasts, listGroupBeastsSteps } from './tideGroups';
import { scheduleSteps } from './tideSchedule';
import type { BeastTideEvent, BeastTideGroup } from './WorldBeastTideState';

const LABEL = 'WorldBeastTideService';

export interface BeastTideChange {
  /** A `phase` concerns the schedule or the notice. */
  readonly kind: 'phase' | 'omen' | 'move' | 'battle' | 'resolved';
  /** The cells that the herds have laid waste or taken. */
  readonly changedCellIds: readonly string[];
  /** The sect has lost land. */
  readonly playerTerritoryChanged: boolean;
}

/** Herds that march through the sect's land on fixed routes, and take every cell that nobody holds against them. */
export class WorldBeastTideService {
  private static readonly listeners = new ListenerSet<BeastTideChange>(LABEL);
  /**
   * True while a pass is changing the tide. `followBattles` looks at it to ignore the board
   * changes that the pass causes itself.
   */
  private static isUpdating = false;

  /**
   * Wrapped in `once`, so calling `ensureStarted` repeatedly does not register the listeners twice
   * and settle a month or a battle two times.
   */
  private static readonly subscribe = once(() => {
    GameTimeService.onMonthPassed(() => runStepsInSettlement(this.monthSteps(), LABEL), LABEL);
    TaskRepository.onBoardChanged(() => this.followBattles());
    WorldRealtimeCombatService.onBattleEnded(({ task, result }) => {
      // The task tells whether the herd was fought by a garrison or by interceptors; the word
      // chosen here reaches the pass as the method of the battle.
      const method = task.beastTideDefense ? '守御' : '阻击';
      this.settleRealtimeBattle(task.id, task.targetId, result.outcome, method);
    });
  });

  static ensureStarted(): void {
    this.subscribe();
    // Outside a settlement one advance is run to its end at once, so something already due need
    // not wait for the next month. During a settlement it is skipped, as the month's own steps are
    // under way.
    if (!GameTimeService.isMonthSettlementInProgress()) finishSteps(this.advanceSteps());
  }

  static onChanged(listener: (change: BeastTideChange) => void): () => void {
    return this.listeners.add(listener);
  }

  static readonly getEventDisplayName = getEventDisplayName;

  static readonly getActiveEvent = getActiveTide;

  static getPendingTideNotice(): BeastTideEvent | null {
    const event = this.getActiveEvent();
    // The older flag counts only where the newer one is absent. A stored `false` in
    // `noticeAcknowledged` therefore keeps the notice pending whatever the other flag says.
    return (event?.noticeAcknowledged ?? event?.largeNoticeAcknowledged) ? null : event;
  }

  static acknowledgeTideNotice(tideId: string): boolean {
    const event = this.getPendingTideNotice();
    // The id must be that of the pending notice, so a panel left open from an earlier tide cannot
    // acknowledge a new one. A second call for the same tide returns false and notifies nobody.
    if (event?.id !== tideId) return false;
    event.noticeAcknowledged = true;
    if (event.scale === 'large') event.largeNoticeAcknowledged = true;
    this.notify('phase');
    return true;
  }

  // Groups

  static readonly getGroup = findTideGroup;

  static listVisibleGroups(): BeastTideGroup[] {
    return this.getActiveEvent()?.groups.filter(isInPlay) ?? [];
  }

  static getLeader(group: BeastTideGroup): DiscipleRecord | null {
    return getLeaderBeast(group)?.disciple ?? null;
  }

  static readonly getGroupCombatMembers = listGroupBeasts;

  static getGroupMembers(group: BeastTideGroup): DiscipleRecord[] {
    return this.getGroupCombatMembers(group).map(({ disciple }) => disciple);
  }

  static getGroupPosition(group: BeastTideGroup, month = GameTimeService.getExactMonth()): MapPoint | null {
    const { status, routeCellIds, routeIndex, moveStartedAtMonth, nextMoveAtMonth } = group;
    const here = getCellPoint(group.currentCellId);
    const next = status === 'marching' ? getCellPoint(routeCellIds[routeIndex + 1]) : null;
    // The part of the leg already covered: from month 10 to 14, month 11 gives 0.25. The lower
    // bound of 0.001 avoids dividing by zero on an empty leg, and the clamp below keeps the herd
    // between its two cells when the month lies outside the leg.
    const share = (month - moveStartedAtMonth) / Math.max(0.001, nextMoveAtMonth - moveStartedAtMonth);
    // Without a next point, as for a herd that is fighting or on its last cell, the position is
    // simply the current cell.
    return here && next ? interpolate(here, next, clamp(share, 0, 1)) : here;
  }

  static getGroupStageText(group: BeastTideGroup): string {
    const event = this.getActiveEvent();
    if (!event) return '兽群已散';
    if (event.status === 'omen' || group.status === 'omen')
      return `躁动预兆 · ${getMonthsUntil(event.beginsAtMonth)}月后出现`;
    if (group.status === 'engaged')
      return group.engagementKind === 'defense' ? '驻军守御中' : '本宗队伍阻击中';
    if (group.status !== 'marching') return group.status === 'defeated' ? '已经击溃' : '已经离境';
    // On the last cell the next move leads out of the land: with three cells, index 2 reads as
    // leaving and index 1 as reaching the next cell.
    const goal = group.routeIndex >= group.routeCellIds.length - 1 ? '离境' : '抵达下一格';
    return `行进中 · 约${getMonthsUntil(group.nextMoveAtMonth)}月${goal}`;
  }

  static getRouteLocationNames({ routeCellIds }: BeastTideGroup): string[] {
    return routeCellIds.map(id => findCellName(id) ?? id);
  }

  /** Defeats the group or lets it march on. False unless it is engaged with this commission. */
  static settleRealtimeBattle(
    taskId: string,
    groupId: string,
    outcome: TaskCombatOutcome,
    method: BattleMethod,
  ): boolean {
    const group = this.getGroup(groupId);
    // A report from a battle that the group is no longer engaged in, or for a group that can't be
    // found, changes nothing.
    if (group?.engagedTaskId !== taskId) return false;
    this.update('battle', pass => pass.endBattle(group, outcome, method));
    return true;
  }

  private static *monthSteps(): Steps<void> {
    // Advancing comes first, so that the beasts of a tide raised this very month are generated
    // below as well.
    yield* this.advanceSteps();
    // Generating a whole herd when its battle begins would stall that frame.
    for (const group of this.listVisibleGroups()) yield* listGroupBeastsSteps(group);
  }

  private static *advanceSteps(): Steps<void> {
    const save = getCurrentSave();
    const cells = WorldMapCellData.shared;
    if (!save || !cells) return;
    // Battles are settled before the active tide is looked up. If that ends the tide, this month
    // already goes to the schedule and not to a march.
    this.followBattles();
    if (this.getActiveEvent()) {
      this.update('move', pass => pass.march());
    } else {
      const kind = yield* scheduleSteps(save, cells, GameTimeService.totalMonths);
      if (kind) this.notify(kind);
    }
  }

  private static followBattles(): void {
    // The pass itself changes commissions, and must not be entered again by the board's listener.
    if (!this.isUpdating) this.update('battle', pass => pass.followBattles());
  }

  private static update(kind: 'move' | 'battle', change: (pass: TidePass) => void): void {
    const event = this.getActiveEvent();
    const cells = WorldMapCellData.shared;
    if (!event || !cells) return;
    const pass = new TidePass(getCurrentSave()!, cells, event);
    this.isUpdating = true;
    // The flag is cleared even when the change throws; otherwise `followBattles` would stay
    // switched off from then on.
    try {
      change(pass);
    } finally {
      this.isUpdating = false;
    }
    // The end of the tide takes the place of the given kind, so listeners hear of one pass once. A
    // pass that changed nothing stays silent.
    if (pass.endIfOver()) this.notify('resolved', pass);
    else if (pass.hasChanged) this.notify(kind, pass);
  }

  /**
   * Without a pass, as for the schedule and the notice, the change names no cells and no lost
   * land. The ids are copied, so a listener's list is not tied to the pass.
   */
  private static notify(kind: BeastTideChange['kind'], pass?: TidePass): void {
    this.listeners.notify({
      kind,
      changedCellIds: [...(pass?.changedCellIds ?? [])],
      playerTerritoryChanged: pass?.playerTerritoryChanged ?? false,
    });
  }
}
