/**
 * Lays out the painted pages as one constant table, computed once when the module loads, in pixels
 * of the painting. Places that several pages share sit in small heads that are spread into them,
 * and a page's own entries follow the spread, so they win where a name repeats. Runs of equal
 * boxes are computed from a first box, a gap and a count. Nothing here draws or scales.
 */
export type PlaceRect = readonly [x: number, y: number, width: number, height: number];

// Where everything stands on the six painted pages of a secret realm, 940 x 1672 from the top left.
// Frames, boxes and buttons are painted there; words, portraits and tap areas of the game use the same places.

/** Equal boxes one below the other. */
const stack = (
  x: number,
  y: number,
  width: number,
  height: number,
  gap: number,
  count: number,
): PlaceRect[] => Array.from({ length: count }, (_, i) => [x, y + i * (height + gap), width, height]);

/**
 * Reaches all six pages, directly or through the two heads below. The footer places split the
 * column from 90 to 850 into 90 to 460 and 480 to 850, which leaves 20 between them.
 */
const header = {
  band: [14, 14, 912, 82],
  title: [270, 18, 400, 74],
  close: [846, 19, 72, 72],
  footerLeft: [90, 1508, 370, 96],
  footerRight: [480, 1508, 370, 96],
  footLine: [90, 1610, 760, 40],
} as const satisfies Record<string, PlaceRect>;

const scrollHead = {
  ...header,
  date: [640, 32, 196, 46],
  motto: [20, 204, 50, 470],
} as const satisfies Record<string, PlaceRect>;

/**
 * `stack` gives a single box here, which is repeated to the right at x 85, 340 and 595. The step
 * of 255 is less than the width of 260, so neighbours overlap by 5.
 */
const tabs = stack(85, 104, 260, 70, 0, 1).flatMap(([x, y, width, height]) =>
  [0, 1, 2].map((i): PlaceRect => [x + i * 255, y, width, height]),
);

const journeyHead = {
  ...header,
  realmName: [30, 34, 220, 42],
  subtitle: [270, 98, 400, 40],
  tabNow: [110, 146, 350, 66],
  tabHistory: [480, 146, 350, 66],
} as const satisfies Record<string, PlaceRect>;

/**
 * The order inside a page matters: `result` replaces the `band` of the header with its own, which
 * a later spread would undo. A stack must end above the place that follows it: the five rows of
 * `list` start at 262, 476, 690, 904 and 1118 and end at 1322, 14 above the pager.
 */
export const secretRealmPages = {
  details: {
    ...scrollHead,
    tabs,
    attributeTitle: [90, 194, 380, 110],
    growth: [90, 306, 380, 90],
    fortune: [862, 204, 50, 300],
    status: [490, 194, 360, 62],
    countdown: [490, 262, 360, 134],
    rows: stack(90, 414, 760, 66, 6, 6),
    ruleBoxes: stack(90, 862, 760, 262, 14, 2),
    strip: [90, 1418, 760, 70] as PlaceRect,
  },
  list: {
    ...scrollHead,
    tabs,
    fortune: [862, 204, 50, 300],
    heading: [90, 190, 760, 62],
    rows: stack(90, 262, 760, 204, 10, 5),
    pager: [90, 1336, 760, 56],
    strip: [90, 1404, 760, 84] as PlaceRect,
  },
  dispatch: {
    ...scrollHead,
    attributeTitle: [90, 108, 380, 96],
    growth: [490, 112, 360, 88],
    summary: [90, 216, 760, 170],
    chosenHeading: [90, 394, 760, 48],
    /** Round places of the five members. */
    seats: Array.from({ length: 5 }, (_, i): PlaceRect => [112 + i * 152, 448, 108, 108]),
    rows: stack(90, 574, 760, 138, 8, 5),
    pager: [90, 1306, 760, 50],
    strip: [90, 1366, 760, 84] as PlaceRect,
    hint: [90, 1456, 760, 44],
  },
  entry: {
    ...header,
    subtitle: [270, 98, 400, 40],
    slots: [90, 140, 760, 58],
    gates: [150, 200, 640, 196],
    ranking: [90, 398, 760, 38],
    rankHeading: [113, 440, 690, 42],
    /** Cut out and laid over the list when it scrolls. */
    rowFirst: [113, 486, 690, 48],
    rowEven: [113, 534, 690, 48],
    rowOdd: [113, 582, 690, 48],
    rowOwn: [113, 630, 690, 48],
    listGround: [230, 488, 540, 42],
    scrollTrack: [803, 488, 8, 188],
    scrollRail: [815, 625, 10, 53],
    scrollThumb: [811, 487, 18, 139],
    choiceHeading: [90, 690, 760, 50],
    rows: stack(90, 746, 760, 128, 8, 5),
    notes: [90, 1428, 760, 74],
  },
  training: {
    ...journeyHead,
    coupletLeft: [40, 232, 50, 230],
    coupletRight: [850, 232, 50, 230],
    attributeTitle: [270, 222, 400, 110],
    state: [150, 336, 640, 44],
    trough: [190, 388, 560, 30],
    days: [150, 424, 640, 40],
    rewardHeading: [90, 476, 760, 48],
    rewards: stack(90, 530, 760, 172, 10, 2),
    logHeading: [90, 902, 760, 48],
    log: stack(90, 954, 760, 58, 6, 3),
    waitingHeading: [90, 1156, 760, 48],
    cards: [0, 1, 2].map((i): PlaceRect => [90 + i * 257, 1210, 246, 216]),
    notes: [90, 1436, 760, 56],
  },
  result: {
    ...journeyHead,
    title: [270, 18, 400, 74],
    finished: [270, 222, 400, 110],
    band: [84, 344, 772, 40],
    rewards: [90, 440, 760, 360],
    team: [90, 880, 760, 320],
    next: [90, 1260, 760, 220],
  },
} as const;
