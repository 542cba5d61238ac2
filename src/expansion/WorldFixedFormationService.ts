// Not built yet: fixed formations; until then none stands on any cell.
import { type ActionResult, refuse } from '../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../catalogs/instances/ArrayPlateInstanceRepository';
import type { TaskCombatOutcome } from '../combat/task/TaskCombatResult';
import { GameSaveService } from '../core/save/GameSaveService';
import type { ActiveTaskEntry } from '../tasks/TaskEntry';
import type { FixedFormationRecord } from './FixedFormationRecord';

const SLOTS = [0, 1, 2, 3];

export interface FormationBattleWear {
  readonly playerPower: number;
  readonly enemyPower: number;
  readonly enemyForceId: string | null;
  /** As seen from the player's side. */
  readonly outcome: TaskCombatOutcome;
}

/** What the formations of a cell do to one side of a battle there. */
export interface FormationCombatSide {
  /** Multiplies health, attack, defence and attack speed. */
  readonly statMultiplier: number;
  readonly damageTakenMultiplier: number;
  /** 0 to 0.95 */
  readonly missChance: number;
  /** The strength of the daily strike of the side's killing formations. */
  readonly killAttack: number;
  /** Defeated fighters of this side cannot retreat. */
  readonly retreatPrevented: boolean;
  readonly combatPowerMultiplier: number;
}

export interface FormationCombatSnapshot {
  readonly player: FormationCombatSide;
  readonly enemy: FormationCombatSide;
}

export const NEUTRAL_FORMATION_SIDE: FormationCombatSide = Object.freeze({
  statMultiplier: 1,
  damageTakenMultiplier: 1,
  missChance: 0,
  killAttack: 0,
  retreatPrevented: false,
  combatPowerMultiplier: 1,
});

interface ScaledStats {
  readonly hp: number;
  readonly attack: number;
  readonly defense: number;
  readonly attackSpeed: number;
}

function findCarriedPlateId(task: ActiveTaskEntry): string | null {
  const plate = ArrayPlateInstanceRepository.get(task.fixedFormationPlateInstanceId);
  return task.fixedFormationCompletedAtMonth === undefined && plate?.assignmentId === task.id
    ? plate.instanceId
    : null;
}

export class WorldFixedFormationService {
  static ensureStarted(): void {}

  static getProjectedMonthlyUpkeep(): number {
    return 0;
  }

  static onChanged(_listener: () => void): () => void {
    return () => {};
  }

  /** The cultivation speed that the player's spirit-gathering formations add on a cell, in percentage points. */
  static getSpiritGatherPercent(_cellId: string): number {
    return 0;
  }

  static createCombatSnapshot(
    _cellId: string | null | undefined,
    _enemyForceId: string | null = null,
  ): FormationCombatSnapshot {
    return Object.freeze({ player: NEUTRAL_FORMATION_SIDE, enemy: NEUTRAL_FORMATION_SIDE });
  }

  static getCombatPowerMultiplier(
    cellId: string,
    side: keyof FormationCombatSnapshot,
    enemyForceId: string | null = null,
  ): number {
    return WorldFixedFormationService.createCombatSnapshot(cellId, enemyForceId)[side].combatPowerMultiplier;
  }

  static getKillAttack(cellId: string): number {
    return WorldFixedFormationService.createCombatSnapshot(cellId).player.killAttack;
  }

  static applyCombatStats<Stats extends ScaledStats>(stats: Stats, side: FormationCombatSide): Stats {
    const factor = side.statMultiplier;
    if (Math.abs(factor - 1) < 0.0001) return stats;
    const scale = (value: number, least: number) => Math.max(least, Math.round(value * factor));
    return {
      ...stats,
      hp: scale(stats.hp, 1),
      attack: scale(stats.attack, 1),
      defense: scale(stats.defense, 0),
      attackSpeed: scale(stats.attackSpeed, 1),
    };
  }

  /** The force that the commission's target group belongs to. */
  static getTaskEnemyForceId(task: { readonly targetId?: string | null }): string | null {
    const groups = GameSaveService.getCachedCurrentSave()?.world?.wildNpcGroups;
    const id = task.targetId ?? '';
    return (groups && Object.hasOwn(groups, id) && groups[id]?.sourceForceId) || null;
  }

  /** The sect's formations on a cell. */
  static listByCell(_cellId: string): FixedFormationRecord[] {
    return [];
  }

  /** The sect's formations on a cell that are active and have durability left. */
  static getEffectiveFormations(_cellId: string): FixedFormationRecord[] {
    return [];
  }

  static getFirstEmptySlot(cellId: string, reservedSlots: readonly number[] = []): number | null {
    const used = WorldFixedFormationService.listByCell(cellId).map(({ slotIndex }) => slotIndex);
    return SLOTS.find(slot => !used.includes(slot) && !reservedSlots.includes(slot)) ?? null;
  }

  /** Turns the plate that a commission carries into a formation on its cell. */
  static completeDeployment(_task: ActiveTaskEntry): ActionResult<FixedFormationRecord> {
    return refuse('现场布阵失败，阵盘随队返还');
  }

  /** Puts a plate that was not laid back into storage. */
  static restoreDeploymentPlate(task: ActiveTaskEntry): boolean {
    const plateId = findCarriedPlateId(task);
    return plateId !== null && ArrayPlateInstanceRepository.assign(plateId, null, null);
  }

  /** Destroys a plate that was not laid. */
  static loseDeploymentPlate(task: ActiveTaskEntry): boolean {
    const plateId = findCarriedPlateId(task);
    return plateId !== null && ArrayPlateInstanceRepository.remove(plateId) !== null;
  }

  static applyBattleWearAfterCombat(_cellId: string, _wear: FormationBattleWear): void {}
}
