/**
 * Names the rectangles to cut from one picture that holds the paper on its left and the smaller
 * parts from x 960 on. Both states of a tab, toggle or option have the same size, as have the
 * slider's track and fill, so exchanging them needs no new layout.
 */
type Rect = readonly [x: number, y: number, width: number, height: number];

/** The parts of the settings panel in `settings_reference_v1`: left, top, width, height. Slice them by 18 at most. */
export const settingsReference = {
  paper: [0, 0, 948, 1659],
  title: [960, 0, 560, 112],
  close: [1536, 0, 96, 96],
  tabOn: [960, 124, 288, 90],
  tabOff: [1260, 124, 288, 90],
  card: [960, 226, 420, 260],
  footerButton: [1392, 226, 300, 92],
  toggleOn: [1392, 330, 140, 66],
  toggleOff: [1544, 330, 140, 66],
  optionOn: [1392, 408, 148, 66],
  optionOff: [1552, 408, 148, 66],
  sliderTrack: [960, 498, 680, 24],
  sliderFill: [960, 534, 680, 24],
  sliderThumb: [1652, 498, 52, 52],
  groupWar: [960, 570, 104, 104],
  groupWorld: [1076, 570, 104, 104],
  groupTrade: [1192, 570, 104, 104],
  groupOpportunity: [1308, 570, 104, 104],
  groupMember: [1424, 570, 104, 104],
  arrow: [1540, 570, 52, 52],
  wideButton: [960, 686, 640, 100],
} as const satisfies Record<string, Rect>;
