import type { Color } from '../../../../../engine';
import type { KunlunTheme } from '../../../KunlunEdition';
import type { Side } from '../Playback';

const FOLDER = 'textures/kunlun_venue';

export const KUNLUN_ARENA_ART = 'textures/kunlun_venue/summit';
export const GLOW_ART = 'textures/kunlun_venue/glow';
export const MIST_ART = 'textures/kunlun_venue/mist';
export const SLASH_ART = 'textures/kunlun_venue/slash';

/** The size in which the arena is laid out, before it is scaled to its place. */
export const ARENA = { width: 816, height: 510 };

export const POSES = ['rest', 'ready', 'strike', 'guard', 'work', 'bow', 'cheer'] as const;
export type Pose = (typeof POSES)[number];

export function getPoseArt(side: Side, pose: Pose): string {
  return `${FOLDER}/${side}_${pose}`;
}

export interface Craft {
  readonly workplace: string;
  readonly product: string;
  /** The colour of the glow and the sparks while the work goes on. */
  readonly light: Color;
}

const CRAFTS: Record<Exclude<KunlunTheme, 'wu'>, Omit<Craft, 'workplace'>> = {
  dan: { product: 'textures/world/resource_icons/pills/pill_breakthrough', light: 0xff9a3c },
  qi: { product: 'textures/world/resource_icons/weapons/weapon_sword', light: 0xff6a28 },
  fu: { product: 'textures/world/resource_icons/talismans/talisman_attack', light: 0xffc234 },
  zhen: { product: 'textures/formation/icons/array_plate/fixed_trap', light: 0x38b8d0 },
};

/** Null for the martial theme. */
export function getCraft(theme: KunlunTheme): Craft | null {
  return theme === 'wu' ? null : { ...CRAFTS[theme], workplace: `${FOLDER}/workplace_${theme}` };
}
