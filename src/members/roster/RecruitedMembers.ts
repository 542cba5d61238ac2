import type { OffspringChild } from '../../growth/kinship/OffspringChild';
import type { RecruitEntry } from '../../sect/gate/RecruitEntry';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../DiscipleRecord';
import { CULTIVATION_CORE_KEYS, DISCIPLE_SKILL_LIST } from '../DiscipleTypes';
import { generateDisciple, UNHURT } from '../generation/DiscipleGenerator';
import type { NameReservation } from '../generation/DiscipleNames';
import { restoreInitialCoreStats, restoreInitialSkills } from '../generation/InitialSkillLearningRules';
import { applyOpeningGuidedSpecialty } from '../offices/DiscipleSpecialtyRecommendation';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { applyPermanentTalentEffect } from '../talents/TalentPermanentEffects';
import { captureInitialGifts, rollFromSeed } from './FoundingMembers';

const LOYALTY_SALT = 1779033703;
const YOUNGEST_MEMBER_AGE = 8;
const CANDIDATE_AGE = 16;

/** How everybody arrives. */
const NEWCOMER = {
  identity: 'outer_disciple',
  peak: 'main',
  starred: false,
  status: 'cultivating',
  location: '宗门',
} as const;

/** A visitor joins as it is, but leaves behind whatever bound it elsewhere. */
function buildFromVisitor(profile: DiscipleRecord): DiscipleRecord {
  return {
    ...profile,
    ...NEWCOMER,
    previousIdentity: null,
    previousPeak: null,
    position: null,
    currentTask: null,
    ...UNHURT,
    // The profile stays in the save as it was: the member's changes must not reach it.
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

/** Lifespan talents have worked since birth; of the others only those that were exchanged in childhood are still due. */
function settleChildhoodTalents(member: DiscipleRecord, reshapedSlots: readonly number[]): void {
  for (const { slot, talentId, grade } of member.talents) {
    const talent = getTalentDefinition(talentId ?? '');
    const kind = talent?.effect.kind;
    if (kind !== 'lifespan_percent') delete member.talentBonuses[slot];
    const isDue = reshapedSlots.includes(slot) && (kind === 'core_stat' || kind === 'skill_points');
    if (talent && grade && isDue) applyPermanentTalentEffect(member, slot, talent, grade);
  }
}

function buildFromChild(child: OffspringChild, currentMonth: number, names: NameReservation): DiscipleRecord {
  const member = generateDisciple({
    seed: child.seed,
    identity: NEWCOMER.identity,
    realm: 0,
    name: child.name,
    surname: child.surname,
    age: Math.max(YOUNGEST_MEMBER_AGE, Math.floor((currentMonth - child.bornAtMonth) / 12)),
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
  for (const key of CULTIVATION_CORE_KEYS) member[key] = child.core?.[key] ?? member[key];
  for (const skill of DISCIPLE_SKILL_LIST) {
    member.skills[skill] = Math.max(0, Math.floor(child.skills?.[skill] ?? 0));
  }
  captureInitialGifts(member);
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
  if (guidedSpecialty && DISCIPLE_SKILL_LIST.includes(guidedSpecialty)) {
    applyOpeningGuidedSpecialty(member, guidedSpecialty);
  }
  captureInitialGifts(member);
  member.id = `member_${seed.toString(36)}`;
  return Object.assign(member, NEWCOMER, {
    loyalty: rollFromSeed(seed, LOYALTY_SALT, 60, 79),
    cultivation: 0,
  });
}

/** The member that an entry of the recruit list stands for, as it was when it joined. */
export function buildRecruitedMember(
  entry: RecruitEntry,
  currentMonth: number,
  names: NameReservation,
): DiscipleRecord {
  if (entry.wanderingCultivator) return buildFromVisitor(entry.wanderingCultivator);
  if (entry.offspring) return buildFromChild(entry.offspring, currentMonth, names);
  return buildFromCandidate(entry, names);
}

function isNamed(value: unknown): value is { id: string; name: string } {
  const person = value as { id?: unknown; name?: unknown } | null | undefined;
  return typeof person?.id === 'string' && typeof person.name === 'string';
}

/**
 * Every entry stands for one member and one place: an entry that was damaged gives a stranger, over whom the progress
 * of the one who was lost is laid, and everybody after keeps his own.
 */
export function repairRecruitEntry(stored: unknown, position: number): RecruitEntry {
  const entry = (typeof stored === 'object' ? stored : null) as Partial<RecruitEntry> | null;
  const { wanderingCultivator: visitor, offspring: child } = entry ?? {};
  const seed = Number.isFinite(entry?.seed) ? entry!.seed! : position;
  return {
    seed,
    spiritRootId: typeof entry?.spiritRootId === 'string' ? entry.spiritRootId : '',
    age: Number.isFinite(entry?.age) ? entry!.age! : CANDIDATE_AGE,
    guidedSpecialty: entry?.guidedSpecialty,
    wanderingCultivator: isNamed(visitor) && Number.isFinite(visitor.realm) ? visitor : undefined,
    offspring:
      isNamed(child) && Number.isFinite(child.bornAtMonth)
        ? { ...child, seed: Number.isFinite(child.seed) ? child.seed : seed }
        : undefined,
  };
}
