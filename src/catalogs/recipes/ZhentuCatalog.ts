/*
 * Builds the formation diagrams once, when the module is loaded, from a table of values by grade
 * and a table of rows by grade, class and type. Each of the three classes has a builder that works
 * out its own fields and effect text, then hands them to a shared builder that adds ids, names,
 * the skill requirement and empty defaults. Fixed and sect formations also have their ores checked
 * against the grade, and a mismatch throws. The finished list is indexed by id for lookups.
 */
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { indexUnique } from '../../base/indexUnique';
import { gradesOfMaterials } from '../items/RawMaterialTable';
import { SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE } from '../scriptures/ScriptureRequirementTable';
import {
  FIXED_FORMATION_TYPE_NAMES,
  type FormationClass,
  type FormationType,
  SECT_FORMATION_TYPE_NAMES,
  TEAM_FORMATION_TYPE_NAMES,
} from './FormationTypes';
import { materialNamed, type RecipeMaterial } from './RecipeMaterial';
import { ZHENTU_ROWS, type ZhentuRow } from './rows/ZhentuRows';

export interface ZhentuDefinition {
  readonly id: string;
  readonly name: string;
  readonly formationName: string;
  readonly grade: Grade;
  readonly formationClass: FormationClass;
  readonly formationType: FormationType;
  /**
   * Depends on the grade alone and comes from the same table as the requirement for weapons.
   */
  readonly zhenfaRequirement: number;
  /** Empty for team formations. */
  readonly materials: readonly RecipeMaterial[];
  /**
   * Zero for team formations, as is the monthly upkeep.
   */
  readonly activateSpiritStones: number;
  readonly monthlyUpkeepSpiritStones: number;
  /**
   * Null means that the formation has no such value, which is the case for team formations; zero
   * is not used for that.
   */
  readonly durabilityMax: number | null;
  readonly formationDefense: number | null;
  readonly attack: number | null;
  /**
   * Null where the effect is not a percentage of this kind, as with trap, conceal and siege. The
   * chance of a resonance formation has its own field.
   */
  readonly percentEffect: number | null;
  readonly resonanceChancePercent: number | null;
  /**
   * Set for each sect formation, whatever its type, and null for the other classes.
   */
  readonly maxGuardMembers: number | null;
  readonly description: string;
  readonly effectDescription: string;
}

interface GradeValues {
  /**
   * The strength of most single effects. Team formations that change several values at once use
   * subPercent instead, which is 5 lower in each grade.
   */
  readonly percent: number;
  readonly subPercent: number;
  readonly fixed: { durability: number; killAttack: number; activation: number; upkeep: number };
  readonly sect: {
    durability: number;
    attack: number;
    defenseCut: number;
    resonance: number;
    guards: number;
    activation: number;
    upkeep: number;
  };
  /** Applies to both fixed and sect formations. */
  readonly formationDefense: number;
  /**
   * Amounts for a fixed formation, one for each entry of oreGrades and in the same order. Sect
   * formations multiply them.
   */
  readonly counts: readonly number[];
  readonly oreGrades: readonly Grade[];
}

/**
 * The numbers follow patterns that no code enforces, so a change to one has to be carried over by
 * hand. Durability, attack and formation defence triple with each grade. Sect durability is ten
 * times the fixed value and sect attack three times, and defenseCut is percent plus 10. The four
 * ore counts add up to 48 for common and to 24 more in each later grade.
 */
const VALUES: Readonly<Record<Grade, GradeValues>> = {
  common: {
    percent: 10,
    subPercent: 5,
    fixed: { durability: 1000, killAttack: 80, activation: 10000, upkeep: 100 },
    sect: {
      durability: 10000,
      attack: 240,
      defenseCut: 20,
      resonance: 20,
      guards: 10,
      activation: 100,
      upkeep: 20,
    },
    formationDefense: 50,
    counts: [18, 12, 9, 9],
    oreGrades: ['common', 'common', 'common', 'common'],
  },
  refined: {
    percent: 15,
    subPercent: 10,
    fixed: { durability: 3000, killAttack: 240, activation: 30000, upkeep: 500 },
    sect: {
      durability: 30000,
      attack: 720,
      defenseCut: 25,
      resonance: 30,
      guards: 20,
      activation: 200,
      upkeep: 40,
    },
    formationDefense: 150,
    counts: [30, 18, 12, 12],
    oreGrades: ['refined', 'refined', 'common', 'common'],
  },
  spirit: {
    percent: 20,
    subPercent: 15,
    fixed: { durability: 9000, killAttack: 720, activation: 100000, upkeep: 3000 },
    sect: {
      durability: 90000,
      attack: 2160,
      defenseCut: 30,
      resonance: 40,
      guards: 30,
      activation: 300,
      upkeep: 60,
    },
    formationDefense: 450,
    counts: [42, 24, 15, 15],
    oreGrades: ['spirit', 'spirit', 'spirit', 'spirit'],
  },
  treasure: {
    percent: 25,
    subPercent: 20,
    fixed: { durability: 27000, killAttack: 2160, activation: 500000, upkeep: 30000 },
    sect: {
      durability: 270000,
      attack: 6480,
      defenseCut: 35,
      resonance: 50,
      guards: 40,
      activation: 400,
      upkeep: 80,
    },
    formationDefense: 1350,
    counts: [54, 30, 18, 18],
    oreGrades: ['treasure', 'treasure', 'treasure', 'spirit'],
  },
  dao: {
    percent: 35,
    subPercent: 30,
    fixed: { durability: 81000, killAttack: 6480, activation: 2000000, upkeep: 100000 },
    sect: {
      durability: 810000,
      attack: 19440,
      defenseCut: 45,
      resonance: 65,
      guards: 50,
      activation: 500,
      upkeep: 100,
    },
    formationDefense: 4050,
    counts: [66, 36, 21, 21],
    oreGrades: ['dao', 'dao', 'dao', 'treasure'],
  },
  immortal: {
    percent: 45,
    subPercent: 40,
    fixed: { durability: 243000, killAttack: 19440, activation: 5000000, upkeep: 500000 },
    sect: {
      durability: 2430000,
      attack: 58320,
      defenseCut: 55,
      resonance: 80,
      guards: 60,
      activation: 600,
      upkeep: 120,
    },
    formationDefense: 12150,
    counts: [78, 42, 24, 24],
    oreGrades: ['immortal', 'immortal', 'immortal', 'dao'],
  },
};

/** A sect formation takes ten times the ore of a fixed one. */
const SECT_MATERIAL_FACTOR = 10;

/**
 * Written out by grade because each text names the grade itself and the next one up, where
 * concealment fails for certain. The immortal text has no such part, as no grade is higher.
 */
const CONCEALMENT: Readonly<Record<Grade, string>> = {
  common: '隐藏凡级及以下固定阵；凡级探灵符50%勘破，精级及以上必破。',
  refined: '隐藏精级及以下固定阵；精级探灵符50%勘破，灵级及以上必破。',
  spirit: '隐藏灵级及以下固定阵；灵级探灵符50%勘破，宝级及以上必破。',
  treasure: '隐藏宝级及以下固定阵；宝级探灵符50%勘破，道级及以上必破。',
  dao: '隐藏道级及以下固定阵；道级探灵符50%勘破，仙级必破。',
  immortal: '隐藏仙级及以下固定阵；仙级探灵符50%勘破。',
};

/**
 * Serves fixed and sect formations, which pass in different amounts for the same grades of ore.
 * Team formations do not come through here, so their rows need no ores.
 */
function readMaterials(grade: Grade, row: ZhentuRow, counts: readonly number[]): readonly RecipeMaterial[] {
  const [, formation, ores = ''] = row;
  const oreIds = ores.split(' ').map(ore => materialNamed(ore, formation).id);
  const expected = VALUES[grade].oreGrades;
  // Order matters because amounts are paired with ores by position: an immortal formation needs
  // three immortal ores and then one dao ore. The second test rejects an ore that is named twice.
  if (gradesOfMaterials(oreIds).join() !== expected.join() || new Set(oreIds).size !== expected.length) {
    throw new Error(`[ZhentuCatalog] ${formation}的矿料不合${GRADE_NAMES[grade]}规制：${ores}`);
  }
  return Object.freeze(oreIds.map((itemId, line) => Object.freeze({ itemId, count: counts[line] })));
}

/** The fields that depend on the formation class; omitted ones keep their empty defaults. */
type ClassPart = Partial<ZhentuDefinition> & Pick<ZhentuDefinition, 'formationClass' | 'formationType'>;

/**
 * Combines what all classes share with the fields that one class supplies. The type of part makes
 * class and type compulsory, since they have no default here.
 */
function build(grade: Grade, row: ZhentuRow, typeName: string, part: ClassPart): ZhentuDefinition {
  const [key, formationName] = row;
  // The spread of part has to stay last, because later fields replace earlier ones; placed higher
  // up, the defaults would overwrite the values of the class. The name loses 战阵, 大阵 or else its
  // last character before 阵图 is added, so names ending in 大阵 or in a plain 阵 do not repeat that
  // character.
  return Object.freeze({
    id: `${key}_zhentu`,
    name: `${formationName.replace(/(战阵|大阵|.)$/, '')}阵图`,
    formationName,
    grade,
    zhenfaRequirement: SCRIPTURE_SKILL_REQUIREMENT_BY_GRADE[grade],
    materials: Object.freeze([]),
    activateSpiritStones: 0,
    monthlyUpkeepSpiritStones: 0,
    durabilityMax: null,
    formationDefense: null,
    attack: null,
    percentEffect: null,
    resonanceChancePercent: null,
    maxGuardMembers: null,
    description:
      `记载${formationName}布设之法的${GRADE_NAMES[grade]}${typeName}阵图。` +
      '阵图仅用于学习解锁，布阵时不消耗。',
    effectDescription: '',
    ...part,
  });
}

function buildFixed(grade: Grade, type: keyof typeof FIXED_FORMATION_TYPE_NAMES): ZhentuDefinition {
  const { percent, fixed, formationDefense, counts } = VALUES[grade];
  // All eight texts are put together on each call and one is picked by type. The Record type makes
  // the compiler demand a text for each new type.
  const effects: Readonly<Record<typeof type, string>> = {
    kill: `阵攻${fixed.killAttack}，每日攻击1名阵内敌人。`,
    guard: `阵内友方减伤${percent}%。`,
    empower: `阵内友方生命、攻击、防御、速度+${percent}%。`,
    suppress: `阵内敌方生命、攻击、防御、速度-${percent}%。`,
    trap: '未破阵时，阵内敌人无法撤退、逃跑或挪移。',
    illusion: `敌人攻击有${percent}%概率落空。`,
    conceal: CONCEALMENT[grade],
    spirit_gather: `阵内成员修炼速度+${percent}%。`,
  };
  // Two common formations divide their ore differently, but 18 + 15 + 9 + 6 and 24 + 9 + 9 + 6
  // both make 48, the same total as the shared counts.
  const ownCounts: Partial<Record<typeof type, readonly number[]>> =
    grade === 'common' ? { guard: [18, 15, 9, 6], spirit_gather: [24, 9, 9, 6] } : {};
  const row = ZHENTU_ROWS[grade].fixed[type];
  // Costs and durability go into the fields and into the text from the same values, so the two
  // cannot drift apart.
  return build(grade, row, FIXED_FORMATION_TYPE_NAMES[type], {
    formationClass: 'fixed',
    formationType: type,
    materials: readMaterials(grade, row, ownCounts[type] ?? counts),
    activateSpiritStones: fixed.activation,
    monthlyUpkeepSpiritStones: fixed.upkeep,
    durabilityMax: fixed.durability,
    formationDefense,
    attack: type === 'kill' ? fixed.killAttack : null,
    percentEffect: type === 'trap' || type === 'conceal' ? null : percent,
    effectDescription:
      `${effects[type]}耐久${fixed.durability}（受损减效），阵防${formationDefense}；` +
      `启阵${fixed.activation}灵石，月耗${fixed.upkeep}灵石。`,
  });
}

function buildTeam(grade: Grade, type: keyof typeof TEAM_FORMATION_TYPE_NAMES): ZhentuDefinition {
  const { percent, subPercent } = VALUES[grade];
  // Keeps each percentage beside the text that quotes it. Common unite_strike gives 10, while
  // common empower gives 5 because it raises three values at once. Siege has no percentage at all.
  const effects: Readonly<Record<typeof type, readonly [percentEffect: number | null, text: string]>> = {
    unite_strike: [percent, `全体成员攻击+${percent}%。`],
    defend: [percent, `全体成员减伤${percent}%。`],
    swift: [percent, `全体成员速度+${percent}%（不加攻速），可叠加神行符。`],
    empower: [subPercent, `全体成员生命、攻击、防御+${subPercent}%。`],
    suppress: [subPercent, `交战敌人生命、攻击、防御、速度-${subPercent}%。`],
    siege: [null, '战阵维持时，交战敌人无法撤退或逃跑。'],
  };
  const [percentEffect, effectDescription] = effects[type];
  // Ores, costs, durability and attack are not passed, so they keep the defaults of the shared
  // builder.
  return build(grade, ZHENTU_ROWS[grade].team[type], TEAM_FORMATION_TYPE_NAMES[type], {
    formationClass: 'team',
    formationType: type,
    percentEffect,
    effectDescription,
  });
}

function buildSect(grade: Grade, type: keyof typeof SECT_FORMATION_TYPE_NAMES): ZhentuDefinition {
  const { percent, sect, formationDefense, counts } = VALUES[grade];
  const effects: Readonly<Record<typeof type, string>> = {
    defense: `大阵直伤-${sect.defenseCut}%（破阵符除外）。`,
    attack: `每日攻击阵外敌人1次，阵攻${sect.attack}。`,
    empower: `守阵成员生命、攻击、防御、速度+${percent}%。`,
    resonance: `每日${sect.resonance}%概率：全员主动神通+1。`,
  };
  // The same field has two sources: the cut in direct damage for defense and the general
  // percentage for empower, so 20 and 10 in the common grade. The other two types are absent here
  // and end up as null.
  const percentEffect: Partial<Record<typeof type, number>> = { defense: sect.defenseCut, empower: percent };
  const row = ZHENTU_ROWS[grade].sect[type];
  // The ten times larger amounts are worked out before the ores are read, so a common sect
  // formation needs 180, 120, 90 and 90. Grades of ore are the same as for a fixed formation.
  return build(grade, row, SECT_FORMATION_TYPE_NAMES[type], {
    formationClass: 'sect',
    formationType: type,
    materials: readMaterials(
      grade,
      row,
      counts.map(count => count * SECT_MATERIAL_FACTOR),
    ),
    activateSpiritStones: sect.activation,
    monthlyUpkeepSpiritStones: sect.upkeep,
    durabilityMax: sect.durability,
    formationDefense,
    attack: type === 'attack' ? sect.attack : null,
    percentEffect: percentEffect[type] ?? null,
    resonanceChancePercent: type === 'resonance' ? sect.resonance : null,
    maxGuardMembers: sect.guards,
    effectDescription:
      `${effects[type]}未破阵阻敌入宗；耐久${sect.durability}、阵防${formationDefense}、守阵${sect.guards}人；` +
      `启阵${sect.activation}/月耗${sect.upkeep}灵石。`,
  });
}

/**
 * Object.keys is typed as plain strings, hence the cast. Text keys come back in the order they
 * were written, so the order of the name tables decides the order of the catalog.
 */
function typesOf<T extends string>(names: Readonly<Record<T, string>>): T[] {
  return Object.keys(names) as T[];
}

/** The 108 formation diagrams: by grade, then fixed, team and sect formations in the order of their types. */
export const ZHENTU_CATALOG: readonly ZhentuDefinition[] = Object.freeze(
  GRADES.flatMap(grade => [
    ...typesOf(FIXED_FORMATION_TYPE_NAMES).map(type => buildFixed(grade, type)),
    ...typesOf(TEAM_FORMATION_TYPE_NAMES).map(type => buildTeam(grade, type)),
    ...typesOf(SECT_FORMATION_TYPE_NAMES).map(type => buildSect(grade, type)),
  ]),
);

/**
 * Ids come from the keys in the rows and contain neither grade nor class, so a key must be unique
 * across the whole table.
 */
const byId = indexUnique(ZHENTU_CATALOG, ({ id }) => id, '[ZhentuCatalog] 重复阵图 id');

export function getZhentuDefinition(id: string | null | undefined): ZhentuDefinition | null {
  // Null, undefined and unknown ids all give null, so callers need just one test.
  return byId.get(id ?? '') ?? null;
}

/** Plates and diagrams have pictures of their own, one for each type of formation. */
export function getFormationIconPath(
  folder: 'array_plate' | 'zhentu',
  formationClass: FormationClass,
  formationType: FormationType,
): string {
  // The class is part of the name because types repeat between classes: empower exists in all
  // three, as fixed_empower, team_empower and sect_empower. Grade plays no part, so all grades of
  // a type share a picture.
  return `textures/formation/icons/${folder}/${formationClass}_${formationType}`;
}
