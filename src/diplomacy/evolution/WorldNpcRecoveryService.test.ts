/*
 * Checks the monthly healing directly, without moving the game clock, so the months passed in
 * change the health while the current month stays 0.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { WORLD_CONQUEST_TASK_PROTOTYPE } from '../../tasks/catalog/SectTaskCatalog';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { createTestMember, loadNewSave } from '../../testing';
import type { WorldLocalController } from '../../world/controllers/WorldLocalController';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { WorldNpcGroup } from '../../world/groups/WorldNpcGroup';
import type { ForceRosterMember } from '../../world/rosters/ForceRosterMember';
import { WorldNpcRecoveryService } from './WorldNpcRecoveryService';

const HEALTHY = { status: 'idle', currentHp: null, injuredUntilMonth: null, injuryStartedAtMonth: null };

it("heals a force's member in seven months and keeps only the injured on the list", () => {
  const { world } = loadNewSave();
  const disciple = createTestMember();
  world.forceRosters = { force: [{ disciple } as ForceRosterMember] };
  WorldNpcGenerator.markForceMemberInjured('force', disciple.id, 24);
  // A duplicate and an id that isn't in the roster, both of which the healing has to drop.
  world.injuredForceMemberIdsByForce.force.push(disciple.id, 'gone');

  expect(WorldNpcRecoveryService.advanceMonths(0)).toBe(false);
  expect(WorldNpcRecoveryService.advanceMonths(6)).toBe(true);
  // One month of healing is missing, counted from month 0, where the clock still stands. The 24
  // months of the injury don't matter, only the missing health does.
  expect(disciple).toMatchObject({ status: 'injured', injuredUntilMonth: 1 });
  expect(world.injuredForceMemberIdsByForce).toEqual({ force: [disciple.id] });
  WorldNpcRecoveryService.advanceMonths(1);
  expect(disciple).toMatchObject(HEALTHY);
  expect(world.injuredForceMemberIdsByForce).toEqual({});
});

it('heals a local controller and its group, but not during a fight or after its defeat', () => {
  const { world } = loadNewSave();
  const [standing, defeated] = ['standing', 'defeated'].map(cellId => {
    const disciple = createTestMember();
    WorldNpcGenerator.applyExistingInjuryState(disciple, 6);
    world.localControllers[cellId] = { cellId, members: [{ id: 'a', disciple }] } as WorldLocalController;
    return disciple;
  });
  // Month 0 is a defeat too, as the code tests for undefined.
  world.localControllers.defeated.defeatedAtMonth = 0;
  // Copies stand for the separate records that a group has after a load.
  const members = structuredClone(world.localControllers.standing.members);
  const group = { sourceLocalControllerCellId: 'standing', members } as WorldNpcGroup;
  world.wildNpcGroups = { group };
  const task = {
    prototypeId: WORLD_CONQUEST_TASK_PROTOTYPE.id,
    status: 'fighting',
    targetId: 'group',
  } as ActiveTaskEntry;
  const spy = vi.spyOn(TaskRepository, 'getActiveRuntimeView').mockReturnValue([task]);
  onTestFinished(() => spy.mockRestore());

  WorldNpcRecoveryService.advanceMonths(7);
  // The fight blocks the healing, so the health is still 0.
  expect(standing.currentHp).toBe(0);
  task.recalledAtMonth = 0;
  WorldNpcRecoveryService.advanceMonths(7);
  expect(standing).toMatchObject(HEALTHY);
  // The same object, not an equal one, so that later healing shows in the group as well.
  expect(group.members[0].disciple).toBe(standing);
  expect(defeated.currentHp).toBe(0);
});
