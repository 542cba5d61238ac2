/*
 * Checks how a garrison is bound to the war against its cell, and how that bond ends. `startSiege`
 * brings the garrison to work before war is declared, then links task and war by id and preset,
 * the details that `assign` has to match. The tests go on to the battle, or to a recall followed
 * by peace.
 */
import { expect, test } from 'vitest';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { addRecruit, passMonths } from '../../../testing';
import { idsOf, listFreeNeighbors, unwrap, waitForTask } from '../../../testing/teams';
import { giveCell, listSectIds, sendArmy, startWarGame } from '../../../testing/wars';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { WorldNpcWarfareService as Warfare } from '../../WorldNpcWarfareService';

const [ENEMY] = listSectIds(8, 12);

/** A garrison stands on the cell that the enemy marches on. */
async function startSiege() {
  await startWarGame();
  const [cell] = listFreeNeighbors();
  giveCell(cell, 'player');
  const team = [1, 2].map(seed => addRecruit({ seed, age: 20 }));
  const task = unwrap(TaskDispatchService.dispatchWorldGarrison(cell.id, idsOf(team)));
  await waitForTask(task, 'working');
  ForceDiplomacyService.declareWar(ENEMY);
  // With `false` the attack is bound to fail, so the garrison wins.
  const war = sendArmy(ENEMY, cell, false);
  Object.assign(task, { branchDefenseWarId: war.id, headquartersPresetId: 'preset' });
  // The defaults make a valid request, so a test overrides just the one detail that should be
  // refused.
  const assign = ({ presetId = 'preset', memberIds = idsOf(team), month = war.arrivalAtMonth } = {}) =>
    Warfare.assignPlayerHeadquartersDefense(war.id, presetId, task.id, memberIds, month);
  return { team, task, war, assign };
}

test('a garrison that is there in time defends the cell alone and keeps its wounded', async () => {
  const { team, task, war, assign } = await startSiege();
  expect(assign({ presetId: 'another' })).toBe(false);
  // The garrison may arrive in the same month as the army, but not a month later.
  expect(assign({ month: war.arrivalAtMonth + 1 })).toBe(false);
  expect(assign({ memberIds: [team[0].id, 'stranger'] })).toBe(false);
  // The refusals above have left the war unassigned, so the first valid request succeeds. The
  // second fails because a defence is already bound.
  expect([assign(), assign()]).toEqual([true, false]);
  await passMonths(2);
  expect(war).toMatchObject({ status: 'resolved', winnerId: 'player' });
  // Exactly one member is hurt, since the arrays must match in length. The wounded stay with their
  // task on the battlefield instead of going home.
  expect(team.filter(({ status }) => status === 'injured')).toMatchObject([
    { currentTask: task.id, location: '战场·负伤' },
  ]);
});

test('a recalled garrison is unbound, and peace withdraws the army and its warning', async () => {
  const { task, war, assign } = await startSiege();
  assign();
  task.recalledAtMonth = war.startedAtMonth;
  // The question itself clears the binding: it finds the task recalled and removes the key from
  // the war, as the next line shows.
  expect(Warfare.hasAssignedPlayerBranchDefense(war.id)).toBe(false);
  expect(war).not.toHaveProperty('branchDefenseTaskId');
  // The first call cancels the one war there is, and the second finds none left.
  expect([ENEMY, ENEMY].map(Warfare.cancelPlayerWarsForPeace)).toEqual([1, 0]);
  expect([war.status, Warfare.getPendingPlayerThreatNotice()]).toEqual(['cancelled', null]);
});
