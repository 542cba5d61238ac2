/*
 * Carries a pregnancy from the yearly check to the birth, and repairs the figures derived from it.
 * A successful check stores snapshots of both parents together with a seed, and the birth later
 * works from these even if the father is gone. The pregnancies, the pair keys and the sequence
 * live in the shared offspring state, while the count of pregnancies lives on the mother's own
 * record. Reconciling recounts both from the conceptions that are still known, so it must run
 * after loading and whenever a pregnant woman is lost.
 */
import { fnv1a32, mulberry32 } from '../../base/random';
import { clamp, toWholeNumber } from '../../base/rounding';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { CULTIVATION_CORE_KEYS, DISCIPLE_SKILL_LIST, getMajorRealmTier } from '../../members/DiscipleTypes';
import { getDiscipleSurname } from '../../members/generation/DiscipleNames';
import { isLiving } from '../../members/membership';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { refreshSpeed } from '../cultivation/CultivationSpeed';
import { deferMemberChanges, deferToast } from '../monthNotices';
import { generateChild } from './ChildGenerator';
import type { DaoPartnerBond } from './DaoPartnerSection';
import { findPartnersInPrime, getRosterIndexOf, isPregnant } from './KinshipRules';
import { type OffspringParentSnapshot, type OffspringPregnancy, offspringSection } from './OffspringSection';
import { getOffspringTier } from './OffspringTierTable';

export const OFFSPRING_PREGNANCY_MONTHS = 10;
export const OFFSPRING_MAX_PREGNANCIES_PER_WOMAN = 2;

/**
 * The count rises at conception, so a current pregnancy is already included. A man never reaches
 * the limit.
 */
export function hasReachedPregnancyLimit({ gender, pregnancyCount }: DiscipleRecord): boolean {
  return gender === 'female' && pregnancyCount >= OFFSPRING_MAX_PREGNANCIES_PER_WOMAN;
}

function findLivingMother({ mother }: OffspringPregnancy): DiscipleRecord | null {
  const member = DiscipleRepository.getByRosterIndex(mother.rosterIndex);
  return member && isLiving(member) ? member : null;
}

function getSurname({ surname, name }: DiscipleRecord): string {
  return surname || getDiscipleSurname(name);
}

/**
 * A hash of 0 becomes 1, so a seed is never zero.
 */
function toSeed(key: string): number {
  return fnv1a32(key) || 1;
}

/**
 * The talent slots are copied one by one, so a talent exchanged during the pregnancy leaves the
 * snapshot as it was.
 */
function takeSnapshot(member: DiscipleRecord): OffspringParentSnapshot {
  const { name, gender, realm, spiritRootId } = member;
  const collect = <Key extends string>(keys: readonly Key[], read: (key: Key) => number) =>
    Object.fromEntries(keys.map(key => [key, read(key)])) as Record<Key, number>;
  return {
    rosterIndex: getRosterIndexOf(member),
    name,
    surname: getSurname(member),
    gender,
    realm,
    spiritRootId,
    core: collect(CULTIVATION_CORE_KEYS, key => member[key]),
    skills: collect(DISCIPLE_SKILL_LIST, skill => toWholeNumber(member.skills[skill])),
    talents: member.talents.map(slot => ({ ...slot })),
  };
}

/** A bond's yearly check. An unborn child already needs a place in the residence. */
export function tryToConceive(bond: DaoPartnerBond, now: number): void {
  const partners = findPartnersInPrime(bond);
  if (!partners) return;
  const [father, mother] = partners;
  if (isPregnant(mother) || hasReachedPregnancyLimit(mother)) return;
  const tier = getMajorRealmTier(Math.min(father.realm, mother.realm));
  // The key consists of the save slot, the bond and the month, so repeating the same check after a
  // reload gives the same draw.
  const key = `${getCurrentSave()?.slotId ?? 'slot'}|${bond.id}|${now}|conception`;
  // The draw lies from 0 up to but not including 100. In the lowest tier, with 10 percent, 9.99
  // conceives and 10 does not.
  if (100 * mulberry32(toSeed(key))() >= getOffspringTier(tier).conceptionPercent) return;
  // A full residence uses up the check: the schedule has already moved on by a year when this
  // runs.
  if (ShanmenRepository.getReservedCapacityCount() >= ShanmenRepository.getCapacity()) return;

  const { state } = offspringSection;
  const sequence = state.sequence++;
  state.pregnancies.push({
    id: `pregnancy_${sequence.toString(36)}`,
    bondId: bond.id,
    conceivedAtMonth: now,
    dueAtMonth: now + OFFSPRING_PREGNANCY_MONTHS,
    seed: toSeed(`${key}|${sequence}|child`),
    lowerMajorRealmTier: tier,
    father: takeSnapshot(father),
    mother: takeSnapshot(mother),
  });
  mother.pregnancyCount++;
  // The man comes first, as in the keys that reconciling builds; in another order the key would be
  // dropped there as unknown.
  const pairKey = `${bond.maleRosterIndex}:${bond.femaleRosterIndex}`;
  if (!state.conceivedPairKeys.includes(pairKey)) state.conceivedPairKeys.push(pairKey);
  refreshSpeed(mother);
  RecordRepository.addRecent('disciple', 'offspring_conceived', [father.name, mother.name]);
  deferToast(`${father.name}与${mother.name}有了身孕`, true);
  deferMemberChanges([bond.femaleRosterIndex], true);
}

/** Ends a pregnancy with the birth of its child, which takes the father's current surname. */
export function giveBirth(pregnancy: OffspringPregnancy, now: number): void {
  const { state } = offspringSection;
  // The pregnancy goes first, whatever follows: a lost mother ends it without a child, and the
  // speed is refreshed for a woman who is no longer pregnant.
  state.pregnancies = state.pregnancies.filter(other => other !== pregnancy);
  const mother = findLivingMother(pregnancy);
  if (!mother) return;
  refreshSpeed(mother);

  // The father may have changed his name since conception, so his record is preferred; the
  // snapshot serves when he has none.
  const father = DiscipleRepository.getByRosterIndex(pregnancy.father.rosterIndex);
  const birth = {
    id: `offspring_${(state.sequence++).toString(36)}`,
    surname: father ? getSurname(father) : pregnancy.father.surname,
    bornAtMonth: now,
    fatherName: (father ?? pregnancy.father).name,
    motherName: mother.name,
  };
  // Children who still wait to join are not on the roster, so their names are handed over
  // separately.
  const names = DiscipleRepository.createNameReservation(state.children.map(({ name }) => name));
  const child = generateChild(pregnancy, birth, names);
  state.children.push(child);

  const [fatherName, motherName] = [pregnancy.father.name, pregnancy.mother.name];
  RecordRepository.addMajor('disciple', 'offspring_born', [fatherName, motherName, child.name, child.gender]);
  deferToast(`${fatherName}与${motherName}诞下子嗣${child.name}`, true);
  deferMemberChanges([pregnancy.mother.rosterIndex], true);
}

/** Father and mother of every known conception: the unborn, the children, and those who have joined the sect. */
function listConceptions(): (number | null)[][] {
  const { pregnancies, children } = offspringSection.state;
  const grown = (getCurrentSave()?.shanmen.recruits ?? []).flatMap(entry => entry?.offspring ?? []);
  // Keyed by id, so a child found both among the recruits and among the waiting children counts as
  // one conception.
  const born = new Map([...grown, ...children].map(child => [child.id, child]));
  return [
    ...[...born.values()].map(child => [child.fatherRosterIndex, child.motherRosterIndex]),
    ...pregnancies.map(({ father, mother }) => [father.rosterIndex, mother.rosterIndex]),
  ];
}

/**
 * Drops the pregnancies of mothers who have fallen or left, and brings the pair keys and the mothers' counts into line
 * with the known conceptions. A count is never lowered.
 */
export function reconcilePregnancies(): void {
  const { state } = offspringSection;
  const counts = new Map<number | null, number>();
  // Counted before any pregnancy is dropped, so one that is about to end still counts.
  for (const [, mother] of listConceptions()) counts.set(mother, (counts.get(mother) ?? 0) + 1);
  for (const [rosterIndex, count] of counts) {
    const mother = DiscipleRepository.getByRosterIndex(rosterIndex);
    if (mother?.gender !== 'female') continue;
    // The present count is the lower bound. With a count of 0, one child and one pregnancy give 2;
    // with a count of 2, a single known child leaves it at 2.
    mother.pregnancyCount = clamp(count, mother.pregnancyCount, OFFSPRING_MAX_PREGNANCIES_PER_WOMAN);
  }

  state.pregnancies = state.pregnancies.filter(findLivingMother);
  // Listed anew, because the filter above may have removed pregnancies whose keys must go as well.
  // A conception with an unknown parent yields no key.
  const keys = listConceptions()
    .filter(parents => parents.every(Number.isInteger))
    .map(parents => parents.join(':'));
  const known = new Set(keys);
  // Keys that remain valid keep their order, and those that were lacking are appended once.
  state.conceivedPairKeys = [...new Set([...state.conceivedPairKeys.filter(key => known.has(key)), ...keys])];
}
