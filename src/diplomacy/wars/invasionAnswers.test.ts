/*
 * Sends an enemy army against an outpost of the player and checks how the invasion can be
 * answered: by members sent out or called home, by an assigned garrison, by battle or by peace.
 * `startSiege` binds a working garrison to the war by hand and returns an `assign` helper whose
 * defaults describe an acceptable defence, so a test overrides just the field it wants refused.
 * The war record is then read again after the clock has moved on.
 */
import { expect, test } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { addRecruit, passMonths, readToasts, reloadGame } from '../../testing';
import { idsOf, listFreeNeighbors, unwrap, waitForTask } from '../../testing/teams';
import { giveCell, listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceDiplomacyService } from '../ForceDiplomacyService';
import { WorldNpcWarfareService as Warfare } from '../WorldNpcWarfareService';
import { listForceMembers } from './sides';

const [ENEMY] = listSectIds(8, 12);
const ENEMY_NAME = getForceDefinition(ENEMY)!.name;

async function startWithOutposts() {
  await startWarGame();
  const [cell, other] = listFreeNeighbors();
  for (const outpost of [cell, other]) giveCell(outpost, 'player');
  ForceDiplomacyService.declareWar(ENEMY);
  return { cell, other };
}

/** A garrison stands on the cell that the enemy marches on. */
async function startSiege(wins = false) {
  const { cell } = await startWithOutposts();
  const team = [1, 2].map(seed => addRecruit({ seed, age: 20 }));
  const task = unwrap(TaskDispatchService.dispatchWorldGarrison(cell.id, idsOf(team)));
  await waitForTask(task, 'working');
  const war = sendArmy(ENEMY, cell, wins);
  // `assignDefense` accepts a commission only if it names this war, stands on the target cell and
  // carries the sender's preset, so the war and the preset are filled in here.
  Object.assign(task, { branchDefenseWarId: war.id, headquartersPresetId: 'preset' });
  const assign = ({ presetId = 'preset', memberIds = idsOf(team), month = war.arrivalAtMonth } = {}) =>
    Warfare.assignPlayerHeadquartersDefense(war.id, presetId, task.id, memberIds, month);
  return { team, task, war, assign };
}

test.each(['sent to hold the cell', 'called home'])(
  'an army turns back from strong members who were %s while it marched',
  async order => {
    const { cell, other } = await startWithOutposts();
    const ids = idsOf([1, 2].map(seed => Object.assign(addRecruit({ seed }), { realm: 70, lifespan: 5000 })));
    const isCalledHome = order === 'called home';
    const errand = isCalledHome && unwrap(TaskDispatchService.dispatchWorldGarrison(other.id, ids));
    for (const member of listForceMembers(ENEMY)) member.realm = 9;
    const war = sendArmy(ENEMY, cell);
    // The 1 month before the order and the 8 after it add up to these 9, so the members have time
    // to be in place when the army arrives.
    war.arrivalAtMonth = GameTimeService.totalMonths + 9;
    await passMonths(1);
    if (errand) unwrap(WorldRealtimeCombatService.recallTask(errand.id));
    else unwrap(TaskDispatchService.dispatchWorldGarrison(cell.id, ids));
    await passMonths(8);
    expect(war).toMatchObject({ status: 'cancelled', defenderMemberIds: [] });
    const report = `${ENEMY_NAME}来犯${war.targetCellName}：目标局势变化或胜算不足，军团主动撤回`;
    expect(readToasts()).toContain(report);
    expect(RecordRepository.list('major', 'force')[0].text).toBe(report);
  },
);

test('an army turns back from a strong team that was sent against it', async () => {
  const { team, war, assign } = await startSiege();
  expect(assign({ presetId: 'another' })).toBe(false);
  expect(assign({ month: war.arrivalAtMonth + 1 })).toBe(false);
  // The unknown name is dropped from the team, which leaves one member against two names, and the
  // whole assignment is refused.
  expect(assign({ memberIds: [team[0].id, 'stranger'] })).toBe(false);
  for (const member of team) Object.assign(member, { realm: 70, lifespan: 5000 });
  for (const member of listForceMembers(ENEMY)) member.realm = 9;
  // The first call stores the garrison on the war, and the second is refused because one is
  // already bound.
  expect([assign(), assign()]).toEqual([true, false]);
  await passMonths(1);
  expect(war).toMatchObject({ status: 'cancelled', branchDefenseMemberIds: [] });
});

test("a garrison's wounded stay on its cell until they are back on guard, also after a reload", async () => {
  const { team, task, war } = await startSiege();
  // Leaves the garrison as the only fit members, so the victory has to be theirs.
  for (const member of DiscipleRepository.listLiving()) {
    if (!team.includes(member)) Object.assign(member, { status: 'injured', injuredUntilMonth: 99 });
  }
  await passMonths(2);
  expect(war.winnerId).toBe('player');
  const wound = { currentTask: task.id, status: 'injured', location: '战场·负伤' };
  const wounded = team.findIndex(({ status }) => status === 'injured');
  expect(team[wounded]).toMatchObject(wound);
  const { name, injuredUntilMonth } = team[wounded];
  await reloadGame();
  const member = DiscipleRepository.listLiving().find(each => each.name === name)!;
  expect(member).toMatchObject(wound);
  // Plays to one month past the recovery: a wound until month 10, seen in month 4, gives 7 months
  // and ends in month 11.
  await passMonths(injuredUntilMonth! - GameTimeService.totalMonths + 1);
  expect(member).toMatchObject({
    currentTask: task.id,
    status: 'out',
    location: `驻守·${task.locationName}`,
  });
});

test('a garrison whose cell is taken leaves it at once, and the player is told', async () => {
  const { team, task, war } = await startSiege(true);
  await passMonths(2);
  expect([war.captured, task.recalledAtMonth]).toEqual([true, GameTimeService.totalMonths]);
  const place = war.targetCellName;
  expect(readToasts()).toEqual(
    expect.arrayContaining([`${ENEMY_NAME}攻占${place}`, `${place}已经失守，驻守队伍撤返宗门`]),
  );
  // The log gets the entry for lost territory and not the toast's text, because the war ended in a
  // capture and the cell is no longer the player's.
  expect(RecordRepository.list('major', 'force')[0].text).toBe(`本宗领地${place}失守，为${ENEMY_NAME}所占`);
  await waitForTask(task);
  expect(team.map(({ currentTask }) => currentTask)).toEqual([null, null]);
});

test('a recalled garrison is unbound, and peace withdraws the army and its warning', async () => {
  const { task, war, assign } = await startSiege();
  assign();
  task.recalledAtMonth = war.startedAtMonth;
  // Asking is what unbinds: the query finds the team no longer committed and deletes the fields of
  // the defence from the war.
  expect(Warfare.hasAssignedPlayerBranchDefense(war.id)).toBe(false);
  expect(war).not.toHaveProperty('branchDefenseTaskId');
  // The second call finds no engaged invasion left to withdraw, so it returns 0.
  expect([ENEMY, ENEMY].map(Warfare.cancelPlayerWarsForPeace)).toEqual([1, 0]);
  expect([war.status, Warfare.getPendingPlayerThreatNotice()]).toEqual(['cancelled', null]);
});
