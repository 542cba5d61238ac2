/** Where each title lies in `secret_realm_titles_v2`: left, top, width, height from the top left. */
export const secretRealmTitles = {
  size: [2000, 1000],
  /** The numbers that screens ask for, with their words; 10 to 14 are for light paper, 15 to 19 for dark plates. */
  words: {
    0: '青玄秘境',
    1: '悟真秘境',
    2: '鸿运秘境',
    3: '问心秘境',
    4: '太虚秘境',
    5: '秘境派遣',
    6: '入境名额',
    7: '秘境历程',
    8: '洗炼完成',
    10: '根骨洗练',
    11: '天资洗练',
    12: '气运洗练',
    13: '道心洗练',
    14: '神识洗练',
    15: '根骨洗练',
    16: '天资洗练',
    17: '气运洗练',
    18: '道心洗练',
    19: '神识洗练',
  } as Record<number, string>,
  columnWidth: 400,
  rows: [
    { top: 125, height: 140 },
    { top: 345, height: 145 },
    { top: 582, height: 155 },
    { top: 800, height: 155 },
  ],
} as const;

export function secretRealmTitleCut(title: number): [x: number, y: number, width: number, height: number] {
  const { columnWidth, rows } = secretRealmTitles;
  const row = rows[Math.floor(title / 5)];
  return [(title % 5) * columnWidth, row.top, columnWidth, row.height];
}
