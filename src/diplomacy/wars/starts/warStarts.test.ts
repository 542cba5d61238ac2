/*
 * Plays the war months of a test game and checks who fights whom, when wars may begin and what the
 * player is told. Most tests set the clock themselves and run nothing but the war steps, so long
 * spans stay cheap. The last two share a hostile neighbour as their starting point, and the very
 * last drives the steps by hand to act in the middle of a month.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { finishSteps } from '../../../core/time/steps';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { TrainingRepository } from '../../../growth/journeys/TrainingRepository';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { passMonths } from '../../../testing';
import { listFreeNeighbors } from '../../../testing/teams';
import { giveCell, listSectIds, startWarGame } from '../../../testing/wars';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import { WorldNpcWarfareService as Warfare } from '../../WorldNpcWarfareService';
import type { WarWorld } from '../WarWorld';
import { advanceWarMonthSteps } from '../warMonth';

/** Runs only the wars, which makes centuries quick. Returns every war that began. */
function playWars({ save, world }: WarWorld, fromMonth: number, toMonth: number) {
  // Finished wars drop out of the world's own list, so a copy is kept and topped up after every
  // month. A war that is still listed overwrites its earlier entry under the same id.
  const wars = { ...world.npcWars };
  for (let totalMonths = fromMonth; totalMonths <= toMonth; totalMonths++) {
    GameTimeService.initFromSave({ totalMonths }, save);
    finishSteps(advanceWarMonthSteps());
    Object.assign(wars, world.npcWars);
  }
  return Object.values(wars);
}

test('in a revealed world the sects near the player’s level fight from month 180, and the history stays short', async () => {
  const land = await startWarGame({ sectLevel: 3 });
  // Wars between other parties need both border cells in the player's view, so everything is
  // revealed.
  land.world.revealedCellIds = land.cells.getCells().map(({ id }) => id);
  expect(playWars(land, 1, 179)).toEqual([]);
  const wars = playWars(land, 180, 1400);
  // More captures than the 32 wars that the history keeps, so the length check below really tests
  // the trimming.
  expect(wars.filter(({ captured }) => captured).length).toBeGreaterThan(32);
  for (const { attackerForceId, defenderForceId } of wars) {
    // A sect of level 3 sees wars from sects at most one level away, hence 2 to 4.
    expect(listSectIds(2, 4)).toContain(attackerForceId);
    // Unincorporated land has no defending force, which gives undefined here and passes.
    expect(['family', 'dynasty']).not.toContain(getForceDefinition(defenderForceId)?.type);
  }
  expect(Object.keys(land.world.npcWars)).toHaveLength(32 + Warfare.listActiveWars().length);
  expect(land.world.forceRuntimeById).toEqual({});
});

test('the wars see cells that are revealed later', async () => {
  const land = await startWarGame();
  const { id } = land.cells.getCells().find(cell => !land.isRevealed(cell.id))!;
  // The list is first extended in place and later replaced by a new array, so an answer remembered
  // from either earlier state would fail. The headquarters counts as revealed even with an empty
  // list.
  land.world.revealedCellIds.push(id);
  expect(land.isRevealed(id)).toBe(true);
  land.world.revealedCellIds = [];
  expect([land.isRevealed(id), land.isRevealed(land.playerHeadquartersCellId!)]).toEqual([false, true]);
});

test('in the fog there are no wars, but a small force is swallowed, of which only the notice tells', async () => {
  const land = await startWarGame();
  const listener = vi.fn();
  onTestFinished(Warfare.onChanged(listener));
  expect(playWars(land, 180, 359)).toEqual([]);
  expect(Warfare.getPendingForceFallNotice()).toBeNull();
  // Counted before the fall, so that the comparison below shows that no major record was added.
  const events = RecordRepository.count('major');
  playWars(land, 360, 400);
  const { id, defeatedForceId } = Warfare.getPendingForceFallNotice()!;
  expect(listener).not.toHaveBeenCalled();
  expect(RecordRepository.count('major')).toBe(events);
  expect([ForceSettlementService.isDefeated(defeatedForceId), land.listOwnedCells(defeatedForceId)]).toEqual([
    true,
    [],
  ]);
  // The next merge lies far beyond month 400, where this run ended.
  expect(land.world.nextUnrevealedForceMergeMonth).toBeGreaterThanOrEqual(720);
  Warfare.acknowledgeForceFallNotice(id);
  expect(Warfare.getPendingForceFallNotice()).toBeNull();
});

/** A sect that has met the player's travellers and hates them surrounds the headquarters and one more cell. */
async function startWithHostileNeighbor() {
  const land = await startWarGame({ sectLevel: 3 });
  const [enemy] = listSectIds(4);
  // The first free neighbour becomes the player's outpost and the enemy gets the rest, which
  // leaves the outpost as the target besides the headquarters.
  const [outpost, ...others] = listFreeNeighbors();
  giveCell(outpost, 'player');
  for (const cell of others) giveCell(cell, enemy);
  TrainingRepository.state.relationCooldowns[enemy] = 0;
  // Far below the -21 at which a force is inclined to declare war.
  ForceRelationService.setPlayerFavor(enemy, -90);
  await passMonths(3);
  return { land, enemy, outpost };
}

test('a hostile neighbour that has met the sect declares war, then takes a cell, but never the headquarters', async () => {
  const { land, enemy, outpost } = await startWithHostileNeighbor();
  const wars = playWars(land, 180, 350).filter(({ targetKind }) => targetKind === 'player');
  expect(Warfare.getPendingPlayerThreatNotice()).toMatchObject({
    kind: 'war_declaration',
    attackerForceId: enemy,
  });
  // Several invasions may have begun, but all must aim at the outpost, because relaxed mode
  // protects the headquarters.
  expect(new Set(wars.map(({ targetCellId }) => targetCellId))).toEqual(new Set([outpost.id]));
  expect(land.world.playerThreatNotices[`player-threat:invasion:${wars[0].id}`]).toBeDefined();
  expect([outpost.owner, land.world.playerTerritoryCellIds.includes(outpost.id)]).toEqual([enemy, false]);
});

test('no army sets out when peace is made while its force weighs the attack', async () => {
  const { land, enemy } = await startWithHostileNeighbor();
  // The first run serves to find the month in which the invasion begins. An identical game is then
  // played up to the month before it.
  const [{ startedAtMonth }] = playWars(land, 180, 350).filter(({ targetKind }) => targetKind === 'player');
  const { land: replay } = await startWithHostileNeighbor();
  playWars(replay, 180, startedAtMonth - 1);
  GameTimeService.initFromSave({ totalMonths: startedAtMonth }, replay.save);
  // The spy still calls the real method. It is set after the replay, so it counts calls from the
  // decisive month alone.
  const listDefenders = vi.spyOn(DiscipleRepository, 'listLiving');
  // Each pass runs the war month up to its next pause. Once the player's defenders have been
  // listed, the attack has passed its first check for obstacles, and peace made now must be caught
  // by the second check.
  for (const _ of advanceWarMonthSteps()) {
    if (listDefenders.mock.calls.length > 0 && ForceDiplomacyService.isAtWar(enemy))
      ForceDiplomacyService.makePeace(enemy);
  }
  // Without this, the test would also pass if the force had never weighed an attack.
  expect(listDefenders).toHaveBeenCalled();
  expect(Warfare.listActiveWars()).toEqual([]);
  expect(ForceDiplomacyService.isAtWar(enemy)).toBe(false);
});
