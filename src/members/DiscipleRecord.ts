import type { Grade } from '../base/Grade';
import type {
  DiscipleCoreStat,
  DiscipleGender,
  DiscipleIdentity,
  DiscipleSkill,
  DiscipleSpiritRootTrait,
  DiscipleStatus,
  SectPeakId,
} from './DiscipleTypes';

export type {
  DiscipleCoreStat,
  DiscipleGender,
  DiscipleIdentity,
  DiscipleSkill,
  DiscipleSpiritRootTrait,
  DiscipleStatus,
  SectPeakId,
} from './DiscipleTypes';

/** One of a person's five places for a talent; awakened when both fields are set. */
export interface TalentSlot {
  /** 1 to 5 */
  slot: number;
  talentId: string | null;
  grade: Grade | null;
}

/** What a talent has added to its holder, so that it can be taken back. */
export interface TalentBonusRecord {
  talentId: string;
  grade: Grade;
  amount: number;
  extraLifespan: number;
}

/** What an apprentice will have learnt from its master in the end. */
export interface MentorshipTeaching {
  skill: DiscipleSkill;
  totalGain: number;
}

export interface DiscipleMentor {
  /** Stable roster index of the master, -1 when unknown. */
  rosterIndex: number;
  name: string;
  startedAtMonth: number;
  teaching?: MentorshipTeaching;
}

export type ProductionProficiencySkill = 'lianqi' | 'fulu' | 'zhenfa' | 'yaodao';
export type ProductionProficiency = Record<ProductionProficiencySkill, number>;

/** The gifts of birth that decide how well a person learns. */
export type InitialCoreStat = Exclude<DiscipleCoreStat, 'prestige'>;

/**
 * One person: a member of the sect, a wanderer at its gate or a member of another force. Services change it directly
 * and tell the member repository. Months are values of the clock's `totalMonths`; null is "none".
 */
export interface DiscipleRecord {
  /** Founders get a new one at every load: whatever is stored names a member by its stable roster index. */
  id: string;
  name: string;
  surname: string;
  /** Only of those born in the sect, like the parents. */
  bornAtMonth: number | null;
  fatherRosterIndex: number | null;
  motherRosterIndex: number | null;
  fatherName: string | null;
  motherName: string | null;
  gender: DiscipleGender;
  portraitSetId: string;
  age: number;
  /** Death of old age comes at this age. */
  lifespan: number;
  /** The age that a face-preserving pill has fixed, and the lifespan at that moment. */
  appearanceAge: number | null;
  appearanceLifespanAtLock: number | null;

  /** 0 to 89 */
  realm: number;
  /** Derived from realm, bone root and spirit root. */
  realmCeiling: number;
  stuckSinceMonth: number | null;
  /** Percent of the way through the realm. */
  cultivation: number;
  cultivationSpeedPercent: number;

  identity: DiscipleIdentity;
  peak: SectPeakId;
  /** Where the holder of an office came from and returns to. */
  previousIdentity: DiscipleIdentity | null;
  previousPeak: SectPeakId | null;
  /** A title held besides the identity; of another force's member, the id of its post. */
  position: string | null;
  /** `auto` when absent: the periodic review may change the identity, stewards the peak. */
  identityAssignmentMode?: AssignmentMode;
  peakAssignmentMode?: AssignmentMode;
  starred: boolean;
  /** 0 to 100; the sect master has none. */
  loyalty: number | null;

  spiritRootId: string;
  spiritRootScoreBonus: number;
  spiritRootAptitudeBonus: number;
  spiritRootRiskReduction: number;
  spiritRootTraitMinimums: Partial<Record<DiscipleSpiritRootTrait, number>>;

  currentGongfaId: string | null;
  pendingGongfaId: string | null;
  /** Above 0 only while there is a pending technique. */
  gongfaSwitchMonthsLeft: number;

  equippedWeaponProductId: string | null;
  equippedWeaponInstanceId: string | null;
  /** Five slots each. */
  equippedTalismanProductIds: (string | null)[];
  equippedPillProductIds: (string | null)[];
  equippedActiveShentongId: string | null;

  // Core stats and skills, 0 to 500
  boneRoot: number;
  insight: number;
  fortune: number;
  daoHeart: number;
  divineSense: number;
  prestige: number;
  skills: Record<DiscipleSkill, number>;
  /** As they were at birth or generation; a value may be missing in old profiles. */
  initialSkills: Partial<Record<DiscipleSkill, number>>;
  initialCoreStats: Partial<Record<InitialCoreStat, number>>;

  /** Five slots. */
  talents: TalentSlot[];
  /** Under the decimal text of the slot. */
  talentBonuses: Record<string, TalentBonusRecord>;

  enlightenmentPillUses: number;
  pillToxicity: number;
  pillToxicityRecoveryMonth: number | null;
  memberPillUses: Record<string, number>;
  cultivationPillProductId: string | null;
  cultivationPillSpeedBonus: number;
  cultivationPillUntilMonth: number | null;
  qingxinPillUntilMonth: number | null;
  pregnancyCount: number;

  status: DiscipleStatus;
  /** The activity that the member is away on. */
  currentTask: string | null;
  location: string;
  injuredUntilMonth: number | null;
  injuryStartedAtMonth: number | null;
  injuryRecoveryMonths: number | null;
  /** null: full health. */
  currentHp: number | null;
  tribulationLifespanLoss?: number;
  fallenAtMonth: number | null;
  fallenAge?: number | null;
  fallenReason: string | null;
  /** Set for good when the member was expelled or defected. */
  expelledAtMonth?: number | null;

  /** Has taken an apprentice, which everybody may do once. */
  hasAcceptedDisciple?: boolean;
  mentor?: DiscipleMentor;
  alchemyProficiency?: number;
  productionProficiency?: ProductionProficiency;
  /** Of wandering cultivators only. */
  generationSeed?: number;
}

export type AssignmentMode = 'auto' | 'manual';
