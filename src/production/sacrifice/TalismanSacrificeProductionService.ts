import { once } from '../../base/once';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { SACRIFICE_KIND_NAMES, SACRIFICE_MONTHS, SACRIFICE_PLATFORM_ID } from './SacrificeRules';
import {
  type SacrificeExpiry,
  TalismanSacrificePlatformRepository,
} from './TalismanSacrificePlatformRepository';

function announce({ effectKind, continued, stopReason }: SacrificeExpiry): void {
  const buffName = `宗门${SACRIFICE_KIND_NAMES[effectKind]}祭符`;
  if (continued) ToastCenter.show(`${buffName}已续祭${SACRIFICE_MONTHS}个月`, true, { routine: 'sacrifice' });
  else ToastCenter.show(`${buffName}已结束${stopReason ? `，${stopReason}` : ''}`);
}

/** The month work of the sacrifice platform: its upgrade, and the end or renewal of its buffs. */
export class TalismanSacrificeProductionService {
  private static readonly subscribe = once(() =>
    GameTimeService.onMonthPassed(
      TalismanSacrificeProductionService.resolveDue,
      'TalismanSacrificeProductionService',
    ),
  );

  /** Every call settles what is already due, so that a loaded game catches up. */
  static ensureStarted(): void {
    TalismanSacrificeProductionService.subscribe();
    TalismanSacrificeProductionService.resolveDue();
  }

  static resolveDue(): void {
    // The upgrade comes first, so that this month's renewals can use the new grade cap.
    const level = BuildingRepository.resolveCompletedUpgrade(SACRIFICE_PLATFORM_ID);
    const expiries = TalismanSacrificePlatformRepository.resolveExpired();
    TalismanSacrificePlatformRepository.resumeContinuousWork();
    if (level !== null) ToastCenter.show(`祭符台已升级至Lv.${level}`, true);
    expiries.forEach(announce);
  }
}
