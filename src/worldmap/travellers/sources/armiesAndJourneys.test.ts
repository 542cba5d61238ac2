/*
 * Checks the travellers that armies, defending detachments and journeying members put on the map.
 * The tests call each source's `list` directly and read `locate`, `describe` and `open` from the
 * result, without looking at drawn markers. To reach a later stage they change the saved record in
 * place and mostly list again; where they keep an older traveller instead, they check that it
 * follows the record as it is now.
 */
import { describe, expect, it } from 'vitest';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { DiscipleTrainingService } from '../../../growth/journeys/DiscipleTrainingService';
import { currentSave, enterWorld, play, readScreen, readToasts } from '../../../testing';
import { sendOnJourney, startSectOfTravellers } from '../../../testing/journeys';
import { getHomeCellId, listFreeNeighbors } from '../../../testing/teams';
import { getForceSeat, listSectIds, sendArmy, startWarGame } from '../../../testing/wars';
import { getCellPoint } from '../../../world/cells/cellLookup';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { forceDefenders } from './forceDefenders';
import { journeys } from './journeys';
import { npcArmies } from './npcArmies';

describe('armies', () => {
  it('march to the target, face its defenders there and go home from where they turned', async () => {
    await startWarGame();
    const [attackerId, defenderId] = listSectIds(3, 4);
    const war = sendArmy(attackerId, getForceSeat(defenderId));
    const map = await enterWorld();
    const [home, target] = [war.sourceCellId, war.targetCellId].map(id => getCellPoint(id)!);
    const [marching] = npcArmies.list(map);
    // `locate` takes a month, so the months of departure and arrival test both ends of the march:
    // the source cell first, then the target.
    expect([war.startedAtMonth, war.arrivalAtMonth].map(marching.locate)).toEqual([home, target]);

    // A fight turns the one army into two travellers, the attackers and the defenders, and both
    // are located at the target.
    war.status = 'fighting';
    const sides = npcArmies.list(map);
    expect(sides.map(side => [side.locate(0), side.describe().status])).toEqual([
      [target, '战斗中'],
      [target, '战斗中'],
    ]);

    // The army turns at a point that is neither its home nor its target, so a way back that
    // wrongly began at the target would show. It must be at (10, 20) in month 5 and at home in
    // month 7.
    Object.assign(war, {
      status: 'returning',
      returnOrigin: [10, 20],
      returnStartedAtMonth: 5,
      returnAtMonth: 7,
    });
    const [returning, ...others] = npcArmies.list(map);
    expect(others).toEqual([]);
    expect([5, 7].map(returning.locate)).toEqual([{ x: 10, y: 20 }, home]);
    returning.open();
    expect(readScreen()).toContain('率军回宗中');

    // `returning` was listed while the army was still on its way. Opening it now must look at the
    // war's present status and answer with a toast instead of the panel.
    war.status = 'resolved';
    returning.open();
    await play();
    expect(readToasts()).toContain('该军团已经结束行动');
  });

  it('stay hidden in unexplored land, unless they attack the sect', async () => {
    const { cells, world } = await startWarGame();
    const [attackerId, defenderId] = listSectIds(6, 9);
    // Taken before the armies are sent and put back afterwards, so that the map is entered with
    // this set of explored cells.
    const known = world.revealedCellIds;
    sendArmy(attackerId, getForceSeat(defenderId));
    sendArmy(defenderId, cells.getCellById(getHomeCellId())!);
    world.revealedCellIds = known;
    // The first army marches on another sect and stays hidden. The second marches on the player's
    // home cell, so it alone is listed, as hostile.
    expect(npcArmies.list(await enterWorld()).map(({ camp }) => camp)).toEqual(['hostile_to_player']);
  });
});

it('a defending detachment that turns back returns from the point that it had reached', async () => {
  await startWarGame();
  const [forceId] = listSectIds(3);
  const [source, target] = [getForceSeat(forceId), listFreeNeighbors()[0]];
  const map = await enterWorld();
  currentSave().world.forceDefenseDeployments.aid = {
    id: 'aid',
    playerTaskId: 'gone',
    forceId,
    targetCellId: target.id,
    targetCellName: '',
    sourceType: 'headquarters',
    sourceCellId: source.id,
    memberIds: [ForceKnowledgeService.getForceMembers(forceId)[0].disciple.id],
    power: 1,
    startedAtMonth: 0,
    startedAtMonthProgress: 0,
    travelMonths: 4,
    arrivalAtMonth: 4,
    status: 'travelling',
  };
  // One month of a four-month march is a quarter of the way, which matches the route progress of
  // 0.25 stored below. The point is read before the record changes, since it is what the way back
  // has to start from.
  const turn = forceDefenders.list(map)[0].locate(1);
  Object.assign(currentSave().world.forceDefenseDeployments.aid, {
    status: 'returning',
    returnStartedAtMonth: 1,
    returnStartedRouteProgress: 0.25,
    returnTravelMonths: 1,
  });
  const [detachment] = forceDefenders.list(map);
  // The way back starts in month 1 and takes one month, so month 2 must find the detachment at its
  // source cell.
  expect([1, 2].map(detachment.locate)).toEqual([turn, getCellPoint(source.id)]);
  detachment.open();
  expect(readScreen()).toContain('率队撤回中');
});

describe('journeys', () => {
  it('list the members who stand together, the tapped one first', async () => {
    const members = (await startSectOfTravellers(3)).slice(0, 3);
    for (const member of members) sendOnJourney(member);
    const map = await enterWorld();
    // The second of the three is opened, not the first, and the heading must still count everyone
    // who stands there.
    const tapped = journeys.list(map)[1];
    tapped.open();
    const screen = readScreen();
    expect(screen).toContain('附近历练成员 · 3人');
    expect(screen.join()).toContain(`${tapped.describe().name} · `);
  });

  it('show fresh news for four seconds, and stale news never', async () => {
    const [member] = await startSectOfTravellers(1);
    sendOnJourney(member);
    const [traveller] = journeys.list(await enterWorld());
    const journey = DiscipleTrainingService.getJourney(member.id)!;
    // With game time paused, the current month stays the same while `play` runs, so the notice can
    // only vanish by the seconds that pass and not by its month growing old.
    GameTimeService.pause();
    journey.mapNotice = { sequence: 8, title: '旧闻', month: GameTimeService.totalMonths - 2 };
    expect(traveller.describe().notice).toBeUndefined();
    // Unlike the notice before it, which is dated two months back, this one carries the current
    // month and must show at once.
    journey.mapNotice = { sequence: 9, title: '奇遇', month: GameTimeService.totalMonths };
    expect(traveller.describe().notice).toBe('奇遇');
    await play(4.1);
    expect(traveller.describe().notice).toBeUndefined();
  });
});
