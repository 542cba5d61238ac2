import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { finishSteps } from '../../core/time/steps';
import { NO_OWNER } from '../../world/cells/WorldCell';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../catalog/SectTaskPrototype';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { type BoardLand, getBoardLand } from './BoardLand';
import { createOffer } from './createOffer';
import { createPay } from './rewardPlans';
import { resolveTaskObjective } from './TaskObjective';
import {
  createSettlementPublisher,
  listKnownSourcesSteps,
  supportsPrototype,
  type TaskSource,
} from './TaskSourceResolver';

export const OPENING_AID_REQUEST_TASK_ID = 'opening_aid_request_v1';

const AID_LING_SHI = 200;
const AID_PRESTIGE = 10;
/** Only shown: the request never expires. */
const AID_BOARD_MONTHS = 120;

/** Nearest first. A sect that knows no publisher is asked by the headman of a free cell next to it. */
function listPetitioners(land: BoardLand, prototype: SectTaskPrototype): TaskSource[] {
  const known = finishSteps(listKnownSourcesSteps(land)).filter(source =>
    supportsPrototype(source, prototype),
  );
  if (known.length > 0) return known.sort((a, b) => a.distanceFromSect - b.distanceFromSect);
  const anchor = land.net
    .neighborsOf(land.headquarters)
    .find(cell => !cell.isWater && cell.owner === NO_OWNER);
  if (!anchor) return [];
  const headman = createSettlementPublisher(anchor, `${land.cells.getDisplayName(anchor)}·里正`);
  return [{ ...headman, anchor, distanceFromSect: 1 }].filter(source => supportsPrototype(source, prototype));
}

export function postOpeningAidRequest(prototypeId: string, recipeId: string | null): BoardTaskEntry | null {
  const posted = TaskRepository.getBoardById(OPENING_AID_REQUEST_TASK_ID);
  if (posted || TaskRepository.getActiveById(OPENING_AID_REQUEST_TASK_ID)) return posted;
  const land = getBoardLand();
  const prototype = getSectTaskPrototype(prototypeId);
  const recipe = getScriptureDefinition(recipeId) ?? undefined;
  if (!land || !prototype || (prototype.itemRequirement && !recipe)) return null;

  for (const source of listPetitioners(land, prototype)) {
    const request = { land, source, prototype, recipe };
    const objective = finishSteps(resolveTaskObjective(request));
    if (!objective) continue;
    const offer = createOffer(
      OPENING_AID_REQUEST_TASK_ID,
      request,
      objective,
      createPay(AID_LING_SHI, AID_PRESTIGE),
    );
    offer.expiresAtMonth = offer.appearsAtMonth + AID_BOARD_MONTHS;
    TaskRepository.addBoardEntry(offer);
    return offer;
  }
  return null;
}
