/*
 * Runs one evaluation of the autonomous sources as generators, so that the caller can spread the
 * work over many small steps. Defences work on their own list of threats, while the other duties
 * list the threats anew and use them to hold sources back. Since the game can change at every
 * yield, orders are read again after it and the shared round is refreshed before its tasks are
 * consulted. A source only receives a call to act once its orders, schedule and running tasks
 * allow it.
 */
import { compareIds } from '../../base/collation';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { TaskRepository } from '../../tasks/TaskRepository';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldState } from '../../world/WorldState';
import { WorldConquestCenter } from '../conquest/WorldConquestCenter';
import { WorldTerritoryBuildingService } from '../territory/WorldTerritoryBuildingService';
import { type AutonomousSource, NEVER, type SourceOrders } from './AutonomousSource';
import { BranchSource } from './branches/BranchSource';
import { PlayerHeadquartersAutonomyService } from './presets/PlayerHeadquartersAutonomyService';
import { PresetSource } from './presets/PresetSource';
import { findExplorationTarget, listConquestTargets } from './targets';
import { isHeldByGarrison, isThreatened, listDefenseTargets, needsDefenders, type Threat } from './threats';
import { WorldAdventureService } from './WorldAdventureService';
import { AutonomousActionRound } from './WorldAutonomousRules';

/** Gives every preset and branch sect its turn: at threats first, then adventures, conquests and explorations. */
export class EvaluationPass {
  private readonly round: AutonomousActionRound;
  private readonly isReachable: (cell: WorldCell) => boolean;
  /**
   * The list is fixed when the pass is created, presets before branch sects, and conquests follow
   * this order. A source that disappears later stays listed but returns no orders and is passed
   * over.
   */
  private readonly sources: readonly AutonomousSource[] = [
    ...DianjiangPlatformRepository.listPresets().map(({ id }) => new PresetSource(id)),
    ...WorldTerritoryBuildingService.listBranches().map(({ id }) => new BranchSource(id)),
  ];
  /** The threats that are still unanswered after the defences. */
  private threats: readonly Threat[] = [];

  constructor(
    private readonly world: WorldState,
    private readonly cells: WorldMapCellData,
  ) {
    // The round starts without tasks; refreshRound must fill them in before a duty asks what a
    // source has under way.
    this.round = new AutonomousActionRound(cells, []);
    this.isReachable = WorldConquestCenter.createReachabilityQuery(cells);
  }

  /** Searches each source's range in a step of its own. Later steps, and later passes, find it cached. */
  *prepareRanges(): Steps<void> {
    for (const source of this.sources) {
      yield;
      const orders = source.getOrders();
      if (orders) this.round.cells(orders.home);
    }
  }

  *runDefenses(): Steps<void> {
    for (const threat of listDefenseTargets(this.cells)) {
      yield;
      if (needsDefenders(threat)) this.answer(threat);
    }
  }

  /** Abandon these steps when a threat changes, since they go by one list of threats. */
  *runOtherDuties(): Steps<void> {
    this.threats = listDefenseTargets(this.cells);
    for (const opportunity of WorldAdventureService.listAvailable()) {
      yield;
      // The step before may have sent out a team or revealed cells, so the round is brought up to
      // date for each opportunity.
      this.refreshRound();
      PlayerHeadquartersAutonomyService.processAdventure(this.round, this.threats, opportunity);
    }
    for (const source of this.sources) yield* this.conquer(source);
    // The longest overdue source explores first, and the key settles ties. In month 7, due months
    // 7, 5 and 9 give the order 5, 7, while 9 is left out. Sources without orders count as NEVER
    // and drop out too.
    const explorers = this.sources
      .map(source => ({ source, dueMonth: source.getOrders()?.explorationDueMonth ?? NEVER }))
      .filter(({ dueMonth }) => dueMonth <= GameTimeService.totalMonths)
      .sort((a, b) => a.dueMonth - b.dueMonth || compareIds(a.source.key, b.source.key));
    for (const { source } of explorers) {
      yield;
      this.explore(source);
    }
  }

  private refreshRound(): void {
    this.round.refreshTasks(TaskRepository.getActiveRuntimeView());
    this.round.refreshVisibility(this.world.scoutedCellIds, this.world.revealedCellIds);
  }

  private isHeldBack({ defends, home }: SourceOrders): boolean {
    return defends && isThreatened(this.round, this.threats, home);
  }

  /** The nearest source that can win is sent; if its dispatch fails, the next one. */
  private answer(threat: Threat): void {
    // A distance of 0 is a valid match, so only null removes a source: it does not defend or the
    // threat is out of its range.
    const inRange = this.sources.flatMap(source => {
      const orders = source.getOrders();
      const distance = orders?.defends ? this.round.distance(orders.home, threat.cell) : null;
      return distance === null ? [] : { source, distance };
    });
    if (inRange.length === 0) return;
    // The enemy is measured once, after a defender in range is found, and the garrison check and
    // all candidates use that same measurement.
    const target = { ...threat, enemy: threat.measure() };
    if (isHeldByGarrison(target)) return;
    inRange
      .filter(({ source }) => source.canDefend(target))
      .sort((a, b) => a.distance - b.distance || compareIds(a.source.defenderName, b.source.defenderName))
      .some(({ source }) => source.defend(target));
  }

  /** A conquest waits for everybody that the source has sent out, explorers included. */
  private findConquestOrders(source: AutonomousSource): SourceOrders | null {
    const orders = source.getOrders();
    if (!orders || orders.conquestDueMonth > GameTimeService.totalMonths) return null;
    this.refreshRound();
    // Any task of the source blocks a conquest, so this also returns null when a team left during
    // the target search.
    return this.round.tasksBySource.has(source.key) ? null : orders;
  }

  private *conquer(source: AutonomousSource): Steps<void> {
    yield;
    const orders = this.findConquestOrders(source);
    if (!orders) return;
    // Holding back still uses up the turn, through the source's own optional hook, and skips the
    // costlier target search.
    if (this.isHeldBack(orders)) return source.holdConquest?.();
    const targets = yield* listConquestTargets(this.round, orders.home, this.isReachable);
    yield;
    // The player may have changed the orders during the search.
    if (this.findConquestOrders(source)) source.conquer(targets);
  }

  private explore(source: AutonomousSource): void {
    const { round } = this;
    const orders = source.getOrders();
    // The explorers were listed before the first of them acted, so the orders and the due month
    // are checked again here.
    if (!orders || orders.explorationDueMonth > GameTimeService.totalMonths) return;
    this.refreshRound();
    if (round.hasCombatTask(source.key) || round.explorationLimitReason(source.key)) return;
    // Unlike a conquest, an exploration is not stopped here by a threat or a missing target; both
    // are handed to the source, which decides what to do with its turn.
    source.explore(round, findExplorationTarget(round, orders.home), this.isHeldBack(orders));
  }
}
