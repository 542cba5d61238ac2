/*
 * Brings the caves of older saves up to the current rules. The test cave is replaced first and the
 * appearance month corrected next, both before a new cave can be raised; rewards and expeditions
 * of the current cave follow. The later upgrades compare a version number on the cave with the
 * current one and write it once they are done, so repeated calls do nothing. The appearance
 * upgrade resets the movement version on purpose to make the expedition upgrade run after it.
 */
import { omitUndefined } from '../../../base/fields';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import type { GameSave } from '../../../core/save/GameSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { finishSteps } from '../../../core/time/steps';
import { isReached } from '../../../core/time/timePoints';
import { normalizeSectLevel } from '../../../sect/SectLevelConfig';
import { TaskRepository } from '../../../tasks/TaskRepository';
import type { MapPosition } from '../../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import {
  CAVE_RULE_VERSIONS,
  type CaveIncident,
  type CaveNpcExpedition,
  WORLD_CAVE_EXPEDITION_MEMBER_LIMIT as MEMBER_LIMIT,
  PROTECTION_MONTHS,
} from '../CaveIncident';
import { findCave, findOpeningCave } from '../caveRecords';
import { type CaveSite, pickCaveSite } from './caveSites';
import { createCave } from './createCave';
import { createNpcExpeditions, formParty, listSectsInReach, REACH_DISTANCE } from './npcExpeditions';

/**
 * The presence of this id marks a save that hasn't been migrated yet.
 */
const TEST_CAVE_ID = 'world-test-cave-v1';
/** From this version on, the members and travel times of stored parties are right. */
const CORRECT_PARTIES_VERSION = 8;
/**
 * Copied from the test cave over a freshly created record. The movement and appearance versions
 * are among them, even when undefined, so that the later upgrades still treat the cave as an old
 * one.
 */
const PROGRESS_FIELDS = [
  'opensAtMonth',
  'status',
  'playerTaskId',
  'explorationStartedDaySerial',
  'explorationDays',
  'npcResolutionAtMonth',
  'resolvedAtMonth',
  'disappearsAtMonth',
  'winnerForceId',
  'summary',
  'encounter',
  'movementRuleVersion',
  'appearanceRuleVersion',
  'appearanceNoticeAcknowledged',
] as const;

/**
 * Runs the party steps to their end at once. A force that can't form a party yields null and drops
 * out of the list.
 */
function sendNearbySects(cells: WorldMapCellData, site: MapPosition, month: number, sectLevel: number) {
  const sects = listSectsInReach(sectLevel, site, REACH_DISTANCE);
  return createNpcExpeditions(
    cells,
    site,
    month,
    sects.flatMap(force => finishSteps(formParty(cells, force)) ?? []),
  );
}

/**
 * Keeps the old cell where the map still has it and searches for a new one otherwise. Either way
 * the parties set out in the month of the old appearance.
 */
function findSiteOf(save: GameSave, cells: WorldMapCellData, old: CaveIncident): CaveSite | null {
  const cell = cells.getCellById(old.cellId);
  const center = cell && cells.getCellCenter(cell);
  if (!cell || !center) return finishSteps(pickCaveSite(save, cells, 'legacy-opening', old.appearedAtMonth));
  const sectLevel = normalizeSectLevel(save.sect.level);
  return { cell, expeditions: sendNearbySects(cells, center, old.appearedAtMonth, sectLevel) };
}

/** Turns the test cave of an early save into its opening cave. False when it has to wait for a site. */
export function migrateTestCave(save: GameSave, cells: WorldMapCellData): boolean {
  const old = findCave(TEST_CAVE_ID);
  if (!old) return true;
  const site = findSiteOf(save, cells, old);
  // The test cave stays in the save untouched, so the next pass tries again.
  if (!site) return false;
  const cave = omitUndefined({
    ...createCave(save, cells, site, old.appearedAtMonth, 'opening_guarantee'),
    ...Object.fromEntries(PROGRESS_FIELDS.map(field => [field, old[field]])),
  });
  // Parties already on their way keep their journeys; the newly sent ones serve only a cave that
  // had none.
  if (old.npcExpeditions.length > 0) cave.npcExpeditions = old.npcExpeditions;
  const caves = save.world.caveIncidents!;
  delete caves[TEST_CAVE_ID];
  caves[cave.id] = cave;
  // Tasks refer to the cave by id and would lose it otherwise. The two references are checked
  // separately, since a task may hold just one of them.
  for (const task of TaskRepository.listActive()) {
    if (task.caveIncidentId === TEST_CAVE_ID) task.caveIncidentId = cave.id;
    if (task.targetId === TEST_CAVE_ID) Object.assign(task, { targetId: cave.id, targetName: cave.name });
  }
  // Comes after the cave and its tasks share the new id, because a listener on the board checks
  // whether an exploring team still has its task.
  TaskRepository.notifyChanged();
  return true;
}

/** The opening cave used to appear earlier. One that the player hasn't noticed is put off to its proper month. */
export function upgradeAppearanceRules(save: GameSave, openingMonth: number): void {
  const cave = findOpeningCave();
  if (!cave || cave.appearanceRuleVersion === CAVE_RULE_VERSIONS.appearanceRuleVersion) return;
  cave.appearanceRuleVersion = CAVE_RULE_VERSIONS.appearanceRuleVersion;
  // A commission or a status past protection counts as noticed, even if the notice itself was
  // never acknowledged.
  cave.appearanceNoticeAcknowledged ||= Boolean(cave.playerTaskId) || cave.status !== 'protected';
  if (cave.appearanceNoticeAcknowledged || cave.appearedAtMonth >= openingMonth) return;
  // With an opening month of 90 and a cave from month 20, a save at month 50 loses the cave and
  // gets another when month 90 comes. A save at month 95 keeps it, and it appears at 95.
  if (!isReached(openingMonth)) {
    delete save.world.caveIncidents![cave.id];
    return;
  }
  cave.appearedAtMonth = GameTimeService.totalMonths;
  cave.opensAtMonth = cave.appearedAtMonth + PROTECTION_MONTHS;
  // The movement upgrade then sends its parties anew.
  cave.movementRuleVersion = 0;
}

/**
 * Fills in only what is missing, so values already stored are kept. The grade comes from the
 * scripture and falls back to the cave's own.
 */
export function upgradeRewardRules(cave: CaveIncident): void {
  if (cave.rewardRuleVersion === CAVE_RULE_VERSIONS.rewardRuleVersion) return;
  const { encounter, summary = '' } = cave;
  const isWon = encounter?.state === 'won' || encounter?.state === 'opponent_yielded';
  cave.rewardGrade ??= getScriptureDefinition(cave.rewardScriptureId)?.grade ?? cave.grade;
  // Without a stored flag, a won or yielded contest proves the grant. Failing that, the wording of
  // the stored summary decides, so these two phrases must go on matching the texts in old saves.
  cave.rewardGranted ??= isWon || (summary.startsWith('本宗') && summary.includes('获得《'));
  cave.rewardDiscoveryResolved ??= Boolean(encounter || summary) || cave.status === 'resolved';
  // A reward that was granted must also have been discovered, whatever was stored.
  cave.rewardDiscoveryResolved ||= cave.rewardGranted;
  cave.rewardRuleVersion = CAVE_RULE_VERSIONS.rewardRuleVersion;
}

/** Chooses each party's members again and retimes its journeys. */
function rebuildExpeditions(
  cells: WorldMapCellData,
  site: MapPosition,
  stored: readonly CaveNpcExpedition[],
): CaveNpcExpedition[] {
  const parties = stored.flatMap(({ forceId }) => {
    const force = getForceDefinition(forceId);
    // A force that is unknown, isn't a sect or has no fit member loses its party here.
    return (force?.type === 'sect' && finishSteps(formParty(cells, force))) || [];
  });
  // Starting from month 0 turns each arrival into a plain duration, which is added to the stored
  // start. A party that left at month 100 and needs 3.2 months arrives at 103.2; if it turned back
  // at 110, it is home at 113.2. Parties that are now out of reach are dropped on the way.
  return createNpcExpeditions(cells, site, 0, parties).map(
    ({ forceId, memberIds, power, arrivalAtMonth: months }) => {
      // Always found, because the rebuilt parties come from the forces in `stored`.
      const old = stored.find(each => each.forceId === forceId)!;
      const rebuilt = { ...old, memberIds, power, arrivalAtMonth: old.startedAtMonth + months };
      if (old.returnStartedAtMonth !== undefined)
        rebuilt.returnArrivalAtMonth = old.returnStartedAtMonth + months;
      return rebuilt;
    },
  );
}

export function upgradeExpeditionMovementRules(
  save: GameSave,
  cells: WorldMapCellData,
  cave: CaveIncident,
): void {
  if (cave.movementRuleVersion === CAVE_RULE_VERSIONS.movementRuleVersion) return;
  const cell = cells.getCellById(cave.cellId);
  const site = cell && cells.getCellCenter(cell);
  // Leaves the version as it was, so the upgrade is tried again once the cell can be found.
  if (!site) return;
  const sectLevel = normalizeSectLevel(cave.sectLevelAtAppearance ?? save.sect.level);
  // While the cave is protected nobody has begun to explore, so its parties can be chosen afresh.
  // Later their status and start months matter, and only members, power and travel times are
  // renewed.
  if (cave.status === 'protected') {
    cave.opensAtMonth = cave.appearedAtMonth + PROTECTION_MONTHS;
    cave.npcExpeditions = sendNearbySects(cells, site, cave.appearedAtMonth, sectLevel);
  } else if (cave.movementRuleVersion !== CORRECT_PARTIES_VERSION) {
    cave.npcExpeditions = rebuildExpeditions(cells, site, cave.npcExpeditions);
  }
  // Removes sects above the player's level at the time of the appearance; an unknown force counts
  // as infinitely high and goes too. A cave with a contest or a result keeps its parties, since
  // that outcome may involve them.
  if (cave.status !== 'resolved' && !cave.encounter) {
    cave.npcExpeditions = cave.npcExpeditions.filter(
      ({ forceId }) => (getForceDefinition(forceId)?.level ?? Number.POSITIVE_INFINITY) <= sectLevel,
    );
  }
  cave.movementRuleVersion = CAVE_RULE_VERSIONS.movementRuleVersion;

  const task = TaskRepository.getActiveById(cave.playerTaskId);
  if (!task) return;
  // The first members stay. Both lists are cut to the same length so that their entries go on
  // matching, and a missing index list stays missing.
  task.discipleIds = task.discipleIds.slice(0, MEMBER_LIMIT);
  task.discipleRosterIndices &&= task.discipleRosterIndices.slice(0, MEMBER_LIMIT);
  task.memberCountMaxOverride = MEMBER_LIMIT;
  TaskRepository.notifyChanged();
}
