/*
 * Plays wars between forces, and against the sect, from the order to march to the aftermath. A
 * test sets up the land, launches armies with `sendArmy` and passes months: one month brings an
 * army to its target, and the next decides the battle. Assertions then read the same war records
 * and cells, which the game changes in place, so a test that reloads has to look its objects up
 * again. Listeners are removed when their test ends.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import type { SecretRealm, WorldSecretRealmState } from '../../../events/secret_realms/SecretRealm';
import { ForceSettlementService } from '../../../expansion/conquest/ForceSettlementService';
import { WorldFixedFormationService } from '../../../expansion/formations/WorldFixedFormationService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { passMonths, reloadGame } from '../../../testing';
import { idsOf, listFreeNeighbors } from '../../../testing/teams';
import { corner, getForceSeat, giveCell, listSectIds, sendArmy, startWarGame } from '../../../testing/wars';
import { NO_OWNER } from '../../../world/cells/WorldCell';
import { getForceDefinition, listForces } from '../../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { WorldState } from '../../../world/WorldState';
import { reportRevealedCell } from '../../../worldmap/panels/cellReports';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import { ForceRelationService } from '../../ForceRelationService';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { WorldNpcWarfareService as Warfare } from '../../WorldNpcWarfareService';
import { listForceMembers } from '../sides';
import { getUnorderedPairKey } from '../truces';
import { WarWorld } from '../WarWorld';

/**
 * The forces picked here march as the stronger side, while those from `listSectIds(2)` below
 * supply the weaker ones. The gap matters because an army turns back on arrival if its odds are
 * too poor.
 */
const [GIANT, TITAN] = listSectIds(8, 12);
const [MINNOW, SHRIMP] = listSectIds(2);

/**
 * Leaves out the seat, because taking a headquarters brings down the whole force instead of moving
 * a single cell. The comparison is by object identity, so both helpers have to hand out the same
 * cell objects.
 */
const findOuterCell = (forceId: string) =>
  WarWorld.find()!
    .listOwnedCells(forceId)
    .find(cell => cell !== getForceSeat(forceId))!;

/** The giant marches on a second cell of the sect. */
async function startInvasion() {
  const land = await startWarGame();
  const [cell] = listFreeNeighbors();
  // The sect has to own the cell before the army leaves, so that the war is one against the
  // player. War is declared first as well, since peace between the two calls off an attack.
  giveCell(cell, 'player');
  ForceDiplomacyService.declareWar(GIANT);
  return { land, cell, war: sendArmy(GIANT, cell) };
}

test.each([true, false])('a war marches, fights and leaves injuries and a truce (won: %s)', async wins => {
  const { world } = await startWarGame();
  const cell = findOuterCell(MINNOW);
  // The third argument settles who wins, so the same story can be told with both endings.
  const war = sendArmy(GIANT, cell, wins);
  expect(ForceRelationService.getFavorBetween(GIANT, MINNOW)).toBe(-25);
  const [home, target] = [getForceSeat(GIANT).center!, cell.center!];
  // A progress of 0.5 puts the army halfway between the two centres. Only the first coordinate is
  // compared.
  expect(Warfare.getAttackerMapPosition(war.id, 0.5)![0]).toBeCloseTo((home[0] + target[0]) / 2);
  await passMonths(1);
  expect([war.status, Warfare.hasActiveWarAtCell(cell.id)]).toEqual(['fighting', true]);
  expect(Warfare.getArmyLeader(war, 'defender')?.id).toBe(war.defenderLeaderId);
  await passMonths(1);
  // Launched in month 0, the army arrives in month 1 and fights in month 2. Its members are
  // released whether it wins or loses.
  expect(war).toMatchObject({
    status: 'resolved',
    captured: wins,
    attackerMemberIds: [],
    resolvedAtMonth: 2,
  });
  expect(Warfare.getAttackerMapPosition(war.id)).toBeNull();
  // Both sides have injured members, even the winner. The order of the keys counts here: the
  // attacker's entry is made before the defender's.
  expect(Object.keys(world.injuredForceMemberIdsByForce)).toEqual([GIANT, MINNOW]);
  // With the battle in month 2, a floor of 50 stands for at least 48 months of truce, and the 26
  // below for at least 24 months of recovery. The defender gets that recovery even after a
  // successful defence.
  expect(world.npcWarTruceUntilMonthByPair[getUnorderedPairKey(GIANT, MINNOW)]).toBeGreaterThanOrEqual(50);
  expect(world.npcWarRecoveryUntilMonthByForceId[MINNOW]).toBeGreaterThanOrEqual(26);
  // The tally has a direction, from victor to loser, and grows only by captures, so a failed
  // attack leaves no entry at all.
  expect(world.npcWarCapturedCellsByDirectedPair).toEqual(wins ? { [`${GIANT}->${MINNOW}`]: 1 } : {});
  await reloadGame();
  expect(WarWorld.find()!.cells.getCellById(cell.id)!.owner).toBe(wins ? GIANT : MINNOW);
});

test('an army takes unowned land from its controller, and turns back from what it cannot take', async () => {
  const { world, cells } = await startWarGame();
  // Each war has its own fate: the first can be won, the second aims at a seat that still has
  // outer land around it, and the third sends a weak force against a strong one.
  const [free] = listFreeNeighbors();
  const wars = [
    sendArmy(GIANT, free),
    sendArmy(TITAN, getForceSeat(MINNOW)),
    sendArmy(SHRIMP, findOuterCell(GIANT)),
  ];
  const { name } = getForceDefinition(GIANT)!;
  // The hint has to be read while the army is still marching, before the cell changes hands.
  expect(reportRevealedCell(cells, free).warHint).toBe(`${name}已出兵攻打，此地可能很快易主`);
  await passMonths(2);
  // A beaten local controller stays on record with the name of its conqueror; it isn't deleted
  // along with its claim.
  expect([free.owner, world.localControllers[free.id].defeatedBy]).toEqual([GIANT, GIANT]);
  // `revalidateAtArrival` answers with a plain false for a changed situation and for poor odds
  // alike, so both wars end with the same text.
  for (const war of wars.slice(1))
    expect(war).toMatchObject({ status: 'cancelled', resultSummary: '目标局势变化或胜算不足，军团主动撤回' });
});

test('two forces fall in one month, which is reported once, and their people are free to serve', async () => {
  const land = await startWarGame();
  const { world } = land;
  const [traveller, wounded] = listForceMembers(MINNOW);
  // Counted before the battle, as the roster is empty afterwards. The wounded member and the
  // traveller are both part of this number.
  const headcount = listForceMembers(MINNOW).length;
  const seats = [corner(MINNOW, GIANT), corner(SHRIMP, TITAN)];
  // An unrevealed cell far from the fighting shows that a fallen force loses land nobody has
  // marched on. Given to it after `corner`, it makes the territory two cells: the seat and this
  // one.
  const outpost = land.listOwnedCells(NO_OWNER).find(({ id }) => !land.isRevealed(id))!;
  giveCell(outpost, MINNOW);
  sendArmy(GIANT, seats[0]);
  sendArmy(TITAN, seats[1]);
  await passMonths(1);
  // Done between arrival and battle, so that the force falls while one member is wounded and
  // another is away with a party. Annexation has to deal with both.
  WorldNpcGenerator.markForceMemberInjured(MINNOW, wounded.id, 6);
  Object.assign(traveller, { status: 'out', currentTask: 'party' });
  const party = { id: 'party', forceId: MINNOW, memberIds: [traveller.id] };
  // Just enough of a realm to hold one party; the casts stand in for the fields that this test
  // doesn't need.
  world.secretRealms = {
    realms: [{ openings: [{ parties: [party] }] } as SecretRealm],
  } as WorldSecretRealmState;
  // Subscribed after the first month, because the arrival of an army is reported too and would add
  // a call.
  const listener = vi.fn();
  onTestFinished(Warfare.onChanged(listener));
  await passMonths(1);

  const changedCellIds = expect.arrayContaining([...seats, outpost].map(({ id }) => id));
  // Both falls write into one shared change, so there is a single call. It has room for one
  // `defeatedForceId`, and the later fall, that of `SHRIMP`, overwrites the earlier.
  expect(listener.mock.calls).toEqual([
    [{ changedCellIds, defeatedForceId: SHRIMP, playerTerritoryChanged: false }],
  ]);
  expect(land.world.forceRuntimeById[SHRIMP].defeatedByForceId).toBe(TITAN);
  expect(ForceSettlementService.getRuntimeState(MINNOW)).toMatchObject({
    status: 'defeated',
    defeatedByForceId: GIANT,
  });
  expect([land.listOwnedCells(MINNOW), listForceMembers(MINNOW), party.memberIds]).toEqual([[], [], []]);
  // `toContain` compares by identity: the member object itself moves to the conqueror, which is
  // why `traveller` and `wounded` can still be read below.
  expect(listForceMembers(GIANT)).toContain(traveller);
  expect(traveller).toMatchObject({ status: 'idle', currentTask: null, identity: 'outer_disciple' });
  expect(world.injuredForceMemberIdsByForce[GIANT]).toContain(wounded.id);
  // The fall in month 2 plus 48 months of integration gives 50.
  expect(world.npcWarIntegrationUntilMonthByForceId[GIANT]).toBe(50);
  expect(world.forceFallNotices[`force-fall:${MINNOW}:2`]).toMatchObject({
    territoryCellCount: 2,
    annexedMemberCount: headcount,
  });
  // The injury has to go on healing under the new force, which works only if its entry has moved
  // along with the member.
  await passMonths(6);
  expect(wounded.status).not.toBe('injured');
});

test('annexed members leave the map groups of their old force, also after a reload', async () => {
  const land = await startWarGame();
  const [cave] = listFreeNeighbors();
  // Two groups of two stand in the same cave. The second belongs to a force that survives, and
  // shows that only the members of the fallen one are removed.
  const [fallen, spared] = [MINNOW, SHRIMP].map(forceId => {
    const memberIds = idsOf(listForceMembers(forceId).slice(0, 2));
    return WorldNpcGenerator.getOrCreateForceCaveGroup(land.cells, cave, forceId, 'cave', memberIds)!;
  });
  sendArmy(GIANT, corner(MINNOW, GIANT));
  await passMonths(2);
  // Takes the world as a parameter because a reload creates a new one, while the group ids stay
  // valid.
  const countMembers = ({ wildNpcGroups }: WorldState) =>
    [fallen, spared].map(({ id }) => wildNpcGroups![id].members.length);
  expect(countMembers(land.world)).toEqual([0, 2]);
  expect(countMembers((await reloadGame()).world)).toEqual([0, 2]);
});

test('an invasion from land that the player has not revealed is fought', async () => {
  const { land, cell, war } = await startInvasion();
  // Hides the land the army comes from but not the cell it attacks. An attack on the sect must not
  // be dropped as out of sight for that.
  land.world.revealedCellIds = land.world.revealedCellIds.filter(id => id !== war.sourceCellId);
  expect(Warfare.getPendingPlayerThreatNotice()).toMatchObject({ kind: 'invasion', warId: war.id });
  const listener = vi.fn();
  onTestFinished(Warfare.onChanged(listener));
  await passMonths(2);
  expect(cell.owner).toBe(GIANT);
  // The arrival is reported without cells, since nothing has changed hands yet. The battle a month
  // later names the lost cell and marks the player's territory as changed.
  expect(listener.mock.calls).toEqual([
    [{ changedCellIds: [], playerTerritoryChanged: false }],
    [{ changedCellIds: [cell.id], playerTerritoryChanged: true }],
  ]);
  expect(land.world.playerTerritoryCellIds).not.toContain(cell.id);
  const injured = DiscipleRepository.listLiving().filter(({ status }) => status === 'injured');
  expect(injured[0]).toMatchObject({ currentHp: 0, location: '宗门驻地·疗伤' });
  await passMonths(12);
  expect(injured.map(({ status }) => status)).not.toContain('injured');
});

// A row gives the cause, the expected report and the change that brings it about. Peace and the
// attacker's capture share one report, because both count as the obstacle `peace`.
test.each<[string, string, (land: WarWorld, cellId: string, war: NpcWarRecord) => unknown]>([
  [
    'an attacker who is neutral, even without an army,',
    '商会、镖局不主动参战，亦不接受非魔教NPC的攻伐，军团撤回',
    (_land, _cellId, war) => {
      // The id `nobody` belongs to no member, so the army is missing as well. The report still has
      // to name neutrality, which `prepareBattle` checks before it looks at the sides.
      const { id } = listForces().find(({ type }) => type === 'merchant')!;
      Object.assign(war, { attackerForceId: id, attackerMemberIds: ['nobody'] });
    },
  ],
  ['peace', '双方已经议和或停战，敌军撤回', () => ForceDiplomacyService.makePeace(GIANT)],
  [
    "the attacker's capture",
    '双方已经议和或停战，敌军撤回',
    () => ForceSettlementService.beginSettlement(GIANT, 'seat', 'task'),
  ],
  [
    "the sect's move there",
    '养老模式总驻地受保护，敌军撤回',
    ({ world }, cellId) => Object.assign(world, { playerHeadquartersCellId: cellId }),
  ],
])('in relaxed mode %s calls off the battle for a cell of the sect', async (_, resultSummary, intervene) => {
  const { land, cell, war } = await startInvasion();
  await passMonths(1);
  // Comes after the army has engaged, so the check before the battle has to catch it. A month
  // earlier the army would have turned back on arrival with a different report.
  intervene(land, cell.id, war);
  await passMonths(1);
  expect(war).toMatchObject({ status: 'cancelled', resultSummary });
  expect(cell.owner).toBe('player');
});

test('a war that throws is put aside and the others go on', async () => {
  await startWarGame();
  const [broken, sound] = [sendArmy(GIANT, findOuterCell(MINNOW)), sendArmy(TITAN, findOuterCell(SHRIMP))];
  const logError = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Throws on the first call only and then falls back to the real method. The war sent first meets
  // the error, and the second runs undisturbed.
  vi.spyOn(WorldFixedFormationService, 'getCombatPowerMultiplier').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  await passMonths(2);
  expect([broken.status, sound.status]).toEqual(['cancelled', 'resolved']);
  expect(logError).toHaveBeenCalledOnce();
});
