import { GRADES, type Grade } from '../../base/Grade';
import type { CombatAttribute } from '../../catalogs/CombatAttribute';
import type { WeaponType } from '../../catalogs/WeaponType';
import type { DiscipleCoreStat, DiscipleSkill } from '../DiscipleTypes';

/** A grade's index here is the index of its value in an effect's `values`. */
export const TALENT_GRADE_ORDER: readonly Grade[] = GRADES;

/** Nobody holds two talents of `cultivation`, or two of `fate`. */
export type TalentCategory = 'cultivation' | 'combat' | 'craft' | 'fate' | 'economy';
export type TalentCraft = 'dandao' | 'lianqi' | 'fulu';
export type TalentRootStat = 'offense' | 'survival' | 'guard' | 'agility';

/** What a talent acts on. */
export type TalentTarget =
  | { readonly kind: 'weapon_attack' | 'weapon_shentong'; readonly weapon: WeaponType }
  | { readonly kind: 'attribute_shentong'; readonly attribute: CombatAttribute }
  | { readonly kind: 'root_stat'; readonly stat: TalentRootStat }
  | { readonly kind: 'core_stat'; readonly stat: DiscipleCoreStat }
  | { readonly kind: 'skill_points'; readonly skill: DiscipleSkill }
  | { readonly kind: 'craft_save' | 'craft_speed' | 'craft_double'; readonly craft: TalentCraft }
  | {
      readonly kind:
        | 'speed_flat'
        | 'speed_secluded'
        | 'travel_relief'
        | 'environment_multiplier'
        | 'breakthrough_extra'
        | 'universal_shentong'
        | 'formation_strength'
        | 'garden_yield'
        | 'lifespan_percent'
        | 'heal_speed'
        | 'lingtian_yield';
    };
export type TalentEffectKind = TalentTarget['kind'];

/** `values` has one entry per grade. */
export type TalentEffect = TalentTarget & { readonly values: readonly number[] };

export interface TalentDefinition {
  readonly id: string;
  readonly name: string;
  readonly category: TalentCategory;
  readonly effect: TalentEffect;
  /** Can be drawn, awakened and shown, but does nothing yet. */
  readonly pendingSystem: boolean;
}

export function raisesBoneRoot({ effect }: TalentDefinition): boolean {
  return effect.kind === 'core_stat' && effect.stat === 'boneRoot';
}

export function resolveTalentValue(
  effect: Pick<TalentEffect, 'values'> | null | undefined,
  grade: Grade | null | undefined,
): number {
  return effect?.values[TALENT_GRADE_ORDER.indexOf(grade as Grade)] ?? 0;
}
