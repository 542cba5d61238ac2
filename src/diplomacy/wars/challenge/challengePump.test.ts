/*
 * Plays games in challenge mode month by month and checks what the background expansion leaves
 * behind: declarations, marching armies, captured cells, fallen sects and vassalage. The setup
 * hands over cells or sends an army, `passMonths` moves the clock, and the assertions read war
 * records, notices and toasts. A war changes its record in place, so a test can hold on to it, but
 * after a reload the record has to be fetched again by its id.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { passMonths, readToasts, reloadGame } from '../../../testing';
import { getHomeCellId, listFreeNeighbors } from '../../../testing/teams';
import { corner, giveCell, listSectIds, sendArmy, startWarGame } from '../../../testing/wars';
import { NO_OWNER } from '../../../world/cells/WorldCell';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceDiplomacyService as Diplomacy } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import type { NpcWarRecord, PlayerThreatNotice } from '../../NpcWarRecord';
import { WorldNpcWarfareService as Warfare } from '../../WorldNpcWarfareService';
import { defeatForce } from '../battles/captures';
import { getWinChance, unitRoll } from '../WarRules';
import { WarWorld } from '../WarWorld';

const [GIANT, TITAN] = listSectIds(8, 12);
const [MINNOW] = listSectIds(2);

/** Delays the army until the roll of its battle favours it, and plays on to that battle's end. */
async function winInvasion(war: NpcWarRecord): Promise<void> {
  // The roll depends on the key, so only a new month gives a new roll. The battle is decided one
  // month after arrival, which is why both lines add 1: an army due in month 6 is played on to
  // month 7.
  while (unitRoll(`${war.id}:resolve:${war.arrivalAtMonth + 1}`) >= getWinChance(1, 0)) war.arrivalAtMonth++;
  await passMonths(war.arrivalAtMonth + 1 - GameTimeService.totalMonths);
}

test('a force that hates the sect declares war as soon as it touches its border', async () => {
  await startWarGame({ mode: 'challenge' });
  await passMonths(3);
  ForceRelationService.setPlayerFavor(GIANT, -30);
  await passMonths(1);
  expect(Diplomacy.isAtWar(GIANT)).toBe(false);
  giveCell(listFreeNeighbors()[0], GIANT);
  await passMonths(4);
  expect(Diplomacy.isAtWar(GIANT)).toBe(true);
  expect(Warfare.getPendingPlayerThreatNotice()).toMatchObject({
    kind: 'war_declaration',
    attackerForceId: GIANT,
  });
});

test('from month 60 the sects of the player’s level expand, and weaker ones do not', async () => {
  const { world } = await startWarGame({ mode: 'challenge', month: 54, sectLevel: 3 });
  // Month 54 plus 5 is 59, one short of the start at month 60, so each chance is still zero and
  // the queue stays empty.
  await passMonths(5);
  expect([world.npcWars, world.challengeExpansion!.pendingByForceId]).toEqual([{}, {}]);
  await passMonths(30);
  const wars = Object.values(world.npcWars);
  expect(wars.some(({ captured, status }) => captured && status === 'resolved')).toBe(true);
  // Chances exist for a lead of 0, 1 or 2 levels, so a sect of level 3 has rivals of levels 3 to
  // 5. Level 2 would read index -1 and get zero.
  for (const war of wars) expect(listSectIds(3, 5)).toContain(war.attackerForceId);
});

test('a rival on the border declares war, marches with a warning, and takes a cell of the sect', async () => {
  const land = await startWarGame({ mode: 'challenge', month: 60, sectLevel: 3 });
  const [rival] = listSectIds(3);
  const home = land.cells.getCellById(getHomeCellId())!;
  const [outpost] = listFreeNeighbors();
  giveCell(outpost, 'player');
  // The camp touches the outpost but not the home cell, or the rival could march on the home
  // instead of the expected target.
  const camp = land.listForeignNeighbors(outpost).find(({ index }) => !home.neighbors.includes(index))!;
  giveCell(camp, rival);
  const threats: PlayerThreatNotice[] = [];
  onTestFinished(Warfare.onPlayerThreat(notice => threats.push(notice)));
  ForceRelationService.setPlayerFavor(rival, -30);
  // Queued every month, in place of the roll that would take years to come up often enough.
  for (let months = 0; threats.length < 2 && months < 60; months++) {
    // An attempt deletes its queue entry and ends after one declaration or one launch, so a second
    // entry is needed before the army marches.
    land.world.challengeExpansion!.pendingByForceId[rival] ??= GameTimeService.totalMonths;
    await passMonths(1);
  }
  expect(threats).toMatchObject([
    { kind: 'war_declaration', attackerForceId: rival },
    { kind: 'invasion', attackerForceId: rival, targetCellId: outpost.id },
  ]);

  const war = Warfare.getWarById(threats[1].warId!)!;
  expect(war).toMatchObject({ status: 'marching', sourceCellId: camp.id });
  await winInvasion(war);
  expect(war).toMatchObject({ status: 'returning', winnerId: rival });
  // Ownership is stored both on the cell and in the player's list of territory, and a capture has
  // to update the two together.
  expect([outpost.owner, land.world.playerTerritoryCellIds.includes(outpost.id)]).toEqual([rival, false]);
});

test('a comparison is settled after a reload, hurts nobody, and the army walks home', async () => {
  await startWarGame({ mode: 'challenge' });
  const { id } = sendArmy(TITAN, corner(MINNOW, TITAN));
  await passMonths(2);
  const { world } = await reloadGame();
  const war = world.npcWars[id];
  const land = WarWorld.find()!;
  const hidden = land.listOwnedCells(NO_OWNER).find(cell => !land.isRevealed(cell.id))!;
  giveCell(hidden, MINNOW);
  const listener = vi.fn();
  onTestFinished(Warfare.onChanged(listener));
  for (let months = 0; war.status === 'fighting' && months < 6; months++) await passMonths(1);
  expect(war).toMatchObject({ captured: true, returnFinalStatus: 'resolved' });
  expect(hidden.owner).toBe(TITAN);
  // The array is compared exactly. The hidden cell has changed hands too, but its id must not
  // appear, because only revealed cells are published.
  const report = { changedCellIds: [war.targetCellId], defeatedForceId: MINNOW };
  expect(listener).toHaveBeenCalledWith(expect.objectContaining(report));
  expect(world.forceRuntimeById[MINNOW].defeatedByForceId).toBe(TITAN);
  expect(world.injuredForceMemberIdsByForce).toEqual({});
  await passMonths(1);
  expect(war).toMatchObject({ status: 'resolved', attackerMemberIds: [] });
});

test('an army whose target falls to another turns home from where it stands', async () => {
  const land = await startWarGame({ mode: 'challenge' });
  const war = sendArmy(GIANT, corner(MINNOW, GIANT));
  GameTimeService.initFromSave({ totalMonths: 0, monthProgress: 0.25 }, land.save);
  // Read before the target falls, because a returning army is placed along its way home and a
  // later reading could differ.
  const position = Warfare.getAttackerMapPosition(war.id);
  defeatForce(land, TITAN, MINNOW);
  expect(war).toMatchObject({ status: 'returning', returnFinalStatus: 'cancelled', returnOrigin: position });
  expect(Warfare.hasActiveWarAtCell(war.targetCellId)).toBe(false);
});

test('losing the headquarters makes the sect a vassal until its overlord falls', async () => {
  const land = await startWarGame({ mode: 'challenge' });
  const home = land.cells.getCellById(getHomeCellId())!;
  Diplomacy.declareWar(GIANT);
  const war = sendArmy(GIANT, home);
  expect(war.arrivalAtMonth).toBeGreaterThanOrEqual(6);
  await winInvasion(war);
  expect(war).toMatchObject({ status: 'returning', returnFinalStatus: 'resolved', captured: true });
  // The war counts as captured, yet the home cell keeps its owner: the sect loses its independence
  // here, not its land.
  expect([home.owner, Diplomacy.isPlayerOverlord(GIANT)]).toEqual(['player', true]);
  expect(Warfare.getPendingPlayerThreatNotice()).toMatchObject({
    kind: 'subjugation',
    attackerForceId: GIANT,
  });
  defeatForce(land, TITAN, GIANT);
  expect(land.world.playerVassalage).toBeUndefined();
  expect(readToasts()).toContain(`宗主${getForceDefinition(GIANT)!.name}已经覆灭，本宗脱离附庸，不再上供`);
});
