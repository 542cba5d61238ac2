/** The nine root attributes used by combat arts and attribute-bound talismans, in catalog order. */
export const COMBAT_ATTRIBUTES = [
  'metal',
  'fire',
  'ice',
  'thunder',
  'wind',
  'dark',
  'poison',
  'blood',
  'shadow',
] as const;

export type CombatAttribute = (typeof COMBAT_ATTRIBUTES)[number];

export const COMBAT_ATTRIBUTE_NAMES: Readonly<Record<CombatAttribute, string>> = Object.freeze({
  metal: '金',
  fire: '火',
  ice: '冰',
  thunder: '雷',
  wind: '风',
  dark: '暗',
  poison: '毒',
  blood: '血',
  shadow: '影',
});
