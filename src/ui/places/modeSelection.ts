type Rect = readonly [x: number, y: number, width: number, height: number];

/** The choice of the game mode is one picture: what is cut from it, tapped on it and written over it, from its top left. */
export const modeSelection = {
  size: [941, 1672],
  cuts: {
    ModeSelectionContent: [0, 90, 941, 1446],
    ModeBackdropTop: [0, 0, 941, 90],
    ModeBackdropBottom: [0, 1536, 941, 136],
    ModeBackdropLeft: [0, 90, 30, 1446],
    ModeBackdropRight: [911, 90, 30, 1446],
  },
  buttons: {
    relaxed: [104, 736, 375, 94],
    challenge: [104, 1247, 375, 96],
    return: [260, 1402, 423, 94],
  },
  /** Left empty by the painting: the game writes the introductions here. */
  texts: {
    relaxedTagline: [140, 558, 292, 42],
    relaxedText: [110, 624, 365, 91],
    challengeTagline: [140, 1038, 292, 42],
    challengeText: [110, 1105, 365, 119],
  },
} as const satisfies {
  size: readonly [number, number];
  [group: string]: readonly number[] | Record<string, Rect>;
};
