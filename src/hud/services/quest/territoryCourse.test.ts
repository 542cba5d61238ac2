import { expect, it } from 'vitest';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { ShanmenRepository } from '../../../sect/gate/ShanmenRepository';
import { addCultivator } from '../../../testing';
import { skipQuestTo, startQuest } from '../../../testing/opening/quest';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { listNeighbours } from './firstTerritory';
import { chooseTerritoryCourse } from './territoryCourse';

it('always finds the best course', async () => {
  await startQuest();
  skipQuestTo('claim_adjacent_territory');
  const choose = () => chooseTerritoryCourse(listNeighbours());
  EconomyRepository.spendLingShi(EconomyRepository.getLingShi());
  expect(choose()).toEqual({ kind: 'recruit' });
  while (choose().kind === 'recruit') ShanmenRepository.recruit(ShanmenRepository.getCandidates()[0].id);
  for (const member of DiscipleRepository.listLiving()) member.cultivation = 0;
  const poor = choose();
  expect(['pill', 'save', 'talk']).toContain(poor.kind);
  EconomyRepository.addLingShi(1_000_000);
  const rich = choose();
  expect(rich).toMatchObject({ kind: 'talk', talks: { chance: expect.any(Number) } });

  const [{ cell }] = listNeighbours();
  const { members } = WorldNpcGenerator.getExistingLocalController(cell.id)!;
  const rival = addCultivator({ realm: Math.max(...members.map(({ disciple }) => disciple.realm)) });
  addCultivator({ realm: rival.realm + 9 });
  expect(choose()).toMatchObject({ kind: 'attack', neighbour: { outlook: { chance: 'good' } } });
});
