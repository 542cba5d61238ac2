import { once } from '../../base/once';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { MountainGuardArrayNexusRepository as Nexus } from './MountainGuardArrayNexusRepository';
import { GUARD_ARRAY_NEXUS_ID } from './MountainGuardArrayNexusSection';

/** No battle is fought at the sect, so nothing else would lift the lock of a save that is marked as under attack. */
function endStoredWar(): void {
  if (!Nexus.getState().underAttack) return;
  Nexus.setUnderAttack(false);
  RecordRepository.addMajor('force', 'sect_defense_ended', ['战事结束']);
  ToastCenter.show('宗门防守战结束：战事结束', true);
}

/** The guard array's month work: upgrades, repairs and upkeep. */
export class MountainGuardArrayNexusService {
  private static readonly subscribe = once(() => {
    GameTimeService.onMonthPassed(
      MountainGuardArrayNexusService.resolveDue,
      'MountainGuardArrayNexusService',
    );
  });

  /** Every call completes an upgrade that is already due, but charges no upkeep. */
  static ensureStarted(): void {
    MountainGuardArrayNexusService.subscribe();
    endStoredWar();
    MountainGuardArrayNexusService.resolveDue(0);
  }

  static resolveDue(monthsPassed: number): void {
    const level = BuildingRepository.resolveCompletedUpgrade(GUARD_ARRAY_NEXUS_ID);
    if (level !== null) ToastCenter.show(`护山阵枢已升级至Lv.${level}`, true);
    if (monthsPassed <= 0) return;
    const { repairedSlotIds, closedForInsufficientLingShi } = Nexus.resolveMonth(monthsPassed);
    for (const _slotId of repairedSlotIds) ToastCenter.show('护宗阵盘修复完成', true);
    if (closedForInsufficientLingShi) ToastCenter.show('维护灵石不足，护宗大阵已关闭');
  }
}
