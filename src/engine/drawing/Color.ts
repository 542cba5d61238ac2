/** 0xRRGGBB. Transparency goes through a node's opacity or an alpha argument. */
export type Color = number;

export function rgb(red: number, green: number, blue: number): Color {
  return (red << 16) | (green << 8) | blue;
}

export function mixColors(from: Color, to: Color, share: number): Color {
  const mix = (shift: number) => {
    const start = (from >> shift) & 255;
    return Math.round(start + (((to >> shift) & 255) - start) * share) << shift;
  };
  return mix(16) | mix(8) | mix(0);
}
