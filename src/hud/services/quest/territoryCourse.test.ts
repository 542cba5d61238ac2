/*
 * Checks which course is chosen towards the first new cell, against a real opening save whose
 * cheaper options have been used up. The setup empties the treasury, recruits until that course is
 * gone and resets cultivation, so the later choices in the priority order can show. The tests then
 * change one condition at a time: funds, strength, outlook, past conquests or the price of talks.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { CombatChance } from '../../../combat/estimateCombatChance';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { projectMonthlyAccount } from '../../../sect/economy/projectMonthlyAccount';
import { ShanmenRepository } from '../../../sect/gate/ShanmenRepository';
import { WORLD_CONQUEST_TASK_PROTOTYPE } from '../../../tasks/catalog/SectTaskCatalog';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { addCultivator, currentSave } from '../../../testing';
import { skipQuestTo, startQuest } from '../../../testing/opening/quest';
import { listSectIds } from '../../../testing/wars';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { listNeighbours } from './firstTerritory';
import { chooseTerritoryCourse } from './territoryCourse';

const choose = () => chooseTerritoryCourse(listNeighbours());

beforeEach(async () => {
  await startQuest();
  skipQuestTo('claim_adjacent_territory');
  // With no funds, recruiting comes out first, ahead of the courses ranked below it.
  EconomyRepository.spendLingShi(EconomyRepository.getLingShi());
  expect(choose()).toEqual({ kind: 'recruit' });
  // Recruiting outranks everything but a good attack or fair affordable talks, so the candidates
  // or the room for them must run out before other courses appear.
  while (choose().kind === 'recruit') ShanmenRepository.recruit(ShanmenRepository.getCandidates()[0].id);
  // Without cultivation nobody is ready for a breakthrough, which would otherwise come before
  // pills and saving.
  for (const member of DiscipleRepository.listLiving()) member.cultivation = 0;
});

it('always finds the best course', () => {
  const poor = choose();
  expect(['pill', 'save', 'talk']).toContain(poor.kind);
  EconomyRepository.addLingShi(1_000_000);
  const rich = choose();
  expect(rich).toMatchObject({ kind: 'talk', talks: { chance: expect.any(Number) } });

  const [{ cell }] = listNeighbours();
  const { members } = WorldNpcGenerator.getExistingLocalController(cell.id)!;
  const rival = addCultivator({ realm: Math.max(...members.map(({ disciple }) => disciple.realm)) });
  // Nine realms above the strongest defender makes the outlook good, and a good attack is weighed
  // before talks that the sect can now afford.
  addCultivator({ realm: rival.realm + 9 });
  expect(choose()).toMatchObject({ kind: 'attack', neighbour: { outlook: { chance: 'good' } } });
});

it('risks one fight that can be lost, but no war', () => {
  const [neighbour] = listNeighbours();
  const rival = { force: getForceDefinition(listSectIds(1)[0])!, power: 3000 };
  // The spread replaces the outlook of a real neighbour, so the chance under test does not depend
  // on actual strengths.
  const isAttacked = (chance: CombatChance, fields = {}) =>
    chooseTerritoryCourse([{ ...neighbour, outlook: { chance, text: '' }, ...fields }]).kind === 'attack';
  expect([isAttacked('even'), isAttacked('poor')]).toEqual([true, false]);
  // With a rival force behind the cell, an even fight is no longer risked, while a good one still
  // is.
  expect([isAttacked('good', { rival }), isAttacked('even', { rival })]).toEqual([true, false]);
  // One finished conquest rules out the risky attack even where no war is needed.
  currentSave().tasks.completedCount[WORLD_CONQUEST_TASK_PROTOTYPE.id] = 1;
  expect([isAttacked('good'), isAttacked('even')]).toEqual([true, false]);
});

it('saves up for talks for three years at most', () => {
  const { income, expense } = projectMonthlyAccount();
  const offer = vi.spyOn(TaskDispatchService, 'getWorldLocalNegotiationPreview');
  const preview = { successChance: 70 } as ReturnType<
    typeof TaskDispatchService.getWorldLocalNegotiationPreview
  >;
  const chooseAt = (months: number) => {
    // The price is a multiple of the monthly surplus. As the treasury is empty, the months to save
    // equal the number passed in.
    offer.mockReturnValue({ ...preview!, offerLingShi: months * (income - expense) });
    return choose();
  };
  expect(chooseAt(36)).toMatchObject({ kind: 'save', months: 36 });
  // One month past the limit, saving is dropped. The same talks are still reported with the
  // waiting course, because they remain the fair ones.
  expect(chooseAt(37)).toMatchObject({ kind: 'wait', talks: { chance: 70 } });
});
