/*
 * Builds the technique catalog on import, one block of 61 for each grade, and answers lookups and
 * switch durations from it. The common texts come from the series table, those of the other grades
 * from their own tables, and each row is paired by position with the series that supplies its
 * attribute and focus. The blocks are joined behind the universal technique and then indexed by
 * id, so a broken table makes the import itself throw. Definitions are frozen because all callers
 * share the same objects.
 */
import type { Grade } from '../../base/Grade';
import { indexUnique } from '../../base/indexUnique';
import { clamp } from '../../base/rounding';
import { GONGFA_REALM_CAP_BY_GRADE, GONGFA_SWITCH_MONTHS_BY_GRADE } from './GongfaRules';
import { GONGFA_SERIES_TABLE } from './GongfaSeriesTable';
import type { GongfaDefinition, GongfaTextRow } from './GongfaTypes';
import { DAO_GONGFA_TEXTS } from './texts/DaoGongfaTexts';
import { IMMORTAL_GONGFA_TEXTS } from './texts/ImmortalGongfaTexts';
import { REFINED_GONGFA_TEXTS } from './texts/RefinedGongfaTexts';
import { SPIRIT_GONGFA_TEXTS } from './texts/SpiritGongfaTexts';
import { TREASURE_GONGFA_TEXTS } from './texts/TreasureGongfaTexts';

/**
 * Also the length of each block in the joined catalog: another series would shift the position of
 * every later grade.
 */
const SERIES_COUNT = 61;

/**
 * The prefix is part of every id, as in `gongfa_jing_gengjin_ruifeng`, so changing it changes what
 * lookups find. The second word appears in error messages only.
 */
const GRADE_WORDS: Readonly<Record<Grade, readonly [idPrefix: string, loadWord: string]>> = {
  common: ['fan', '凡级'],
  refined: ['jing', '精级'],
  spirit: ['ling', '灵级'],
  treasure: ['bao', '宝级'],
  dao: ['dao', '道级'],
  immortal: ['xian', '仙级'],
};

/** Builds one grade of every series, in series order. Throws on missing, extra or misplaced texts. */
export function buildGongfaGrade(grade: Grade, texts: readonly GongfaTextRow[]): readonly GongfaDefinition[] {
  const [prefix, word] = GRADE_WORDS[grade];
  // Too few rows would otherwise leave out the last series without an error.
  if (texts.length !== SERIES_COUNT) {
    throw new Error(`[GongfaCatalog] ${word}功法数量异常：期望${SERIES_COUNT}，实际${texts.length}`);
  }
  return Object.freeze(
    texts.map(([key, name, lore], index) => {
      // The skipped second column is the name of the common grade; `texts` supplies the name for
      // the grade being built.
      const [seriesKey, , attribute, focus] = GONGFA_SERIES_TABLE[index];
      // Attribute and focus are taken by position, so a swapped row would otherwise get the traits
      // of another series.
      if (key !== seriesKey) {
        throw new Error(`[GongfaCatalog] ${word}功法次序错误：期望${seriesKey}，实际${key}`);
      }
      return Object.freeze({
        id: `gongfa_${prefix}_${key}`,
        name,
        grade,
        attribute,
        focus,
        seriesId: `gongfa_series_${key}`,
        lore,
      });
    }),
  );
}

/** Indexes techniques by id. Throws on a duplicate id or name. */
export function indexGongfa(catalog: readonly GongfaDefinition[]): ReadonlyMap<string, GongfaDefinition> {
  const byId = indexUnique(catalog, ({ id }) => id, '[GongfaCatalog] 重复功法 id');
  // Called only for its duplicate check; the resulting map is discarded.
  indexUnique(catalog, ({ name }) => name, '[GongfaCatalog] 重复功法名');
  return byId;
}

/** Usable with any spirit root, and the fallback of every automatic choice. */
export const UNIVERSAL_FAN_GONGFA: GongfaDefinition = Object.freeze({
  id: 'gongfa_fan_universal',
  name: '混元引气诀',
  grade: 'common',
  attribute: 'universal',
  focus: 'universal',
  seriesId: 'gongfa_series_universal',
  lore: '不问灵根，不择门第，先引一缕清气入丹田，再教它认得归路，入门皆由此始。',
});

/**
 * These keys come from the series table and so match it by construction. The count check here
 * tests the table itself, before the other grades are paired with it.
 */
export const FAN_GONGFA_CATALOG = buildGongfaGrade(
  'common',
  GONGFA_SERIES_TABLE.map(([key, name, , , lore]): GongfaTextRow => [key, name, lore]),
);
export const JING_GONGFA_CATALOG = buildGongfaGrade('refined', REFINED_GONGFA_TEXTS);
export const LING_GONGFA_CATALOG = buildGongfaGrade('spirit', SPIRIT_GONGFA_TEXTS);
export const BAO_GONGFA_CATALOG = buildGongfaGrade('treasure', TREASURE_GONGFA_TEXTS);
export const DAO_GONGFA_CATALOG = buildGongfaGrade('dao', DAO_GONGFA_TEXTS);
export const XIAN_GONGFA_CATALOG = buildGongfaGrade('immortal', IMMORTAL_GONGFA_TEXTS);

/** All 367 techniques. Seeded picks elsewhere index into it, so its order must never change. */
export const GONGFA_CATALOG: readonly GongfaDefinition[] = Object.freeze([
  UNIVERSAL_FAN_GONGFA,
  ...FAN_GONGFA_CATALOG,
  ...JING_GONGFA_CATALOG,
  ...LING_GONGFA_CATALOG,
  ...BAO_GONGFA_CATALOG,
  ...DAO_GONGFA_CATALOG,
  ...XIAN_GONGFA_CATALOG,
]);

/**
 * Built after the joined list, so duplicates are found across grades too.
 */
const GONGFA_BY_ID = indexGongfa(GONGFA_CATALOG);

type GongfaLookup = (id: string | null | undefined) => GongfaDefinition | null;

/**
 * Null, undefined and unknown ids all give null, so callers have one case to handle.
 */
export const getGongfaDefinition: GongfaLookup = id => GONGFA_BY_ID.get(id ?? '') ?? null;

export function formatGongfaDescription(definition: GongfaDefinition): string {
  return definition.lore;
}

export interface GongfaSwitchDuration {
  /** 0 when the technique is taken at once. */
  readonly months: number;
  /**
   * The months a switch takes at or above the target grade's realm cap. Also filled in when the
   * switch is immediate.
   */
  readonly maxMonths: number;
  /** The member's progress through the target technique's realm range, from 0 to 1. */
  readonly depthRatio: number;
}

/** The further a member is into the new technique's realm range, the longer the switch takes. */
export function resolveGongfaSwitchDuration(
  member: { readonly currentGongfaId: string | null; readonly realm: number },
  target: GongfaDefinition,
): GongfaSwitchDuration {
  const maxMonths = GONGFA_SWITCH_MONTHS_BY_GRADE[target.grade];
  const current = getGongfaDefinition(member.currentGongfaId);
  // An id that the catalog doesn't know counts as having no technique. The ratio is then 0
  // whatever the member's realm.
  if (!current || current.id === target.id) return Object.freeze({ months: 0, maxMonths, depthRatio: 0 });

  const cap = GONGFA_REALM_CAP_BY_GRADE[target.grade];
  // A realm above the cap counts as the cap, which keeps the ratio within 1 and the months within
  // `maxMonths`.
  const depth = clamp(Math.floor(member.realm), 0, cap);
  // Rounds up: with 12 months and a cap of 24, realm 19 gives 9.5 and so 10. At depth 0 the
  // minimum still makes it one month, which keeps 0 for switches that happen at once.
  const months = Math.max(1, Math.ceil((maxMonths * depth) / cap));
  return Object.freeze({ months, maxMonths, depthRatio: depth / cap });
}
