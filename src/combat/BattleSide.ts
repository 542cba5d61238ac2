import type { FormationCombatSide } from '../expansion/formations/FixedFormationRules';
import { type Combatant, compareByRank } from './Combatant';

/** One side of a battle: its fighters, their ranking and its remaining strength. */
export class BattleSide {
  readonly byId: ReadonlyMap<string, Combatant>;
  /** The strongest first, the downed included; never sorted again, so that pairs don't shift during the battle. */
  readonly byRank: readonly Combatant[];
  /** The number of standing fighters and their total power. */
  alive = 0;
  power = 0;
  readonly initialCount: number;

  constructor(
    readonly combatants: readonly Combatant[],
    readonly formations: FormationCombatSide,
    savedInitialCount: number,
  ) {
    this.initialCount = Math.max(combatants.length, savedInitialCount);
    this.byId = new Map(combatants.map(combatant => [combatant.id, combatant]));
    this.byRank = [...combatants].sort(compareByRank);
    for (const [rank, combatant] of this.byRank.entries()) {
      combatant.battleRank = rank;
      if (!combatant.downed) this.count(combatant, 1);
    }
  }

  /** Takes a standing fighter out of the battle. */
  leave(combatant: Combatant): void {
    combatant.downed = true;
    this.count(combatant, -1);
  }

  /** Undoes `leave`. */
  rejoin(combatant: Combatant): void {
    combatant.downed = false;
    this.count(combatant, 1);
  }

  private count({ displayPower }: Combatant, sign: 1 | -1): void {
    this.alive += sign;
    this.power += sign * displayPower;
  }

  /** Fighters paired with the removed opponent pick a new one on their next action. */
  forgetOpponent(gone: Combatant): void {
    for (const combatant of this.combatants) {
      if (combatant.pairedTarget === gone) combatant.pairedTarget = null;
    }
  }

  /** Finds the standing fighter nearest to an opposing rank, preferring the stronger on a tie. */
  findOpponent(rank: number): Combatant | null {
    const { byRank } = this;
    const start = rank % byRank.length;
    for (let distance = 0; distance < byRank.length; distance++) {
      const stronger = byRank[start - distance];
      if (stronger && !stronger.downed) return stronger;
      const weaker = byRank[start + distance];
      if (weaker && !weaker.downed) return weaker;
    }
    return null;
  }

  getFirstStanding(): Combatant | null {
    return this.combatants.find(combatant => !combatant.downed) ?? null;
  }
}
