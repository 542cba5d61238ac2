import { Time } from '../engine/Time';
import type { Battle } from './Battle';
import type { Combatant } from './Combatant';

const LAST_ACTION_PASS = 3;
/** Reading the clock costs more than an action. */
const STEPS_BETWEEN_CLOCK_READS = 8;

function compareReadyActors(a: Combatant, b: Combatant): number {
  if (a.gauge !== b.gauge) return b.gauge - a.gauge;
  if (a.side !== b.side) return a.side === 'player' ? -1 : 1;
  return a.battleRank - b.battleRank;
}

/** Schedules the turns of a battle day by day. It can pause after any turn. */
export class CombatDay {
  inProgress = false;
  /** 0 to 3: a fighter acts at most four times a day. */
  actionPass = 0;
  private readyActors: readonly Combatant[] = [];
  private readyActorCursor = 0;

  constructor(private readonly battle: Battle) {}

  /** The fighters who have yet to act in the current pass. */
  getWaiting(): readonly Combatant[] {
    return this.readyActors.slice(this.readyActorCursor);
  }

  resume(actionPass: number, waiting: readonly Combatant[]): void {
    this.inProgress = true;
    this.actionPass = Math.min(LAST_ACTION_PASS, actionPass);
    this.readyActors = waiting;
  }

  private begin(): void {
    const { battle } = this;
    battle.removeDead();
    this.inProgress = true;
    battle.log.beginDay();
    battle.day++;
    for (const side of ['player', 'enemy'] as const) {
      battle.strikeWithFormations(side);
      battle.checkFinished();
    }
    battle.fillGauges();
    this.prepareReadyActors();
    if (battle.finished || this.readyActors.length === 0) this.finish();
  }

  private prepareReadyActors(): void {
    this.readyActorCursor = 0;
    this.readyActors = this.battle.combatants
      .filter(({ downed, gauge }) => !downed && gauge >= 1)
      .sort(compareReadyActors);
  }

  private beginNextPass(): void {
    if (this.actionPass === LAST_ACTION_PASS) {
      this.finish();
      return;
    }
    this.actionPass++;
    this.prepareReadyActors();
    if (this.readyActors.length === 0) this.finish();
  }

  private finish(): void {
    this.battle.checkFinished();
    this.battle.log.endDay();
    this.inProgress = false;
    this.actionPass = 0;
    this.readyActorCursor = 0;
    this.readyActors = [];
  }

  private takeStep(): void {
    const actor = this.readyActors[this.readyActorCursor++];
    if (actor.downed || actor.gauge < 1) return;
    actor.gauge--;
    this.battle.act(actor);
    this.battle.checkFinished();
  }

  /** Continues the current day or begins one. Returns the number of turns taken, including skipped ones. */
  advance(maximumSteps: number, deadline: number): number {
    const limit = Math.max(1, Math.floor(maximumSteps));
    let steps = 0;
    if (!this.inProgress && !this.battle.finished) this.begin();
    while (this.inProgress) {
      if (this.battle.finished) {
        this.finish();
      } else if (this.readyActorCursor >= this.readyActors.length) {
        this.beginNextPass();
      } else {
        const isClockDue = steps > 0 && steps % STEPS_BETWEEN_CLOCK_READS === 0;
        if (steps >= limit || (isClockDue && Time.now() >= deadline)) break;
        this.takeStep();
        steps++;
      }
    }
    return steps;
  }
}
