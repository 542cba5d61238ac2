/*
 * Follows commission teams through the real map: markers, labels, routes, taps and the panels they
 * open. Each test starts from a new game with the map entered and a team of two recruits, sends
 * the team out and waits for the stage it needs. A short `play` before looking at nodes lets the
 * layers catch up with the records. The last tests need no team on the map and check status texts
 * and the toasts for events that are over.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { Label } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../tasks/WorldRealtimeCombatService';
import { enterWorld, play, startGame } from '../../../testing';
import { addRecruit } from '../../../testing/members';
import { fightForDays, sendOnTask, sendToConquer, unwrap, waitForTask } from '../../../testing/teams';
import { getCellPoint } from '../../../world/cells/cellLookup';
import { WorldMapFocusService } from '../../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { commissionTeams, getTaskMapStatusText } from './commissionTeams';
import { conquestEnemies } from './conquestEnemies';
import { loneReturns } from './loneReturns';

let map: WorldMapTilePreview;
let team: DiscipleRecord[];

/**
 * Gives null when no marker has this key, which the tests use to see that a traveller has left the
 * map.
 */
const markerOf = (key: string) =>
  map.layers.travellers.node.getChild('Markers')!.getChild(`Traveller_${key}`);
const textsOf = (key: string) =>
  markerOf(key)!
    .find('Body/Labels')!
    .getComponentsInChildren(Label)
    .map(({ text }) => text);
const listRoutes = () => map.layers.routes.node.getChild('Routes')!.children.map(({ name }) => name);

/**
 * Markers count from the middle of the view with y upwards, `pick` from the top left corner with y
 * downwards. In a view of 800 × 600, a marker at (100, 50) is picked at (500, 250).
 */
function tapMarker(key: string): void {
  const { x, y } = markerOf(key)!;
  map.pick(x + map.camera.width / 2, map.camera.height / 2 - y)!();
}

beforeEach(async () => {
  await startGame({ pictures: false });
  map = await enterWorld();
  team = [1, 2].map(seed => addRecruit({ seed, age: 30 }));
});

describe('a commission team', () => {
  it('has a route out and a route home, none at work, and leaves the map with its commission', async () => {
    const task = sendOnTask('general_guard_common', team);
    // Takes away the encounter planned for the working time, so that the team goes straight from
    // work to its way home.
    task.routineEncounterAtWorkMonth = undefined;
    const [home, site] = [map.home, getCellPoint(task.locationId)];
    // Lists anew at each call, because a traveller's route is fixed when it is listed and does not
    // turn round with the task.
    const getPoints = () => commissionTeams.list(map)[0]!.route?.points;
    await play(0.2);
    expect(textsOf(task.id)).toEqual(['2人', '前往中']);
    expect(getPoints()).toEqual([home, site]);
    expect(listRoutes()).toEqual([`Route_${task.id}`]);
    await waitForTask(task, 'working');
    await play(0.2);
    expect(textsOf(task.id)).toEqual(['2人', '驻守中']);
    expect(listRoutes()).toEqual([]);
    await waitForTask(task, 'returning');
    expect(getPoints()).toEqual([site, home]);
    await waitForTask(task);
    await play(0.2);
    expect(markerOf(task.id)).toBeNull();
  });

  it('faces its enemies in a battle, and each side opens its own panel', async () => {
    const task = sendToConquer(team);
    await fightForDays(task, 0);
    await play(0.6);
    const enemyKey = `enemy:${task.id}`;
    // The cell's x counts from the left edge and a marker's from the middle, so half the width is
    // taken off before they are compared.
    const center = getCellPoint(task.locationId)!.x - map.camera.width / 2;
    expect(markerOf(task.id)!.x).toBeLessThan(center - 60);
    // Both sides must stand equally far from the cell, the team to the left and its enemies to the
    // right.
    expect(markerOf(enemyKey)!.x - center).toBeCloseTo(center - markerOf(task.id)!.x);
    // The expected labels come from the live snapshot, since the battle has already run for a
    // while. Power below 10000 is written out in full, so it can be compared as a plain whole
    // number.
    const { enemyAlive, enemyPower } = WorldRealtimeCombatService.getSnapshotForTask(task.id)!;
    expect(textsOf(enemyKey)).toEqual(
      expect.arrayContaining([`${enemyAlive}人`, `战力${Math.floor(enemyPower)}`]),
    );
    // The panels are replaced by empty calls, so neither opens and covers the map before the
    // second tap.
    const showEnemies = vi.spyOn(map.panels, 'openEnemyTeamStatusPanel').mockReturnValue();
    const showTeam = vi.spyOn(map.panels, 'openTaskTeamStatusPanel').mockReturnValue();
    tapMarker(enemyKey);
    tapMarker(task.id);
    expect(showEnemies.mock.lastCall![0].id).toBe(task.targetId);
    expect(showTeam).toHaveBeenCalledExactlyOnceWith(task.id);
    // Kept from before the recall: its description must still give a power once the battle has
    // ended, until the marker goes.
    const [enemies] = conquestEnemies.list(map);
    unwrap(WorldRealtimeCombatService.recallTask(task.id));
    expect(enemies!.describe().status).toMatch(/^战力/);
    await play(0.2);
    expect(markerOf(enemyKey)).toBeNull();
  });

  it('loses a recalled member to a marker of their own', async () => {
    const task = sendOnTask('general_guard_common', team);
    await waitForTask(task, 'working');
    await play(0.2);
    unwrap(WorldRealtimeCombatService.recallTaskMember(task.id, team[0]!.id));
    await play(0.3);
    const [walker] = loneReturns.list(map);
    expect(textsOf(task.id)[0]).toBe('1人');
    expect(textsOf(walker!.key)).toEqual(['单独返程']);
    expect(markerOf(walker!.key)!.x).not.toBeCloseTo(markerOf(task.id)!.x);
    // `walker` was listed while the member was still walking. Opening it after the retreat has
    // ended must give the toast and not a panel.
    const toast = vi.spyOn(ToastCenter, 'show');
    await waitForTask(task);
    expect(TaskRepository.listDetachedRetreats()).toEqual([]);
    walker!.open();
    expect(toast).toHaveBeenLastCalledWith('该成员已经结束返程', true);
  });

  it('says what it is doing', () => {
    // Each row is laid over a working task of a common combat commission. An enemy power alone
    // already counts as a battle, and the fighting row has no `combatMode`, so it reads as a plain
    // battle instead of a power. The last row has neither a special content nor an objective and
    // gets the general text.
    const cases: [Partial<ActiveTaskEntry>, string][] = [
      [{ status: 'returning', recalledAtMonth: 1 }, '已召回·返程'],
      [{ status: 'fighting' }, '战斗中'],
      [{ combatEnemyPower: 5 }, '战斗中'],
      [{ prototypeId: 'world_exploration_v1' }, '勘探中'],
      [{ prototypeId: 'qi_residency_common' }, '驻留中'],
      [{ objectiveKind: 'escort' }, '护送中'],
      [{}, '执行中'],
    ];
    for (const [fields, text] of cases) {
      const task = { status: 'working', prototypeId: 'general_combat_common', ...fields } as ActiveTaskEntry;
      expect(getTaskMapStatusText(task)).toBe(text);
    }
  });
});

it('a request to focus on a war or a tide that is over says so', () => {
  const toast = vi.spyOn(ToastCenter, 'show');
  // Neither id belongs to anything that is running, so both requests fail, and the toasts come in
  // the order of the checks, war before tide.
  WorldMapFocusService.focusTarget({ ...map.home, npcWarId: 'over', beastTideGroupId: 'gone' }, false);
  expect(toast.mock.calls).toEqual([
    ['该支来犯军团已经结束行动', true],
    ['这支兽群已经结束行动', true],
  ]);
});
