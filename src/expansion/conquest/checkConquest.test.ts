/*
 * Checks that every place which judges a conquest agrees on the same land: `checkConquest`, the
 * button, the panel, a departing team, a team in the field and the autonomous targets. The table
 * starts from land that can be conquered, spoils it in one way per row and compares the answers.
 * The tests after it cover reach, the order in which refusals are named, and sending a team again
 * to where it is already heading.
 */
import { expect, test } from 'vitest';
import { finishSteps } from '../../core/time/steps';
import type { NpcWarRecord } from '../../diplomacy/NpcWarRecord';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { TaskDispatchService as Dispatch } from '../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { currentSave } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { getHomeCellId, listFreeNeighbors, sendToConquer, unwrap } from '../../testing/teams';
import { holdCell } from '../../testing/territory';
import { getForceSeat, giveCell } from '../../testing/wars';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getForceDefinition, listForces } from '../../world/forces/ForceCatalog';
import { listControlledLandActions, listForceLandActions } from '../../worldmap/panels/cellActions';
import { listConquestTargets } from '../autonomy/targets';
import { AutonomousActionRound } from '../autonomy/WorldAutonomousRules';
import { TEAM_MISSIONS } from '../screens/dispatch/teamMissions';
import { findSite } from '../territory/sites';
import { checkConquest } from './checkConquest';
import type { ForceRuntimeState } from './ForceRuntimeState';
import { WorldConquestCenter } from './WorldConquestCenter';
import { WorldExplorationCenter } from './WorldExplorationCenter';

const [{ id: FORCE_ID, name: FORCE }] = listForces();

/** Free land next to the headquarters, explored and with its controller. */
function findTarget(): WorldCell {
  // The exploration matters twice: it reveals the cell, without which conquest is refused, and it
  // creates the local controller that is to be fought.
  const [cell] = listFreeNeighbors();
  WorldExplorationCenter.complete(cell.id);
  return cell;
}

function readButton(cell: WorldCell): string {
  // Land of a known force has its own list of actions. In both lists the second entry is the
  // conquest button.
  const list = getForceDefinition(cell.owner) ? listForceLandActions : listControlledLandActions;
  return list(WorldMapCellData.shared!, cell)[1].label;
}

function isAutonomousTarget({ id }: WorldCell): boolean {
  const [cells, { world }] = [WorldMapCellData.shared!, currentSave()];
  // Built anew on each call, so that it reflects what `arrange` has just changed in the save.
  const round = new AutonomousActionRound(cells, []);
  round.refreshVisibility(world.scoutedCellIds, world.revealedCellIds);
  const isReachable = WorldConquestCenter.createReachabilityQuery(cells);
  const targets = finishSteps(listConquestTargets(round, cells.getCellById(getHomeCellId())!, isReachable));
  return targets.some(({ cell }) => cell.id === id);
}

/**
 * For results with an `ok` flag. `validateWorldTeamRetask` needs no such step, as it returns the
 * reason itself, or null.
 */
const getReason = (result: { ok: boolean; reason?: string }) => (result.ok ? 'goes on' : result.reason);
const giveToEnemy = (cell: WorldCell, status?: ForceRuntimeState['status']) => {
  const { world } = currentSave();
  giveCell(cell, FORCE_ID);
  // War is declared as well, so that the status is what blocks the conquest and not the missing
  // declaration. The `notAtWar` row calls `giveCell` alone for the opposite reason.
  world.forceDiplomacyById[FORCE_ID] = 'war';
  if (status) world.forceRuntimeById[FORCE_ID] = { status, headquartersCellId: cell.id };
};

/**
 * `rivals` holds a member kept free for the rows that need another team or an envoy on the land.
 */
type Arrange = (cell: WorldCell, rivals: DiscipleRecord[]) => unknown;

// What the button, the panel, a departing team and a team in the field say.
test.each<[code: string, arrange: Arrange, button: string, panel: string, departure: string, field?: string]>(
  [
    [
      'unexplored',
      ({ id }) => {
        // Takes back the reveal made by `findTarget` but leaves the controller in place, so being
        // unexplored is the one fault.
        const { world } = currentSave();
        world.revealedCellIds = world.revealedCellIds.filter(other => other !== id);
      },
      '征 服',
      'goes on',
      '必须先完成该地块的探索才能征服',
    ],
    ['owned', holdCell, '征 服', '当地掌控者已经不存在，无法发起征服', '该地块已经属于本宗'],
    [
      'contested',
      ({ id: targetCellId }) => {
        currentSave().world.npcWars.war = { status: 'marching', targetCellId } as NpcWarRecord;
      },
      '征 服',
      'goes on',
      '该地块正在发生势力战争，请等待战局结束后再出征',
      '该地块正在发生势力战争，请等待战局结束后再征服',
    ],
    [
      'underway',
      (cell, rivals) => sendToConquer(rivals, cell),
      '征 服',
      'goes on',
      '已有队伍正在征服该地块',
      '已有其他队伍正在征服该地块',
    ],
    [
      'negotiating',
      ({ id }, [envoy]) => {
        // Wild beasts refuse to negotiate, so the kind is fixed to one that talks before the envoy
        // is sent.
        currentSave().world.localControllers[id].kind = 'rogue_cultivators';
        unwrap(Dispatch.dispatchWorldLocalNegotiation(id, envoy.id, 'pacify'));
      },
      '交涉进行中',
      '本宗使者正在交涉该地块，请等待结果或召回使者',
      '本宗使者正在交涉该地块，请等待结果或召回使者',
    ],
    [
      'vassal',
      cell => giveToEnemy(cell, 'vassal'),
      '本宗附庸',
      `${FORCE}已是本宗附庸，不能再次攻占`,
      `${FORCE}已是本宗附庸，不能再次攻占其总驻地`,
      `${FORCE}已是本宗附庸`,
    ],
    ['defeated', cell => giveToEnemy(cell, 'defeated'), '攻 占', 'goes on', `${FORCE}已经覆灭`],
    [
      'pendingSettlement',
      cell => giveToEnemy(cell, 'pending_settlement'),
      '等待结算',
      `${FORCE}正在等待征服结算`,
      `${FORCE}总驻地已经陷落，请先完成征服结算`,
      `${FORCE}正在等待征服结算`,
    ],
    [
      'notAtWar',
      cell => giveCell(cell, FORCE_ID),
      '尚未宣战',
      `尚未向${FORCE}宣战`,
      `尚未向${FORCE}宣战，不能攻占其领地`,
      `尚未向${FORCE}宣战`,
    ],
    [
      'uncontrolled',
      ({ id }) => delete currentSave().world.localControllers[id],
      '征 服',
      '当地掌控者已经不存在，无法发起征服',
      '当地掌控者已经不存在，无法发起征服',
      '当地掌控者已经不存在',
    ],
  ],
)('%s land', async (code, arrange, button, panel, departure, field = departure) => {
  // Three separate roles: `rival` serves `arrange`, `wanderer` is already in the field, and
  // `other` tries to set out. A busy member thus can't be the cause of a refusal. `field` falls
  // back to the departure text where both say the same.
  const [rival, wanderer, other] = await startSectOfTravellers(3);
  // This team gives `validateWorldTeamRetask` a task to redirect, and its garrison duty at home
  // leaves the target alone.
  const team = unwrap(Dispatch.dispatchWorldGarrison(getHomeCellId(), [wanderer.id]));
  const cell = findTarget();
  // The baseline: nothing speaks against the conquest yet, so whatever is refused below comes from
  // `arrange`.
  expect([checkConquest(findSite(cell.id)!), isAutonomousTarget(cell)]).toEqual([null, true]);
  arrange(cell, [rival]);
  expect(checkConquest(findSite(cell.id)!)?.code).toBe(code);
  // Same order as the table's columns. The autonomous choice has no column because it must drop
  // the land in every row, even where the panel lets the player go on.
  expect([
    readButton(cell),
    getReason(TEAM_MISSIONS.conquest(findSite(cell.id)!, '')),
    getReason(Dispatch.dispatchWorldConquest(cell.id, [other.id])),
    Dispatch.validateWorldTeamRetask(team.id, 'conquer', cell.id),
    isAutonomousTarget(cell),
  ]).toEqual([button, panel, departure, field, false]);
});

test("a distant enemy's land is out of reach, which the button says only after the declaration of war", async () => {
  // One member is enough to fill the team, so the refusal at the end concerns the distance and not
  // an empty selection.
  const [member] = await startSectOfTravellers(1);
  const seat = getForceSeat(FORCE_ID);
  expect(readButton(seat)).toBe('尚未宣战');
  currentSave().world.forceDiplomacyById[FORCE_ID] = 'war';
  expect(readButton(seat)).toBe('未接壤且无水路');
  expect(getReason(Dispatch.dispatchWorldConquest(seat.id, [member.id]))).toBe(
    '只能征服与本宗领地接壤或可经水路抵达的沿岸区域',
  );
});

test('what the team lacks is named between the faults of the place and those of the enemy', async () => {
  await startSectOfTravellers(0);
  const cell = findTarget();
  // The land now belongs to a force without a declaration of war, which is a fault too, yet the
  // empty team is named first.
  giveCell(cell, FORCE_ID);
  expect(getReason(Dispatch.dispatchWorldConquest(cell.id, []))).toBe('请至少选择一名出征成员');
  // Owning the land is a fault of the place, and this one comes before the empty team.
  holdCell(cell);
  expect(getReason(Dispatch.dispatchWorldConquest(cell.id, []))).toBe('该地块已经属于本宗');
});

test.each<[ActiveTaskEntry['status'], string | null]>([
  ['travelling', null],
  ['fighting', '这支队伍已经在该地块交战'],
])('a team that is %s there can be sent there again: %s', async (status, refusal) => {
  // The team's own march there must not count as another team's conquest under way, so the first
  // row expects null.
  const task = sendToConquer(await startSectOfTravellers(1));
  // Set by hand to reach the fight without letting time pass.
  task.status = status;
  expect(Dispatch.validateWorldTeamRetask(task.id, 'conquer', task.locationId)).toBe(refusal);
});
