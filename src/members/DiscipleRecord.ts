import type { Grade } from '../base/Grade';
import type {
  DiscipleCoreStat,
  DiscipleGender,
  DiscipleIdentity,
  DiscipleSkill,
  DiscipleSpiritRootTrait,
  DiscipleStatus,
  RegularDiscipleIdentity,
  SectPeakId,
} from './DiscipleTypes';

/** One of a person's five talent slots; awakened when both fields are set. */
export interface TalentSlot {
  /** 1 to 5 */
  slot: number;
  talentId: string | null;
  grade: Grade | null;
}

/** The bonuses that a talent gave its holder, recorded so that they can be removed. */
export interface TalentBonusRecord {
  talentId: string;
  grade: Grade;
  amount: number;
  extraLifespan: number;
}

/** The total that an apprentice will have learnt from the master when the teaching ends. */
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

/** The innate core stats, which determine how well a person learns. */
export type InitialCoreStat = Exclude<DiscipleCoreStat, 'prestige'>;

/**
 * One person: a sect member, a visiting wanderer or a member of another force. Services mutate it directly and notify
 * the member repository. Months are values of the clock's `totalMonths`; null means "none".
 */
export interface DiscipleRecord {
  /** Founders get a new id at every load, so saved data refers to members by stable roster index. */
  id: string;
  name: string;
  surname: string;
  /** Set, like the parents, only for members born in the sect. */
  bornAtMonth: number | null;
  fatherRosterIndex: number | null;
  motherRosterIndex: number | null;
  fatherName: string | null;
  motherName: string | null;
  gender: DiscipleGender;
  portraitSetId: string;
  /** Set only for founders, whose ids change at every load. Everybody else's look follows from the id. */
  portraitLook?: number;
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
  /** The identity that an office holder had before, and returns to on leaving the office. */
  previousIdentity: DiscipleIdentity | null;
  previousPeak: SectPeakId | null;
  /** The rank held before the first of several offices in a row, for which `previousIdentity` has no room. */
  rankBeforeOffices?: RegularDiscipleIdentity | null;
  /** A title held in addition to the identity. Members of other forces store the id of their post here. */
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
  /**
   * Set when the player has chosen the technique: the highest grade that the member could have had then. Automatic
   * assignment only goes beyond it.
   */
  chosenGongfaGrade?: Grade | null;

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
  /** The skills at birth or generation; a value may be missing in old profiles. */
  initialSkills: Partial<Record<DiscipleSkill, number>>;
  initialCoreStats: Partial<Record<InitialCoreStat, number>>;

  /** Five slots. */
  talents: TalentSlot[];
  /** Keyed by slot number. */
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
  /** Each revival adds the months since the death. They don't count towards an age computed from `bornAtMonth`. */
  monthsSpentDead?: number;
  /** Set permanently when the member is expelled or defects. */
  expelledAtMonth?: number | null;

  /** Whether the member has taken an apprentice, which is allowed only once. */
  hasAcceptedDisciple?: boolean;
  mentor?: DiscipleMentor;
  alchemyProficiency?: number;
  productionProficiency?: ProductionProficiency;
  /** Set only for wandering cultivators. */
  generationSeed?: number;
}

export type AssignmentMode = 'auto' | 'manual';
