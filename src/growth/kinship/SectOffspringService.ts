/*
 * Moves the offspring of bonded couples forward once a month and answers questions about children
 * who have not joined yet. Starting it subscribes to the passing months and to membership changes,
 * then reconciles the pregnancies. Each month settles births, then children who are old enough to
 * join, then the conception checks, and commits the section at the end. Changes made by the
 * player, a new name or an exchanged talent, are committed at once.
 */
import type { Grade } from '../../base/Grade';
import { callGuarded } from '../../base/guard';
import { once } from '../../base/once';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getDiscipleSurname, MAX_NAME_LENGTH, normalizeName } from '../../members/generation/DiscipleNames';
import { isLiving } from '../../members/membership';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { deferMemberChanges, deferToast } from '../monthNotices';
import { dropChildView, getChildView } from './ChildViews';
import { takeDueBonds } from './FamilySchedules';
import { isPregnant } from './KinshipRules';
import type { OffspringChild } from './OffspringChild';
import { offspringSection } from './OffspringSection';
import { giveBirth, hasReachedPregnancyLimit, reconcilePregnancies, tryToConceive } from './Pregnancies';

export const OFFSPRING_CHILDHOOD_MONTHS = 96;

function findChild(id: string): OffspringChild | null {
  return offspringSection.state.children.find(child => child.id === id) ?? null;
}

function joinSect(child: OffspringChild): void {
  const { state } = offspringSection;
  state.children = state.children.filter(other => other !== child);
  ShanmenRepository.registerGrownOffspring(child);
  RecordRepository.addMajor('disciple', 'offspring_enlightened', [child.name]);
  deferToast(`${child.name}年满八岁，正式启蒙入门`, true);
  deferMemberChanges([], true);
}

function settleMonth(): void {
  const now = GameTimeService.totalMonths;
  const { state } = offspringSection;
  // The entries come from lists made beforehand, so settling one may replace the lists in the
  // state without disturbing the loop. Each runs in a guarded call of its own.
  const settleEach = <Entry>(entries: readonly Entry[], settle: (entry: Entry, now: number) => void) => {
    for (const entry of entries) callGuarded('SectOffspringService', () => settle(entry, now), undefined);
  };
  const duePregnancies = state.pregnancies.filter(({ dueAtMonth }) => dueAtMonth <= now);
  // Births come before the conception checks, so a woman who gives birth this month no longer
  // counts as pregnant when her bond is checked.
  settleEach(duePregnancies, giveBirth);
  const grown = state.children.filter(({ bornAtMonth }) => now - bornAtMonth >= OFFSPRING_CHILDHOOD_MONTHS);
  settleEach(grown, joinSect);
  settleEach(takeDueBonds(now), tryToConceive);
  offspringSection.commit();
}

/** The children of dao partners, from conception until they join the sect at the age of eight. */
export class SectOffspringService {
  static ensureStarted(): void {
    // The subscription happens once however often this is called, whereas the reconciling is
    // repeated each time.
    SectOffspringService.subscribe();
    reconcilePregnancies();
  }

  private static readonly subscribe = once(() => {
    GameTimeService.onMonthPassed(settleMonth, 'SectOffspringService');
    DiscipleRepository.onMembershipChanged(member => {
      // The pregnancy is still stored at this point, which is how the loss of an expectant mother
      // is told from other departures.
      if (!isLiving(member) && isPregnant(member)) reconcilePregnancies();
    });
  });

  static isPregnant(memberId: string): boolean {
    const member = DiscipleRepository.getById(memberId);
    return member !== null && isPregnant(member);
  }

  static hasReachedPregnancyLimit(memberId: string): boolean {
    const member = DiscipleRepository.getById(memberId);
    return member !== null && hasReachedPregnancyLimit(member);
  }

  static isChild(id: string): boolean {
    return findChild(id) !== null;
  }

  /** A child that has not joined the roster yet, seen as a member. */
  static getChildById(id: string): DiscipleRecord | null {
    const child = findChild(id);
    return child && getChildView(child);
  }

  static listChildren(): DiscipleRecord[] {
    return offspringSection.state.children.map(getChildView);
  }

  /** The renamed child, or null when the name was refused. */
  static renameChild(id: string, newName: string): DiscipleRecord | null {
    const child = findChild(id);
    const name = normalizeName(newName);
    // Spreading the name counts code points, so a rare character outside the basic plane has
    // length 1 instead of 2.
    if (!child || name === '' || [...name].length > MAX_NAME_LENGTH) return null;
    // Names are brought into the composed form, since the same text in a decomposed form would not
    // compare as equal.
    const childNames = offspringSection.state.children.map(other => other.name.normalize('NFC'));
    if (DiscipleRepository.createNameReservation(childNames).has(name)) return null;
    child.name = name;
    // The surname follows the new name: 唐小满 gives 唐.
    child.surname = getDiscipleSurname(name);
    offspringSection.commit();
    DiscipleRepository.notifyChanged();
    return getChildView(child);
  }

  /** Returns false unless the slot holds a talent of the expected grade. */
  static reshapeChildTalent(id: string, slot: number, talentId: string, expectedGrade: Grade): boolean {
    const child = findChild(id);
    // Found by its slot number, not by its position in the list.
    const talent = child?.talents.find(each => each.slot === slot);
    if (!child || !talent?.talentId || talent.grade !== expectedGrade) return false;
    talent.talentId = talentId;
    // A slot reshaped repeatedly is listed once, so its effect is not noted twice for the day the
    // child joins.
    child.reshapedTalentSlots = [...new Set([...(child.reshapedTalentSlots ?? []), slot])];
    // The view was made from the old talent, so it is discarded and the next request builds
    // another.
    dropChildView(child);
    offspringSection.commit();
    return true;
  }
}
