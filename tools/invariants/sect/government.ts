/*
 * Checks the sect's policy and its stewards. The steward check runs both ways: each filled post
 * must have a fitting holder, and each living member with the title must hold a post.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { DEACON_POSITION, isRegularDiscipleIdentity } from '../../../src/members/DiscipleTypes';
import { isLiving } from '../../../src/members/membership';
import { isSectPolicyId } from '../../../src/sect/SectPolicyTable';
import { type Invariant, isWhole, requireAll, requireUnique } from '../Invariant';

export const GOVERNMENT_INVARIANTS: readonly Invariant[] = [
  {
    name: 'policy',
    // A policy without a month of change counts as changed in month 0, which is within the range.
    check: ({ sect }) =>
      requireAll(sect, {
        'a known policy': isSectPolicyId(sect.policyId),
        'it was changed in the past': isWhole(sect.policyChangedAtMonth ?? 0, 0, GameTimeService.totalMonths),
      }),
  },
  {
    name: 'stewards',
    *check({ sect }) {
      // Vacant posts hold null and are dropped first, since two of them would otherwise count as
      // the same steward twice.
      const indices = Object.values(sect.stewardPosts).filter(index => index !== null);
      yield* requireUnique(indices, 'steward', index => index);
      const holders = indices.map(DiscipleRepository.getByRosterIndex);
      for (const holder of holders) {
        yield* requireAll(holder, {
          'the steward is a living member': holder !== null && isLiving(holder),
          'the steward is a disciple of the main peak':
            holder?.peak === 'main' && isRegularDiscipleIdentity(holder.identity),
          'the steward has the title': holder?.position === DEACON_POSITION,
        });
      }
      for (const member of DiscipleRepository.listLiving()) {
        if (member.position !== DEACON_POSITION) continue;
        // includes compares object identity, so this relies on the repository giving the same
        // member object by index and in its list of the living.
        yield* requireAll(member, { 'a member with the title holds a post': holders.includes(member) });
      }
    },
  },
];
