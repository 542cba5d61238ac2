type Rect = readonly [x: number, y: number, width: number, height: number];

/** The filter dialog is painted in exactly one state; the game paints over what differs. All in a space of 1024 x 1536. */
export const memberFilter = {
  size: [1024, 1536],
  title: [300, 130, 425, 100],
  subtitle: [350, 263, 322, 46],
  sortField: [188, 389, 649, 66],
  sortLabel: [212, 395, 546, 53],
  /** Also the looks of a chosen and of a plain button. */
  descending: [188, 467, 315, 74],
  ascending: [521, 467, 312, 74],
  positions: [
    [188, 628, 153, 70],
    [355, 628, 151, 70],
    [521, 628, 153, 70],
    [689, 628, 149, 70],
  ],
  rootColumns: [
    [188, 208],
    [411, 204],
    [629, 208],
  ],
  rootRows: [790, 871, 951, 1032],
  rootHeight: 68,
  summary: [354, 1125, 318, 48],
  reset: [210, 1184, 267, 78],
  apply: [501, 1184, 317, 78],
  /** Plain paper of the picture without words, stretched behind texts. */
  paper: [420, 1103, 180, 22],
  /** A heading: diamond, rule and word. */
  diamond: [180, 349, 18, 21],
  rule: [375, 357, 458, 5],
  headingWord: [207, 333, 135, 54],
  headings: { 排序: 359, 身份: 598, 灵根: 760 },
  /** Sizes of the words on it. */
  fonts: { title: 64, subtitle: 28, heading: 34, sort: 34, order: 36, position: 30, root: 32, action: 36 },
} as const;

export function memberFilterRoot(index: number): Rect {
  const [x, width] = memberFilter.rootColumns[index % 3];
  return [x, memberFilter.rootRows[Math.floor(index / 3)], width, memberFilter.rootHeight];
}
