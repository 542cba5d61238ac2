/*
 * Draws commissions for the board by weighted chance. A draw goes from a source to a category,
 * then to a grade and a prototype, and finally to an objective and its rewards; where one choice
 * leads nowhere, the next is tried. The drawing methods are generators that pass their pauses up
 * to the caller, so a refill can be spread over time. One OfferDraw should serve a whole refill,
 * because it remembers what was tried and which enemies are taken, while the board shows only what
 * has been posted.
 */
import type { Grade } from '../../base/Grade';
import { groupBy } from '../../base/groupBy';
import { pickOne, pickWeighted } from '../../base/random';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { getSectTaskPrototype, listSectTaskPrototypes } from '../catalog/SectTaskCatalog';
import type { SectTaskPrototype, TaskCategory } from '../catalog/SectTaskPrototype';
import { pickSectTaskSourceByDistanceRegion } from '../sectTaskRules';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import type { BoardLand } from './BoardLand';
import { createOffer } from './createOffer';
import { createRewardPlan } from './rewardPlans';
import { resolveTaskObjective } from './TaskObjective';
import { supportsPrototype, type TaskSource } from './TaskSourceResolver';

/** What the sect's founding pursuit and level make likely. */
export interface OfferOdds {
  /**
   * Null makes all available categories equally likely.
   */
  readonly favouredCategory: TaskCategory | null;
  /**
   * Weighs a grade as a whole, however many prototypes it has.
   */
  readonly gradeWeights: Readonly<Record<Grade, number>>;
}

const FAVOURED_WEIGHT = 50;
const GENERAL_WEIGHT = 25;
/** Shared by all other categories. */
const OTHERS_WEIGHT = 25;

export function isCategoryUnlocked(category: TaskCategory): boolean {
  return category === 'general' || PeakUnlockService.isUnlocked(category);
}

function pickTaskCategory(categories: readonly TaskCategory[], favoured: TaskCategory | null): TaskCategory {
  const others = categories.filter(category => category !== 'general' && category !== favoured);
  const getWeight = (category: TaskCategory) => {
    if (!favoured) return 1;
    if (category === favoured) return FAVOURED_WEIGHT;
    // With a favoured category, general and two others the weights are 50, 25, 12.5 and 12.5. The
    // division is never by zero, since the category being weighed is itself one of the others.
    return category === 'general' ? GENERAL_WEIGHT : OTHERS_WEIGHT / others.length;
  };
  // The list must not be empty; askSource calls this only while it has categories left.
  return pickWeighted(
    Time.random,
    categories.map(value => ({ value, weight: getWeight(value) })),
  )!;
}

/** Prefers kinds of work that the board doesn't show yet. Undefined when no grade of the choice suits the sect. */
function pickPrototype(
  pool: readonly SectTaskPrototype[],
  { gradeWeights }: OfferOdds,
): SectTaskPrototype | undefined {
  const shown = TaskRepository.getBoardRuntimeView().map(
    offer => getSectTaskPrototype(offer.prototypeId)?.contentType,
  );
  const fresh = pool.filter(({ contentType }) => !shown.includes(contentType));
  // When the board already shows every kind of work in the pool, the whole pool is used again.
  const byGrade = groupBy(fresh.length > 0 ? fresh : pool, ({ grade }) => grade);
  // The grade is drawn first and a prototype evenly within it, so ten common prototypes are
  // together no likelier than a single one would be.
  const ofOneGrade = pickWeighted(
    Time.random,
    [...byGrade].map(([grade, value]) => ({ value, weight: gradeWeights[grade] })),
  );
  return ofOneGrade && pickOne(Time.random, ofOneGrade);
}

/**
 * Both must match: another source may post the same prototype.
 */
function isPosted({ sourceId }: TaskSource, { id }: SectTaskPrototype): boolean {
  return TaskRepository.getBoardRuntimeView().some(
    offer => offer.publisherSourceId === sourceId && offer.prototypeId === id,
  );
}

function createOfferId(): string {
  // Both numbers are in base 36, so month 40 with sequence number 11 gives task_14_b.
  return `task_${GameTimeService.totalMonths.toString(36)}_${TaskRepository.getNextSequence().toString(36)}`;
}

/** Draws the offers of one refill, without posting them. No source is asked twice for the same commission. */
export class OfferDraw {
  /**
   * Keyed by the source objects themselves, so it lasts across several calls of drawOffer.
   */
  private readonly tried = new Map<TaskSource, Set<SectTaskPrototype>>();
  /** A force asks from each of its cells, and two of them may suffer from the same enemies. */
  private readonly enemyIds = new Set<string>();

  constructor(
    private readonly land: BoardLand,
    private readonly sources: readonly TaskSource[],
    private readonly odds: OfferOdds,
  ) {}

  /** Asks the sources in a random order until one has work, of the given category or of any. */
  *drawOffer(category?: TaskCategory): Steps<BoardTaskEntry | null> {
    const prototypes = listSectTaskPrototypes(category).filter(each => isCategoryUnlocked(each.category));
    // A copy, as sources are struck off below and the next draw needs the full list.
    const unasked = [...this.sources];
    while (unasked.length > 0) {
      yield;
      const source = pickSectTaskSourceByDistanceRegion(unasked)!;
      unasked.splice(unasked.indexOf(source), 1);
      const offer = yield* this.askSource(source, prototypes);
      if (offer) return offer;
    }
    return null;
  }

  private *askSource(
    source: TaskSource,
    prototypes: readonly SectTaskPrototype[],
  ): Steps<BoardTaskEntry | null> {
    const supported = prototypes.filter(prototype => supportsPrototype(source, prototype));
    const byCategory = groupBy(supported, ({ category }) => category);
    while (byCategory.size > 0) {
      const category = pickTaskCategory([...byCategory.keys()], this.odds.favouredCategory);
      const offer = yield* this.tryPrototypes(source, byCategory.get(category)!);
      if (offer) return offer;
      // The next pick weighs only the categories that remain.
      byCategory.delete(category);
    }
    return null;
  }

  private *tryPrototypes(
    source: TaskSource,
    prototypes: readonly SectTaskPrototype[],
  ): Steps<BoardTaskEntry | null> {
    const tried = this.tried.get(source) ?? new Set();
    this.tried.set(source, tried);
    for (;;) {
      const pool = prototypes.filter(each => !tried.has(each) && !isPosted(source, each));
      const prototype = pickPrototype(pool, this.odds);
      if (!prototype) return null;
      // Marked before the search, so a prototype that fails isn't tried again for this source. The
      // pool shrinks with each pass, which ends the loop.
      tried.add(prototype);
      const request = { land: this.land, source, prototype };
      const objective = yield* resolveTaskObjective(request);
      if (!objective || this.enemyIds.has(objective.targetId)) continue;
      const rewards = createRewardPlan(prototype, objective);
      if (!rewards) continue;
      // Noted only once the rewards are settled, so a failed attempt doesn't block the enemy for
      // other sources. Objectives without a recommended power may share a target.
      if (objective.recommendedPower) this.enemyIds.add(objective.targetId);
      return createOffer(createOfferId(), request, objective, rewards);
    }
  }
}
