/*
 * Decides when a cave falls due and puts it into the save. Stored dates are checked on each pass
 * and rolled again from a key if they don't fit the rules. Older records are migrated and upgraded
 * before anything is judged due, since that can add or remove the opening cave. The site search
 * may spread over several steps, and the cave is stored only if no other has appeared meanwhile.
 */
import { isNumber } from '../../../base/fields';
import { rollBetweenByKey } from '../../../base/random';
import type { GameSave } from '../../../core/save/GameSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import { isNotLater, isReached } from '../../../core/time/timePoints';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import type { CaveIncident } from '../CaveIncident';
import { findOpeningCave, getCurrentCave, listCaves } from '../caveRecords';
import { pickCaveSite } from './caveSites';
import { createCave } from './createCave';
import { migrateTestCave, upgradeAppearanceRules } from './upgrades';

/**
 * Raising this number makes each save roll the date of its next cave again.
 */
const SCHEDULE_RULE_VERSION = 1;
const OPENING_MONTHS = [60, 131] as const;
/** Months from one appearance to the next. */
const INTERVAL_MONTHS = [120, 240] as const;

/**
 * A stored 72.6 becomes 72, while 140 lies outside the range and is rolled again. The roll hangs
 * on the seed, so the same game gets the same month.
 */
function ensureOpeningMonth({ world, setup }: GameSave): number {
  const stored = world.openingCaveAppearanceMonth;
  const [first, last] = OPENING_MONTHS;
  const isValid = isNumber(stored) && stored >= first && stored <= last;
  world.openingCaveAppearanceMonth = isValid
    ? Math.floor(stored)
    : rollBetweenByKey(`${setup?.seed}:opening-cave:v2`, OPENING_MONTHS);
  return world.openingCaveAppearanceMonth;
}

function scheduleNextCave({ world }: GameSave, { id, appearedAtMonth }: CaveIncident): number {
  const key = `${id}:${Math.floor(appearedAtMonth)}:next-natural-cave:v1`;
  world.caveScheduleRuleVersion = SCHEDULE_RULE_VERSION;
  world.nextNaturalCaveAppearanceMonth = appearedAtMonth + rollBetweenByKey(key, INTERVAL_MONTHS);
  return world.nextNaturalCaveAppearanceMonth;
}

/**
 * After a cave at month 100, a stored 250 stands but 400 is replaced. The new roll depends only on
 * the latest cave, so repeating it changes nothing.
 */
function ensureNextCaveMonth(save: GameSave, latest: CaveIncident): number {
  const { nextNaturalCaveAppearanceMonth: stored, caveScheduleRuleVersion } = save.world;
  const [shortest, longest] = INTERVAL_MONTHS;
  const isValid =
    caveScheduleRuleVersion === SCHEDULE_RULE_VERSION &&
    isNumber(stored) &&
    isNotLater(latest.appearedAtMonth + shortest, stored) &&
    isNotLater(stored, latest.appearedAtMonth + longest);
  return isValid ? stored : scheduleNextCave(save, latest);
}

function* raiseCave(
  save: GameSave,
  cells: WorldMapCellData,
  source: CaveIncident['source'],
  siteKey: string,
): Steps<CaveIncident | null> {
  // With a fraction, the opening would fall due after the pass of its month.
  const now = GameTimeService.totalMonths;
  // Kept for comparison after the search, during which the save may gain a cave.
  const latest = getCurrentCave();
  const site = yield* pickCaveSite(save, cells, siteKey, now);
  // A scene that opens between two steps raises the due cave itself.
  if (!site || getCurrentCave() !== latest) return null;
  const cave = createCave(save, cells, site, now, source);
  save.world.caveIncidents![cave.id] = cave;
  // The next date counts from the actual appearance, so a cave that came late moves its successors
  // back as well.
  scheduleNextCave(save, cave);
  return cave;
}

/** Returns the cave that has appeared, if one was due. Without a site it stays due. */
export function* raiseDueCave(save: GameSave, cells: WorldMapCellData): Steps<CaveIncident | null> {
  save.world.caveIncidents ??= {};
  const openingMonth = ensureOpeningMonth(save);
  if (!findOpeningCave() && !migrateTestCave(save, cells)) return null;
  upgradeAppearanceRules(save, openingMonth);
  // Looked up again because the upgrade may just have removed a cave that appeared too early.
  if (!findOpeningCave() && isReached(openingMonth))
    return yield* raiseCave(save, cells, 'opening_guarantee', 'opening-guarantee');

  const latest = getCurrentCave();
  if (!latest) return null;
  const dueMonth = ensureNextCaveMonth(save, latest);
  // An unresolved cave holds back the next one. The due date stays as it is, so the successor
  // appears on the first pass after the resolution.
  if (!isReached(dueMonth) || listCaves().some(({ status }) => status !== 'resolved')) return null;
  // The key names the due month and not the present one, so a later attempt rolls the same luck.
  return yield* raiseCave(save, cells, 'natural', `natural:${Math.floor(dueMonth)}`);
}
