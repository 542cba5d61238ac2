/**
 * Defines the three formation classes, the types within each class and their display names. The
 * type unions are derived from the keys of the name tables, so adding a key extends the union as
 * well.
 */
export type FormationClass = 'fixed' | 'team' | 'sect';

export const FORMATION_CLASS_NAMES: Readonly<Record<FormationClass, string>> = Object.freeze({
  fixed: '固定阵法',
  team: '队伍战阵',
  sect: '护宗大阵',
});

export const FIXED_FORMATION_TYPE_NAMES = Object.freeze({
  kill: '杀阵',
  guard: '护阵',
  empower: '加持阵',
  suppress: '压制阵',
  trap: '困阵',
  illusion: '幻阵',
  conceal: '隐阵',
  spirit_gather: '聚灵阵',
});

export const TEAM_FORMATION_TYPE_NAMES = Object.freeze({
  unite_strike: '合击战阵',
  defend: '守御战阵',
  swift: '疾行战阵',
  empower: '加持战阵',
  suppress: '压制战阵',
  siege: '围困战阵',
});

export const SECT_FORMATION_TYPE_NAMES = Object.freeze({
  defense: '防御型',
  attack: '攻伐型',
  empower: '加持型',
  resonance: '共鸣型',
});

export type FixedFormationType = keyof typeof FIXED_FORMATION_TYPE_NAMES;
export type TeamFormationType = keyof typeof TEAM_FORMATION_TYPE_NAMES;
export type SectFormationType = keyof typeof SECT_FORMATION_TYPE_NAMES;
/**
 * A type alone does not tell the class: empower occurs in all three tables and suppress in two, so
 * code must compare formationClass too.
 */
export type FormationType = FixedFormationType | TeamFormationType | SectFormationType;
