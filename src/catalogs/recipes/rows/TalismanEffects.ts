/*
 * Works out what a talisman does from its grade, its type and an optional attribute. One row of
 * numbers per grade is turned into named fields when the module loads; getTalismanEffect then
 * picks the fields that the type needs and adds the numbers that are the same for every grade. The
 * result is a union told apart by its kind, so check kind before reading the other fields.
 * TalismanTexts words its descriptions from the same table.
 */
import type { Grade } from '../../../base/Grade';
import type { CombatAttribute } from '../../CombatAttribute';

export type TalismanType =
  'empower' | 'attack' | 'guard' | 'seal' | 'formation_break' | 'speed' | 'blink' | 'explore';

/** A talisman's effect as read by the combat, task, exploration and cave rules. */
export type TalismanEffect =
  | { readonly kind: 'shentong_power_extra_percent'; readonly value: number; readonly universalOnly: boolean }
  | {
      readonly kind: 'normal_attack_ratio';
      readonly value: number;
      /**
       * The full text prints the value 100 used here as attack speed 1.0.
       */
      readonly attackSpeedValue: number;
      readonly shentongChargePerUse: number;
      readonly fallbackRootOnly: boolean;
    }
  | {
      readonly kind: 'defense_ratio_barrier';
      readonly defenseRatio: number;
      readonly requiresEquipped: boolean;
      readonly passiveTrigger: boolean;
    }
  | {
      readonly kind: 'seal_spiritual_power';
      readonly durationMonths: number;
      /**
       * Null sets no upper limit, as at the immortal grade, where the texts speak of any realm.
       */
      readonly maxTargetRealm: string | null;
    }
  | {
      readonly kind: 'formation_strength_damage';
      readonly baseValue: number;
      /**
       * Added for each grade that the formation lies below the talisman. A spirit talisman against
       * a common formation has a gap of 2: 10 + 2 * 10 = 30 points, or 2 + 2 * 2 = 6 for a grand
       * formation.
       */
      readonly bonusPerGradeGap: number;
      readonly grandFormationBaseValue: number;
      readonly grandFormationBonusPerGradeGap: number;
      readonly maxTargetGrade: Grade;
    }
  | { readonly kind: 'member_speed_percent'; readonly value: number; readonly durationMonths: number }
  | { readonly kind: 'world_blink_cells'; readonly value: number }
  | {
      readonly kind: 'explore';
      readonly timeReduction: number;
      readonly completesImmediately: boolean;
      readonly hiddenLocationChancePoints: number;
      readonly hiddenFormationDetection: {
        readonly lowerGradeChancePercent: number;
        readonly sameGradeChancePercent: number;
        readonly higherGradeChancePercent: number;
      };
    };

export interface TalismanGradeValues {
  readonly empower: number;
  readonly attackRatio: number;
  readonly guardRatio: number;
  readonly sealMonths: number;
  readonly sealRealm: string | null;
  readonly speed: number;
  readonly blinkCells: number;
  readonly exploreTimeReduction: number;
  readonly exploreAtOnce: boolean;
  readonly hiddenLocationPoints: number;
}

/**
 * The column order must match the destructuring in values. Most columns are plain numbers, so the
 * compiler doesn't notice two swapped neighbours; only the realm and the boolean are told apart by
 * type.
 */
type ValueRow = readonly [
  number,
  number,
  number,
  number,
  string | null,
  number,
  number,
  number,
  boolean,
  number,
];

function values(row: ValueRow): TalismanGradeValues {
  // The rest element gathers the last three columns, which the next line names.
  const [empower, attackRatio, guardRatio, sealMonths, sealRealm, speed, blinkCells, ...explore] = row;
  const [exploreTimeReduction, exploreAtOnce, hiddenLocationPoints] = explore;
  return {
    empower,
    attackRatio,
    guardRatio,
    sealMonths,
    sealRealm,
    speed,
    blinkCells,
    exploreTimeReduction,
    exploreAtOnce,
    hiddenLocationPoints,
  };
}

/** 加持、攻伐、护身、封灵（月数、境界）、神行、挪移、探灵（减时、立成、发现）. */
export const TALISMAN_VALUES: Readonly<Record<Grade, TalismanGradeValues>> = {
  common: values([10, 1.1, 1, 3, 'qi_refining', 20, 1, 50, false, 0]),
  refined: values([20, 1.2, 1.2, 6, 'foundation_establishment', 40, 2, 60, false, 0]),
  spirit: values([30, 1.3, 1.4, 9, 'golden_core', 60, 3, 70, false, 0]),
  treasure: values([40, 1.4, 1.6, 12, 'nascent_soul', 80, 4, 80, false, 0]),
  dao: values([60, 1.6, 2, 24, 'tribulation', 120, 6, 90, false, 20]),
  immortal: values([100, 2, 3, 60, null, 200, 10, 100, true, 50]),
};

/**
 * The attribute matters only to empower and attack, where null selects the universal variant; the
 * other types ignore it. The switch has no default, so under strict checks a new type without a
 * case fails to compile.
 */
export function getTalismanEffect(
  grade: Grade,
  type: TalismanType,
  attribute: CombatAttribute | null,
): TalismanEffect {
  const value = TALISMAN_VALUES[grade];
  switch (type) {
    case 'empower':
      return {
        kind: 'shentong_power_extra_percent',
        value: value.empower,
        universalOnly: attribute === null,
      };
    case 'attack':
      return {
        kind: 'normal_attack_ratio',
        value: value.attackRatio,
        attackSpeedValue: 100,
        shentongChargePerUse: 1,
        fallbackRootOnly: attribute === null,
      };
    case 'guard':
      return {
        kind: 'defense_ratio_barrier',
        defenseRatio: value.guardRatio,
        requiresEquipped: true,
        passiveTrigger: true,
      };
    case 'seal':
      return {
        kind: 'seal_spiritual_power',
        durationMonths: value.sealMonths,
        maxTargetRealm: value.sealRealm,
      };
    case 'formation_break':
      return {
        kind: 'formation_strength_damage',
        baseValue: 10,
        bonusPerGradeGap: 10,
        grandFormationBaseValue: 2,
        grandFormationBonusPerGradeGap: 2,
        maxTargetGrade: grade,
      };
    case 'speed':
      // The twelve months are written out as one year in both texts, so a change here needs one
      // there.
      return { kind: 'member_speed_percent', value: value.speed, durationMonths: 12 };
    case 'blink':
      return { kind: 'world_blink_cells', value: value.blinkCells };
    case 'explore':
      return {
        kind: 'explore',
        timeReduction: value.exploreTimeReduction,
        completesImmediately: value.exploreAtOnce,
        hiddenLocationChancePoints: value.hiddenLocationPoints,
        hiddenFormationDetection: Object.freeze({
          lowerGradeChancePercent: 100,
          sameGradeChancePercent: 50,
          higherGradeChancePercent: 0,
        }),
      };
  }
}
