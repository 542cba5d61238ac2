import { pickOne } from '../../src/base/random';
import type { DiscipleRecord } from '../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';

export type Random = () => number;

/** Whether the game accepted the move; null when there was nothing to try it on. */
export type Outcome = boolean | null;

/** Something that a player does. It calls only what a screen would call, with arguments that a screen would offer. */
export interface Move {
  name: string;
  /** How often the move is tried, on average. */
  timesPerYear: number;
  play(random: Random): Outcome | Promise<Outcome>;
}

/** Acts on a random entry of a list, as a player who picks a row. */
export function withOneOf<Entry, Result>(
  random: Random,
  entries: readonly Entry[],
  act: (entry: Entry) => Result,
): Result | null {
  return entries.length === 0 ? null : act(pickOne(random, entries)!);
}

/** The entry with the highest score; the first of equals. */
export function findBest<Entry>(
  entries: readonly Entry[],
  score: (entry: Entry) => number,
): Entry | undefined {
  return entries.toSorted((a, b) => score(b) - score(a))[0];
}

/** Makes an attempt on every entry, as a player who works through a list. Succeeds when one attempt does. */
export function withEach<Entry>(entries: readonly Entry[], act: (entry: Entry) => Outcome): Outcome {
  const outcomes = entries.map(act).filter(outcome => outcome !== null);
  return outcomes.length === 0 ? null : outcomes.includes(true);
}

export function withMember<Result>(random: Random, act: (member: DiscipleRecord) => Result): Result | null {
  return withOneOf(random, DiscipleRepository.listLiving(), act);
}
