import { isIndex, isNumber, isText } from '../../../base/fields';
import { isGrade } from '../../../base/Grade';
import type { MapPoint } from '../../../base/MapPoint';
import { each, listOf, mapOf, numbers, oneOf, optional, shape, type Test, texts } from '../../../base/shapes';
import type { ForceEvolutionRecord } from '../../../diplomacy/evolution/ForceEvolutionRecord';
import type {
  ChallengeRelationPowerRecord,
  PlayerVassalageRecord,
} from '../../../diplomacy/ForceRelationRecord';
import type {
  ChallengeExpansionState,
  ForceFallNotice,
  NpcWarRecord,
  PlayerThreatNotice,
} from '../../../diplomacy/NpcWarRecord';
import type { BeastTideEvent, BeastTideGroup } from '../../../events/beast_tides/WorldBeastTideState';
import { isUsableCave } from '../../../events/caves/CaveIncident';
import type { SpotMarketState } from '../../../events/trade/SpotMarketState';
import type { ForceDefenseDeployment } from '../../../expansion/conquest/ForceDefenseDeployment';
import type { ForceRuntimeState } from '../../../expansion/conquest/ForceRuntimeState';
import type { FixedFormationRecord } from '../../../expansion/formations/FixedFormationRecord';
import type {
  BranchRelocation,
  TerritoryBuildingRecord,
} from '../../../expansion/territory/TerritoryBuildingRecord';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { CULTIVATION_CORE_KEYS } from '../../../members/DiscipleTypes';
import { APTITUDE_TIERS } from '../../../members/npc/AptitudeTier';
import { isUsablePerson } from '../../../members/npc/isUsablePerson';
import type { NpcGrowthState } from '../../../members/npc/NpcGrowthRules';
import { NPC_SPECIALTIES } from '../../../members/npc/NpcSpecialty';
import type { TaskObjectiveRecord } from '../../../tasks/TaskObjectiveRecord';
import {
  WORLD_LOCAL_CONTROLLER_KINDS,
  type WorldLocalController,
} from '../../../world/controllers/WorldLocalController';
import type { WorldNpcGroup, WorldNpcGroupMember } from '../../../world/groups/WorldNpcGroup';
import type { ForceRosterMember } from '../../../world/rosters/ForceRosterMember';
import type { WorldState } from '../../../world/WorldSection';

type WorldTests = { readonly [Field in keyof WorldState]?: Test };

const areIds = listOf(isText);
const isSpecialty = oneOf(...NPC_SPECIALTIES);

const isGrowth = shape<NpcGrowthState>(
  numbers('birthMonth', 'startAge', 'initialSkill', 'centurySkill', 'ceilingSkill', 'skillExtra'),
  numbers('realmCeilingFloor', 'cultivationMonth', 'cultivationPercent', 'cultivationRate'),
  numbers('nextAttemptMonth', 'retryAfterMonth', 'attempts', 'initializedAtMonth'),
  optional(numbers('skillGrowthYearsOffset')),
  each(isSpecialty, 'specialty'),
  each(shape<NpcGrowthState['coreBase']>(numbers(...CULTIVATION_CORE_KEYS)), 'coreBase', 'coreLateGain'),
  each(mapOf(isNumber), 'coreExtra'),
);

const isWholeRosterMember = shape<ForceRosterMember>(
  numbers('seed'),
  texts('forceId'),
  each(oneOf(...APTITUDE_TIERS), 'aptitudeTier'),
  each(isSpecialty, 'specialty'),
  each(isUsablePerson, 'disciple'),
  optional(each(isGrowth, 'growth')),
);
const isShortenedRosterMember = shape<ForceRosterMember>(
  texts('forceId'),
  each(value => value === true, 'isShortened'),
  each(shape<DiscipleRecord>(texts('id'), each(oneOf('fallen'), 'status')), 'disciple'),
);
export const isUsableRosterMember: Test = member =>
  isShortenedRosterMember(member) || isWholeRosterMember(member);

const isOwnFighter = shape<WorldNpcGroupMember>(
  texts('id'),
  numbers('seed'),
  each(isUsablePerson, 'disciple'),
);
/** Its record is stored in the force's roster. */
const isLentFighter = shape<WorldNpcGroupMember>(texts('id', 'sourceForceMemberId'));

const isGroup = shape<WorldNpcGroup>(texts('id', 'cellId', 'locationName'), numbers('createdAtMonth'));
const hasOwnFighters = shape<WorldNpcGroup>(each(listOf(isOwnFighter), 'members'));
const hasLentFighters = shape<WorldNpcGroup>(
  texts('sourceForceId'),
  each(
    listOf(member => isLentFighter(member) || isOwnFighter(member)),
    'members',
  ),
);

const isWar = shape<NpcWarRecord>(
  texts('id', 'attackerForceId', 'sourceCellId', 'targetCellId', 'targetCellName'),
  each(oneOf('force', 'player', 'unincorporated'), 'targetKind'),
  each(oneOf('marching', 'fighting', 'returning', 'resolved', 'cancelled'), 'status'),
  each(areIds, 'attackerMemberIds', 'defenderMemberIds'),
  numbers('attackerPower', 'defenderPower', 'startedAtMonth', 'arrivalAtMonth', 'resolveAtMonth'),
  optional(numbers('resolvedAtMonth', 'returnStartedAtMonth', 'returnAtMonth')),
  optional(numbers('branchDefenseArrivalAtMonth')),
  optional(texts('defenderForceId', 'resultSummary')),
  optional(each(areIds, 'branchDefenseMemberIds')),
  optional(each(point => listOf(isNumber)(point) && (point as number[]).length === 2, 'returnOrigin')),
);

const isDeployment = shape<ForceDefenseDeployment>(
  texts('id', 'playerTaskId', 'forceId', 'targetCellId', 'targetCellName', 'sourceCellId'),
  each(oneOf('travelling', 'stationed', 'returning'), 'status'),
  each(areIds, 'memberIds'),
  numbers('power', 'startedAtMonth', 'startedAtMonthProgress', 'travelMonths', 'arrivalAtMonth'),
  optional(numbers('returnStartedAtMonth', 'returnStartedRouteProgress')),
  optional(numbers('returnTravelMonths', 'returnArrivalAtMonth')),
);

const isBranchMove = shape<BranchRelocation>(
  texts('targetCellId', 'targetName'),
  numbers('targetAura', 'startedAtMonth', 'completesAtMonth'),
);

const isBuilding = shape<TerritoryBuildingRecord>(
  texts('id', 'cellId'),
  each(oneOf('spirit_vein_mine', 'branch_sect'), 'type'),
  numbers('aura', 'startedAtMonth', 'completesAtMonth'),
  optional(each(isBranchMove, 'relocation')),
);

const isFormation = shape<FixedFormationRecord>(
  texts('id', 'cellId', 'ownerForceId', 'arrayPlateTemplateId', 'zhentuId', 'formationType'),
  numbers('slotIndex', 'currentDurability', 'maxDurability', 'lastActivatedSequence'),
  each(isGrade, 'grade'),
);

const isBeastGroup = shape<BeastTideGroup>(
  texts('id', 'speciesName', 'leaderId', 'currentCellId'),
  each(oneOf('omen', 'marching', 'engaged', 'defeated', 'escaped'), 'status'),
  each(areIds, 'minionIds', 'routeCellIds'),
  each(isIndex, 'routeIndex', 'leaderRealm'),
  numbers('seed', 'combatPower', 'moveStartedAtMonth', 'nextMoveAtMonth'),
);

export const isUsableBeastTide = shape<BeastTideEvent>(
  texts('id'),
  each(oneOf('small', 'large'), 'scale'),
  each(oneOf('omen', 'active'), 'status'),
  numbers('seed', 'sectLevelSnapshot', 'createdAtMonth', 'beginsAtMonth'),
  each(listOf(isBeastGroup), 'groups'),
);

/** The test for each entry of a map. Auctions, secret realms and relations repair their entries field by field. */
export const WORLD_MAP_ENTRIES: WorldTests = {
  territoryBuildings: isBuilding,
  fixedFormations: isFormation,
  localControllers: shape<WorldLocalController>(
    texts('id', 'cellId', 'name'),
    each(oneOf(...WORLD_LOCAL_CONTROLLER_KINDS), 'kind'),
    each(listOf(isOwnFighter), 'members'),
  ),
  wildNpcGroups: group => isGroup(group) && (hasOwnFighters(group) || hasLentFighters(group)),
  taskObjectives: shape<TaskObjectiveRecord>(texts('id', 'locationId', 'locationName', 'targetName')),
  forceEvolutionById: shape<ForceEvolutionRecord>(numbers('capacity', 'nextRecruitMonth', 'recruitSequence')),
  forceDiplomacyById: oneOf('none', 'war', 'trade', 'vassal', 'alliance', 'subordinate'),
  challengeRelationPowerByPartyId: shape<ChallengeRelationPowerRecord>(numbers('power', 'year')),
  forceRuntimeById: shape<ForceRuntimeState>(optional(numbers('settledAtMonth', 'monthlyTribute'))),
  forceDefenseDeployments: isDeployment,
  npcWars: isWar,
  npcTerritoryOwnerByCellId: isText,
  forceFallNotices: shape<ForceFallNotice>(
    texts('id', 'attackerForceId', 'defeatedForceId', 'attackerName', 'defeatedName'),
    numbers('territoryCellCount', 'annexedMemberCount', 'occurredAtMonth'),
  ),
  playerThreatNotices: shape<PlayerThreatNotice>(
    texts('id', 'attackerForceId', 'attackerName'),
    each(oneOf('war_declaration', 'invasion', 'subjugation'), 'kind'),
    numbers('occurredAtMonth'),
  ),
  caveIncidents: isUsableCave,
  merchantSpotTradeByForceId: shape<SpotMarketState>(
    numbers('restockYear'),
    each(mapOf(isNumber), 'stockByItemId'),
  ),
};

/** Fields that their owners set again when they are absent. */
export const WORLD_OPTIONAL_FIELDS: WorldTests = {
  playerStartCellId: isText,
  playerHeadquartersCellId: isText,
  playerStartMapPoint: shape<MapPoint>(numbers('x', 'y')),
  playerHeadquartersMapPoint: shape<MapPoint>(numbers('x', 'y')),
  sectAura: isNumber,
  territoryPopulation: isNumber,
  territoryIncomeOwedMonths: isIndex,
  territoryTributeBoostUntilMonth: isNumber,
  playerVassalage: shape<PlayerVassalageRecord>(
    optional(numbers('tributeRemainderTenths', 'totalTributePaid')),
  ),
  lastNpcWarEvaluationMonth: isNumber,
  challengeExpansion: shape<ChallengeExpansionState>(
    numbers('lastEvaluatedMonth'),
    each(mapOf(isNumber), 'pendingByForceId'),
  ),
  openingCaveAppearanceMonth: isNumber,
  nextNaturalCaveAppearanceMonth: isNumber,
  nextAuctionAtMonth: isNumber,
};
