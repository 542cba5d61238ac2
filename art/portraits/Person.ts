import type { Point, Rgb } from './brush';
import type { Bangs } from './hair';

export type Age = 'child' | 'teen' | 'adult' | 'elder';

/** The bones and features of a face, in units of a 400-unit picture whose head is 160 high. */
export interface Features {
  /** Added to half the width of skull, cheekbones, cheeks, jaw and chin of an average face. */
  skull: number;
  bone: number;
  cheek: number;
  jaw: number;
  chin: number;
  eyeWidth: number;
  eyeOpen: number;
  /** How much higher the outer corner of the eye is than the inner one. */
  eyeTilt: number;
  eyeGap: number;
  /** 0 wide awake, 1 half asleep. */
  lid: number;
  iris: Rgb;
  browThick: number;
  browLength: number;
  /** Outer end up (positive) or down. */
  browTilt: number;
  browArch: number;
  /** Lower brows look sterner. */
  browDrop: number;
  /** 1 inner ends drawn together and down, -1 raised in worry. */
  frown: number;
  noseLength: number;
  noseWidth: number;
  noseHeight: number;
  mouthWidth: number;
  lips: number;
  smile: number;
  rouge: number;
}

export interface Pose {
  /** In radians: turned to the picture's right, tilted down, and leaning to the right. */
  yaw: number;
  pitch: number;
  roll: number;
  /** Where the eyes look, -1 to 1. */
  gaze: number;
}

export type Side = -1 | 1;

export type Ornament =
  | { kind: 'pin'; colour: Rgb }
  | { kind: 'crown'; colour: Rgb; gem: Rgb }
  | { kind: 'cloth'; colour: Rgb }
  | { kind: 'ribbon'; colour: Rgb; ends?: boolean }
  | { kind: 'circlet'; colour: Rgb; gem: Rgb }
  | { kind: 'flower'; colour: Rgb; heart: Rgb; side: Side }
  | { kind: 'moon'; colour: Rgb }
  | { kind: 'phoenix'; colour: Rgb; gem: Rgb }
  | { kind: 'comb'; colour: Rgb; side: Side }
  | { kind: 'earring'; colour: Rgb; shape: 'drop' | 'bone' | 'feather'; side?: Side }
  | { kind: 'veil'; colour: Rgb }
  | { kind: 'beads'; colour: Rgb }
  | { kind: 'strap'; colour: Rgb }
  | { kind: 'mark'; colour: Rgb };

export interface HairStyle {
  colour: Rgb;
  /** Colour of a single contrasting lock. */
  streak?: Rgb;
  top: 'combed' | 'parted' | 'curls' | 'shaved';
  /** Offset of the parting from the middle. */
  part?: number;
  volume?: number;
  wild?: number;
  /** Height of the hairline; the average is -53. */
  line?: number;
  /** A knot on the crown: width and height. */
  knot?: Point;
  /** How far loose hair falls behind the shoulders, and how wide. */
  back?: { reach: number; width: number; wave?: number };
  /** Hair over the chest. */
  tress?: { side: Side; reach: number; width: number; wave?: number; braid?: boolean }[];
  /** Length of the thin locks in front of the ears. */
  temples?: number;
  /** Length of the locks that part over the forehead and frame the cheeks. */
  wings?: number;
  bangs?: Bangs;
  tail?: { side: Side; reach: number; width: number };
  buns?: { size: number; loops?: boolean };
  /** A bun at the nape. */
  nape?: number;
  /** A bob that ends at the jaw. */
  bob?: number;
}

export interface Robe {
  colour: Rgb;
  band: Rgb;
  layers: Rgb[];
  motif?: 'cloud' | 'plum' | 'bamboo' | 'wave' | 'coin' | 'patch' | 'flame' | 'leaf';
  /** Gold or silver thread along the band. */
  thread?: Rgb;
  over?: 'leather' | 'fur' | 'sash' | 'coat' | 'bib';
  overColour?: Rgb;
}

export type Beard = 'short' | 'long' | 'goatee' | 'full' | 'stubble' | 'moustache';

export interface Person {
  id: string;
  female: boolean;
  skin: Rgb;
  features: Partial<Features>;
  pose: Pose;
  hair: HairStyle;
  robe: Robe;
  ornaments: Ornament[];
  /** Shoulder width; 1 is average. */
  build?: number;
  scar?: boolean;
  freckles?: boolean;
  inkStain?: boolean;
  beard?: Beard;
  elderBeard?: Beard;
  /** Hair colour in old age. */
  grey?: Rgb;
}
