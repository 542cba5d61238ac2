import type { Grade } from '../../base/Grade';

/** The 17 elements of techniques, in the order of every table that lists them. */
export const GONGFA_ELEMENTS = [
  'metal',
  'wood',
  'water',
  'fire',
  'earth',
  'ice',
  'thunder',
  'wind',
  'dark',
  'light',
  'poison',
  'blood',
  'soul',
  'star',
  'sound',
  'dream',
  'shadow',
] as const;

export type GongfaElement = (typeof GONGFA_ELEMENTS)[number];

/** `universal` belongs to the one technique that suits every spirit root. */
export type GongfaAttribute = GongfaElement | 'universal';

export type GongfaFocus = 'combat' | 'crafting' | 'formation' | 'talisman' | 'alchemy' | 'universal';

/** The crafts that techniques amplify. */
export type GongfaSkill = 'wudao' | 'dandao' | 'lianqi' | 'fulu' | 'zhenfa';

export type GongfaFocusClass = 'combat' | 'support';

export interface GongfaDefinition {
  readonly id: string;
  readonly name: string;
  readonly grade: Grade;
  readonly attribute: GongfaAttribute;
  readonly focus: GongfaFocus;
  readonly seriesId: string;
  readonly lore: string;
}

/** Series key, name and lore of one technique above the common grade. */
export type GongfaTextRow = readonly [string, string, string];
