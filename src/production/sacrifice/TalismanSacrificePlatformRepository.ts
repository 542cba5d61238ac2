import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import type { Grade } from '../../base/Grade';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import {
  FUPU_CATALOG,
  type FupuDefinition,
  getFupuDefinitionByProductId,
} from '../../catalogs/recipes/FupuCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository, type BuildingUpgradeResult } from '../../sect/buildings/BuildingRepository';
import { findUnlockedSlot, getPlatformLimits, isGradeWithin, type PlatformLimits } from '../PlatformRules';
import {
  getEffectKind,
  getEffectPercent,
  SACRIFICE_MONTHS,
  SACRIFICE_PLATFORM_ID,
  type SacrificeEffectKind,
  TALISMANS_PER_SACRIFICE,
} from './SacrificeRules';
import {
  NO_BUFF,
  type SacrificeSlot,
  talismanSacrificePlatformSection as section,
  type TalismanSacrificePlatformState,
} from './TalismanSacrificePlatformSection';

export type SacrificeResult = ActionResult<{ expiresAtMonth: number }>;

export interface SacrificeExpiry {
  readonly slotId: string;
  readonly effectKind: SacrificeEffectKind;
  readonly continued: boolean;
  /** Why the renewal failed; absent when the slot wasn't set to renew. */
  readonly stopReason?: string;
}

function getLimits(): PlatformLimits {
  return getPlatformLimits(SACRIFICE_PLATFORM_ID, BuildingRepository.getLevel(SACRIFICE_PLATFORM_ID));
}

function findUnlocked(slotId = section.state.selectedSlotId): SacrificeSlot | null {
  return findUnlockedSlot(section.state.slots, getLimits().slotCount, slotId);
}

/** A buff stops counting in the month of its expiry, even before the month's settlement has cleared it. */
function givesBuff(slot: SacrificeSlot, kind: SacrificeEffectKind, month: number): boolean {
  return slot.lockedEffectKind === kind && (slot.expiresAtMonth ?? 0) > month;
}

/** An automatic sacrifice. Its failure is kept in the slot for the panel. */
function renew(slot: SacrificeSlot, month: number): boolean {
  const result = TalismanSacrificePlatformRepository.tryActivate(slot, month, true);
  if (!result.ok) slot.continuousWaitReason = result.reason;
  return result.ok;
}

/** The slots of the sacrifice platform, in which talismans are burned for a year's buff to the whole sect. */
export class TalismanSacrificePlatformRepository {
  static onChanged(listener: () => void): () => void {
    return section.onChanged(listener);
  }

  static getState(): Readonly<TalismanSacrificePlatformState> {
    return section.state;
  }

  static getUnlockedSlotCount(): number {
    return getLimits().slotCount;
  }

  static getGradeCap(): Grade {
    return getLimits().gradeCap;
  }

  static getSelectedSlot(): Readonly<SacrificeSlot> {
    return findUnlocked() ?? section.state.slots[0];
  }

  static selectSlot(slotId: string): boolean {
    if (!findUnlocked(slotId)) return false;
    if (section.state.selectedSlotId === slotId) return true;
    section.state.selectedSlotId = slotId;
    section.commit();
    return true;
  }

  static listEligibleTalismans(): FupuDefinition[] {
    return FUPU_CATALOG.filter(talisman => getEffectKind(talisman) !== null);
  }

  /** Each kind can be chosen in one slot only, even while that slot is idle. */
  static isEffectKindAvailableForSelectedSlot(kind: SacrificeEffectKind): boolean {
    const { slots, selectedSlotId } = section.state;
    const getClaimedKind = (slot: SacrificeSlot) =>
      slot.lockedEffectKind ?? getEffectKind(getFupuDefinitionByProductId(slot.talismanProductId));
    return slots.every(slot => slot.id === selectedSlotId || getClaimedKind(slot) !== kind);
  }

  /** Stock, grade and locks are checked only when the talismans are burned. */
  static setTalisman(productId: string): boolean {
    const slot = findUnlocked();
    const kind = getEffectKind(getFupuDefinitionByProductId(productId));
    if (!slot || slot.expiresAtMonth !== null || !kind) return false;
    if (!TalismanSacrificePlatformRepository.isEffectKindAvailableForSelectedSlot(kind)) return false;
    slot.talismanProductId = productId;
    delete slot.continuousWaitReason;
    section.commit();
    return true;
  }

  /** Switching on starts an idle slot at once; switching off lets a running buff finish. */
  static setContinuousSacrifice(on: boolean): boolean {
    const slot = findUnlocked();
    if (!slot) return false;
    if (slot.continuousSacrifice !== on) {
      slot.continuousSacrifice = on;
      delete slot.continuousWaitReason;
      section.commit();
    }
    if (on) TalismanSacrificePlatformRepository.resumeContinuousWork();
    return true;
  }

  /** The player's own sacrifice, which may burn talismans that are locked in the warehouse. */
  static startSelectedSacrifice(): SacrificeResult {
    const slot = findUnlocked();
    if (!slot || slot.expiresAtMonth !== null) return refuse('当前祭位正在生效');
    const result = TalismanSacrificePlatformRepository.tryActivate(slot, GameTimeService.totalMonths);
    if (result.ok) section.commit();
    return result;
  }

  /** Burns the slot's talismans and locks the buff, which starts in `month`. The caller commits. */
  static tryActivate(slot: SacrificeSlot, month: number, automatic = false): SacrificeResult {
    const talisman = getFupuDefinitionByProductId(slot.talismanProductId);
    const kind = getEffectKind(talisman);
    if (!talisman || !kind) return refuse('请先选择可祭祀符箓');
    if (automatic && InventoryRepository.isLocked(talisman.productId)) {
      return refuse('符箓已锁定，仅可手动祭祀');
    }
    if (!isGradeWithin(talisman.grade, getLimits().gradeCap)) return refuse('祭符台等级不足');
    if (section.state.slots.some(other => other !== slot && givesBuff(other, kind, month))) {
      return refuse('同类宗门增益已经生效');
    }
    if (!InventoryRepository.remove(talisman.productId, TALISMANS_PER_SACRIFICE, automatic)) {
      return refuse(`符箓不足，祭祀需要${TALISMANS_PER_SACRIFICE}张`);
    }
    slot.startedAtMonth = month;
    slot.expiresAtMonth = month + SACRIFICE_MONTHS;
    slot.lockedEffectKind = kind;
    slot.lockedEffectPercent = getEffectPercent(talisman);
    slot.lockedGrade = talisman.grade;
    delete slot.continuousWaitReason;
    return succeed({ expiresAtMonth: slot.expiresAtMonth });
  }

  static startUpgrade(): BuildingUpgradeResult {
    return BuildingRepository.startUpgrade(SACRIFICE_PLATFORM_ID);
  }

  /** Clears the buffs that have expired by `month`. A renewal starts in that month, however late it is. */
  static resolveExpired(month = GameTimeService.totalMonths): SacrificeExpiry[] {
    const expiries: SacrificeExpiry[] = [];
    for (const slot of section.state.slots) {
      const effectKind = slot.lockedEffectKind;
      if (!effectKind || givesBuff(slot, effectKind, month)) continue;
      Object.assign(slot, NO_BUFF);
      const continued = slot.continuousSacrifice && renew(slot, month);
      expiries.push({ slotId: slot.id, effectKind, continued, stopReason: slot.continuousWaitReason });
    }
    if (expiries.length > 0) section.commit();
    return expiries;
  }

  /** Starts the idle slots that are set to renew. */
  static resumeContinuousWork(month = GameTimeService.totalMonths): void {
    let hasChanged = false;
    for (const slot of section.state.slots.slice(0, getLimits().slotCount)) {
      if (!slot.continuousSacrifice || slot.expiresAtMonth !== null) continue;
      const previousReason = slot.continuousWaitReason;
      if (renew(slot, month) || slot.continuousWaitReason !== previousReason) hasChanged = true;
    }
    if (hasChanged) section.commit();
  }

  /** The sect's current buff of one kind, in percent. */
  static getActiveEffectPercent(kind: SacrificeEffectKind): number {
    let percent = 0;
    for (const slot of section.state.slots) {
      if (givesBuff(slot, kind, GameTimeService.totalMonths)) percent += slot.lockedEffectPercent ?? 0;
    }
    return percent;
  }

  /** Changes whenever a buff that counts in battle changes. */
  static getCombatSignature(): string {
    const { getActiveEffectPercent } = TalismanSacrificePlatformRepository;
    return `${getActiveEffectPercent('attack')}:${getActiveEffectPercent('defense')}`;
  }
}
