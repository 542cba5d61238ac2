import { once } from '../../base/once';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { describeCauses, type StandstillCause, takeLongStandstills } from '../longStandstills';
import {
  SACRIFICE_KIND_NAMES,
  SACRIFICE_MONTHS,
  SACRIFICE_PLATFORM_ID,
  TALISMAN_SHORTAGE,
} from './SacrificeRules';
import {
  type SacrificeExpiry,
  TalismanSacrificePlatformRepository,
} from './TalismanSacrificePlatformRepository';
import type { SacrificeSlot } from './TalismanSacrificePlatformSection';

function announce({ effectKind, continued, stopReason }: SacrificeExpiry): void {
  const buffName = `宗门${SACRIFICE_KIND_NAMES[effectKind]}祭符`;
  if (continued) ToastCenter.show(`${buffName}已续祭${SACRIFICE_MONTHS}个月`, true, { routine: 'sacrifice' });
  else ToastCenter.show(`${buffName}已结束${stopReason ? `，${stopReason}` : ''}`);
}

/** Whether a slot fails to renew, and not because the player has locked its talismans. */
function needsPlayer({ continuousWaitReason, talismanProductId }: SacrificeSlot): boolean {
  return (
    continuousWaitReason !== undefined &&
    !(talismanProductId && InventoryRepository.isLocked(talismanProductId))
  );
}

function findCause({ continuousWaitReason, talismanProductId }: SacrificeSlot): StandstillCause {
  const reason = continuousWaitReason!;
  const talisman = getFupuDefinitionByProductId(talismanProductId);
  return { reason, missing: talisman && reason === TALISMAN_SHORTAGE ? [talisman.productName] : [] };
}

/** Tells again of renewals that have failed for a year, apart from what this month's expiries have told. */
function remind(expiries: readonly SacrificeExpiry[]): void {
  const { slots } = TalismanSacrificePlatformRepository.getState();
  const stopped = takeLongStandstills(slots, needsPlayer).filter(
    ({ id }) => !expiries.some(({ slotId }) => slotId === id),
  );
  if (stopped.length === 0) return;
  ToastCenter.show(`祭符台${stopped.length}处祭位停祭：${describeCauses(stopped.map(findCause))}`, true);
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
    remind(expiries);
  }
}
