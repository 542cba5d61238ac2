/*
 * Members are advanced by breakthroughs and a boost for the whole sect, and tied to each other as
 * mentors and partners. The moves for pairs draw a member first and then ask the service who suits
 * that member, so a draw without candidates is normal.
 */
import { pickOne } from '../../../src/base/random';
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import { BREAKTHROUGH_PILLS } from '../../../src/growth/cultivation/BreakthroughPillTable';
import { BreakthroughService } from '../../../src/growth/cultivation/BreakthroughService';
import { CultivationService } from '../../../src/growth/cultivation/CultivationService';
import { getBoostRemainingMonths } from '../../../src/growth/cultivation/SectCultivationBoost';
import { DaoPartnerService } from '../../../src/growth/kinship/DaoPartnerService';
import { MentorshipService } from '../../../src/growth/mentorship/MentorshipService';
import { MENTORSHIP_SKILLS } from '../../../src/members/cultivation/MentorshipTeachingRules';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { type Move, withMember, withOneOf } from '../Move';

export const GROWTH_MOVES: readonly Move[] = [
  {
    name: 'attempt a breakthrough',
    timesPerYear: 6,
    play: random =>
      withOneOf(
        random,
        DiscipleRepository.listLiving().filter(BreakthroughService.canBreakthrough),
        member => {
          const pills = [...BREAKTHROUGH_PILLS.keys()].filter(id => InventoryRepository.has(id));
          // Going without a pill is one choice among those in stock: with two kinds at hand, there
          // are three options.
          return BreakthroughService.attemptBreakthrough(member, pickOne(random, [null, ...pills])).ok;
        },
      ),
  },
  {
    name: 'take the cultivation boost',
    timesPerYear: 1,
    // While a boost is running the move has no target, so only an activation that returns null
    // counts as a failure.
    play: () =>
      getBoostRemainingMonths() > 0 ? null : CultivationService.activateSectCultivationBoost() !== null,
  },
  {
    name: 'pair a mentor',
    timesPerYear: 0.5,
    play: random =>
      withMember(random, ({ id }) => {
        // The skill is drawn before the mentors, because the candidates depend on it, and the same
        // skill has to be passed on when the bond is made.
        const skill = pickOne(random, MENTORSHIP_SKILLS);
        const mentors = MentorshipService.listCandidates(id, skill);
        return withOneOf(random, mentors, mentor => MentorshipService.establish(id, mentor.id, skill).ok);
      }),
  },
  {
    name: 'set natural matching',
    timesPerYear: 0.5,
    play: random => {
      // The setting is rolled anew each time, so a rare spell without matching lasts until a later
      // roll ends it.
      DaoPartnerService.setNaturalMatchingEnabled(random() < 0.9);
      return true;
    },
  },
  {
    name: 'promote dao partners',
    timesPerYear: 1,
    play: random =>
      withMember(random, ({ id }) =>
        withOneOf(
          random,
          DaoPartnerService.listPromotionCandidates(id),
          other => DaoPartnerService.startManualPromotion(id, other.id).ok,
        ),
      ),
  },
];
