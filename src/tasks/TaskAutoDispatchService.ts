/*
 * Connects events from across the game to the steward's desk of the current save. Most listeners
 * ask for a pass over everything, while added goods ask for deliveries alone. Both setters store
 * their switch before calling `ensureStarted`, which starts the services it listens to, subscribes
 * and requests a full pass, so a new setting is taken up without waiting for the next event.
 */
import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { once } from '../base/once';
import { ArrayPlateInstanceRepository } from '../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../catalogs/items/InventoryRepository';
import { perSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { OpeningMainQuestService } from '../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { SectStewardService } from '../sect/SectStewardService';
import { DianjiangPlatformRepository } from '../training/deployment/DianjiangPlatformRepository';
import { StewardDesk } from './steward/StewardDesk';
import { TaskDispatchService } from './TaskDispatchService';
import { TaskRepository } from './TaskRepository';

const getDesk = perSave(save => new StewardDesk(save));

/**
 * Looks the desk up on each call instead of keeping it, because the listeners are registered once
 * while the desk belongs to a save.
 */
const requestFullPass = () => getDesk().request('everything');

function requestDeliveries(productIds: readonly string[]): void {
  // Commissions without a required product never match. If "a" and "b" arrive and one entry
  // requires "b", a single request covers both.
  const isOrdered = TaskRepository.getBoardRuntimeView().some(
    ({ requiredProductId }) => requiredProductId && productIds.includes(requiredProductId),
  );
  if (isOrdered) getDesk().request('deliveries');
}

/**
 * The task hall's steward works the board without the player: it hands in ordered products and sends ordinary disciples
 * on commissions. Every change that can open a new possibility wakes it.
 */
export class TaskAutoDispatchService {
  /**
   * Both setters run `ensureStarted` again, so without `once` each call would add another set of
   * listeners.
   */
  private static readonly listen = once(() => {
    GameTimeService.onMonthPassed(requestFullPass, 'TaskAutoDispatchService');
    TaskRepository.onBoardChanged(requestFullPass);
    SectStewardService.onChanged(requestFullPass);
    OpeningMainQuestService.onChanged(requestFullPass);
    DiscipleRepository.onLoadoutEligibilityChanged(requestFullPass);
    EquipmentInstanceRepository.onChanged(requestFullPass);
    ArrayPlateInstanceRepository.onChanged(requestFullPass);
    DianjiangPlatformRepository.onConfigurationChanged(requestFullPass);
    InventoryRepository.onChanged(({ id, ids, added }) => {
      // Falls back to the single `id` when the change carries no list. Removed goods can't make a
      // delivery possible, so they are passed over.
      if (added) requestDeliveries(ids ?? [id]);
    });
  });

  static ensureStarted(): void {
    TaskDispatchService.ensureStarted();
    SectStewardService.ensureStarted();
    OpeningMainQuestService.ensureStarted();
    TaskAutoDispatchService.listen();
    requestFullPass();
  }

  static setEnabled(isEnabled: boolean): ActionResult {
    // Only switching on needs a steward; switching off works with the post vacant. A refusal
    // leaves the stored setting untouched.
    if (isEnabled && !SectStewardService.hasActiveSteward('task_hall')) return refuse('请先任命任务堂主');
    TaskRepository.setAutoDispatchEnabled(isEnabled);
    TaskAutoDispatchService.ensureStarted();
    return succeed();
  }

  /** Lets the steward send the members of deployment presets that have no duties of their own. */
  static setIncludeDianjiangMembers(isIncluded: boolean): ActionResult {
    TaskRepository.setAutoDispatchIncludesDianjiangMembers(isIncluded);
    TaskAutoDispatchService.ensureStarted();
    return succeed();
  }
}
