import { pickOne } from '../../base/random';
import { listScriptureCatalog, type ScriptureKind } from '../../catalogs/scriptures/ScriptureCatalog';
import type { Steps } from '../../core/time/steps';
import { Time } from '../../engine/Time';
import type { SectTaskPrototype, TaskContentType, TaskItemKind } from '../catalog/SectTaskPrototype';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import type { BoardLand } from './BoardLand';
import { resolveCombatTaskObjective, resolveRoutineTaskObjective } from './enemyObjectives';
import type { TaskSource } from './TaskSourceResolver';

/** A commission that a publisher is about to post. */
export interface OfferRequest {
  readonly land: BoardLand;
  readonly source: TaskSource;
  readonly prototype: SectTaskPrototype;
  /** The recipe whose product a delivery asks for. One of the commission's grade is drawn when this is absent. */
  readonly recipe?: { readonly productId?: string; readonly productName?: string };
}

/** What a commission is about, and where. */
export type TaskObjective = Pick<
  BoardTaskEntry,
  | 'targetId'
  | 'targetName'
  | 'locationId'
  | 'locationName'
  | 'objectiveKind'
  | 'destinationId'
  | 'destinationName'
  | 'recommendedPower'
  | 'requiredProductId'
  | 'requiredProductName'
  | 'requiredQuantity'
>;

const RECIPE_KINDS = {
  pill: 'danfang',
  equipment: 'qipu',
  talisman: 'fupu',
  array_plate: 'zhentu',
} as const satisfies Record<TaskItemKind, ScriptureKind>;

const CRAFT_TARGET_NAMES: Partial<Record<TaskContentType, string>> = {
  dan_residency: '丹师驻留',
  qi_residency: '炼器师驻留',
  fu_residency: '符师驻留',
  zhen_residency: '阵师驻留',
  formation_survey: '阵势勘验',
};

/** The objective of work that is done at the publisher's own place, without enemies. */
function resolveCraftObjective({ land, source, prototype, recipe }: OfferRequest): TaskObjective | null {
  const { contentType, itemRequirement } = prototype;
  const place = { locationId: source.anchor.id, locationName: land.cells.getDisplayName(source.anchor) };
  if (!itemRequirement) {
    const targetName = CRAFT_TARGET_NAMES[contentType];
    const targetId = `${contentType}:${source.sourceId}:${place.locationId}`;
    return targetName ? { ...place, targetId, targetName } : null;
  }
  const recipes = listScriptureCatalog().filter(
    ({ kind, grade }) => kind === RECIPE_KINDS[itemRequirement.kind] && grade === prototype.grade,
  );
  const { productId, productName } = recipe ?? pickOne(Time.random, recipes) ?? {};
  if (!productId || !productName) return null;
  return {
    ...place,
    targetId: productId,
    targetName: productName,
    requiredProductId: productId,
    requiredProductName: productName,
    requiredQuantity: itemRequirement.count,
  };
}

function* resolveByContentType(request: OfferRequest): Steps<TaskObjective | null> {
  const { contentType } = request.prototype;
  switch (contentType) {
    case 'combat':
      return yield* resolveCombatTaskObjective(request);
    case 'escort':
    case 'search':
    case 'guard':
      return yield* resolveRoutineTaskObjective(request, contentType);
    default:
      return resolveCraftObjective(request);
  }
}

/** Null when the publisher has no such work to offer, or when a team is already out for the same target. */
export function* resolveTaskObjective(request: OfferRequest): Steps<TaskObjective | null> {
  const objective = yield* resolveByContentType(request);
  const isTaken = TaskRepository.getActiveRuntimeView().some(
    ({ targetId }) => targetId === objective?.targetId,
  );
  return isTaken ? null : objective;
}
