import { grades } from './grades';
import type { Rgb } from './palette';

/** The materials of a workshop's equipment at one grade; higher grades are richer. */
export interface GradeLook {
  /** 0 for common to 5 for immortal. */
  rank: number;
  metal: Rgb;
  /** Colour of veins, inlays and gems. */
  inlay: Rgb;
  accent: Rgb;
  /** Colour of the object's own glow. */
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

/** The grade is the last word of the picture's name. */
export function gradeLook(path: string): GradeLook {
  const grade = path.split('_').at(-1)!;
  return { ...looks[grade], accent: grades[grade].color, rank: Object.keys(grades).indexOf(grade) };
}
