/*
 * Checks how a force defends its cells against the player: who stands in the garrisons, who
 * marches to help, who arrives in time and how everyone gets home. Most tests call the service
 * directly with an attack id, a target cell, the attacker's power and the time until the attack.
 * Each begins with a new war game, because detachments stay in the save and tie up their members.
 */
import { beforeEach, expect, test } from 'vitest';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { addCultivator, currentSave, passMonths, reloadGame } from '../../testing';
import { sendAgainstForce } from '../../testing/tasks/conquests';
import { getForceSeat, giveCell, listSectIds, startWarGame } from '../../testing/wars';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { sumPowers } from './ForceDefenseRules';
import { ForceStrongholdDefenseService as Defense } from './ForceStrongholdDefenseService';

const [FORCE] = listSectIds(8, 9);
const OVERWHELMING = 1e15;
/**
 * Far enough off that every detachment arrives before the attack.
 */
const LATE = 1000;

const listDeployments = () => Object.values(currentSave().world.forceDefenseDeployments);
const getStronghold = () => Defense.getActiveStrongholds(FORCE)[0];

/**
 * Finds a cell of the force that is neither its headquarters nor an active stronghold, so any
 * defender there must have marched in.
 */
function getOrdinaryCell() {
  const manned = [getForceSeat(FORCE).id, ...Defense.getActiveStrongholds(FORCE).map(({ cellId }) => cellId)];
  return WorldMapCellData.shared!.getCells().find(
    ({ id, owner }) => owner === FORCE && !manned.includes(id),
  )!;
}

beforeEach(() => startWarGame());

test('a stronghold calls for help only when its garrison lacks a tenth more than the attacker', () => {
  const { id, cellId } = getStronghold();
  const { garrisonPower, garrisonMemberIds } = Defense.getDefenseSnapshot(id)!;
  // The garrison needs 1.1 times the attacker's power. Against garrisonPower / 1.11 that is about
  // 0.99 of what it has, so it manages alone; against an equal attacker it falls a tenth short and
  // calls for help.
  expect(Defense.prepareCellDefense('weak', FORCE, cellId, garrisonPower / 1.11, LATE)).toMatchObject({
    combatReadyMemberIds: garrisonMemberIds,
    deployments: [],
  });
  const plan = Defense.prepareCellDefense('even', FORCE, cellId, garrisonPower, LATE)!;
  expect(plan.combatReadyMemberIds).toEqual([
    ...garrisonMemberIds,
    ...plan.deployments.flatMap(each => each.memberIds),
  ]);
  expect(plan.deployments[0].sourceType).toBe('stronghold');
  // The attack id decides: a second call for the same attack returns the existing plan, even
  // though the attacker is now far stronger.
  expect(Defense.prepareCellDefense('even', FORCE, cellId, OVERWHELMING, LATE)).toEqual(plan);
});

test('the headquarters keeps its reserve, nobody marches twice, and latecomers do not fight', () => {
  const { id: cellId } = getOrdinaryCell();
  const plan = Defense.prepareCellDefense('first', FORCE, cellId, OVERWHELMING, 0.5)!;
  // The detachments have set out, but none can arrive within half a month, so nobody is ready to
  // fight.
  expect(plan.combatReadyMemberIds).toEqual([]);
  expect(plan.deployments.at(-1)!.id).toBe('first:npc-defense:headquarters');
  // Leaves out the headquarters, which comes last whatever its distance; the strongholds before it
  // are ordered by travel time.
  const months = plan.deployments.slice(0, -1).map(({ travelMonths }) => travelMonths);
  expect(months).toEqual([...months].sort((a, b) => a - b));
  const snapshot = Defense.getDefenseSnapshot(getStronghold().id)!;
  expect(snapshot.garrisonMemberIds).toEqual([]);
  // However strong the attacker, at least 40% of the force's ready power stays at the
  // headquarters.
  expect(snapshot.headquartersPower).toBeGreaterThanOrEqual(0.4 * snapshot.totalReadyPower);
  Defense.finishPlayerAttack('first');
  // Ending the first attack only starts the way back, so those members aren't available for a
  // second one yet.
  expect(Defense.prepareCellDefense('second', FORCE, cellId, OVERWHELMING, LATE)!.deployments).toEqual([]);
});

test('the main body defends the headquarters in place, without the injured', () => {
  const wounded = Defense.buildAllocation(FORCE).headquartersMembers.at(-1)!;
  ForceKnowledgeService.getForceMembers(FORCE).find(
    ({ disciple }) => disciple.id === wounded.id,
  )!.disciple.status = 'injured';
  const plan = Defense.prepareCellDefense('attack', FORCE, getForceSeat(FORCE).id, OVERWHELMING, LATE)!;
  expect(plan.localMemberIds).toEqual(Defense.buildAllocation(FORCE).headquartersMembers.map(({ id }) => id));
  expect(plan.combatReadyMemberIds).not.toContain(wounded.id);
  // The main body is already on the spot, so only strongholds send detachments.
  expect(new Set(plan.deployments.map(({ sourceType }) => sourceType))).toEqual(new Set(['stronghold']));
});

test('a lost stronghold has no garrison and no defence', () => {
  const { id, cellId } = getStronghold();
  giveCell(WorldMapCellData.shared!.getCellById(cellId)!, PLAYER_OWNER);
  // The snapshot of a lost stronghold still exists but shows no power, whereas a defence of its
  // cell is refused with null.
  expect(Defense.getDefenseSnapshot(id)).toMatchObject({ garrisonPower: 0 });
  expect(Defense.prepareCellDefense('attack', FORCE, cellId, 1, LATE)).toBeNull();
  const { totalPower, garrisons, headquartersMembers } = Defense.buildAllocation(FORCE);
  // The members of the lost garrison are spread over the remaining posts: the parts still add up
  // to the whole, with nobody dropped or counted twice. The comparison is approximate because the
  // powers are added in a different order.
  expect(sumPowers([...garrisons.flatMap(({ members }) => members), ...headquartersMembers])).toBeCloseTo(
    totalPower,
  );
});

test('a detachment turns back from where it stands, also after a reload', async () => {
  const [deployment] = Defense.prepareCellDefense(
    'attack',
    FORCE,
    getOrdinaryCell().id,
    1,
    LATE,
  )!.deployments;
  // Fixes the journey at four months. After one month a quarter of the route is done (0.25), so
  // the way back takes one month too and ends in month 2.
  Object.assign(deployment, { travelMonths: 4, arrivalAtMonth: 4 });
  await passMonths(1);
  await reloadGame();
  Defense.finishPlayerAttack('attack');
  expect(listDeployments()).toMatchObject([
    { status: 'returning', returnStartedRouteProgress: 0.25, returnArrivalAtMonth: 2 },
  ]);
  await passMonths(1);
  expect(listDeployments()).toEqual([]);
});

test.each(['is recalled', 'dies on the road'])(
  'the defenders wait, and go home when the attacker %s',
  async fate => {
    const attacker = addCultivator({ realm: 1 });
    const task = sendAgainstForce([attacker], getOrdinaryCell());
    const [{ travelMonths }] = listDeployments();
    // The defenders must arrive first, or the test could not see them waiting for the attacker.
    expect(task.outboundMonths).toBeGreaterThan(travelMonths);
    await passMonths(travelMonths);
    expect(listDeployments()).toMatchObject([{ status: 'stationed' }]);
    if (fate === 'is recalled') WorldRealtimeCombatService.recallTask(task.id);
    else DiscipleRepository.markFallen(attacker.id, '坐化');
    // They had covered the whole route, so the way home takes as long as the way out.
    await passMonths(travelMonths);
    expect(listDeployments()).toEqual([]);
  },
);
