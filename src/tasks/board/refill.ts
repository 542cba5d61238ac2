import { rollBetween } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import { PURSUIT_TO_TASK_CATEGORY } from '../catalog/SectTaskCatalog';
import { createWuTaskRefreshCategoryPlan, getSectTaskPlayerGradeWeights } from '../sectTaskRules';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import type { BoardLand } from './BoardLand';
import { cleanupUnreferencedTaskCombatGroups } from './cleanup';
import { isCategoryUnlocked, OfferDraw } from './OfferDraw';
import { listKnownSourcesSteps } from './TaskSourceResolver';
import { getTaskBoardCapacity, OBJECTIVE_GENERATION_VERSION, trimBoardToCapacity } from './withdrawals';

const OFFERS_PER_HALL_LEVEL = [2, 3] as const;

const isYearOpen = () => TaskRepository.getLastRefreshYear() < GameTimeService.getDate().year;

/** Whether a January without a refill lies among the last `months`, or a refill was asked for. */
export function isRefillDue(months: number): boolean {
  // An outdated board is about to be emptied by the service's start.
  if (TaskRepository.getObjectiveGenerationVersion() < OBJECTIVE_GENERATION_VERSION) return false;
  return (
    TaskRepository.getLastRefreshYear() < 0 || (isYearOpen() && GameTimeService.getDate().month <= months)
  );
}

function rollAnnualRefreshCount(): number {
  const hallLevel = Math.max(1, BuildingRepository.getLevel('renwutang'));
  return Math.min(getTaskBoardCapacity(), hallLevel * rollBetween(Time.random, ...OFFERS_PER_HALL_LEVEL));
}

function* drawOffers(land: BoardLand): Steps<BoardTaskEntry[]> {
  const { setup, sect } = getCurrentSave()!;
  const favouredCategory = PURSUIT_TO_TASK_CATEGORY[setup.pursuit] ?? null;
  const gradeWeights = getSectTaskPlayerGradeWeights(normalizeSectLevel(sect.level));
  const draw = new OfferDraw(land, yield* listKnownSourcesSteps(land), { favouredCategory, gradeWeights });
  const hasMartialFocus = favouredCategory === 'wu' && isCategoryUnlocked('wu');
  const offers: BoardTaskEntry[] = [];
  for (const category of createWuTaskRefreshCategoryPlan(rollAnnualRefreshCount(), hasMartialFocus)) {
    const offer = (category && (yield* draw.drawOffer(category))) ?? (yield* draw.drawOffer());
    // Every source has been asked in vain.
    if (!offer) break;
    offers.push(offer);
  }
  return offers;
}

/** Posts the year's offers in place of the oldest ones. The year stays open when nobody has any work. */
export function* refreshCurrentYearSteps(land: BoardLand): Steps<void> {
  if (!isYearOpen()) return;
  const offers = yield* drawOffers(land);
  // Another refill may have been asked for, and finished, between two steps of this one.
  if (offers.length === 0 || !isYearOpen()) return;
  TaskRepository.markRefreshYear(GameTimeService.getDate().year);
  trimBoardToCapacity(offers.length);
  for (const offer of offers) TaskRepository.addBoardEntry(offer);
  cleanupUnreferencedTaskCombatGroups();
}
