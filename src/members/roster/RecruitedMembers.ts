/*
 * Turns a recruit entry into a full member record by one of three routes. An existing visitor
 * profile is copied, a child born in the sect is generated from its seed and then overwritten with
 * inherited values, and another candidate is generated from the entry alone. All three finish in
 * the same newcomer state. The two generating routes depend on their order of steps, because the
 * initial attributes are captured from the member as it stands at that moment.
 */
import type { OffspringChild } from '../../growth/kinship/OffspringChild';
import type { RecruitEntry } from '../../sect/gate/RecruitEntry';
import { UNHURT } from '../clearedFields';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../DiscipleRecord';
import { CULTIVATION_CORE_KEYS, DISCIPLE_SKILL_LIST } from '../DiscipleTypes';
import { generateDisciple } from '../generation/DiscipleGenerator';
import type { NameReservation } from '../generation/DiscipleNames';
import { restoreInitialCoreStats, restoreInitialSkills } from '../generation/InitialSkillLearningRules';
import { applyOpeningGuidedSpecialty } from '../offices/DiscipleSpecialtyRecommendation';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { applyPermanentTalentEffect } from '../talents/TalentPermanentEffects';
import { captureInitialAttributes, rollFromSeed } from './FoundingMembers';

const LOYALTY_SALT = 1779033703;
/**
 * Enforced when a child joins; materializeChild itself takes the age it is given.
 */
export const YOUNGEST_MEMBER_AGE = 8;

/** The initial state of every recruit. */
const NEWCOMER = {
  identity: 'outer_disciple',
  peak: 'main',
  starred: false,
  status: 'cultivating',
  location: '宗门',
} as const;

/** A visitor joins with the existing profile, minus any previous affiliations. */
function buildFromVisitor(profile: DiscipleRecord): DiscipleRecord {
  // The order of the spreads matters: the newcomer and unhurt values come after the profile, so
  // they win over whatever the visitor had.
  return {
    ...profile,
    ...NEWCOMER,
    previousIdentity: null,
    previousPeak: null,
    position: null,
    currentTask: null,
    ...UNHURT,
    // Copied, so that changes to the member don't affect the profile stored in the save.
    spiritRootTraitMinimums: { ...profile.spiritRootTraitMinimums },
    equippedTalismanProductIds: [...(profile.equippedTalismanProductIds ?? [])],
    equippedPillProductIds: [...(profile.equippedPillProductIds ?? [])],
    memberPillUses: { ...profile.memberPillUses },
    talents: (profile.talents ?? []).map(slot => ({ ...slot })),
    talentBonuses: Object.fromEntries(
      Object.entries(profile.talentBonuses ?? {}).map(([slot, bonus]) => [slot, { ...bonus }]),
    ),
    skills: { ...profile.skills },
    initialSkills: restoreInitialSkills(profile.initialSkills, undefined),
    initialCoreStats: restoreInitialCoreStats(profile.initialCoreStats, undefined),
  };
}

/**
 * Lifespan talents have applied since birth. Other talents are applied here only if they were reshaped in childhood.
 */
function settleChildhoodTalents(member: DiscipleRecord, reshapedSlots: readonly number[]): void {
  for (const { slot, talentId, grade } of member.talents) {
    const talent = getTalentDefinition(talentId ?? '');
    const kind = talent?.effect.kind;
    // Also clears the record of an empty slot or an unknown talent, whose kind is undefined. With
    // core_stat talents in slots 1 and 2 and only slot 2 reshaped, both records go and only the
    // talent in slot 2 is applied.
    if (kind !== 'lifespan_percent') delete member.talentBonuses[slot];
    const isDue = reshapedSlots.includes(slot) && (kind === 'core_stat' || kind === 'skill_points');
    if (talent && grade && isDue) applyPermanentTalentEffect(member, slot, talent, grade);
  }
}

/** A child born in the sect as a mortal of the given age, with its inherited values. */
export function materializeChild(
  child: OffspringChild,
  age: number,
  names?: NameReservation,
): DiscipleRecord {
  const member = generateDisciple({
    seed: child.seed,
    identity: NEWCOMER.identity,
    realm: 0,
    name: child.name,
    surname: child.surname,
    age,
    lifespan: child.lifespan,
    gender: child.gender,
    portraitSetId: child.portraitSetId,
    spiritRootId: child.spiritRootId,
    talents: child.talents?.map(slot => ({ ...slot })),
    reservedNames: names,
  });
  member.id = child.id;
  member.surname = child.surname;
  member.bornAtMonth = child.bornAtMonth;
  member.fatherRosterIndex = child.fatherRosterIndex;
  member.motherRosterIndex = child.motherRosterIndex;
  member.fatherName = child.fatherName;
  member.motherName = child.motherName;
  // A core stat the child lacks keeps its generated value, whereas a missing skill below becomes
  // 0. Skills are also made whole and non-negative, so 3.7 becomes 3 and -1 becomes 0.
  for (const key of CULTIVATION_CORE_KEYS) member[key] = child.core?.[key] ?? member[key];
  for (const skill of DISCIPLE_SKILL_LIST) {
    member.skills[skill] = Math.max(0, Math.floor(child.skills?.[skill] ?? 0));
  }
  // Has to follow the inherited stats and skills, and comes before buildFromChild applies the
  // reshaped talents.
  captureInitialAttributes(member);
  return member;
}

function buildFromChild(child: OffspringChild, currentMonth: number, names: NameReservation): DiscipleRecord {
  // Twelve months make a year. A child born in month 10 is 20 in month 250; in month 70 it would
  // be 5, which is raised to 8.
  const age = Math.max(YOUNGEST_MEMBER_AGE, Math.floor((currentMonth - child.bornAtMonth) / 12));
  const member = materializeChild(child, age, names);
  settleChildhoodTalents(member, child.reshapedTalentSlots ?? []);
  refreshDiscipleRealmCeiling(member);
  return Object.assign(member, NEWCOMER, { loyalty: 100, cultivation: 0 });
}

function buildFromCandidate(entry: RecruitEntry, names: NameReservation): DiscipleRecord {
  const { seed, spiritRootId, age, guidedSpecialty } = entry;
  const member = generateDisciple({
    seed,
    identity: NEWCOMER.identity,
    realm: 0,
    age,
    spiritRootId,
    reservedNames: names,
  });
  // An unknown skill name is ignored. The specialty goes in before the capture, so that the
  // initial attributes are taken with it.
  if (guidedSpecialty && DISCIPLE_SKILL_LIST.includes(guidedSpecialty)) {
    applyOpeningGuidedSpecialty(member, guidedSpecialty);
  }
  captureInitialAttributes(member);
  // The id follows from the seed alone, so a seed of 1000 gives member_rs, and equal seeds give
  // equal ids.
  member.id = `member_${seed.toString(36)}`;
  return Object.assign(member, NEWCOMER, {
    loyalty: rollFromSeed(seed, LOYALTY_SALT, 60, 79),
    cultivation: 0,
  });
}

/** Builds the member for a recruit entry, as at the time of joining. */
export function buildRecruitedMember(
  entry: RecruitEntry,
  currentMonth: number,
  names: NameReservation,
): DiscipleRecord {
  // The visitor is checked first and wins if an entry also holds a child. This route uses neither
  // the month nor the name reservation: the profile keeps its own age and name.
  if (entry.wanderingCultivator) return buildFromVisitor(entry.wanderingCultivator);
  if (entry.offspring) return buildFromChild(entry.offspring, currentMonth, names);
  return buildFromCandidate(entry, names);
}
