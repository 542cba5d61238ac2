/*
 * Tests that `RosterWatch` accepts a wounded member of another force when more of `save.world`
 * changes with it, and throws when nothing else does.
 */
import { expect, it } from 'vitest';
import { GameSaveService } from '../../src/core/save/GameSaveService';
import { createTestSave } from '../../src/testing';
import { RosterWatch } from './RosterWatch';

it('finds an act that changes a member of another force and nothing else', async () => {
  const save = createTestSave();
  const member = { disciple: { currentHp: 9 } };
  Object.assign(save.world, { forceRosters: { kunlun: [member] } });
  GameSaveService.replaceCurrentSave(save);
  const wound = async () => void member.disciple.currentHp--;
  // A new watch checks its first act and reads the force at index 0, here the only one.
  await new RosterWatch().watch('win a battle', async () => {
    await wound();
    save.world.revealedCellIds.push('cell');
  });
  await expect(new RosterWatch().watch('wound', wound)).rejects.toThrow('"wound" has changed');
});
