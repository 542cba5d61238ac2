/*
 * Checks the groups that fight over cells and caves: who may join, when a stored group is reused,
 * and how wounds and state travel back to the controller or roster. Every test starts with a fresh
 * save at month 20. Groups share disciple records with their source, and `reload` breaks that
 * sharing the way saving and loading does, after which only force members are linked again.
 * Expected months are counted from 20.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { loadNewSave } from '../../testing';
import { createTestCell, createTestGround } from '../../testing/world/testGround';
import type { WorldLocalController } from '../controllers/WorldLocalController';
import { getForceDefinition } from '../forces/ForceCatalog';
import { rehydrateForceRosterGroupReferences } from '../rosters/ForceGroupLinks';
import { generateForceRoster } from '../rosters/ForceRosterGenerator';
import type { ForceRosterMember } from '../rosters/ForceRosterMember';
import { markForceMemberInjured, markLocalControllerMemberInjured } from './BattleAftermath';
import { WorldNpcGenerator } from './WorldNpcGenerator';

const FORCE = 'baihe_shan';
/**
 * Force groups take their danger from this ground, hence the 中 expected further down.
 */
const ground = createTestGround({ danger: '中', population: 60 });

let save: GameSave;
beforeEach(() => {
  save = loadNewSave({ month: 20 });
});

/**
 * The JSON round trip turns one shared record into two equal ones. Variables that point into the
 * old save are stale afterwards and have to be read again.
 */
function reload(): void {
  save = JSON.parse(JSON.stringify(save));
  GameSaveService.replaceCurrentSave(save);
  rehydrateForceRosterGroupReferences(save);
}

describe('local controllers in battle', () => {
  const cell = createTestCell();
  let controller: WorldLocalController;
  // Runs after the outer hook, so the controller is created in the fresh save.
  beforeEach(() => {
    controller = WorldNpcGenerator.getOrCreateLocalController(ground, cell)!;
  });
  // Repeats the identical request, which shows whether the stored group is reused or replaced.
  const attack = () => WorldNpcGenerator.getOrCreateConquestGroup(ground, cell, controller);

  it('are those who can fight', () => {
    const group = attack()!;
    expect(group.id).toBe(`conquest:v1:cell_1:${controller.id}`);
    expect(group.members.map(member => member.disciple)).toEqual(
      controller.members.map(({ disciple }) => disciple),
    );
    const [first, ...others] = controller.members;
    // Half a month is counted as one whole month: wounded in month 20, recovered in month 21.
    expect(WorldNpcGenerator.markConquestMemberInjured(group.id, first.id, 0.5)).toBe(true);
    expect(first.disciple).toMatchObject({
      status: 'injured',
      currentHp: 0,
      injuryRecoveryMonths: 1,
      injuryStartedAtMonth: 20,
      injuredUntilMonth: 21,
    });
    // The wounded fighter leaves the group at once but remains with the controller, who therefore
    // has one member more.
    expect(group.members.map(({ id }) => id)).toEqual(others.map(({ id }) => id));
    expect(attack()).toBe(group);
    expect(group.members).toHaveLength(others.length);
    expect(controller.members).toHaveLength(others.length + 1);

    // A defeated group is replaced by a new object, although the controller can still fight.
    group.defeatedAtMonth = 21;
    expect(attack()).not.toBe(group);
    // Once the controller itself is defeated, it provides no group and its members can no longer
    // be marked as injured.
    controller.defeatedAtMonth = 21;
    expect(attack()).toBeNull();
    expect(markLocalControllerMemberInjured('cell_1', others[0].id, 3)).toBe(false);
  });

  it('write their state back, also when a reload has separated their records', () => {
    const { id } = attack()!;
    reload();
    controller = save.world.localControllers.cell_1;
    const group = save.world.wildNpcGroups![id];
    // Proves the separation: the change to the group's record doesn't show in the controller's.
    group.members[0].disciple.currentHp = 12;
    expect(controller.members[0].disciple.currentHp).toBeNull();
    const order = controller.members.map(member => member.id);
    // The sync makes both sides share one record again and must not reorder the controller's
    // members.
    WorldNpcGenerator.syncConquestGroupToLocalController(id);
    expect(controller.members[0].disciple).toBe(group.members[0].disciple);
    expect(controller.members.map(member => member.id)).toEqual(order);

    // Cloning separates this one record, so only the controller knows of the death. Its status
    // decides: the injury is refused, yet the member still leaves the group.
    controller.members[1].disciple = structuredClone(controller.members[1].disciple);
    controller.members[1].disciple.status = 'fallen';
    const fallen = group.members[1].id;
    expect(WorldNpcGenerator.markConquestMemberInjured(id, fallen, 3)).toBe(false);
    expect(group.members.some(member => member.id === fallen)).toBe(false);
  });
});

describe('force members in battle', () => {
  // Created once for the whole block, so a test that changes the owner has to restore it.
  const cell = createTestCell({ owner: FORCE });
  let roster: ForceRosterMember[];
  let ids: string[];
  beforeEach(() => {
    roster = generateForceRoster(getForceDefinition(FORCE)!).map(npc => ({ ...npc }));
    save.world.forceRosters = { [FORCE]: roster };
    // Four members are enough to see that the rest of the roster stays out.
    ids = roster.slice(0, 4).map(({ disciple }) => disciple.id);
  });
  const defend = (memberIds = ids, deployments = ['d1']) =>
    WorldNpcGenerator.getOrCreateForceConquestGroup(ground, cell, FORCE, 'task_1', memberIds, deployments);

  it('fight with the records of the roster, the strongest at their head', () => {
    // Makes the second member as strong as the first to force a tie. The id comes last because
    // later sources of `Object.assign` override earlier ones.
    Object.assign(roster[1].disciple, structuredClone(roster[0].disciple), { id: ids[1] });
    const group = defend()!;
    expect(group).toMatchObject({
      id: `force-conquest:v1:task_1:${FORCE}:cell_1`,
      danger: '中',
      sourceForceId: FORCE,
      sourceForceDefenseDeploymentIds: ['d1'],
    });
    expect(group.members.map(member => member.disciple)).toEqual(
      roster.slice(0, 4).map(({ disciple }) => disciple),
    );
    // Leadership is compared with freshly calculated power, so the test needs no fixed numbers.
    const powers = group.members.map(({ disciple }) => calculateDiscipleCombatPower(disciple));
    expect(group.members.map(member => member.isLeader)).toEqual(
      powers.map(power => power === Math.max(...powers)),
    );
    expect(group.members.filter(member => member.isLeader).length).toBeGreaterThan(1);
    // Here the reload does link the records again: the group holds the very object that is in the
    // roster.
    reload();
    expect(save.world.wildNpcGroups![group.id].members[2].disciple).toBe(
      save.world.forceRosters![FORCE][2].disciple,
    );
  });

  it('leave a cell open when nobody can fight, but never an expedition', () => {
    const group = defend()!;
    group.defeatedAtMonth = 20;
    // Unlike a controller's group, a defeated force group is the same object afterwards, with new
    // members and its defeat erased.
    expect(defend([ids[2]], [])).toBe(group);
    expect(group.members.map(member => member.sourceForceMemberId)).toEqual([ids[2]]);
    expect(group).not.toHaveProperty('defeatedAtMonth');
    // An empty group means an undefended cell, whereas null means that the force doesn't own it.
    expect(defend([])?.members).toEqual([]);
    cell.owner = 'none';
    expect(defend()).toBeNull();

    // The cell has no owner at this point, which shows that a cave contest doesn't depend on
    // ownership.
    const contest = (memberIds: string[]) =>
      WorldNpcGenerator.getOrCreateForceCaveGroup(ground, cell, FORCE, 'cave_1', memberIds);
    expect(contest([])).toBeNull();
    expect(contest(ids)).toMatchObject({
      id: `force-cave:v1:cave_1:${FORCE}`,
      sourceForceDefenseDeploymentIds: [],
    });
    cell.owner = FORCE;
  });

  it('go home wounded and are noted once', () => {
    const group = defend()!;
    const [first] = group.members;
    // One of four is wounded, which leaves three in the group.
    expect(WorldNpcGenerator.markConquestMemberInjured(group.id, first.id, 6.9)).toBe(true);
    expect(group.members).toHaveLength(3);
    // The second injury replaces the first, so recovery falls in month 20 + 3 = 23, and the
    // member's id is still listed once.
    expect(markForceMemberInjured(FORCE, ids[0], 3)).toBe(true);
    expect(save.world.injuredForceMemberIdsByForce).toEqual({ [FORCE]: [ids[0]] });
    expect(roster[0].disciple).toMatchObject({ status: 'injured', injuredUntilMonth: 23 });
    // Asking for all four again doesn't bring the wounded one back.
    expect(defend()?.members).toHaveLength(3);
    // The dead can't be wounded, and neither can an id that the group doesn't contain.
    roster[1].disciple.status = 'fallen';
    expect(markForceMemberInjured(FORCE, ids[1], 3)).toBe(false);
    expect(WorldNpcGenerator.markConquestMemberInjured(group.id, 'nobody', 3)).toBe(false);
  });
});
