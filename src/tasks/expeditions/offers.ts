/*
 * Builds the offers behind the sect's own expeditions and finds the running tasks that are aimed
 * at a cell. The builders for exploration, garrison and conquest add their terms to
 * `createExpeditionOffer`, which supplies the sect as publisher, the site as the place and no
 * reward. The caller makes the id first, since rolls and defenders may be tied to it before the
 * offer exists.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { resolveWorldExplorationDuration } from '../../expansion/conquest/WorldExplorationRules';
import type { Site } from '../../expansion/territory/sites';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { WORLD_CONQUEST_TASK_PROTOTYPE, WORLD_EXPLORATION_TASK_PROTOTYPE } from '../catalog/SectTaskCatalog';
import { describeGarrisonTarget } from '../kinds/garrisons';
import { isKind, type TaskKindName } from '../kinds/isKind';
import type { ActiveTaskEntry, BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import type { Defenders } from './defenders';

/**
 * The four picked fields have no default in `createExpeditionOffer`, so each builder must supply
 * them.
 */
type OfferTerms = Pick<BoardTaskEntry, 'prototypeId' | 'sourceType' | 'targetId' | 'targetName'> &
  Partial<BoardTaskEntry>;

/**
 * Compares the place that a task is aimed at, not where its team stands, so a team still on the
 * way is found too.
 */
export function listTasksAt({ cell }: Pick<Site, 'cell'>, ...kinds: TaskKindName[]): ActiveTaskEntry[] {
  return TaskRepository.getActiveRuntimeView().filter(
    task => task.locationId === cell.id && isKind(task, ...kinds),
  );
}

/**
 * The sequence number keeps two trips to the same cell apart, which the prefix alone can't do.
 */
export function createExpeditionId(prefix: string): string {
  return `${prefix}:${TaskRepository.getNextSequence()}`;
}

/** An offer that the sect makes to itself. It is dispatched at once and never stands on the board. */
export function createExpeditionOffer(id: string, site: Site, terms: OfferTerms): BoardTaskEntry {
  // The terms are spread last in the object below, so a builder can replace a default, such as the
  // expiry after one month.
  const now = GameTimeService.totalMonths;
  return {
    id,
    publisherSourceId: 'player',
    publisherName: '本宗',
    locationId: site.cell.id,
    locationName: site.name,
    appearsAtMonth: now,
    expiresAtMonth: now + 1,
    rewardLingShi: 0,
    rewardPrestige: 0,
    ...terms,
  };
}

export function createExplorationOffer(id: string, site: Site, explorer: DiscipleRecord): BoardTaskEntry {
  const { cells, cell } = site;
  // There may be no such scope for the cell, and then the duration is worked out without a number
  // of unrevealed cells.
  const scope = WorldExplorationCenter.getSectHeadquartersExplorationScope(cell.id);
  const { exploration, workMonths, talisman } = resolveWorldExplorationDuration(
    cells.getResourcePreview(cell).danger,
    explorer,
    scope?.unrevealedTerritoryCellIds.length,
  );
  // The talisman is recorded by product and slot, so the right one can be spent on arrival.
  // Without a talisman these fields are undefined. The score is rounded down, so 57.8 is kept as
  // 57.
  return createExpeditionOffer(id, site, {
    prototypeId: WORLD_EXPLORATION_TASK_PROTOTYPE.id,
    sourceType: 'world_exploration',
    targetId: cell.id,
    targetName: '未知当地势力与资源',
    memberCountMaxOverride: 1,
    workMonthsOverride: workMonths,
    explorationScoreSnapshot: Math.floor(exploration),
    explorationTalismanProductId: talisman?.definition.productId,
    explorationTalismanProductName: talisman?.definition.productName,
    explorationTalismanSlotIndex: talisman?.slotIndex,
  });
}

export function createGarrisonOffer(id: string, site: Site): BoardTaskEntry {
  return createExpeditionOffer(id, site, describeGarrisonTarget(site.cell.id, site.name));
}

/**
 * The target is the group of defenders, not the cell, so they must have been raised before this is
 * called.
 */
export function createConquestOffer(id: string, site: Site, { group, name }: Defenders): BoardTaskEntry {
  return createExpeditionOffer(id, site, {
    prototypeId: WORLD_CONQUEST_TASK_PROTOTYPE.id,
    sourceType: 'world_conquest',
    targetId: group.id,
    targetName: name,
    combatMode: 'realtime_individual',
    recommendedPower: WorldNpcGenerator.getGroupCombatPower(group),
  });
}
