// The chapter in which a village asks for help: one fixed commission, answered with a product or with a team.

import {
  getScriptureDefinition,
  type ScriptureDefinition,
} from '../../../catalogs/scriptures/ScriptureCatalog';
import { scriptureSection } from '../../../catalogs/scriptures/ScriptureSection';
import { countStoredGoods } from '../../../events/trade/tradeGoods';
import type { ProfessionalPeakId } from '../../../members/peaks';
import { OPENING_AID_REQUEST_TASK_ID } from '../../../tasks/board/openingAid';
import { getSectTaskPrototype } from '../../../tasks/catalog/SectTaskCatalog';
import type { BoardTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRefreshService } from '../../../tasks/TaskRefreshService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { openingMainQuestSection } from '../OpeningMainQuestSection';
import { getLegacy, grantMaterials, matchesLegacy } from './legacy';

/**
 * The aid dialogue speaks of three batches too, so both have to change together.
 */
const STARTER_BATCHES = 3;

interface Aid {
  /** The commission; a delivery order's id ends with its grade. */
  getPrototypeId(grade: string): string;
  readonly requestName: string;
  /**
   * Kept without a final full stop, since the messenger's line adds one.
   */
  readonly incident: string;
}

/**
 * Typed as a full record, so a new professional peak doesn't compile until it has a commission
 * here.
 */
const AIDS: Readonly<Record<ProfessionalPeakId, Aid>> = {
  dan: {
    // A scripture of grade `common` gives `dan_medicine_order_common`. The ids built this way have
    // to match prototypes in the task catalog.
    getPrototypeId: grade => `dan_medicine_order_${grade}`,
    requestName: '炼制救急丹药',
    incident: '村中疫病突起，寻常草药已经压不住病势',
  },
  qi: {
    getPrototypeId: grade => `qi_weapon_order_${grade}`,
    requestName: '补齐护村兵刃',
    incident: '山道兽患频发，村中护卫的兵刃大多已经折损',
  },
  fu: {
    getPrototypeId: grade => `fu_talisman_order_${grade}`,
    requestName: '制作镇邪符箓',
    incident: '入夜后邪祟徘徊，村民已经不敢离开灯火',
  },
  zhen: {
    getPrototypeId: grade => `opening_zhen_array_order_${grade}`,
    requestName: '制作护村阵盘',
    incident: '护村旧阵崩裂，邪气正沿着残缺阵脚渗入村中',
  },
  wu: {
    // The grade is ignored, because the fight has one fixed prototype.
    getPrototypeId: () => 'opening_wu_aid_combat_v1',
    requestName: '清除拦路妖兽',
    incident: '妖兽盘踞山道，伤了行旅，也断了村中的粮路',
  },
};

/**
 * `shentong` has no entry, so `getAidRoute` has to replace that kind before the lookup.
 */
const ROUTE_BY_KIND = { danfang: 'dan', qipu: 'qi', fupu: 'fu', zhentu: 'zhen', gongfa: 'wu' } as const;

export function getAidRewardScripture(): ScriptureDefinition | null {
  return getScriptureDefinition(openingMainQuestSection.state.legacyRewardScriptureId);
}

export function getAidRoute(): ProfessionalPeakId {
  const kind = getAidRewardScripture()?.kind;
  // A recorded `qipu` leads to `qi`. With no scripture, or a `shentong`, the kind that belongs to
  // the legacy decides instead.
  return ROUTE_BY_KIND[!kind || kind === 'shentong' ? getLegacy().scriptureKind : kind];
}

export function getAid(): Aid {
  return AIDS[getAidRoute()];
}

/** Null while a team is out on the request. */
export function getAidRequestEntry(): BoardTaskEntry | null {
  return TaskRepository.getBoardById(OPENING_AID_REQUEST_TASK_ID);
}

export function isAidTeamOut(): boolean {
  return TaskRepository.getActiveById(OPENING_AID_REQUEST_TASK_ID) !== null;
}

function getAidPrototypeId(): string {
  return getAid().getPrototypeId(getAidRewardScripture()?.grade ?? 'common');
}

export function isAidProductStored(): boolean {
  const productId = getAidRewardScripture()?.productId;
  const kind = getSectTaskPrototype(getAidPrototypeId())?.itemRequirement?.kind;
  // Holds only if the commission asks for an item at all and the scripture makes one. A single
  // stored piece is enough.
  return !!productId && !!kind && countStoredGoods(productId) > 0;
}

/** A save from before the reward was recorded goes by the newest scripture that fits. */
function ensureAidRewardScripture(): void {
  const fits = (scripture: ScriptureDefinition | null) => scripture !== null && matchesLegacy(scripture);
  if (fits(getAidRewardScripture())) return;
  const { collectedIds, unseenIds } = scriptureSection.state;
  // Unseen scriptures are put after the collected ones and the search runs from the end. With a
  // and b collected and c unseen, c wins if it fits, then b, then a. If none fits, the recorded id
  // stays as it is.
  const id = [...collectedIds, ...unseenIds].findLast(id => fits(getScriptureDefinition(id)));
  if (id) openingMainQuestSection.state.legacyRewardScriptureId = id;
}

/** Posts the request unless it is on the board, under way or done. */
export function ensureAidRequestCreated(): void {
  const { state } = openingMainQuestSection;
  if (state.aidRequestCompleted) return;
  // Has to come before the prototype id is worked out, since the scripture determines both its
  // route and its grade.
  ensureAidRewardScripture();
  const prototypeId = getAidPrototypeId();
  // A team under way is left alone whatever its prototype, but a board entry has to match the
  // current one. Otherwise it is replaced below.
  if (isAidTeamOut() || getAidRequestEntry()?.prototypeId === prototypeId) {
    state.aidRequestTaskId = OPENING_AID_REQUEST_TASK_ID;
    return;
  }
  state.aidRequestTaskId = null;
  // Old and new request share one fixed id, so the outdated entry has to go before the new one is
  // posted.
  TaskRepository.removeBoardEntries(({ id }) => id === OPENING_AID_REQUEST_TASK_ID);
  const recipeId = getAidRewardScripture()?.id ?? null;
  state.aidRequestTaskId = TaskRefreshService.createOpeningAidRequest(prototypeId, recipeId)?.id ?? null;
}

export function grantAidStarterMaterials(): void {
  const { state } = openingMainQuestSection;
  const recipe = getAidRewardScripture();
  // Leaves the flag unset when there is no product to make, so a later call can still grant the
  // materials.
  if (state.aidStarterMaterialsGranted || !recipe?.productId) return;
  // Marks the grant as made, so further calls add nothing.
  state.aidStarterMaterialsGranted = true;
  grantMaterials(recipe.materials, STARTER_BATCHES);
}
