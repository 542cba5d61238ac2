/*
 * Watches what the passing of years does to the NPC forces: whether rosters stay populated and
 * within capacity, whether old dead are removed, and whether the living respect lifespan and
 * healing. The first check goes by the evolution schedules and looks up the roster of each; the
 * second walks through the living of the rosters themselves. Both are marked slow, since they go
 * through whole rosters, and the first also turns the save into text.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { DEAD_RECORDS_PER_FORCE } from '../../../src/diplomacy/evolution/DeadMemberPruning';
import { ForceSettlementService } from '../../../src/expansion/conquest/ForceSettlementService';
import { type ForceRosterMember, isLivingMember } from '../../../src/world/rosters/ForceRosterMember';
import { type Invariant, requireAll } from '../Invariant';

/** The dead are pruned every ten years, unless something refers to them, such as the report of a journey. */
const MONTHS_TO_PRUNE = 600;

/**
 * Separates the force's own people from defectors and annexed members, who don't count towards its
 * capacity below.
 */
function isHomegrown({ origin, annexedFromForceId }: ForceRosterMember): boolean {
  return origin !== 'player_defector' && !annexedFromForceId;
}

export const EVOLUTION_INVARIANTS: readonly Invariant[] = [
  {
    name: 'roster sizes',
    isSlow: true,
    *check(save) {
      const { forceRosters = {}, forceEvolutionById = {} } = save.world;
      // The rosters are left out because every member's own record holds its id; with them, nobody
      // would appear forgotten.
      const references = JSON.stringify({ ...save, world: { ...save.world, forceRosters: null } });
      // The quotes belong to the search: without them, the id d1 would also be found inside d12.
      const isForgotten = ({ disciple }: ForceRosterMember) => !references.includes(`"${disciple.id}"`);
      const now = GameTimeService.totalMonths;
      for (const [forceId, schedule] of Object.entries(forceEvolutionById)) {
        const roster = forceRosters[forceId] ?? [];
        const living = roster.filter(isLivingMember);
        // The roster of a defeated force stays as it was, even when references to its dead end.
        const isDefeated = ForceSettlementService.isDefeated(forceId);
        // With `now` at 1000 the limit is 400: a death in month 399 is long ago, one in month 400
        // isn't. A member without a month of death takes `now` and is left out.
        const longDead = roster.filter(
          ({ origin, disciple }) =>
            origin !== 'player_defector' && (disciple.fallenAtMonth ?? now) < now - MONTHS_TO_PRUNE,
        );
        // The pruning rule counts first and searches the text only if there are too many dead, as
        // the search is the expensive part. A recruitment month equal to `now` fails, so
        // recruitment must have moved its date on before the check.
        yield* requireAll(
          { forceId, living: living.length, longDead: longDead.length, ...schedule },
          {
            'a standing force has living members': living.length > 0 || isDefeated,
            'its own people fit its capacity': living.filter(isHomegrown).length <= schedule.capacity,
            'its old dead are pruned':
              isDefeated ||
              longDead.length <= DEAD_RECORDS_PER_FORCE ||
              longDead.filter(isForgotten).length <= DEAD_RECORDS_PER_FORCE,
            'its next recruitment lies ahead': schedule.nextRecruitMonth > now,
          },
        );
      }
    },
  },
  {
    name: 'NPC lives',
    isSlow: true,
    *check({ world: { forceRosters = {}, injuredForceMemberIdsByForce } }) {
      for (const { forceId, disciple } of Object.values(forceRosters).flat().filter(isLivingMember)) {
        // A force without a list of injured gives false, so its injured members fail the rule
        // below.
        const isHealing = injuredForceMemberIdsByForce[forceId]?.includes(disciple.id) ?? false;
        yield* requireAll(disciple, {
          'no life beyond its lifespan': disciple.age <= disciple.lifespan,
          'an injured member is being healed': disciple.status !== 'injured' || isHealing,
        });
      }
    },
  },
];
