/*
 * Queues and runs the planning of weapons and arts for the whole sect, one run at a time. Events
 * from the stores, the scriptures, the members and the calendar all lead to queue, which starts a
 * run or, during one, asks for another afterwards. A run awaits the planner and then commits its
 * changes in one step, unless a new request or another save has made the plan stale.
 */
import { afterCurrentWork } from '../../../base/afterCurrentWork';
import { once } from '../../../base/once';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { getActiveShentongDefinition } from '../../../catalogs/shentong/ShentongCatalog';
import { getCurrentSave } from '../../../core/save/currentSave';
import type { GameSave } from '../../../core/save/GameSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { DiscipleRepository } from '../../DiscipleRepository';
import type { MemberSettingsState } from '../../settings/MemberSettingsSection';
import { CombatLoadoutPlanner } from '../CombatLoadoutPlanner';
import { MemberLoadoutService } from '../MemberLoadoutService';
import { releaseWeapons } from './heldWeapons';

/** Assigns the sect's weapons and arts to the members at home, according to their rule groups. */
export class MemberAutoCombatLoadoutService {
  private static isQueued = false;
  /** A run can last many frames. */
  private static isRunning = false;
  private static isRerunRequested = false;
  /**
   * Set while a commit moves weapons, so that the store events it causes do not queue another run.
   */
  private static isCommitting = false;
  private static pendingSettings: MemberSettingsState | undefined;
  /** The game in which the last run found nothing to change. */
  private static settledSave: GameSave | null = null;

  static readonly ensureStarted = once(() => {
    const service = MemberAutoCombatLoadoutService;
    // Other inventory changes are ignored, as weapons arrive through the instance repository
    // instead.
    InventoryRepository.onChanged(({ id, lockChanged }) => {
      if (lockChanged && getWeaponQipuByProductId(id)) service.queue();
    });
    EquipmentInstanceRepository.onStoredChanged(() => {
      if (!service.isCommitting) service.queue();
    });
    ScriptureRepository.onChanged(({ newlyCollectedIds }) => {
      if (newlyCollectedIds.some(id => getActiveShentongDefinition(id))) service.queue();
    });
    DiscipleRepository.onLoadoutEligibilityChanged(() => service.queue());
    GameTimeService.onMonthPassed(() => {
      // A load forgets which weapons were held. And a weapon that one member gave up can suit one who had chosen before.
      if (releaseWeapons() || service.settledSave !== getCurrentSave()) service.queue();
    }, 'MemberAutoCombatLoadoutService');
    service.queue();
  });

  /** Schedules a pass over all members. */
  static applyCurrentSettings(settings?: MemberSettingsState): void {
    MemberAutoCombatLoadoutService.ensureStarted();
    MemberAutoCombatLoadoutService.queue(settings);
  }

  static isIdle(): boolean {
    return !MemberAutoCombatLoadoutService.isQueued && !MemberAutoCombatLoadoutService.isRunning;
  }

  private static queue(settings?: MemberSettingsState): void {
    const service = MemberAutoCombatLoadoutService;
    // A request without settings keeps those of an earlier request that is still waiting.
    service.pendingSettings = settings ?? service.pendingSettings;
    // Set even during a run. It makes configure drop its plan and run queue a new one at the end.
    service.isRerunRequested = true;
    if (service.isQueued || service.isRunning) return;
    service.isQueued = true;
    afterCurrentWork('MemberAutoCombatLoadoutService', service.run);
  }

  private static async run(): Promise<void> {
    const service = MemberAutoCombatLoadoutService;
    // Settings and flags are taken and cleared before the first await, so that a request made
    // during planning counts for the next run.
    const settings = service.pendingSettings;
    service.pendingSettings = undefined;
    service.isQueued = false;
    service.isRerunRequested = false;
    service.isRunning = true;
    try {
      await service.configure(settings);
    } catch (error) {
      console.error('[MemberAutoCombatLoadoutService] 自动配置失败:', error);
    }
    // Reached after an error as well, since the catch above swallows it. Otherwise isRunning would
    // stay true and block every later run.
    service.isRunning = false;
    if (service.isRerunRequested) service.queue();
  }

  private static async configure(settings: MemberSettingsState | undefined): Promise<void> {
    const service = MemberAutoCombatLoadoutService;
    const save = getCurrentSave();
    const changes = await new CombatLoadoutPlanner(settings).plan();
    // Another game may have been loaded meanwhile, in which the same ids name other people and weapons.
    if (save !== getCurrentSave()) service.isRerunRequested = true;
    // Nothing is awaited between this check and the commit, so no request can slip in between
    // them.
    if (service.isRerunRequested) return;
    service.isCommitting = true;
    try {
      const changed = MemberLoadoutService.applyAutomaticCombatLoadouts(changes);
      // After a run that changed something the next month plans again, because a weapon given up
      // may suit another member. Once a run changes nothing, months without held weapons are
      // skipped.
      service.settledSave = changed === 0 ? save : null;
    } finally {
      service.isCommitting = false;
    }
  }
}
