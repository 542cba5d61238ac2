type Rect = readonly [x: number, y: number, width: number, height: number];

const three = (x: number, y: number, width: number, height: number, step: number): Rect[] =>
  [0, 1, 2].map(i => [x + i * step, y, width, height]);

/** Where everything stands on the painted results page of the tournament, 820 x 1440 from the top left. */
export const kunlunResults = {
  title: [160, 20, 500, 108],
  close: [734, 36, 64, 64] as Rect,
  mottoLeft: [18, 220, 40, 150],
  mottoRight: [762, 220, 40, 150],
  edition: [110, 140, 600, 40],
  organizer: [110, 180, 600, 34],
  steps: three(66, 222, 222, 58, 233),
  crest: [84, 306, 200, 200] as Rect,
  crestName: [84, 510, 200, 40],
  placement: [310, 316, 440, 110],
  placementNote: [310, 440, 440, 44],
  facts: three(66, 560, 222, 100, 233),
  seatsHeading: [66, 672, 688, 44],
  seats: three(66, 722, 222, 290, 233),
  /** Round places of the portraits. */
  portraits: three(100, 734, 154, 154, 233),
  rewards: [66, 1026, 688, 172] as Rect,
  strip: [66, 1210, 688, 84] as Rect,
  buttonBracket: [66, 1310, 334, 92] as Rect,
  buttonReturn: [420, 1310, 334, 92] as Rect,
} as const;
