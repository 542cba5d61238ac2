/*
 * Checks the yearly drift of favour, first as plain rules and then through the relation service on
 * a small artificial map. The later tests load a save, bind a row of cells to the service, and
 * read the resulting distances, favours or records. The save must come first, because favours are
 * kept in the current game. Challenge tests replace the combat power calculation with a lookup, so
 * that each party's total is known in advance.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import * as power from '../../members/stats/CombatPowerService';
import { loadNewSave, passMonths, startGame } from '../../testing';
import type { SaveOptions } from '../../testing/saves';
import { NO_OWNER, PLAYER_OWNER, type WorldCellsDocument } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition, listForces } from '../../world/forces/ForceCatalog';
import { defaultFavor } from '../ForceRelation';
import { ForceRelationService as Relations } from '../ForceRelationService';
import { WorldNpcWarfareService } from '../WorldNpcWarfareService';
import { applyDrift, rollAnnualDelta } from './FavorDriftRules';

const findForces = (level: number, matches: (force: ForceDefinition) => boolean) =>
  listForces().filter(force => force.level === level && matches(force));
const isSect = ({ type }: ForceDefinition) => type === 'sect';
const getDrift = (force: ForceDefinition) => Relations.getPlayerFavor(force.id) - defaultFavor(force);

/** Binds the drift to a row of 30 cells, of which the sect owns the first. */
function bindRow(ownersByIndex: Record<number, ForceDefinition>): WorldMapCellData {
  // Neighbours differ by one index, so while the sect owns only cell 0, a cell's index is also its
  // distance. The water at 5 lies on the way to everything beyond it.
  const document: WorldCellsDocument = {
    cells: Array.from({ length: 30 }, (_, index) => ({
      id: `cell_${index}`,
      index,
      isWater: index === 5,
      polygon: [
        [index, 0],
        [index + 1, 0],
        [index, 1],
      ],
      neighbors: [index - 1, index + 1],
    })),
  };
  const cells = new WorldMapCellData(null, '');
  cells.build(document);
  for (const cell of cells.getCells()) {
    cells.setCellOwner(cell, cell.index === 0 ? PLAYER_OWNER : (ownersByIndex[cell.index]?.id ?? NO_OWNER));
  }
  Relations.ensureAnnualChangesStarted(cells);
  return cells;
}

test('the roll depends on the game, the year and the force', () => {
  const force = getForceDefinition('bobo_ju')!;
  // Only a neutral force can roll both: the righteous table has no negative value and the demonic
  // one no positive value.
  expect(['slot_1|1|1', 'slot_1|1|2'].map(key => rollAnnualDelta(force, key))).toEqual([1, -1]);
});

// From 31, a rise of 1 is capped at 30, and the larger of 31 and 30 keeps 31. From -35, a fall of
// 1 is held at -30, and the smaller of the two keeps -35.
test.each([
  [29, 1, 30],
  [31, 1, 31],
  [50, -2, 48],
  [-29, -2, -30],
  [-35, -1, -35],
  [-35, 1, -34],
  [-35, 0, -35],
])('favour %i drifts by %i to %i', (favor, delta, expected) => {
  expect(applyDrift(favor, delta)).toBe(expected);
});

test('distances cross water and follow every change of owner', () => {
  loadNewSave();
  const [force, other] = listForces();
  expect([Relations.isNearbyCacheReady(), Relations.getForcePlayerBorderDistance(force.id)]).toEqual([
    false,
    10,
  ]);
  const cells = bindRow({ 7: force, 8: force, 12: other });
  const give = (index: number, owner: string) => {
    cells.setCellOwner(cells.getCellByIndex(index)!, owner);
    return [force, other].map(({ id }) => Relations.getForcePlayerBorderDistance(id));
  };
  // The walk ends after 9 steps, so cell 11 and an unknown id both read as the limit of 10.
  expect(['cell_0', 'cell_9', 'cell_11', 'nowhere'].map(Relations.getPlayerBorderDistance)).toEqual([
    0, 9, 10, 10,
  ]);
  expect(give(6, PLAYER_OWNER)).toEqual([1, 6]);
  expect(give(7, other.id)).toEqual([2, 1]);
  expect(give(6, NO_OWNER)).toEqual([8, 7]);
  // Without any land of the sect there is nothing to measure from, so both forces read as the
  // limit.
  expect(give(0, NO_OWNER)).toEqual([10, 10]);
});

test('in relaxed mode nearby forces of the same level catch up on every missed year', () => {
  const isDemonic = ({ alignment }: ForceDefinition) => alignment === 'demonic';
  const level = listForces().find(force => findForces(force.level, isDemonic).length > 1)!.level;
  const [near, far] = findForces(level, isDemonic);
  const other = listForces().find(force => force.level !== level && isDemonic(force))!;
  const { world, setup } = loadNewSave({ month: 40, sectLevel: level, mode: 'relaxed' });
  Relations.setPlayerFavor(near.id, 0);
  const listener = vi.fn();
  onTestFinished(Relations.onChanged(listener));
  // The limit is 10 steps, so `near` at 9 takes part and `far` at 10 does not. `other` is close
  // but of the wrong level.
  const cells = bindRow({ 1: other, 9: near, 10: far });
  Relations.ensureAnnualChangesStarted(cells);

  // Month 40 falls in year 3, so years 1 to 3 are due. A demonic roll is -1 or -2, so each year
  // gives one change.
  const deltas = [1, 2, 3].map(year => rollAnnualDelta(near, `slot_1|${setup.seed}|${year}`));
  expect(listener.mock.calls.map(([{ rightId, delta }]) => [rightId, delta])).toEqual(
    deltas.map(delta => [near.id, delta]),
  );
  expect(Object.values(world.forceRelationsByPair)).toEqual([
    { favor: deltas[0] + deltas[1] + deltas[2], lastChangedMonth: 36 },
  ]);
  expect(world.lastAnnualForceRelationYear).toBe(3);
});

/** A level 2 sect of power 100, with neighbours of power 200 and 250. One member holds each party's whole power. */
async function startChallenge(options: SaveOptions = {}) {
  // The wars would bind the drift to the real land, which other services load by themselves.
  vi.spyOn(WorldNpcWarfareService, 'ensureStarted').mockReturnValue();
  const save: GameSave = await startGame({ mode: 'challenge', sectLevel: 2, forceRosters: true, ...options });
  const sects = listForces().filter(force => isSect(force) && force.alignment === 'righteous');
  const [weak, strong] = sects.filter(({ level }) => level !== 2);
  const [peer] = findForces(2, force => isSect(force) && force.alignment !== 'demonic');
  const [family] = findForces(2, force => !isSect(force));
  const powers = new Map<string, number>();
  const setPower = (force: ForceDefinition, value: number) =>
    powers.set(save.world.forceRosters![force.id][0].disciple.id, value);
  const calculate = vi
    .spyOn(power, 'calculateDiscipleCombatPower')
    .mockImplementation(({ id }) => powers.get(id) ?? 0);
  const master = DiscipleRepository.getSectMaster()!.id;
  powers.set(master, 100);
  setPower(weak, 200);
  setPower(strong, 250);
  // In challenge mode land up to 20 steps away is nearby, so the peer just qualifies. The powers
  // are set earlier because binding the row starts the drift.
  bindRow({ 1: family, 2: weak, 3: strong, 20: peer });
  return { save, weak, strong, peer, family, calculate, growSect: () => powers.set(master, 125) };
}

test('in challenge mode sects sour, those of another level once the sect has half their power', async () => {
  const { save, weak, strong, peer, family, growSect } = await startChallenge({ month: 35 });
  // The first start under the challenge rules marks the current year as settled, so earlier years
  // are not caught up.
  expect(save.world).toMatchObject({ lastAnnualForceRelationYear: 2, challengeRelationRulesVersion: 1 });
  await passMonths(3);
  // Challenge mode takes 2 from each roll, and no roll exceeds 1, so a sect that takes part loses
  // favour whatever it rolls. The family is left out because it is not a sect.
  expect([weak, peer, strong, family].map(force => Math.sign(getDrift(force)))).toEqual([-1, -1, 0, 0]);
  // The limit is twice 100: a power of 200 still fits, while 250 exceeds it and leaves the count
  // incomplete. The peer shares the sect's level, so it needs no survey.
  expect(save.world.challengeRelationPowerByPartyId).toEqual({
    player: { power: 100, complete: true, year: 3 },
    [weak.id]: { power: 200, complete: true, year: 3 },
    [strong.id]: { power: 250, complete: false, year: 3 },
  });
  // The limit rises to 250, so the incomplete count no longer settles the matter and the strong
  // sect is surveyed again.
  growSect();
  await passMonths(12);
  expect(getDrift(strong)).toBeLessThan(0);
});

test('a survey that fails or lacks its roster does not hold up the year', async () => {
  const { save, weak, strong, peer, calculate } = await startChallenge({ month: 11 });
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const broken = save.world.forceRosters![weak.id][0].disciple;
  delete save.world.forceRosters![strong.id];
  calculate.mockImplementation(member => {
    if (member === broken) throw new Error('broken member');
    return 1;
  });
  await passMonths(3);
  expect(warn).toHaveBeenCalledWith('[ForceRelationService] 本次外交战力统计已跳过', expect.any(Error));
  expect(save.world.lastAnnualForceRelationYear).toBe(GameTimeService.getDate().year);
  // A skipped party is not waited for in that month, and without a record it is no rival. The peer
  // depends on no survey, so it drifts anyway.
  expect([peer, weak, strong].map(force => Math.sign(getDrift(force)))).toEqual([-1, 0, 0]);
});
