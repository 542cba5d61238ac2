/*
 * Tests when conquest teams give up and go home: after a peace or vassalage, after a reload
 * without a war, and after their target cell changes hands or falls waste. A last test checks that
 * a failed envoy clears the way for an army. The tests work on the global save and map, which a
 * start helper has to set up before cells are read or teams sent. Commissions are then read back
 * from the repository by id, since a reload can leave a test holding an old object.
 */
import { describe, expect, test } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService as Diplomacy } from '../../diplomacy/ForceDiplomacyService';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { addCultivator, currentSave, passMonths, readToasts, reloadGame } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { sendAgainstForce } from '../../testing/tasks/conquests';
import { fightForDays, listFreeNeighbors, sendToConquer, unwrap, waitForTask } from '../../testing/teams';
import { getForceSeat, giveCell, listSectIds, startWarGame } from '../../testing/wars';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { TaskDispatchService as Dispatch } from '../TaskDispatchService';
import type { ActiveTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';

/**
 * Two different forces, so that a test can tell the enemy whose war ends from one that stays at
 * war.
 */
const [ENEMY, OTHER] = listSectIds(8, 9);

/**
 * The force's seat is left out, so the tests attack or hand over ordinary cells only. The map is
 * read at the time of the call, which therefore has to come after the game has started.
 */
const listCellsOf = (forceId: string) =>
  WorldMapCellData.shared!.getCells().filter(
    cell => cell.owner === forceId && cell !== getForceSeat(forceId),
  );

/** A team that is recalled before it has left would be home at once. */
function walkForAMonth(task: ActiveTaskEntry): ActiveTaskEntry {
  // Both changes cancel out in the arrival month: a start at 10 with 2 months of travel becomes 9
  // with 3, and the team still arrives at 12.
  return Object.assign(task, { startMonth: task.startMonth - 1, outboundMonths: task.outboundMonths + 1 });
}

const getStatus = ({ id }: ActiveTaskEntry) => {
  const task = TaskRepository.getActiveById(id)!;
  // A recall is not a status of its own but shows in `recalledAtMonth`. Month 0 would count as a
  // recall too, because the test is for undefined.
  return task.recalledAtMonth === undefined ? task.status : 'recalled';
};

describe('when a war ends, the armies turn back', () => {
  test.each<[ending: string, end: () => unknown]>([
    ['peace', () => Diplomacy.acceptPlayerPeaceOffer(Diplomacy.createPlayerPeaceOffer(ENEMY)!)],
    ['vassalage', () => Diplomacy.establishPlayerVassalage(ENEMY)],
  ])('by %s', async (_, end) => {
    await startWarGame({ mode: 'challenge' });
    const [held, contested, distant] = listCellsOf(ENEMY);
    // A function rather than a list, so that each team gets a new cultivator and nobody is sent
    // out twice.
    const fighter = () => [addCultivator({ realm: 40 })];
    const fighting = sendAgainstForce(fighter(), contested);
    await fightForDays(fighting, 0);
    const marching = walkForAMonth(sendAgainstForce(fighter(), distant));
    // This team and the garrison below are the counterexamples: ending one war must not call back
    // an army sent against another force, nor a garrison on its way to the sect's own cell.
    const elsewhere = sendAgainstForce(fighter(), listCellsOf(OTHER)[0]);
    giveCell(held, PLAYER_OWNER);
    const garrison = unwrap(Dispatch.dispatchWorldGarrison(held.id, [fighter()[0].id]));
    const before = readToasts().length;

    end();
    expect([fighting, marching, elsewhere, garrison].map(getStatus)).toEqual([
      'recalled',
      'recalled',
      'travelling',
      'travelling',
    ]);
    expect(GameTimeService.timeUnit).toBe('month');
    // Only toasts shown since `end` are compared. The two recalled armies share one message
    // instead of getting one each.
    expect(readToasts().slice(before)).toEqual([
      `已与${getForceDefinition(ENEMY)!.name}停战，2支征服队伍开始返宗`,
    ]);
    await waitForTask(marching);
    // Once the marching team's journey has ended, neither cell may have changed its owner.
    expect([contested.owner, distant.owner]).toEqual([ENEMY, ENEMY]);
  });

  test('also in a stored game in which it went on after the peace', async () => {
    await startWarGame();
    const [cell] = listCellsOf(ENEMY);
    const task = walkForAMonth(sendAgainstForce([addCultivator()], cell));
    // The relation is written straight into the save, past the diplomacy service, so the recall
    // has to come from loading the game.
    currentSave().world.forceDiplomacyById[ENEMY] = 'none';
    await reloadGame();
    expect(getStatus(task)).toBe('recalled');
  });
});

describe('an army turns back without a fight from a cell that', () => {
  const submit = ({ id }: WorldCell) => {
    currentSave().world.localControllers[id].submittedAtMonth = 0;
  };

  test.each<[string, (cell: WorldCell) => unknown]>([
    ['has submitted to the sect', cell => [submit(cell), giveCell(cell, PLAYER_OWNER)]],
    ['a force has taken', cell => giveCell(cell, ENEMY)],
    ['beasts have laid waste', ({ id }) => WorldNpcGenerator.resetLocalControllerForUnownedCell(id)],
  ])('%s', async (_, change) => {
    const task = sendToConquer(await startSectOfTravellers(1));
    const cell = WorldMapCellData.shared!.getCellById(task.locationId)!;
    // The reload comes before the change and must leave the team travelling. The later recall is
    // then due to the cell and not to the loading.
    await reloadGame();
    expect(getStatus(task)).toBe('travelling');
    // The cell is looked up again by id, because the object found before the reload may no longer
    // belong to the shared map.
    change(WorldMapCellData.shared!.getCellById(cell.id)!);
    await passMonths(1);
    expect(getStatus(task)).toBe('recalled');
    expect(readToasts()).toContain(`${task.locationName}局势有变，征服队伍不战而返`);
  });

  test('has gone from one enemy to another', async () => {
    await startWarGame();
    const [cell] = listCellsOf(ENEMY);
    const task = sendAgainstForce([addCultivator()], cell);
    Diplomacy.declareWar(OTHER);
    await passMonths(1);
    // The second war alone must not turn the army back. This step ties the recall below to the new
    // owner, although the sect is at war with that one too.
    expect(getStatus(task)).toBe('travelling');
    giveCell(cell, OTHER);
    await passMonths(1);
    expect(getStatus(task)).toBe('recalled');
  });
});

test('an army can set out as soon as an envoy has been turned away', async () => {
  const [envoy, fighter] = await startSectOfTravellers(2);
  const [cell] = listFreeNeighbors();
  WorldExplorationCenter.complete(cell.id);
  currentSave().world.localControllers[cell.id].kind = 'rogue_cultivators';
  const task = unwrap(Dispatch.dispatchWorldLocalNegotiation(cell.id, envoy.id, 'purchase'));
  // The roll is fixed so that the negotiation fails; the unowned cell further down confirms it.
  task.localNegotiationSuccessRoll = 99;
  // While the envoy is still negotiating, the same cell can't be attacked.
  expect(Dispatch.dispatchWorldConquest(cell.id, [fighter.id]).ok).toBe(false);
  await waitForTask(task, 'returning');
  expect(cell.owner).toBe(NO_OWNER);
  // The envoy is only on the way home at this point, so the army need not wait until that
  // commission is over.
  unwrap(Dispatch.dispatchWorldConquest(cell.id, [fighter.id]));
});
