/** A map overlay colour: 0xRRGGBB and an alpha from 0 to 1. */
export interface MapTint {
  readonly color: number;
  readonly alpha: number;
}

/** All channels from 0 to 255. */
export function mapTint(red: number, green: number, blue: number, alpha: number): MapTint {
  return Object.freeze({ color: (red << 16) | (green << 8) | blue, alpha: alpha / 255 });
}

export const BLANK_TINT = mapTint(255, 255, 255, 130);
