import { isNumberFrom } from '../../../base/fields';
import { clamp, toWholeNumber } from '../../../base/rounding';
import {
  isMap,
  listOf,
  type MigrationRun,
  removeChanged,
  repairWhole,
  type Stored,
  setChanged,
} from './MigrationRun';

const MAPS = [
  'fixedFormations',
  'territoryBuildings',
  'caveIncidents',
  'forceDiplomacyById',
  'forceDefenseDeployments',
  'forceRuntimeById',
  'npcWars',
  'npcTerritoryOwnerByCellId',
  'forceFallNotices',
  'playerThreatNotices',
];
/** These maps refill automatically, so resetting one doesn't require a write. */
const REFILLED_MAPS = ['wildNpcGroups', 'localControllers'];
const SEQUENCES = [
  'fixedFormationSequence',
  'fixedFormationActivationSequence',
  'territoryBuildingSequence',
  'npcWarSequence',
];
const MONTH_MAPS = [
  'npcWarRecoveryUntilMonthByForceId',
  'npcWarTruceUntilMonthByPair',
  'npcWarIntegrationUntilMonthByForceId',
];
const UNREVEALED_FORCE_MERGE_MONTHS = 360;

export function migrateWorldState(run: MigrationRun): void {
  const { world } = run.save;
  for (const field of MAPS) if (!isMap(world[field])) setChanged(run, world, field, {});
  for (const field of REFILLED_MAPS) if (!isMap(world[field])) world[field] = {};
  if (!Array.isArray(world.pendingExplorationScoutOriginIds)) world.pendingExplorationScoutOriginIds = [];

  for (const field of SEQUENCES) repairWhole(run, world, field, 1, 1);
  repairWhole(run, world, 'nextUnrevealedForceMergeMonth', 0, run.month + UNREVEALED_FORCE_MERGE_MONTHS);
  for (const field of MONTH_MAPS) repairNumberMap(run, world, field, value => value >= 0);
  repairNumberMap(run, world, 'npcWarCapturedCellsByDirectedPair', value => value > 0);

  repairRelationYear(run, world);
  repairRelations(run, world);
  repairInjuredForceMembers(run, world);
}

/** A drift year in the future would stop the yearly drift; a year with a fraction would never be reached. */
function repairRelationYear(run: MigrationRun, world: Stored): void {
  const currentYear = Math.floor(run.month / 12);
  const year = world.lastAnnualForceRelationYear;
  if (!isNumberFrom(0, year) || year > currentYear) {
    setChanged(run, world, 'lastAnnualForceRelationYear', currentYear);
  } else if (!Number.isInteger(year)) {
    setChanged(run, world, 'lastAnnualForceRelationYear', Math.floor(year));
  }
}

function repairNumberMap(
  run: MigrationRun,
  world: Stored,
  field: string,
  isValid: (value: number) => boolean,
): void {
  const map = world[field];
  if (!isMap(map)) {
    setChanged(run, world, field, {});
    return;
  }
  for (const [key, value] of Object.entries(map)) {
    if (Number.isFinite(value) && isValid(value)) map[key] = Math.floor(value);
    else removeChanged(run, map, key);
  }
}

function repairRelations(run: MigrationRun, world: Stored): void {
  const relations = world.forceRelationsByPair;
  if (!isMap(relations)) {
    setChanged(run, world, 'forceRelationsByPair', {});
    return;
  }
  for (const [pair, relation] of Object.entries(relations)) {
    if (!Number.isFinite(relation?.favor)) {
      removeChanged(run, relations, pair);
      continue;
    }
    relation.favor = clamp(Math.round(relation.favor), -100, 100);
    relation.lastChangedMonth = toWholeNumber(relation.lastChangedMonth);
    for (const field of ['lastDiplomaticVisitMonth', 'lastTradeNegotiationMonth']) {
      if (Number.isFinite(relation[field])) relation[field] = toWholeNumber(relation[field]);
      else delete relation[field];
    }
  }
}

function repairInjuredForceMembers(run: MigrationRun, world: Stored): void {
  const injured = world.injuredForceMemberIdsByForce;
  if (!isMap(injured)) {
    setChanged(run, world, 'injuredForceMemberIdsByForce', listInjuredByRoster(world.forceRosters));
    return;
  }
  for (const [forceId, memberIds] of Object.entries(injured)) {
    if (!Array.isArray(memberIds)) {
      removeChanged(run, injured, forceId);
      continue;
    }
    const kept = [...new Set(memberIds.filter(id => typeof id === 'string' && id))];
    if (kept.length !== memberIds.length) run.changed = true;
    if (kept.length) injured[forceId] = kept;
    else delete injured[forceId];
  }
}

function listInjuredByRoster(rosters: unknown): Record<string, string[]> {
  const injured: Record<string, string[]> = {};
  for (const [forceId, roster] of Object.entries(isMap(rosters) ? rosters : {})) {
    const ids = listOf(roster)
      .filter(entry => entry?.disciple?.status === 'injured')
      .map(entry => entry.disciple.id);
    if (ids.length) injured[forceId] = ids;
  }
  return injured;
}
