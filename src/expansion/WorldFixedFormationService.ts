// Not built yet: fixed formations; until then none stands on any cell.
import { GameSaveService } from '../core/save/GameSaveService';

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
}
