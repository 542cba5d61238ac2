import type { Grade } from '../../base/Grade';
import type { DiscipleSkill } from '../../members/DiscipleTypes';

export type TaskCategory = 'general' | 'dan' | 'qi' | 'wu' | 'fu' | 'zhen';

export type TaskContentType =
  | 'combat'
  | 'escort'
  | 'search'
  | 'guard'
  | 'medicine_order'
  | 'dan_residency'
  | 'weapon_order'
  | 'qi_residency'
  | 'talisman_order'
  | 'fu_residency'
  | 'formation_survey'
  | 'zhen_residency'
  | 'array_plate_order'
  | 'world_exploration'
  | 'world_conquest'
  | 'world_garrison'
  | 'world_fixed_formation_deploy'
  | 'world_diplomacy'
  | 'world_cave_expedition'
  | 'world_secret_realm_expedition';

export const TASK_PUBLISHER_TYPES = Object.freeze([
  'player_territory_settlement',
  'unowned_settlement',
  'sect',
  'merchant',
  'escort_agency',
  'dynasty',
  'family',
] as const);

export type TaskPublisherType = (typeof TASK_PUBLISHER_TYPES)[number];

export type TaskItemKind = 'pill' | 'equipment' | 'talisman' | 'array_plate';

/** The member limit of a commission that takes any number. It is stored in saves, so it can't be infinite. */
export const NO_MEMBER_LIMIT = Number.MAX_SAFE_INTEGER;

/** The definition of a commission, which board and active entries name by `prototypeId`. */
export interface SectTaskPrototype {
  readonly id: string;
  readonly category: TaskCategory;
  readonly grade: Grade;
  readonly contentType: TaskContentType;
  /** For an item delivery nobody travels: the product is handed in from the warehouse. */
  readonly completionMode: 'dispatch' | 'item_delivery';
  readonly sourceRule: {
    readonly allowedSourceTypes: readonly TaskPublisherType[];
    /** A force with one of these domains does such work itself. */
    readonly excludedForceDomains?: readonly string[];
  };
  readonly title: string;
  /** Holds placeholders such as `{locationName}`, which are filled from the board entry. */
  readonly description: string;
  /** Months of work at the site. */
  readonly durationMonths: number;
  readonly expiresInMonths: number;
  readonly memberCountMax: number;
  readonly combatFormation?: 'balanced' | 'boss';
  /** Shown only; no rule reads it. */
  readonly recommendedRealm?: number;
  /** One member of the team must reach it. */
  readonly skillRequirement?: { readonly skill: DiscipleSkill; readonly value: number };
  readonly itemRequirement?: { readonly kind: TaskItemKind; readonly grade: Grade; readonly count: number };
  readonly rewards: { readonly lingShi: number; readonly prestige: number };
}

export const SECT_TASK_CATEGORY_NAMES: Readonly<Record<TaskCategory, string>> = Object.freeze({
  general: '通用',
  dan: '丹道',
  qi: '器道',
  wu: '武道',
  fu: '符道',
  zhen: '阵道',
});

export const SECT_TASK_GRADE_NAMES: Readonly<Record<Grade, string>> = Object.freeze({
  common: '凡品',
  refined: '精品',
  spirit: '灵品',
  treasure: '宝品',
  dao: '道品',
  immortal: '仙品',
});
