import { type CodedRefusal, refuse } from '../../base/ActionResult';
import { findObstacle } from '../../base/findObstacle';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { listTasksAt } from '../../tasks/expeditions/offers';
import { type ActiveTaskEntry, isTeamCommitted } from '../../tasks/TaskEntry';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { findSite, type Site } from '../territory/sites';
import { ForceSettlementService } from './ForceSettlementService';
import { WorldConquestCenter } from './WorldConquestCenter';

interface ConquestSite extends Pick<Site, 'cells' | 'cell' | 'isRevealed'> {
  /** Made with `createReachabilityQuery` by whoever asks about many cells. */
  readonly isReachable?: (cell: WorldCell) => boolean;
}

interface Attack extends ConquestSite {
  /** Null on land that no force owns. */
  readonly force: ForceDefinition | null;
  readonly exceptTask?: ActiveTaskEntry;
}

const isInBattle = ({ status }: ActiveTaskEntry) => status === 'working' || status === 'fighting';

const OBSTACLES = {
  unexplored: ({ force, isRevealed }) => !force && !isRevealed,
  owned: ({ cell }) => isOwnCell(cell),
  outOfReach: ({ cells, cell, isReachable }) =>
    !(isReachable?.(cell) ?? WorldConquestCenter.isReachableForPlayerConquest(cells, cell)),
  contested: ({ cell }) => WorldNpcWarfareService.hasActiveWarAtCell(cell.id),
  alreadyThere: attack =>
    listTasksAt(attack, 'conquest').some(task => task === attack.exceptTask && isInBattle(task)),
  underway: attack => listTasksAt(attack, 'conquest').some(task => task !== attack.exceptTask),
  // An envoy on the way home has had its answer.
  negotiating: attack => listTasksAt(attack, 'negotiation').some(isTeamCommitted),
  vassal: ({ force }) => force !== null && ForceSettlementService.isVassal(force.id),
  defeated: ({ force }) => force !== null && ForceSettlementService.isDefeated(force.id),
  pendingSettlement: ({ force }) => force !== null && ForceSettlementService.isPending(force.id),
  notAtWar: ({ force }) => force !== null && !ForceDiplomacyService.isAtWar(force.id),
  uncontrolled: ({ force, cell }) => !force && WorldNpcGenerator.getExistingLocalController(cell.id) === null,
} satisfies Record<string, (attack: Attack) => boolean>;

export type ConquestObstacle = keyof typeof OBSTACLES;

/**
 * What to say of each obstacle, in the order in which to ask about them, or null for one that isn't asked about. A pair
 * of braces stands for the force's name.
 */
export type ConquestTexts = Readonly<Record<ConquestObstacle, string | null>>;

/** What a team is told that is about to set out. */
export const CONQUEST_REFUSALS = {
  unexplored: '必须先完成该地块的探索才能征服',
  owned: '该地块已经属于本宗',
  outOfReach: '只能征服与本宗领地接壤或可经水路抵达的沿岸区域',
  contested: '该地块正在发生势力战争，请等待战局结束后再出征',
  underway: '已有队伍正在征服该地块',
  negotiating: '本宗使者正在交涉该地块，请等待结果或召回使者',
  vassal: '{}已是本宗附庸，不能再次攻占其总驻地',
  defeated: '{}已经覆灭',
  pendingSettlement: '{}总驻地已经陷落，请先完成征服结算',
  // Asked after everything else about a force, so that this refusal means that only the war is missing.
  notAtWar: '尚未向{}宣战，不能攻占其领地',
  uncontrolled: '当地掌控者已经不存在，无法发起征服',
  // Only a team that is already in the field can be.
  alreadyThere: null,
} satisfies ConquestTexts;

/**
 * The first reason why the sect can't attack a cell, or null. Every rule about it is here. A screen that names only some
 * of the reasons, or names them in another order, brings its own texts. A team that is sent on from its present
 * commission doesn't stand in its own way.
 */
export function checkConquest(
  { cells, cell, isRevealed, isReachable }: ConquestSite,
  texts: ConquestTexts = CONQUEST_REFUSALS,
  exceptTask?: ActiveTaskEntry,
): CodedRefusal<ConquestObstacle> | null {
  const force = getForceDefinition(cell.owner);
  const attack = { cells, cell, isRevealed, isReachable, force, exceptTask };
  const obstacle = findObstacle(OBSTACLES, texts, attack);
  return obstacle && refuse(texts[obstacle]!.replace('{}', force?.name ?? ''), obstacle);
}

/** What an army on its way turns back from. The other obstacles only keep it from setting out. */
const REASONS_TO_TURN_BACK: Readonly<Record<ConquestObstacle, boolean>> = {
  notAtWar: true,
  unexplored: false,
  owned: false,
  outOfReach: false,
  contested: false,
  alreadyThere: false,
  underway: false,
  negotiating: false,
  vassal: false,
  defeated: false,
  pendingSettlement: false,
  uncontrolled: false,
};

/** Whether the cell has changed hands since the army set out, or may no longer be attacked. */
export function hasLostTarget(task: ActiveTaskEntry): boolean {
  const site = findSite(task.locationId);
  if (!site) return false;
  const attack = { ...site, force: getForceDefinition(site.cell.owner), exceptTask: task };
  return (
    !WorldConquestCenter.isHeldByOpponent(site, task) ||
    findObstacle(OBSTACLES, REASONS_TO_TURN_BACK, attack) !== null
  );
}
