/**
 * Holds the shared colours as red, green and blue from 0 to 255, and blends them or turns them
 * into CSS text.
 */
export type Rgb = readonly [number, number, number];

export const paper: Rgb = [245, 239, 220];
export const ink: Rgb = [42, 34, 26];
export const gold: Rgb = [171, 137, 91];
export const goldLight: Rgb = [232, 205, 148];
export const goldDark: Rgb = [104, 76, 44];
export const cinnabar: Rgb = [176, 52, 38];
export const jadeLight: Rgb = [146, 190, 162];
export const wood: Rgb = [88, 58, 38];
export const lacquer: Rgb = [44, 33, 29];
export const spirit: Rgb = [120, 204, 208];
export const white: Rgb = [255, 255, 255];

export function css([r, g, b]: Rgb, alpha = 1): string {
  return `rgba(${Math.round(r)},${Math.round(g)},${Math.round(b)},${alpha})`;
}

/**
 * Channels may be fractional, as only `css` rounds them: half ink and half white has a red of
 * 148.5, printed as 149. `share` is not clamped, so values outside 0 to 1 overshoot.
 */
export function mix(a: Rgb, b: Rgb, share: number): Rgb {
  return [a[0] + (b[0] - a[0]) * share, a[1] + (b[1] - a[1]) * share, a[2] + (b[2] - a[2]) * share];
}

/** Darkens towards the ink colour instead of black, so that all shadows in the game match. */
export const darker = (color: Rgb, share: number) => mix(color, ink, share);
export const lighter = (color: Rgb, share: number) => mix(color, [255, 250, 234], share);
