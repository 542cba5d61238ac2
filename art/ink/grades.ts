import type { Rgb } from './palette';

/** The six grades, from common to immortal, with their colours. */
export const grades: Record<string, { word: string; short: string; color: Rgb }> = {
  common: { word: '凡', short: 'fan', color: [118, 107, 91] },
  refined: { word: '精', short: 'jing', color: [58, 116, 82] },
  spirit: { word: '灵', short: 'ling', color: [68, 104, 143] },
  treasure: { word: '宝', short: 'bao', color: [134, 100, 170] },
  dao: { word: '道', short: 'dao', color: [177, 126, 47] },
  immortal: { word: '仙', short: 'xian', color: [198, 94, 38] },
};
