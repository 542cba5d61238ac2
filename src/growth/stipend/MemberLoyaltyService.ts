/*
 * Once a month a member's loyalty moves by what the stipend delivered, and the new value sets the
 * chance of leaving for another sect. Rolls are hashes of member, month and purpose instead of
 * random draws, so a reload repeats them. A defection first checks that the member can go and has
 * a sect to go to, then returns the equipment, clears the offices, moves the member to the other
 * sect's roster and announces it.
 */
import { fnv1a32, hashToUnit, pickByKey } from '../../base/random';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { formatDiscipleIdentity } from '../../members/DiscipleTypes';
import { getLastingDiscipleId } from '../../members/generation/DiscipleGenerator';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { isFallen, isUnoccupied } from '../../members/membership';
import { SectPolicyRepository } from '../../sect/SectPolicyRepository';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import { listForces } from '../../world/forces/ForceCatalog';
import {
  addDefectedMemberToForceRoster,
  ensureForceRostersInSave,
} from '../../world/rosters/ForceRosterRepository';
import { deferToast } from '../monthNotices';
import {
  advanceMemberLoyalty,
  getMonthlyArrearsLoyaltyLoss,
  getMonthlyDefectionChancePercent,
  toLoyalty,
} from './LoyaltyRules';

/**
 * The lasting part of the id stays the same over reloads, unlike a founder's full id. The purpose
 * keeps the rolls of one month apart, so the choice of sect doesn't follow from the defection
 * roll.
 */
function createRollKey(member: DiscipleRecord, month: number, purpose: string): string {
  return `${getLastingDiscipleId(member.id)}:${month}:${purpose}`;
}

function canDefect(member: DiscipleRecord): boolean {
  return member.identity !== 'sect_master' && !member.currentTask && isUnoccupied(member);
}

/**
 * Only the office matching the identity is given up, but the deployment presets are cleared for
 * everyone.
 */
function leaveOffices({ id, identity }: DiscipleRecord): void {
  if (identity === 'peak_master') DiscipleRepository.removePeakMaster(id);
  else if (identity === 'elder') DiscipleRepository.removePeakElder(id);
  else if (identity === 'supreme_elder') DiscipleRepository.removeSupremeElder(id);
  DianjiangPlatformRepository.removeMemberFromAllPresets(id);
}

/** Loyalty recovers while the stipend is paid and falls while it isn't. A disloyal member may leave for another sect. */
export class MemberLoyaltyService {
  /** Returns whether the whole number that the screens show has changed. */
  static settleMonthlyLoyalty(
    member: DiscipleRecord,
    fulfillmentRatio: number,
    arrearsMonths: number,
    month: number,
  ): boolean {
    const previous = member.loyalty;
    if (previous === null || member.identity === 'sect_master' || isFallen(member)) return false;
    // Any loss rules out recovery in the same month. From 61, a share of 0.5 in the third month of
    // arrears costs 1.5 + 0.5 and leaves 59, which is low enough for a defection roll.
    const loss = getMonthlyArrearsLoyaltyLoss(fulfillmentRatio, arrearsMonths);
    const loyalty =
      loss > 0
        ? toLoyalty(previous - loss)
        : advanceMemberLoyalty(previous, 1, SectPolicyRepository.applyLoyaltyRecoveryRate(1));
    member.loyalty = loyalty;

    const chance = getMonthlyDefectionChancePercent(loyalty);
    // The roll is scaled to percent: at loyalty 25 the chance is 6, so 5.2 leaves and 6 stays. If
    // the defection is refused, the member stays and is rolled again next month.
    if (chance > 0 && 100 * hashToUnit(createRollKey(member, month, 'defection-roll')) < chance) {
      MemberLoyaltyService.defectToAnotherSect(member, month);
    }
    // From 60.2 to 59.8 counts as a change, from 60.8 to 60.1 doesn't. A defection isn't reported
    // by this value.
    return Math.floor(loyalty) !== Math.floor(previous);
  }

  /** Returns whether the member left. Only a member who is at home and free can; the equipment stays with the sect. */
  static defectToAnotherSect(member: DiscipleRecord, month: number): boolean {
    const save = getCurrentSave();
    if (!save || !canDefect(member)) return false;
    // A sect without runtime data counts as undefeated and can be chosen.
    const sects = listForces().filter(
      ({ id, type }) => type === 'sect' && save.world.forceRuntimeById[id]?.status !== 'defeated',
    );
    const sect = pickByKey(createRollKey(member, month, 'defection-target'), sects);
    if (!sect) return false;
    // Loading has checked the rosters already, and checking them again would take several frames.
    if (!save.world.forceRosters?.[sect.id]) ensureForceRostersInSave(save);

    // The title is taken before the offices are cleared, so that the record still names the rank
    // the member held.
    const title = formatDiscipleIdentity(member);
    // If the equipment can't be returned, the member keeps both offices and membership.
    if (!MemberLoadoutService.returnAllLoadoutToStorage(member.id).ok) return false;
    leaveOffices(member);
    if (!DiscipleRepository.markDefected(member.id, sect.name, month)) return false;

    const seed = fnv1a32(createRollKey(member, month, `${sect.id}:defector-seed`));
    addDefectedMemberToForceRoster(save, sect.id, sect.name, member, month, seed);
    const record = ['disciple', 'disciple_defected', [title, member.name, sect.name], month] as const;
    RecordRepository.addRecent(...record);
    // Routine soon pushes it out of the recent events.
    RecordRepository.addMajor(...record);
    // Merged records keep only the names, joined into one list; title and sect are blanked or
    // dropped because they may differ between the defectors.
    RecordRepository.gatherMajorByYear(
      ({ code, args: [, name] }) => code === 'disciple_defected' && !!name,
      (earlier, later) => ['', `${earlier[1]}、${later[1]}`],
    );
    deferToast(`${member.name}因归属感过低叛逃，转投${sect.name}`, true);
    return true;
  }
}
