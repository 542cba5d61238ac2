type Rect = readonly [x: number, y: number, width: number, height: number];

/** What is cut from the picture, tapped on it and written over it, from its top left. */
export interface ModePage {
  readonly picture: string;
  readonly size: readonly [width: number, height: number];
  /** The height of the title's middle. */
  readonly titleY: number;
  readonly cards: Readonly<Record<'relaxed' | 'challenge', Rect>>;
  readonly cuts: Readonly<
    Record<
      | 'ModeSelectionContent'
      | 'ModeBackdropTop'
      | 'ModeBackdropBottom'
      | 'ModeBackdropLeft'
      | 'ModeBackdropRight',
      Rect
    >
  >;
  readonly buttons: Readonly<Record<'relaxed' | 'challenge' | 'return', Rect>>;
  /** Left empty by the painting: the game writes the introductions here. */
  readonly texts: Readonly<
    Record<'relaxedTagline' | 'relaxedText' | 'challengeTagline' | 'challengeText', Rect>
  >;
}

/** The choice of the game mode is one picture, with the cards one over the other. */
export const modeSelection: ModePage = {
  picture: 'textures/start/mode_selection_editable_v2',
  size: [941, 1672],
  titleY: 236,
  cards: { relaxed: [58, 408, 825, 456], challenge: [58, 890, 825, 487] },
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
  texts: {
    relaxedTagline: [140, 558, 292, 42],
    relaxedText: [110, 624, 365, 91],
    challengeTagline: [140, 1038, 292, 42],
    challengeText: [110, 1105, 365, 119],
  },
};

/** The same for wide windows, with the cards side by side. */
export const modeSelectionWide: ModePage = {
  picture: 'textures/start/mode_selection_wide',
  size: [1880, 1058],
  titleY: 166,
  cards: { relaxed: [90, 340, 825, 487], challenge: [965, 340, 825, 487] },
  cuts: {
    ModeSelectionContent: [0, 30, 1880, 998],
    ModeBackdropTop: [0, 0, 1880, 30],
    ModeBackdropBottom: [0, 1028, 1880, 30],
    ModeBackdropLeft: [0, 30, 30, 998],
    ModeBackdropRight: [1850, 30, 30, 998],
  },
  buttons: {
    relaxed: [136, 697, 375, 96],
    challenge: [1011, 697, 375, 96],
    return: [728, 880, 423, 94],
  },
  texts: {
    relaxedTagline: [172, 488, 292, 42],
    relaxedText: [142, 555, 365, 119],
    challengeTagline: [1047, 488, 292, 42],
    challengeText: [1017, 555, 365, 119],
  },
};
