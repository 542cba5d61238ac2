/** The six steps of quality that items, recipes and techniques share, in rising order. */
export const GRADES = ['common', 'refined', 'spirit', 'treasure', 'dao', 'immortal'] as const;

export type Grade = (typeof GRADES)[number];

export const GRADE_NAMES: Readonly<Record<Grade, string>> = Object.freeze({
  common: '凡级',
  refined: '精级',
  spirit: '灵级',
  treasure: '宝级',
  dao: '道级',
  immortal: '仙级',
});

export function isGrade(value: unknown): value is Grade {
  return GRADES.includes(value as Grade);
}
