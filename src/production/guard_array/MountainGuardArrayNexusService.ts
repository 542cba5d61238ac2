import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import type { Grade } from '../../base/Grade';
import { once } from '../../base/once';
import { toWholeNumber } from '../../base/rounding';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type GuardArrayDamageResult, type GuardArrayDamageSource, refuseDamage } from './damageArray';
import { empowerGuard, type GuardArrayActiveEffect, type GuardMemberStats } from './GuardArrayRules';
import { MountainGuardArrayNexusRepository as Nexus } from './MountainGuardArrayNexusRepository';
import { GUARD_ARRAY_NEXUS_ID } from './MountainGuardArrayNexusSection';
import {
  actForOneDay,
  QUIET_DAY,
  type SectDefenseCombatBridge,
  type SectDefenseCombatDay,
  type SectDefenseCombatDayResult,
} from './sectDefenseDay';

const DAY_MODE_REQUEST = 'mountain-guard-sect-defense';

interface Battle {
  /** Null in peace, and after a load until a battle claims the war. */
  activeBattleId: string | null;
  lastResolvedBattleDay: number | null;
  activeBattleBridge: SectDefenseCombatBridge | null;
}

const NO_BATTLE: Readonly<Battle> = {
  activeBattleId: null,
  lastResolvedBattleDay: null,
  activeBattleBridge: null,
};

/** The record stores only that the sect is under attack. */
const getBattle = perSave<Battle>(() => ({ ...NO_BATTLE }));

/** While the war of a loaded game is unclaimed, it belongs to any battle that asks. */
function mayActAs(battleId: string): boolean {
  const { activeBattleId } = getBattle();
  return activeBattleId === null || activeBattleId === battleId.trim();
}

function isCurrentBattle(battleId: string): boolean {
  return Nexus.getState().underAttack && battleId.trim() !== '' && mayActAs(battleId);
}

function getEffectInBattle(battleId: string): GuardArrayActiveEffect | null {
  return isCurrentBattle(battleId) ? Nexus.getActiveEffect() : null;
}

function setUnderAttack(underAttack: boolean): void {
  Nexus.setUnderAttack(underAttack);
  GameTimeService.setDailyModeRequest(DAY_MODE_REQUEST, underAttack);
}

function endWar(outcome: string): void {
  Object.assign(getBattle(), NO_BATTLE);
  setUnderAttack(false);
  RecordRepository.addMajor('force', 'sect_defense_ended', [outcome]);
  ToastCenter.show(`宗门防守战结束：${outcome}`, true);
}

/**
 * Whether the battle of a loaded game no longer exists, so that nothing else would unlock the array and the clock.
 * Battles resume once the land has loaded, and claim the war then.
 */
function hasLostBattle(): boolean {
  return (
    Nexus.getState().underAttack && getBattle().activeBattleId === null && WorldMapCellData.shared !== null
  );
}

function damageInBattle(
  battleId: string,
  source: GuardArrayDamageSource,
  apply: () => GuardArrayDamageResult,
): GuardArrayDamageResult {
  const effect = getEffectInBattle(battleId);
  if (!effect) return refuseDamage(source);
  const result = apply();
  if (result.broken) {
    RecordRepository.addMajor('force', 'sect_array_broken', [effect.template.name]);
    ToastCenter.show(`${effect.template.name}已被攻破`);
  }
  return result;
}

/** The guard array's month work, and its part in a battle fought at the sect. */
export class MountainGuardArrayNexusService {
  private static readonly subscribe = once(() => {
    GameTimeService.onMonthPassed(
      MountainGuardArrayNexusService.resolveDue,
      'MountainGuardArrayNexusService',
    );
    GameTimeService.onDayPassed(MountainGuardArrayNexusService.resolvePassedCombatDays);
  });

  /** Every call completes an upgrade that is already due, but charges no upkeep. */
  static ensureStarted(): void {
    MountainGuardArrayNexusService.subscribe();
    GameTimeService.setDailyModeRequest(DAY_MODE_REQUEST, Nexus.getState().underAttack);
    MountainGuardArrayNexusService.resolveDue(0);
  }

  static resolveDue(monthsPassed: number): void {
    const level = BuildingRepository.resolveCompletedUpgrade(GUARD_ARRAY_NEXUS_ID);
    if (level !== null) ToastCenter.show(`护山阵枢已升级至Lv.${level}`, true);
    if (monthsPassed <= 0) return;
    const { repairedSlotIds, closedForInsufficientLingShi } = Nexus.resolveMonth(monthsPassed);
    for (const _slotId of repairedSlotIds) ToastCenter.show('护宗阵盘修复完成', true);
    if (closedForInsufficientLingShi) ToastCenter.show('维护灵石不足，护宗大阵已关闭');
    if (hasLostBattle()) endWar('战事结束');
  }

  // The war

  /** Freezes the array and switches the clock to days. A repeated call only takes over the running war. */
  static beginSectDefense(
    battleId: string,
    enemyName = '敌对宗门',
    bridge: SectDefenseCombatBridge | null = null,
  ): ActionResult {
    MountainGuardArrayNexusService.ensureStarted();
    if (!battleId.trim()) return refuse('缺少宗门战事编号');
    const isNew = !Nexus.getState().underAttack;
    if (!isNew && !mayActAs(battleId)) return refuse('当前已有宗门防守战正在进行');
    Object.assign(getBattle(), NO_BATTLE, { activeBattleId: battleId.trim(), activeBattleBridge: bridge });
    setUnderAttack(true);
    if (isNew) {
      const arrayName = Nexus.getActiveEffect()?.template.name ?? '未开启护宗大阵';
      RecordRepository.addMajor('force', 'sect_defense_started', [enemyName, arrayName]);
      ToastCenter.show(`${enemyName}来袭，宗门进入战时状态`);
    }
    return succeed();
  }

  static endSectDefense(battleId: string, outcome = '战事结束'): ActionResult {
    if (!Nexus.getState().underAttack) return refuse('当前没有进行中的宗门防守战');
    if (!mayActAs(battleId)) return refuse('宗门战事编号不一致');
    endWar(outcome);
    return succeed();
  }

  /** Also claims the war of a loaded game. */
  static attachSectDefenseCombatBridge(battleId: string, bridge: SectDefenseCombatBridge): ActionResult {
    MountainGuardArrayNexusService.ensureStarted();
    if (!isCurrentBattle(battleId)) return refuse('当前宗门防守战不匹配');
    Object.assign(getBattle(), { activeBattleId: battleId.trim(), activeBattleBridge: bridge });
    return succeed();
  }

  // The enemy's blows

  static applyIncomingArrayAttack(
    battleId: string,
    attack: number,
    defensePiercePercent = 0,
  ): GuardArrayDamageResult {
    return damageInBattle(battleId, 'direct', () => Nexus.applyIncomingDamage(attack, defensePiercePercent));
  }

  static applyFormationBreakTalisman(battleId: string, talismanGrade: Grade): GuardArrayDamageResult {
    return damageInBattle(battleId, 'formation_break', () =>
      Nexus.applyFormationBreakTalisman(talismanGrade),
    );
  }

  /** Enemies can't enter the sect while an array runs. */
  static isBlockingSectEntry(battleId: string): boolean {
    return getEffectInBattle(battleId) !== null;
  }

  static canEnemyTargetGuardMember(battleId: string, isInsideSect: boolean): boolean {
    return !isInsideSect || !MountainGuardArrayNexusService.isBlockingSectEntry(battleId);
  }

  // The guards

  static getMaxGuardMembers(battleId: string): number {
    return getEffectInBattle(battleId)?.maxGuardMembers ?? 0;
  }

  /** A copy of the stats, raised if an empowering array covers this guard. `guardIndex` counts from 0. */
  static applyGuardMemberStats(
    battleId: string,
    guardIndex: number,
    stats: GuardMemberStats,
  ): GuardMemberStats {
    const effect = getEffectInBattle(battleId);
    const isEmpowered = effect?.type === 'empower' && guardIndex >= 0 && guardIndex < effect.maxGuardMembers;
    return isEmpowered ? empowerGuard(stats, effect.percentEffect) : { ...stats };
  }

  // The array's own actions

  /** Every day acts once, in increasing order. */
  static resolveCombatDay(day: SectDefenseCombatDay): SectDefenseCombatDayResult {
    const battle = getBattle();
    const daySerial = toWholeNumber(day.daySerial);
    if (!isCurrentBattle(day.battleId) || daySerial <= (battle.lastResolvedBattleDay ?? -1)) {
      return { ...QUIET_DAY, resolved: false };
    }
    battle.lastResolvedBattleDay = daySerial;
    const effect = Nexus.getActiveEffect();
    return effect ? actForOneDay(effect, day) : QUIET_DAY;
  }

  static resolvePassedCombatDays(daysPassed: number): void {
    const today = GameTimeService.getElapsedDaySerial();
    for (let daySerial = today - toWholeNumber(daysPassed) + 1; daySerial <= today; daySerial++) {
      // Read every day, since the array's attack may end the battle.
      const { activeBattleId, activeBattleBridge: bridge } = getBattle();
      if (!activeBattleId || !bridge) return;
      MountainGuardArrayNexusService.resolveCombatDay({
        battleId: activeBattleId,
        daySerial,
        enemies: bridge.listLivingEnemies(),
        guardMemberIds: bridge.listEffectiveGuardMemberIds(),
        applyEnemyDamage: (...blow) => bridge.applyEnemyDamage(...blow),
        addActiveShentongCharge: (memberId, amount) => bridge.addActiveShentongCharge(memberId, amount),
      });
    }
  }
}
