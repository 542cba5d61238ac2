import { grades } from './grades';
import type { Rgb } from './palette';

/** How the tools of a workshop are made at each grade: the higher, the richer. */
export interface GradeLook {
  /** 0 for common to 5 for immortal. */
  rank: number;
  metal: Rgb;
  /** Veins, inlays and gems. */
  inlay: Rgb;
  accent: Rgb;
  /** Light that the thing itself gives. */
  light?: Rgb;
}

const looks: Record<string, Omit<GradeLook, 'rank' | 'accent'>> = {
  common: { metal: [142, 116, 82], inlay: [96, 78, 56] },
  refined: { metal: [162, 112, 70], inlay: [196, 58, 40] },
  spirit: { metal: [94, 122, 132], inlay: [122, 226, 236], light: [120, 220, 236] },
  treasure: { metal: [104, 70, 130], inlay: [226, 190, 110], light: [186, 140, 236] },
  dao: { metal: [216, 166, 68], inlay: [96, 58, 30], light: [255, 214, 110] },
  immortal: { metal: [244, 230, 198], inlay: [232, 122, 48], light: [255, 160, 90] },
};

/** By the last word of a picture's name. */
export function gradeLook(path: string): GradeLook {
  const grade = path.split('_').at(-1)!;
  return { ...looks[grade], accent: grades[grade].color, rank: Object.keys(grades).indexOf(grade) };
}
