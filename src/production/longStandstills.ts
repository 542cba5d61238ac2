// Reminders of continuous work that stands still until the player sees to it.

import { MONTHS_PER_YEAR } from '../core/time/calendar';
import { GameTimeService } from '../core/time/GameTimeService';

export interface StandstillCause {
  readonly reason: string;
  /** The names of the materials for want of which the slot waits. */
  readonly missing: readonly string[];
}

const NAMES_SHOWN = 4;

/** The month in which the player last heard of a slot's standstill, or else the first month of it. */
const notedAtMonths = new WeakMap<object, number>();

/** Other news has told of the slot's standstill, so the next reminder is due a year from now. */
export function noteStandstill(slot: object): void {
  notedAtMonths.set(slot, GameTimeService.totalMonths);
}

/**
 * Gives the slots that stand still once the player has heard nothing of one of them for a year. All of a workshop share the
 * reminder, so that it comes once a year however many they are. To be asked every month.
 */
export function takeLongStandstills<Slot extends object>(
  slots: readonly Slot[],
  standsStill: (slot: Slot) => boolean,
): Slot[] {
  const idle = slots.filter(standsStill);
  for (const slot of slots) {
    if (!idle.includes(slot)) notedAtMonths.delete(slot);
    else if (!notedAtMonths.has(slot)) noteStandstill(slot);
  }
  const isDue = (slot: Slot) => GameTimeService.totalMonths - notedAtMonths.get(slot)! >= MONTHS_PER_YEAR;
  if (!idle.some(isDue)) return [];
  idle.forEach(noteStandstill);
  return idle;
}

/** One line for several standstills, which names the materials that are missing. */
export function describeCauses(causes: readonly StandstillCause[]): string {
  const names = [...new Set(causes.flatMap(({ missing }) => missing))];
  const shown = names.slice(0, NAMES_SHOWN).join('、') + (names.length > NAMES_SHOWN ? '等' : '');
  const reasons = causes.flatMap(({ reason, missing }) => (missing.length > 0 ? [] : reason));
  return [...(shown ? [`${shown}不足`] : []), ...new Set(reasons)].join('；');
}
