import { compareIds } from '../../base/collation';
import { pickByKey } from '../../base/random';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { CombatGroupOptions } from '../../world/groups/CombatGroups';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { WorldNpcGroup } from '../../world/groups/WorldNpcGroup';
import { OPENING_WU_AID_TASK_PROTOTYPE } from '../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../catalog/SectTaskPrototype';
import { isSectTaskTargetOwnerAllowed } from '../sectTaskRules';
import type { TaskObjectiveKind } from '../TaskEntry';
import type { TaskObjectiveRecord } from '../TaskObjectiveRecord';
import { TASK_CLEANUP_VERSION, TASK_OBJECTIVE_ID_PREFIX } from './cleanup';
import type { OfferRequest, TaskObjective } from './TaskObjective';

const MAX_STEPS_FROM_PUBLISHER = 3;

/**
 * Picks a known cell near the publisher. The same key gives the same cell every year, as long as the surroundings stay
 * as they are.
 */
function pickNearbyCell(
  { land, source }: OfferRequest,
  key: string,
  canBeAnchor: boolean,
): WorldCell | undefined {
  const { world, net } = land;
  const isKnown = ({ id, owner }: WorldCell) =>
    owner === PLAYER_OWNER || world.revealedCellIds.includes(id) || world.scoutedCellIds.includes(id);
  const candidates = [...net.walkFrom([source.anchor], undefined, MAX_STEPS_FROM_PUBLISHER).keys()].filter(
    cell =>
      !cell.isWater &&
      isSectTaskTargetOwnerAllowed(source.sourceType, cell.owner) &&
      (cell === source.anchor ? canBeAnchor : isKnown(cell)),
  );
  return pickByKey(
    key,
    candidates.sort((a, b) => compareIds(a.id, b.id)),
  );
}

function raiseEnemies(
  { land: { cells }, source, prototype }: OfferRequest,
  cell: WorldCell,
  options: CombatGroupOptions,
): Steps<WorldNpcGroup | null> {
  return WorldNpcGenerator.getOrCreateCombatGroupSteps(cells, cell, cells.getResourcePreview(cell).danger, {
    allowPlayerTerritory: source.sourceType === 'player_territory_settlement',
    variant: prototype.category === 'wu' ? 'martial' : 'standard',
    taskGrade: prototype.grade,
    ...options,
  });
}

function nameEnemies({ members }: WorldNpcGroup, prototype: SectTaskPrototype): string {
  const { name } = (members.find(({ isLeader }) => isLeader) ?? members[0]).disciple;
  if (prototype === OPENING_WU_AID_TASK_PROTOTYPE) return name;
  if (prototype.combatFormation === 'boss') return `${name}·野外首领`;
  return members.length > 1 ? `${name}等${members.length}名敌人` : `${name}·游荡修士`;
}

/** The enemies of a fight. Within a year, the same request gives the same group. */
export function* resolveCombatTaskObjective(request: OfferRequest): Steps<TaskObjective | null> {
  const { land, source, prototype } = request;
  const { anchor, sourceType, sourceId } = source;
  const cell = isSectTaskTargetOwnerAllowed(sourceType, anchor.owner)
    ? anchor
    : pickNearbyCell(request, `${sourceId}:${prototype.id}`, false);
  if (!cell) return null;

  const isTutorial = prototype === OPENING_WU_AID_TASK_PROTOTYPE;
  const key = `${GameTimeService.getDate().year}:${sourceType}:${sourceId}:${prototype.id}`;
  const group = yield* raiseEnemies(request, cell, {
    openingAidTutorialCombat: isTutorial,
    taskFormation: {
      identityKey: isTutorial ? `opening-aid:${key}` : key,
      memberCount: isTutorial ? 1 : prototype.memberCountMax,
      kind: prototype.combatFormation ?? 'balanced',
    },
  });
  if (!group) return null;
  return {
    targetId: group.id,
    targetName: nameEnemies(group, prototype),
    locationId: cell.id,
    locationName: land.cells.getDisplayName(cell),
    recommendedPower: WorldNpcGenerator.getGroupCombatPower(group),
  };
}

/** The site of an escort, search or guard commission and the enemies that threaten it, kept as a record in the save. */
export function* resolveRoutineTaskObjective(
  request: OfferRequest,
  kind: TaskObjectiveKind,
): Steps<TaskObjective | null> {
  const { land, source, prototype } = request;
  const { anchor, sourceType, sourceId } = source;
  const site =
    kind === 'guard'
      ? anchor
      : pickNearbyCell(request, `${sourceId}:${prototype.id}:routine`, kind === 'search');
  if (!site) return null;
  const key = `${GameTimeService.getDate().year}:${kind}:${sourceType}:${sourceId}:${prototype.id}`;
  const group = yield* raiseEnemies(request, site, { taskIdentityKey: key });
  if (!group) return null;

  const [anchorName, siteName] = [anchor, site].map(cell => land.cells.getDisplayName(cell));
  const isEscort = kind === 'escort';
  const destination = isEscort ? { destinationId: site.id, destinationName: siteName } : {};
  const id = `${TASK_OBJECTIVE_ID_PREFIX}task-grade-v1:${key}:${site.id}`;
  const record: TaskObjectiveRecord = ((land.world.taskObjectives ??= {})[id] ??= {
    id,
    kind,
    taskCleanupVersion: TASK_CLEANUP_VERSION,
    sourceLocationId: anchor.id,
    sourceLocationName: anchorName,
    locationId: site.id,
    locationName: siteName,
    ...destination,
    targetName: { escort: `前往${siteName}的货队`, search: `${siteName}失联队伍`, guard: anchorName }[kind],
    threatGroupId: group.id,
    createdAtMonth: GameTimeService.totalMonths,
  });
  return {
    targetId: id,
    targetName: record.targetName,
    objectiveKind: kind,
    // A caravan sets out from the publisher.
    locationId: isEscort ? anchor.id : site.id,
    locationName: isEscort ? anchorName : siteName,
    ...destination,
    recommendedPower: WorldNpcGenerator.getGroupCombatPower(group),
  };
}
