/*
 * Gives each adult portrait set four further looks, built from shared tables of hair cuts, hair
 * colours and robes. A look names its entries by key and adds ornaments, beard and marks; `inLook`
 * resolves the keys and returns a new person with slightly changed features, skin and pose. The
 * look's number, less one, is the index into the looks, the feature shifts, the skin tones and the
 * old hair colours alike, so these four lists must keep the same length and order. The tables are
 * shared between people, so nothing taken from them may be changed in place.
 */
import { mix, type Rgb } from './brush';
import { average } from './figure';
import type { Beard, Features, HairStyle, Ornament, Person, Robe } from './Person';

/**
 * Colours that several looks have in common, as red, green and blue from 0 to 255. Changing one
 * recolours every ornament that names it, and this one is also the inner layer of all the robes
 * below. Colours needed in a single place are written out there.
 */
const SHELL: Rgb = [242, 236, 222];
/**
 * Besides metal ornaments this colours the heart of every flower made by `flower`.
 */
const GOLD: Rgb = [218, 174, 88];
const SILVER: Rgb = [206, 212, 218];
const JADE: Rgb = [124, 176, 144];
const CINNABAR: Rgb = [186, 66, 50];
const WOOD: Rgb = [150, 100, 62];
const AZURE: Rgb = [96, 146, 184];
const VIOLET: Rgb = [150, 112, 176];

/**
 * Hair colours by the key a look uses. `satisfies` checks each entry as a colour yet keeps the
 * exact keys, so a misspelt colour name in a look fails to compile. The `silver` here is a look's
 * own colour; the hair of age comes separately, from the list of old hair colours.
 */
const HAIR = {
  black: [58, 52, 58],
  blue: [54, 66, 96],
  brown: [84, 62, 52],
  chestnut: [124, 78, 50],
  red: [126, 62, 42],
  umber: [112, 90, 72],
  silver: [204, 206, 212],
} satisfies Record<string, Rgb>;

/**
 * A cut carries no colour, so that each one can be combined with any entry of `HAIR`; `inLook`
 * joins the two.
 */
type Cut = Omit<HairStyle, 'colour'>;

/**
 * Lengths are in the units of the head, not in pixels, and `side` is -1 for left and 1 for right;
 * `tailLeft` and `tailRight` differ in nothing else. In `bangs`, a `low` of -17 with a `fall` of 7
 * puts the tips around -17 in the middle and around -10 at `half`, before the random unevenness.
 * Parts a cut leaves out stay undefined. `inLook` copies just the outer object, so the nested
 * parts, such as `back` or `tress`, are the same objects for everyone who wears the cut.
 */
const CUTS = {
  scholar: { top: 'combed', knot: [40, 33], back: { reach: 205, width: 50 } },
  knot: { top: 'combed', knot: [40, 30] },
  tailLeft: { top: 'combed', volume: 8, tail: { side: -1, reach: 200, width: 42 } },
  tailRight: { top: 'combed', volume: 8, tail: { side: 1, reach: 200, width: 42 } },
  free: { top: 'parted', part: -6, volume: 7, back: { reach: 230, width: 62 }, wings: 72 },
  wanderer: { top: 'combed', wild: 3.4, volume: 8, knot: [38, 26], temples: 54 },
  fringe: { top: 'combed', volume: 8, knot: [32, 25], bangs: { low: -17, fall: 7, half: 38 } },
  braid: {
    top: 'combed',
    volume: 7,
    knot: [30, 22],
    tress: [{ side: 1, reach: 212, width: 22, braid: true }],
  },
  monk: { top: 'shaved' },
  curls: { top: 'curls', volume: 11 },
  curlyKnot: { top: 'curls', volume: 7, knot: [40, 30] },
  loops: { top: 'parted', buns: { size: 26, loops: true }, wings: 70, back: { reach: 190, width: 56 } },
  buns: { top: 'parted', buns: { size: 23 }, bangs: { low: -17, fall: 7, half: 37 } },
  long: { top: 'parted', part: 4, volume: 7, back: { reach: 260, width: 62 }, wings: 78 },
  waves: {
    top: 'parted',
    part: -5,
    volume: 8,
    back: { reach: 250, width: 70, wave: 8 },
    tress: [{ side: 1, reach: 226, width: 32, wave: 10 }],
  },
  plaits: {
    top: 'parted',
    tress: [
      { side: -1, reach: 205, width: 22, braid: true },
      { side: 1, reach: 205, width: 22, braid: true },
    ],
    wings: 62,
  },
  plait: {
    top: 'parted',
    part: 8,
    tress: [{ side: -1, reach: 214, width: 27, braid: true }],
    wings: 70,
  },
  nape: { top: 'parted', part: -9, volume: 7, nape: 25, wings: 72 },
  bob: { top: 'parted', part: 8, bob: 66, volume: 9, bangs: { low: -14, fall: 4, half: 42, root: 6 } },
  lady: { top: 'combed', volume: 9, knot: [46, 36], back: { reach: 205, width: 52 }, temples: 68 },
  rider: {
    top: 'combed',
    volume: 7,
    tail: { side: 1, reach: 226, width: 42 },
    bangs: { low: -17, fall: 8, half: 36 },
  },
} satisfies Record<string, Cut>;

/**
 * Fills in the one inner layer that all these robes share, so an entry below lists only what sets
 * it apart: main colour, band, motif and the colour of the motif's thread. Motif and thread may be
 * left out and are then undefined. Garments worn over the robe are not set here; they come from
 * the look.
 */
const robe = (colour: Rgb, band: Rgb, motif?: Robe['motif'], thread?: Rgb): Robe => ({
  colour,
  band,
  layers: [SHELL],
  motif,
  thread,
});

/**
 * Robes by the key a look uses. Keys and motifs are separate names even where they agree: the
 * `plum` motif also appears on `rose` and `lilac`. As with the hair, the exact keys are kept for
 * type checking, so renaming an entry shows up in each look that wears it.
 */
const ROBES = {
  ink: robe([60, 56, 66], [176, 72, 54], 'cloud', [208, 150, 112]),
  snow: robe([228, 230, 226], [108, 136, 164], 'wave', [196, 212, 224]),
  indigo: robe([64, 84, 132], [208, 188, 142], 'wave', [122, 142, 184]),
  moss: robe([112, 126, 80], [62, 72, 52], 'bamboo', [150, 162, 112]),
  jade: robe([104, 158, 130], [236, 232, 212], 'bamboo', [72, 120, 96]),
  ochre: robe([206, 160, 74], [106, 70, 46], 'coin', [238, 208, 140]),
  rust: robe([176, 94, 58], [74, 50, 46], 'leaf', [216, 148, 104]),
  wine: robe([124, 42, 54], [210, 168, 92], 'flame', [224, 186, 116]),
  plum: robe([118, 82, 130], [226, 208, 222], 'plum', [178, 146, 188]),
  teal: robe([62, 122, 128], [228, 222, 202], 'cloud', [104, 160, 162]),
  sand: robe([216, 200, 168], [148, 102, 70], 'cloud', [190, 160, 116]),
  slate: robe([112, 122, 134], [54, 60, 72], 'wave', [156, 166, 178]),
  rose: robe([216, 144, 150], [250, 234, 228], 'plum', [252, 232, 228]),
  sky: robe([148, 184, 206], [70, 98, 134], 'cloud', [206, 224, 234]),
  lilac: robe([180, 166, 210], [98, 80, 134], 'plum', [232, 224, 242]),
  celadon: robe([172, 200, 176], [82, 118, 100], 'leaf', [220, 234, 216]),
  apricot: robe([232, 172, 122], [154, 78, 56], 'leaf', [250, 218, 180]),
  cinnabar: robe([186, 66, 48], [54, 42, 46], 'cloud', [226, 150, 100]),
} satisfies Record<string, Robe>;

/**
 * One row of the table of looks. The three keys are required and everything else is optional, but
 * leaving something out means that the look goes without it, not that it is taken over from the
 * person.
 */
interface Look {
  cut: keyof typeof CUTS;
  /**
   * Needed even for a shaved head: the `monk` looks all give `black`.
   */
  hair: keyof typeof HAIR;
  robe: keyof typeof ROBES;
  /** Worn over the robe. */
  over?: [over: NonNullable<Robe['over']>, colour: Rgb];
  /**
   * Replaces the person's own ornaments as a whole. Without it the look has none, like the red bob
   * of `f003`.
   */
  ornaments?: Ornament[];
  beard?: Beard;
  /**
   * Only needed where the beard of old age does not follow from `beard`. The third look of `m012`
   * has no beard of its own but a long one when old. Left out, a moustache becomes a goatee and
   * any other beard stays as it is.
   */
  elderBeard?: Beard;
  scar?: boolean;
  freckles?: boolean;
}

/**
 * These small makers keep the table of looks to one short call for each ornament and fix the
 * `kind`, by which the different shapes of `Ornament` are told apart.
 */
const pin = (colour: Rgb): Ornament => ({ kind: 'pin', colour });
const crown = (colour: Rgb, gem: Rgb): Ornament => ({ kind: 'crown', colour, gem });
const cloth = (colour: Rgb): Ornament => ({ kind: 'cloth', colour });
/**
 * `ends` is off unless asked for, so `ribbon(GOLD)` has none and `ribbon(SHELL, true)` has them.
 */
const ribbon = (colour: Rgb, ends = false): Ornament => ({ kind: 'ribbon', colour, ends });
const circlet = (colour: Rgb, gem: Rgb): Ornament => ({ kind: 'circlet', colour, gem });
/**
 * The side is 1 unless given. The looks with a `bob` that wear a flower pass -1, because that cut
 * has its parting and the root of its bangs on the other side.
 */
const flower = (colour: Rgb, side: -1 | 1 = 1): Ornament => ({ kind: 'flower', colour, heart: GOLD, side });
/**
 * Takes its side like `flower`: the `nape` looks pass -1, the other looks with a comb keep 1.
 */
const comb = (colour: Rgb, side: -1 | 1 = 1): Ornament => ({ kind: 'comb', colour, side });
/**
 * Fixes the shape to `drop`. The feather earring in the first look of `f010` is therefore written
 * out in full instead of using this maker.
 */
const drops = (colour: Rgb): Ornament => ({ kind: 'earring', colour, shape: 'drop' });
/**
 * Worn by the `monk` looks, where there is no hair to hold a pin or a ribbon.
 */
const beads = (colour: Rgb): Ornament => ({ kind: 'beads', colour });
const mark = (colour: Rgb): Ornament => ({ kind: 'mark', colour });

/** The further looks of each portrait set, in the order of their numbers. The first ones are in `people.ts`. */
const LOOKS: Record<string, readonly [Look, Look, Look, Look]> = {
  m001: [
    { cut: 'tailRight', hair: 'brown', robe: 'rust', ornaments: [ribbon(GOLD)], beard: 'short' },
    {
      cut: 'free',
      hair: 'black',
      robe: 'ink',
      over: ['coat', [46, 44, 56]],
      ornaments: [circlet(SILVER, AZURE)],
    },
    { cut: 'knot', hair: 'umber', robe: 'sand', ornaments: [cloth([92, 82, 74])], beard: 'goatee' },
    { cut: 'fringe', hair: 'chestnut', robe: 'jade', ornaments: [ribbon(SHELL, true)] },
  ],
  m002: [
    {
      cut: 'wanderer',
      hair: 'black',
      robe: 'moss',
      over: ['leather', [120, 80, 54]],
      ornaments: [ribbon(CINNABAR)],
      beard: 'full',
    },
    { cut: 'monk', hair: 'black', robe: 'ochre', ornaments: [beads([118, 72, 48])], beard: 'short' },
    { cut: 'tailLeft', hair: 'red', robe: 'slate', ornaments: [ribbon(GOLD)], beard: 'moustache' },
    { cut: 'braid', hair: 'brown', robe: 'indigo', ornaments: [circlet(WOOD, CINNABAR)], beard: 'short' },
  ],
  m003: [
    { cut: 'fringe', hair: 'black', robe: 'plum', ornaments: [pin(SILVER)] },
    { cut: 'free', hair: 'silver', robe: 'indigo', ornaments: [mark(AZURE)] },
    {
      cut: 'tailLeft',
      hair: 'blue',
      robe: 'wine',
      over: ['coat', [104, 34, 48]],
      ornaments: [crown(GOLD, CINNABAR)],
      beard: 'moustache',
    },
    { cut: 'knot', hair: 'brown', robe: 'celadon', ornaments: [cloth([70, 98, 90])], beard: 'goatee' },
  ],
  m004: [
    { cut: 'tailLeft', hair: 'black', robe: 'ochre', ornaments: [ribbon(WOOD)], beard: 'full' },
    { cut: 'monk', hair: 'black', robe: 'slate', ornaments: [beads(WOOD)], beard: 'goatee', scar: true },
    {
      cut: 'scholar',
      hair: 'brown',
      robe: 'ink',
      over: ['coat', [46, 44, 54]],
      ornaments: [crown(SILVER, CINNABAR)],
      beard: 'full',
    },
    { cut: 'braid', hair: 'chestnut', robe: 'teal', ornaments: [circlet(GOLD, JADE)], beard: 'moustache' },
  ],
  m005: [
    { cut: 'tailRight', hair: 'chestnut', robe: 'sky', ornaments: [ribbon(SHELL)] },
    { cut: 'knot', hair: 'black', robe: 'cinnabar', ornaments: [cloth([62, 50, 52])], beard: 'moustache' },
    { cut: 'free', hair: 'chestnut', robe: 'lilac', ornaments: [mark(VIOLET)] },
    { cut: 'fringe', hair: 'umber', robe: 'moss', ornaments: [pin(WOOD)], beard: 'goatee' },
  ],
  m006: [
    {
      cut: 'tailLeft',
      hair: 'silver',
      robe: 'wine',
      over: ['coat', [100, 34, 48]],
      ornaments: [crown(SILVER, CINNABAR)],
    },
    { cut: 'knot', hair: 'black', robe: 'teal', ornaments: [pin(GOLD)], beard: 'goatee' },
    { cut: 'wanderer', hair: 'red', robe: 'slate', ornaments: [ribbon(SHELL)], beard: 'short', scar: true },
    { cut: 'free', hair: 'blue', robe: 'snow', ornaments: [mark(CINNABAR)], beard: 'moustache' },
  ],
  m007: [
    {
      cut: 'tailRight',
      hair: 'black',
      robe: 'indigo',
      over: ['leather', [84, 70, 70]],
      ornaments: [ribbon(SILVER)],
      beard: 'moustache',
    },
    { cut: 'knot', hair: 'chestnut', robe: 'sand', ornaments: [cloth([134, 66, 50])], beard: 'full' },
    { cut: 'fringe', hair: 'brown', robe: 'rust', ornaments: [ribbon(SHELL)] },
    {
      cut: 'braid',
      hair: 'umber',
      robe: 'moss',
      over: ['fur', [206, 188, 158]],
      ornaments: [circlet(WOOD, JADE)],
      beard: 'goatee',
    },
  ],
  m008: [
    { cut: 'scholar', hair: 'black', robe: 'celadon', ornaments: [pin(JADE)] },
    { cut: 'free', hair: 'red', robe: 'ochre', ornaments: [circlet(GOLD, CINNABAR)], beard: 'goatee' },
    { cut: 'fringe', hair: 'silver', robe: 'sky', ornaments: [ribbon(AZURE, true)] },
    { cut: 'knot', hair: 'brown', robe: 'ink', ornaments: [cloth([150, 58, 48])], beard: 'short' },
  ],
  m009: [
    { cut: 'monk', hair: 'black', robe: 'cinnabar', ornaments: [beads([92, 60, 44])] },
    { cut: 'knot', hair: 'chestnut', robe: 'teal', ornaments: [cloth([58, 70, 76])], beard: 'full' },
    { cut: 'tailLeft', hair: 'brown', robe: 'jade', ornaments: [ribbon(GOLD)], beard: 'moustache' },
    { cut: 'scholar', hair: 'black', robe: 'plum', ornaments: [crown(GOLD, JADE)], beard: 'short' },
  ],
  m010: [
    { cut: 'free', hair: 'brown', robe: 'teal', ornaments: [circlet(GOLD, CINNABAR)], beard: 'moustache' },
    {
      cut: 'scholar',
      hair: 'silver',
      robe: 'ink',
      over: ['coat', [208, 212, 218]],
      ornaments: [crown(SILVER, AZURE)],
    },
    { cut: 'braid', hair: 'black', robe: 'rose', ornaments: [circlet(SILVER, AZURE)], beard: 'goatee' },
    { cut: 'wanderer', hair: 'chestnut', robe: 'indigo', ornaments: [ribbon(SHELL)], beard: 'short' },
  ],
  m011: [
    {
      cut: 'free',
      hair: 'black',
      robe: 'rust',
      over: ['sash', [214, 190, 140]],
      ornaments: [circlet(WOOD, JADE)],
      beard: 'full',
    },
    { cut: 'fringe', hair: 'black', robe: 'sky', ornaments: [ribbon(CINNABAR, true)] },
    { cut: 'knot', hair: 'red', robe: 'jade', ornaments: [cloth([70, 98, 90])], beard: 'moustache' },
    { cut: 'tailLeft', hair: 'chestnut', robe: 'wine', ornaments: [ribbon(GOLD)], beard: 'goatee' },
  ],
  m012: [
    { cut: 'scholar', hair: 'black', robe: 'apricot', ornaments: [crown(SILVER, JADE)] },
    { cut: 'knot', hair: 'brown', robe: 'slate', ornaments: [cloth([88, 62, 58])], beard: 'moustache' },
    { cut: 'free', hair: 'silver', robe: 'plum', ornaments: [circlet(SILVER, AZURE)], elderBeard: 'long' },
    { cut: 'tailRight', hair: 'blue', robe: 'sand', ornaments: [ribbon(AZURE)] },
  ],
  m013: [
    {
      cut: 'curlyKnot',
      hair: 'black',
      robe: 'ochre',
      over: ['sash', [176, 62, 46]],
      ornaments: [ribbon(CINNABAR, true)],
    },
    { cut: 'monk', hair: 'black', robe: 'indigo', ornaments: [beads(SHELL)], beard: 'full' },
    {
      cut: 'curls',
      hair: 'umber',
      robe: 'celadon',
      over: ['coat', [92, 132, 112]],
      ornaments: [circlet(GOLD, JADE)],
      beard: 'goatee',
    },
    { cut: 'braid', hair: 'brown', robe: 'cinnabar', ornaments: [ribbon(GOLD)], beard: 'moustache' },
  ],
  f001: [
    { cut: 'long', hair: 'chestnut', robe: 'sky', ornaments: [flower(SHELL)] },
    { cut: 'buns', hair: 'black', robe: 'cinnabar', ornaments: [mark(CINNABAR)] },
    { cut: 'plait', hair: 'red', robe: 'celadon', ornaments: [comb(GOLD)] },
    { cut: 'lady', hair: 'brown', robe: 'lilac', ornaments: [pin(SILVER), drops(SILVER)] },
  ],
  f002: [
    {
      cut: 'lady',
      hair: 'black',
      robe: 'wine',
      over: ['coat', [104, 34, 48]],
      ornaments: [crown(GOLD, CINNABAR)],
    },
    { cut: 'bob', hair: 'chestnut', robe: 'jade', ornaments: [flower([240, 190, 110], -1)] },
    { cut: 'loops', hair: 'blue', robe: 'snow', ornaments: [mark(AZURE), drops(SILVER)] },
    { cut: 'nape', hair: 'umber', robe: 'plum', ornaments: [comb(SILVER, -1)] },
  ],
  f003: [
    {
      cut: 'plaits',
      hair: 'black',
      robe: 'teal',
      over: ['leather', [112, 72, 52]],
      ornaments: [circlet(GOLD, CINNABAR)],
    },
    { cut: 'bob', hair: 'red', robe: 'ink', scar: true },
    { cut: 'lady', hair: 'chestnut', robe: 'ochre', ornaments: [ribbon(CINNABAR, true)] },
    {
      cut: 'rider',
      hair: 'silver',
      robe: 'indigo',
      over: ['leather', [84, 72, 74]],
      ornaments: [ribbon(SHELL)],
    },
  ],
  f004: [
    { cut: 'plaits', hair: 'red', robe: 'sky', ornaments: [flower([246, 206, 208])], freckles: true },
    { cut: 'nape', hair: 'black', robe: 'apricot', ornaments: [comb(JADE, -1)] },
    { cut: 'loops', hair: 'chestnut', robe: 'celadon', ornaments: [flower(CINNABAR)] },
    { cut: 'bob', hair: 'black', robe: 'teal', ornaments: [flower(SHELL, -1)] },
  ],
  f005: [
    {
      cut: 'lady',
      hair: 'silver',
      robe: 'plum',
      over: ['coat', [204, 196, 222]],
      ornaments: [crown(SILVER, VIOLET)],
    },
    { cut: 'long', hair: 'black', robe: 'celadon', ornaments: [circlet(SILVER, JADE)] },
    { cut: 'loops', hair: 'umber', robe: 'indigo', ornaments: [mark(AZURE)] },
    { cut: 'rider', hair: 'blue', robe: 'rose', ornaments: [ribbon(SILVER)] },
  ],
  f006: [
    { cut: 'rider', hair: 'black', robe: 'cinnabar', ornaments: [ribbon(GOLD)] },
    { cut: 'buns', hair: 'brown', robe: 'lilac', ornaments: [flower(SHELL)], freckles: true },
    { cut: 'long', hair: 'red', robe: 'moss', ornaments: [circlet(WOOD, JADE)], freckles: true },
    { cut: 'nape', hair: 'chestnut', robe: 'snow', ornaments: [comb(WOOD, -1)] },
  ],
  f007: [
    { cut: 'loops', hair: 'black', robe: 'ochre', ornaments: [flower(CINNABAR), mark(CINNABAR)] },
    { cut: 'waves', hair: 'black', robe: 'indigo', ornaments: [mark(CINNABAR), drops(GOLD)] },
    {
      cut: 'nape',
      hair: 'black',
      robe: 'sky',
      over: ['coat', [214, 226, 234]],
      ornaments: [comb(SILVER, -1), drops(AZURE)],
    },
    { cut: 'lady', hair: 'umber', robe: 'jade', ornaments: [pin(GOLD), drops(JADE)] },
  ],
  f008: [
    { cut: 'lady', hair: 'brown', robe: 'sand', ornaments: [cloth([92, 104, 116])] },
    { cut: 'plait', hair: 'black', robe: 'moss', ornaments: [mark(CINNABAR)] },
    { cut: 'bob', hair: 'silver', robe: 'wine', ornaments: [flower(CINNABAR, -1)] },
    { cut: 'long', hair: 'blue', robe: 'apricot', ornaments: [comb(WOOD)] },
  ],
  f009: [
    { cut: 'loops', hair: 'red', robe: 'teal', ornaments: [circlet(GOLD, JADE)] },
    {
      cut: 'waves',
      hair: 'silver',
      robe: 'ink',
      over: ['coat', [46, 44, 56]],
      ornaments: [mark(VIOLET), drops(SILVER)],
    },
    { cut: 'bob', hair: 'blue', robe: 'rose', ornaments: [flower(SHELL, -1)] },
    { cut: 'rider', hair: 'chestnut', robe: 'slate', ornaments: [ribbon(VIOLET)] },
  ],
  f010: [
    {
      cut: 'plaits',
      hair: 'chestnut',
      robe: 'rust',
      ornaments: [{ kind: 'earring', colour: [214, 96, 60], shape: 'feather' }],
    },
    {
      cut: 'rider',
      hair: 'chestnut',
      robe: 'sand',
      over: ['fur', [226, 212, 190]],
      ornaments: [ribbon(CINNABAR)],
    },
    { cut: 'waves', hair: 'brown', robe: 'plum', ornaments: [flower([240, 180, 90])] },
    { cut: 'buns', hair: 'black', robe: 'sky', ornaments: [drops(GOLD)] },
  ],
  f011: [
    { cut: 'buns', hair: 'black', robe: 'slate', ornaments: [flower([236, 150, 160], -1)] },
    { cut: 'waves', hair: 'chestnut', robe: 'cinnabar', ornaments: [comb(GOLD), drops(GOLD)] },
    { cut: 'lady', hair: 'black', robe: 'celadon', ornaments: [pin(JADE)] },
    { cut: 'plait', hair: 'umber', robe: 'indigo', ornaments: [flower(SHELL)] },
  ],
};

/** How the features of each look differ from the set's own. */
const SHIFTS: readonly Partial<Features>[] = [
  { jaw: 2, noseWidth: 0.8, eyeWidth: -1, browTilt: 1.5, mouthWidth: 1 },
  { jaw: -2, cheek: 1.5, noseLength: -1.5, eyeTilt: -1.5, browArch: 1.5, smile: 0.3 },
  { chin: 2.5, noseLength: 2, eyeOpen: -0.8, lid: 0.12, smile: -0.25 },
  { bone: 1.5, cheek: -1.5, eyeTilt: 1.5, eyeGap: 1.5, browThick: -0.6, lips: 0.12 },
];
/**
 * Tones towards which the skin is moved, one for each look number. They enter at a weight of 0.3,
 * so the person's own skin still dominates and the four looks of a set remain related. The order
 * matters: the first tone belongs to look 1, together with the first entry of the feature shifts.
 */
const SKIN_SHIFTS: readonly Rgb[] = [
  [222, 176, 134],
  [250, 230, 214],
  [232, 186, 156],
  [246, 214, 180],
];

/** Iron grey, white, sandy and silver: in a small round portrait the old differ by little else. */
const OLD_HAIR: readonly Rgb[] = [
  [176, 172, 168],
  [240, 238, 234],
  [214, 198, 176],
  [226, 223, 216],
];

/** A person of the same set in another look, numbered from 1. */
export function inLook(person: Person, number: number): Person {
  // Numbers start at 1 and the list at 0, so look 3 reads entry 2. An unknown id gives undefined
  // through `?.`, and so does a number outside 1 to 4; look 0 would read entry -1, which does not
  // exist. All these cases end in the error below, before the other lists are read with the same
  // index.
  const look = LOOKS[person.id]?.[number - 1];
  if (!look) throw new Error(`${person.id} has no look ${number}`);
  // Ornaments fall back to an empty list, so the result has a list even when the look names none.
  // The other optional parts stay undefined.
  const { cut, hair, over, ornaments = [], beard, elderBeard, scar, freckles } = look;
  // The average for the sex comes first and the person's own values go over it, so a person needs
  // to list only what is unusual. The result is a new object, which matters because the loop below
  // changes it while the person's own features must stay as they are for the other looks.
  const features = { ...average(person.female), ...person.features };
  // Shifts are added to the merged values and do not replace them: a `jaw` of 1 becomes 3 in look
  // 1 and -1 in look 2. Each shifted feature must already have a number, since adding to undefined
  // would give NaN; the average above is there to supply it. `iris` is excluded by the type
  // because it cannot be shifted by a number, so it must not be entered in the shifts.
  // `Object.entries` loses the key names, hence the cast.
  for (const [name, shift] of Object.entries(SHIFTS[number - 1]) as [
    Exclude<keyof Features, 'iris'>,
    number,
  ][])
    features[name] += shift;
  // Turning to the other side flips the sign of `yaw`, `roll` and `gaze` together, otherwise the
  // eyes or the tilt would not match the turned head. `pitch` is up or down and has no mirrored
  // side. A pose of yaw 12, pitch 3, roll -2 and gaze 5 becomes -12, 3, 2 and -5 in looks 1 and 3,
  // while looks 2 and 4 keep the person's own pose object.
  const { yaw, pitch, roll, gaze } = person.pose;
  // Spreading the person first keeps everything a look does not touch, and the later entries win.
  // That holds for undefined too: a look without `scar`, `freckles` or `beard` removes the
  // person's own, and the ink stain is dropped in every look. The id gets the number appended, so
  // look 2 of `m001` becomes `m0012` and no longer matches a key in the table of looks; a person
  // returned from here cannot be passed in again. The garment pair is split into `over` and
  // `overColour`, and without one neither is added.
  return {
    ...person,
    id: `${person.id}${number}`,
    features,
    skin: mix(person.skin, SKIN_SHIFTS[number - 1], 0.3),
    // Every other look faces the other way.
    pose: number % 2 ? { yaw: -yaw, pitch, roll: -roll, gaze: -gaze } : person.pose,
    grey: OLD_HAIR[number - 1],
    hair: { ...(CUTS[cut] as Cut), colour: HAIR[hair] },
    robe: { ...ROBES[look.robe], ...(over && { over: over[0], overColour: over[1] }) },
    ornaments,
    scar,
    freckles,
    inkStain: false,
    beard,
    elderBeard: elderBeard ?? (beard === 'moustache' ? 'goatee' : beard),
  };
}
