/** The nine root attributes that combat arts and attribute-bound talismans know, in catalog order. */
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
