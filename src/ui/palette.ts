import type { Color } from '../engine';

/** The colours of the whole game: rice paper and ink, a gold line, cinnabar and jade as the only loud ones. */
export const palette = {
  paper: 0xf5efdc,
  paperShade: 0xe8dcc0,
  ink: 0x3b3128,
  inkDeep: 0x2a221a,
  inkSoft: 0x7a6a55,
  inkFaint: 0x9e9482,
  gold: 0xab895b,
  goldBright: 0xd9b878,
  parchment: 0xead5ab,
  bark: 0x493a2a,
  cinnabar: 0xb73625,
  ember: 0xc45a3c,
  jade: 0x447452,
  jadeDeep: 0x2f4f3c,
  accent: 0x926c30,
  white: 0xffffff,
  black: 0x000000,
} as const satisfies Record<string, Color>;

const GRADE_COLORS: Record<string, Color> = {
  common: 0x766b5b,
  refined: 0x3a7452,
  spirit: 0x44688f,
  treasure: 0x8664aa,
  dao: 0xb17e2f,
  immortal: 0xc65e26,
};

export function gradeColor(grade: string): Color {
  return GRADE_COLORS[grade] ?? GRADE_COLORS.common!;
}

/** The colour of a cost, by whether the sect can pay it. */
export function costColor(isMet: boolean): Color {
  return isMet ? palette.jade : palette.cinnabar;
}
