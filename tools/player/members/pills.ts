/*
 * Sets the members' automation rules and hands out pills by hand. The pill moves narrow their
 * candidates with `getUseBlockReason`, where a falsy answer means that the pill can be used, and
 * then report the `ok` of the actual use. Cultivation and member pills start from a random member
 * and look for a fitting pill, while the enlightenment pill and the revival start from the members
 * they could serve. The rules are changed on a draft, which is handed over in a single save.
 */
import { pickOne } from '../../../src/base/random';
import { MemberAutoBreakthroughService } from '../../../src/growth/automation/MemberAutoBreakthroughService';
import { MemberSettingsService } from '../../../src/growth/automation/MemberSettingsService';
import { CULTIVATION_SPEED_PILLS } from '../../../src/growth/pills/CultivationPillRules';
import { CultivationPillService } from '../../../src/growth/pills/CultivationPillService';
import { EnlightenmentPillService } from '../../../src/growth/pills/EnlightenmentPillService';
import { MemberPillService } from '../../../src/growth/pills/MemberPillService';
import { RevivePillService } from '../../../src/growth/pills/RevivePillService';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { GONGFA_PRIORITIES } from '../../../src/members/settings/MemberSettingsSection';
import { AUTO_TALISMAN_TYPES, MEDICINE_RULE_KEYS } from '../../../src/members/settings/MemberSettingsTable';
import { type Move, type Random, withMember, withOneOf } from '../Move';

/** Most switches end up on, so that the sect runs mainly on its automation. */
const SWITCH_ON_CHANCE = 0.85;
/**
 * Rolled separately for each talisman type of each row.
 */
const TALISMAN_CHANCE = 0.3;
const BEST_WEAPON_CHANCE = 0.2;
const WAIT_FOR_PILL_CHANCE = 0.2;

async function setMemberRules(random: Random): Promise<boolean> {
  // The rolls below touch only this draft. The save at the end hands them over together, so its
  // `ok` is the result of the whole move.
  const draft = MemberSettingsService.createDraft();
  // `peakGroups` holds lists of rows; `flat` joins them into one, and every row gets its own
  // rolls.
  for (const row of Object.values(draft.peakGroups).flat()) {
    for (const key of MEDICINE_RULE_KEYS) row[key] = random() < SWITCH_ON_CHANCE;
    for (const { id } of AUTO_TALISMAN_TYPES) row.autoConfigureTalismans[id] = random() < TALISMAN_CHANCE;
    row.autoWeaponMode = random() < BEST_WEAPON_CHANCE ? 'optimize' : 'fill_empty';
    row.autoShentongMode = random() < SWITCH_ON_CHANCE ? 'optimize' : 'off';
  }
  // In 85 of 100 cases the priority is 'grade'; in the other 15 it is drawn from the whole list.
  draft.gongfaPriority = random() < SWITCH_ON_CHANCE ? 'grade' : pickOne(random, GONGFA_PRIORITIES)!;
  draft.insufficient = random() < WAIT_FOR_PILL_CHANCE ? 'wait' : 'bare';
  return (await MemberSettingsService.save(draft, 'medicine')).ok;
}

/**
 * Settles on one talent slot before looking at the pills, because the block check and `use` both
 * take a slot and must mean the same one.
 */
function giveMemberPill(random: Random, member: DiscipleRecord): boolean | null {
  // The `!` relies on the member having at least one talent entry.
  const { slot } = pickOne(random, member.talents)!;
  const pills = MemberPillService.listDefinitions().filter(
    pill => !MemberPillService.getUseBlockReason(member, pill, slot),
  );
  return withOneOf(random, pills, pill => {
    // A pill that offers no spirit roots to choose from leaves `choice` undefined, and `use` then
    // gets no target root.
    const choice = pickOne(random, MemberPillService.listSpiritRootPromotionChoices(member, pill.productId));
    const { ok } = MemberPillService.use(member, pill, { slot, targetRootId: choice?.targetRootId });
    // The automatic breakthrough is told about an awakening only after the pill has been used; a
    // refused one has changed no talent.
    if (ok && pill.effect.kind === 'awakening') MemberAutoBreakthroughService.notifyTalentChanged(member);
    return ok;
  });
}

/** Uses a pill if one is strong enough, and watches an ad otherwise. */
function revive(member: DiscipleRecord): boolean {
  // `find` takes the first usable pill in the order of the definitions and doesn't compare the
  // usable ones.
  const pill = RevivePillService.listDefinitions().find(
    each => !RevivePillService.getUseBlockReason(member, each),
  );
  return (pill ? RevivePillService.use(member, pill) : RevivePillService.reviveFromAd(member)).ok;
}

export const PILL_MOVES: readonly Move[] = [
  { name: 'set the member rules', timesPerYear: 0.3, play: setMemberRules },
  {
    name: 'give a cultivation pill',
    timesPerYear: 2,
    play: random =>
      withMember(random, member =>
        withOneOf(
          random,
          CULTIVATION_SPEED_PILLS.filter(pill => !CultivationPillService.getUseBlockReason(member, pill)),
          pill => CultivationPillService.apply(member, pill).ok,
        ),
      ),
  },
  {
    name: 'give a member pill',
    timesPerYear: 3,
    play: random => withMember(random, member => giveMemberPill(random, member)),
  },
  {
    name: 'give an enlightenment pill',
    timesPerYear: 0.5,
    // Blocked members are dropped before the draw, so the move isn't spent on somebody who can't
    // take the pill.
    play: random =>
      withOneOf(
        random,
        DiscipleRepository.listLiving().filter(member => !EnlightenmentPillService.getUseBlockReason(member)),
        member => EnlightenmentPillService.use(member).ok,
      ),
  },
  {
    name: 'revive a member',
    timesPerYear: 0.2,
    play: random => withOneOf(random, DiscipleRepository.listByCategory('fallen'), revive),
  },
];
