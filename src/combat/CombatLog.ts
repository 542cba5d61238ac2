import type { CombatSide } from '../members/stats/TeamFormationService';

/** One line of the battle log, for display only. */
export interface CombatVisibleEvent {
  /** The combat day, 0 for what happened before the first. */
  second: number;
  kind: 'attack' | 'talisman' | 'shentong' | 'pill' | 'downed' | 'fallen';
  actorName: string;
  targetName?: string;
  text: string;
  side: CombatSide;
}

const NEWEST_EVENTS_PER_SIDE = 4;

/** Keeps only the newest lines of each side, since large battles would write thousands a day. */
function append(events: CombatVisibleEvent[], event: CombatVisibleEvent): void {
  const ofSide = events.filter(({ side }) => side === event.side);
  if (ofSide.length >= NEWEST_EVENTS_PER_SIDE) events.splice(events.indexOf(ofSide[0]), 1);
  events.push(event);
}

const copyEvents = (events: readonly CombatVisibleEvent[]) => events.map(event => ({ ...event }));

/** The log as the save keeps it. */
export interface SavedCombatLog {
  latestEvents: CombatVisibleEvent[];
  pendingEvents: CombatVisibleEvent[];
  dayEvents: CombatVisibleEvent[];
}

export class CombatLog {
  /** The events of the last finished day. */
  private latestEvents: CombatVisibleEvent[] = [];
  /** Events written before a day begins, shown together with that day. */
  private pendingEvents: CombatVisibleEvent[] = [];
  private dayEvents: CombatVisibleEvent[] = [];

  /** A disabled log stays empty. */
  constructor(private readonly enabled: boolean) {}

  write(event: CombatVisibleEvent): void {
    if (this.enabled) append(event.second > 0 ? this.dayEvents : this.pendingEvents, event);
  }

  beginDay(): void {
    this.dayEvents = this.pendingEvents;
    this.pendingEvents = [];
  }

  endDay(): void {
    const ofSide = (wanted: CombatSide) => this.dayEvents.filter(({ side }) => side === wanted);
    this.latestEvents = [...ofSide('player'), ...ofSide('enemy')];
    this.dayEvents = [];
  }

  /** The lines of the running day, or else of the last one. */
  read(dayInProgress: boolean): CombatVisibleEvent[] {
    return [...(dayInProgress ? this.dayEvents : this.latestEvents)];
  }

  save(): SavedCombatLog {
    return {
      latestEvents: copyEvents(this.latestEvents),
      pendingEvents: copyEvents(this.pendingEvents),
      dayEvents: copyEvents(this.dayEvents),
    };
  }

  /** Longer lists, as older saves hold them, are cut to the newest lines. */
  restore(saved: SavedCombatLog): void {
    if (!this.enabled) return;
    for (const key of ['latestEvents', 'pendingEvents', 'dayEvents'] as const) {
      const events: CombatVisibleEvent[] = [];
      for (const event of saved[key]) append(events, { ...event });
      this[key] = events;
    }
  }
}
