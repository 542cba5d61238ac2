/*
 * Checks the seeds and the batch at the sect gate, then the order of the recruit list against the
 * roster.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { type Invariant, isWhole, requireAll, requireUnique } from '../Invariant';

const LARGEST_BATCH = 11;

export const GATE_INVARIANTS: readonly Invariant[] = [
  {
    name: 'sect gate',
    *check({ shanmen }) {
      const { candidates, recruits, seedCounter, batchYear, manualRefreshesRemaining } = shanmen;
      const gateRecruits = recruits.filter(entry => !entry.offspring && !entry.wanderingCultivator);
      const seeded = [...candidates, ...gateRecruits];
      // A gate recruit's id is made from the seed, so a seed shared by two recruits, or by a
      // candidate and a recruit, would lead to the same id twice.
      yield* requireUnique(seeded, 'seed', ({ seed }) => seed);
      yield* requireAll(shanmen, {
        'every seed in use is below the counter': seeded.every(({ seed }) => seed < seedCounter),
        'no batch of a future year': batchYear <= GameTimeService.getDate().year,
        'a batch within the size limit': candidates.length <= LARGEST_BATCH,
        'refreshes are a whole number, not negative': isWhole(manualRefreshesRemaining),
      });
    },
  },
  {
    name: 'recruit list',
    *check({ shanmen: { recruits } }) {
      const roster = DiscipleRepository.getRuntimeRosterView();
      // Recruits fill the end of the roster in the order they are listed. With 12 members and 9
      // recruits there are 3 founders, and the recruit at position 4 must be at index 7.
      const founderCount = roster.length - recruits.length;
      for (const [position, entry] of recruits.entries()) {
        // Offspring and wandering cultivators bring their own id. For the rest the seed is written
        // in base 36: 35 gives member_z and 36 gives member_10.
        const id = (entry.offspring ?? entry.wanderingCultivator)?.id ?? `member_${entry.seed.toString(36)}`;
        yield* requireAll(entry, {
          'the entry has the same place as its member': roster[founderCount + position]?.id === id,
        });
      }
    },
  },
];
