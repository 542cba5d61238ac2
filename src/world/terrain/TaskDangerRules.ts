import type { Grade } from '../../base/Grade';
import { type AptitudeTier, getAptitudeTierRank } from '../../members/npc/AptitudeTier';
import { DANGER_LEVELS, type DangerLevel } from './DangerLevel';

/** Most enemies are of the regular band; leaders and a few others are of the strong one. */
export type EnemyBand = 'regular' | 'strong';

/** Martial enemies are the best that their danger or grade allows. */
export type EnemyVariant = 'standard' | 'martial';

/** Both limits are included. */
export type RealmRange = readonly [lowest: number, highest: number];

export interface NpcLoadoutGrades {
  readonly gongfa: Grade;
  readonly weapon: Grade;
  readonly shentong: Grade | null;
}

export interface DangerLoadouts {
  readonly regular: NpcLoadoutGrades;
  /** Null if the leader has the same loadout as the followers. */
  readonly leader: NpcLoadoutGrades | null;
}

const DANGER_REALMS: Readonly<
  Record<DangerLevel, { readonly regular: RealmRange; readonly strong: number }>
> = {
  低: { regular: [5, 13], strong: 14 },
  偏低: { regular: [14, 18], strong: 19 },
  中: { regular: [19, 24], strong: 25 },
  高: { regular: [25, 33], strong: 34 },
  极高: { regular: [39, 43], strong: 44 },
  绝危: { regular: [44, 48], strong: 49 },
  凶地: { regular: [54, 58], strong: 59 },
  禁区: { regular: [59, 63], strong: 64 },
};

const TASK_GRADE_REALMS: Readonly<Record<Grade, RealmRange>> = {
  common: [5, 14],
  refined: [14, 19],
  spirit: [19, 25],
  treasure: [25, 34],
  dao: [39, 49],
  immortal: [54, 64],
};

const allOf = (grade: Grade): NpcLoadoutGrades =>
  Object.freeze({ gongfa: grade, weapon: grade, shentong: grade });

export const WORLD_NPC_DANGER_LOADOUTS: Readonly<Record<DangerLevel, DangerLoadouts>> = Object.freeze({
  低: { regular: Object.freeze({ gongfa: 'common', weapon: 'common', shentong: null }), leader: null },
  偏低: { regular: allOf('common'), leader: null },
  中: { regular: allOf('refined'), leader: null },
  高: { regular: allOf('spirit'), leader: null },
  极高: { regular: allOf('spirit'), leader: allOf('treasure') },
  绝危: { regular: allOf('treasure'), leader: allOf('dao') },
  凶地: { regular: allOf('dao'), leader: allOf('dao') },
  禁区: { regular: allOf('dao'), leader: allOf('immortal') },
});

/** The danger level whose loadout the enemies of a commission use, by grade. */
export const TASK_GRADE_LOADOUT_DANGER: Readonly<Record<Grade, DangerLevel>> = Object.freeze({
  common: '低',
  refined: '偏低',
  spirit: '中',
  treasure: '高',
  dao: '绝危',
  immortal: '禁区',
});

/** An unknown label counts as the lowest level. */
export function getWorldDangerIndex(label: string): number {
  return Math.max(0, DANGER_LEVELS.indexOf(label as DangerLevel));
}

function toDangerLevel(label: string): DangerLevel {
  return DANGER_LEVELS[getWorldDangerIndex(label)];
}

export function getTaskDangerNpcRealmRange(danger: string, band: EnemyBand, maxGrade: boolean): RealmRange {
  const { regular, strong } = DANGER_REALMS[toDangerLevel(danger)];
  return maxGrade || band === 'strong' ? [strong, strong] : regular;
}

export function getTaskGradeNpcRealmRange(grade: Grade, band: EnemyBand, maxGrade: boolean): RealmRange {
  const [lowest, highest] = TASK_GRADE_REALMS[grade];
  return maxGrade || band === 'strong' ? [highest, highest] : [lowest, highest - 1];
}

const withShentong = (loadout: NpcLoadoutGrades): NpcLoadoutGrades => ({
  ...loadout,
  shentong: loadout.shentong ?? loadout.gongfa,
});

export function resolveDangerLoadouts(danger: string, variant: EnemyVariant): DangerLoadouts {
  const loadouts = WORLD_NPC_DANGER_LOADOUTS[toDangerLevel(danger)];
  if (variant === 'standard') return loadouts;
  return {
    regular: withShentong(loadouts.regular),
    leader: loadouts.leader && withShentong(loadouts.leader),
  };
}

/** The highest realm at which each tier appears. Above the last entry, only T6 does. */
const TIER_REALMS: readonly (readonly [AptitudeTier, highest: number])[] = [
  ['T1', 5],
  ['T2', 11],
  ['T3', 22],
  ['T4', 39],
  ['T5', 64],
];

const LOADOUT_TIERS: Readonly<Record<Grade, AptitudeTier>> = {
  common: 'T1',
  refined: 'T3',
  spirit: 'T4',
  treasure: 'T5',
  dao: 'T6',
  immortal: 'T6',
};

export function getEnemyTierOfRealm(realm: number): AptitudeTier {
  return TIER_REALMS.find(([, highest]) => realm <= highest)?.[0] ?? 'T6';
}

/** Returns a tier high enough for both the realm and the loadout. */
export function getEnemyTier(realm: number, { shentong, gongfa }: NpcLoadoutGrades): AptitudeTier {
  const ofRealm = getEnemyTierOfRealm(realm);
  const ofLoadout = LOADOUT_TIERS[shentong ?? gongfa];
  return getAptitudeTierRank(ofRealm) >= getAptitudeTierRank(ofLoadout) ? ofRealm : ofLoadout;
}
