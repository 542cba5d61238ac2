/*
 * Checks the saved deployment presets. It first looks at the list as a whole (ids, members, number
 * of presets) and then at one preset at a time, resolving its roster indices through the disciple
 * repository.
 */
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { isLiving } from '../../../src/members/membership';
import { DianjiangPlatformRepository } from '../../../src/training/deployment/DianjiangPlatformRepository';
import { type Invariant, requireAll, requireUnique } from '../Invariant';

/**
 * An index that finds no record counts as not living, so a stale preset breaks the rule below
 * instead of throwing.
 */
function isLivingMember(rosterIndex: number): boolean {
  const member = DiscipleRepository.getByRosterIndex(rosterIndex);
  return member !== null && isLiving(member);
}

export const DEPLOYMENT_INVARIANTS: readonly Invariant[] = [
  {
    name: 'deployment presets',
    *check({ dianjiangPlatform: { presets } }) {
      const members = presets.flatMap(preset => preset.memberRosterIndices);
      yield* requireUnique(presets, 'id', ({ id }) => id);
      // Flattened over the presets, so an index that stands in two presets, or twice in one, is a
      // duplicate.
      yield* requireUnique(members, 'member', index => index);
      yield* requireAll(presets, {
        'they fit the platform': presets.length <= DianjiangPlatformRepository.getPresetCapacity(),
      });
      for (const preset of presets) {
        const { memberRosterIndices: indices, leaderRosterIndex, memberSupplies } = preset;
        // Object keys are strings: the key '12' has to become 12 before `includes` can find it. A
        // preset without members passes the second rule, but its leader fails the first.
        yield* requireAll(preset, {
          'its leader is one of its members': indices.includes(leaderRosterIndex),
          'its members are alive and in the sect': indices.every(isLivingMember),
          'only its members have supply plans': Object.keys(memberSupplies).every(key =>
            indices.includes(Number(key)),
          ),
        });
      }
    },
  },
];
