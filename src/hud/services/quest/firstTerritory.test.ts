/*
 * Checks which reason `findDoubt` gives for not attacking a neighbour, and that `canOverpower`
 * agrees with it: no doubt means that the cell can be taken.
 */
import { expect, it } from 'vitest';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { createTestMember, startGame } from '../../../testing';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { canOverpower, findDoubt } from './firstTerritory';

it('names what makes an attack doubtful', async () => {
  await startGame();
  const members = DiscipleRepository.listLiving();
  // With everyone at realm 9, defenders at 10 or 15 raise the doubt about realm, while twenty at 9
  // leave only the one about power.
  for (const member of members) member.realm = 9;
  const judge = (count: number, realm: number) => {
    const defenders = Array.from({ length: count }, () => ({ ...createTestMember(), realm }));
    const neighbour = { cell: {} as WorldCell, holderName: '黑风寨', defenders, power: 1 };
    expect(canOverpower(neighbour)).toBe(findDoubt(neighbour) === null);
    return findDoubt(neighbour);
  };
  expect(judge(20, 10)).toBe('对方最强者已入筑基，能出征的门人都未到此境界');
  expect(judge(20, 15)).toContain('对方最强者已入金丹');
  expect(judge(20, 9)).toBe('战力要到对方的一倍半才稳妥');
  expect(judge(1, 1)).toBeNull();
  // The same weak defender has just passed, so the absence of the team is the sole cause.
  for (const member of members) member.status = 'out';
  expect(judge(1, 1)).toBe('眼下没有能出征的门人');
});
