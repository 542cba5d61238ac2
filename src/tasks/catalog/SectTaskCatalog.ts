import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import {
  NO_MEMBER_LIMIT,
  type SectTaskPrototype,
  TASK_PUBLISHER_TYPES,
  type TaskCategory,
  type TaskContentType,
} from './SectTaskPrototype';
import { TASK_DESCRIPTIONS } from './TaskDescriptions';
import { LING_SHI_MULTIPLIERS, RECOMMENDED_REALMS, TASK_SERIES, type TaskSeries } from './TaskSeriesTable';
import { validateSectTaskCatalog } from './validateSectTaskCatalog';

const EXCLUDED_DOMAINS: Partial<Record<TaskCategory, readonly string[]>> = {
  dan: ['炼丹', '丹药'],
  qi: ['炼器'],
  fu: ['符箓'],
  zhen: ['阵法'],
};

/** The category that the board favours for each founding pursuit. */
export const PURSUIT_TO_TASK_CATEGORY: Readonly<Record<string, TaskCategory | null>> = Object.freeze({
  alchemy: 'dan',
  crafting: 'qi',
  demon_slaying: 'wu',
  path_talisman: 'fu',
  path_formation: 'zhen',
  recruitment: null,
});

const OPENING_BOARD_MONTHS = 120;
const NO_REWARDS = { lingShi: 0, prestige: 0 };

function createSourceRule(category: TaskCategory): SectTaskPrototype['sourceRule'] {
  return { allowedSourceTypes: TASK_PUBLISHER_TYPES, excludedForceDomains: EXCLUDED_DOMAINS[category] };
}

function describeWork({ work, contentType }: Pick<TaskSeries, 'work' | 'contentType'>, grade: Grade) {
  if ('delivers' in work) {
    const itemRequirement = { kind: work.delivers, grade, count: 1 };
    return {
      completionMode: 'item_delivery',
      durationMonths: 0,
      memberCountMax: 0,
      itemRequirement,
    } as const;
  }
  const step = GRADES.indexOf(grade);
  const dispatch = { completionMode: 'dispatch', durationMonths: work.months[step] } as const;
  if ('skill' in work) {
    const skillRequirement = { skill: work.skill, value: work.skillValues[step] };
    return { ...dispatch, memberCountMax: 1, skillRequirement };
  }
  const team = {
    ...dispatch,
    memberCountMax: work.teamMax[step],
    recommendedRealm: RECOMMENDED_REALMS[step],
  };
  if (contentType !== 'combat') return team;
  return { ...team, combatFormation: grade === 'immortal' ? 'boss' : 'balanced' } as const;
}

function expandSeries(series: TaskSeries): SectTaskPrototype[] {
  const { id, category, contentType, titles } = series;
  return GRADES.map((grade, step) =>
    Object.freeze({
      id: `${id}_${grade}`,
      category,
      grade,
      contentType,
      sourceRule: createSourceRule(category),
      title: typeof titles === 'string' ? titles.replace('{}', GRADE_NAMES[grade]) : titles[step],
      description: TASK_DESCRIPTIONS[id][step],
      expiresInMonths: series.boardMonths[step],
      rewards: { lingShi: series.baseLingShi * LING_SHI_MULTIPLIERS[step], prestige: series.prestige[step] },
      ...describeWork(series, grade),
    }),
  );
}

/** The definitions that the board draws from. */
export const SECT_TASK_CATALOG: readonly SectTaskPrototype[] = Object.freeze(
  TASK_SERIES.flatMap(expandSeries),
);

validateSectTaskCatalog(SECT_TASK_CATALOG);

const OPENING_ARRAY_ORDERS = GRADES.map(
  (grade): SectTaskPrototype => ({
    id: `opening_zhen_array_order_${grade}`,
    category: 'zhen',
    grade,
    contentType: 'array_plate_order',
    sourceRule: createSourceRule('zhen'),
    title: '修补护村阵势',
    description: '{locationName}旧阵残缺，近来邪祟频现，恳请贵宗赐下一块{productName}稳住村中阵脚。',
    expiresInMonths: OPENING_BOARD_MONTHS,
    rewards: NO_REWARDS,
    ...describeWork({ contentType: 'array_plate_order', work: { delivers: 'array_plate' } }, grade),
  }),
);

export const OPENING_WU_AID_TASK_PROTOTYPE: SectTaskPrototype = Object.freeze({
  id: 'opening_wu_aid_combat_v1',
  category: 'wu',
  grade: 'common',
  contentType: 'combat',
  completionMode: 'dispatch',
  sourceRule: createSourceRule('wu'),
  title: '清除山下兽患',
  description: '{locationName}附近有一头受伤的低阶山兽惊扰村民，恳请贵宗派弟子将其驱离。',
  durationMonths: 1,
  expiresInMonths: OPENING_BOARD_MONTHS,
  memberCountMax: 2,
  combatFormation: 'balanced',
  recommendedRealm: 0,
  rewards: NO_REWARDS,
});

/** A commission that the sect gives itself on the world map. Nobody publishes it and it pays nothing. */
function defineWorldTask(
  contentType: TaskContentType,
  fields: Pick<SectTaskPrototype, 'title' | 'description'> & Partial<SectTaskPrototype>,
): SectTaskPrototype {
  return Object.freeze({
    id: `${contentType}_v1`,
    category: 'general',
    grade: 'common',
    contentType,
    completionMode: 'dispatch',
    sourceRule: { allowedSourceTypes: [] },
    durationMonths: 1,
    expiresInMonths: 1,
    memberCountMax: 1,
    rewards: NO_REWARDS,
    ...fields,
  });
}

export const WORLD_EXPLORATION_TASK_PROTOTYPE = defineWorldTask('world_exploration', {
  title: '探索未知地块',
  description: '派遣一名弟子前往已侦明地块，完成勘探后记录当地资源与掌控者情报。',
});

export const WORLD_CONQUEST_TASK_PROTOTYPE = defineWorldTask('world_conquest', {
  title: '征服当地势力',
  description: '派遣宗门成员前往已探索地块，以真实逐人战斗驱逐当地掌控者。',
  memberCountMax: NO_MEMBER_LIMIT,
});

export const WORLD_GARRISON_TASK_PROTOTYPE = defineWorldTask('world_garrison', {
  title: '驻守本宗领地',
  description: '派遣宗门成员前往本宗领地长期驻守，直到玩家主动召回。',
  memberCountMax: NO_MEMBER_LIMIT,
});

export const WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE = defineWorldTask('world_fixed_formation_deploy', {
  title: '布置固定阵法',
  description: '派遣一名阵师携带固定阵盘前往本宗领地，完成现场布阵后返宗。',
});

export const WORLD_DIPLOMACY_TASK_PROTOTYPE = defineWorldTask('world_diplomacy', {
  title: '外交出使',
  description: '派遣一名使者前往目标势力总驻地，完成正式拜访后返宗。',
});

export const WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE = defineWorldTask('world_cave_expedition', {
  title: '探索现世洞府',
  description: '在护府阵法消散前赶到洞府，与其他及时抵达的势力同时入内争夺机缘。',
  durationMonths: 0,
  memberCountMax: 5,
});

export const WORLD_SECRET_REALM_TASK_PROTOTYPE = defineWorldTask('world_secret_realm_expedition', {
  title: '秘境赴会',
  description: '按时赶赴秘境，凭队伍实力争取入境名额，选派成员洗炼基础属性。',
  durationMonths: 0,
  expiresInMonths: 18,
  memberCountMax: 5,
});

const BY_ID = new Map(
  [
    ...SECT_TASK_CATALOG,
    ...OPENING_ARRAY_ORDERS,
    OPENING_WU_AID_TASK_PROTOTYPE,
    WORLD_EXPLORATION_TASK_PROTOTYPE,
    WORLD_CONQUEST_TASK_PROTOTYPE,
    WORLD_GARRISON_TASK_PROTOTYPE,
    WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE,
    WORLD_DIPLOMACY_TASK_PROTOTYPE,
    WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE,
    WORLD_SECRET_REALM_TASK_PROTOTYPE,
  ].map(prototype => [prototype.id, prototype]),
);

export function getSectTaskPrototype(id: string): SectTaskPrototype | null {
  return BY_ID.get(id) ?? null;
}

/** Only the board's definitions; the opening and world ones are found by id. */
export function listSectTaskPrototypes(category?: TaskCategory): readonly SectTaskPrototype[] {
  return category
    ? SECT_TASK_CATALOG.filter(prototype => prototype.category === category)
    : SECT_TASK_CATALOG;
}
