/**
 * How each thumbnail is placed behind a round mask of 120 units: the side of the square picture and its offset to the
 * right. It is always lowered by a tenth of its side. The art program paints the faces at these positions.
 */
export const thumbPlaces: Readonly<Record<string, { side: number; x: number }>> = {
  m001: { side: 190, x: 0 },
  m002: { side: 180, x: 0 },
  m003: { side: 175, x: -8 },
  m004: { side: 155, x: -6 },
  m005: { side: 168, x: 0 },
  m006: { side: 173, x: 0 },
  m007: { side: 173, x: -4 },
  m008: { side: 170, x: 0 },
  m009: { side: 175, x: 0 },
  m010: { side: 175, x: 0 },
  m011: { side: 168, x: 0 },
  m012: { side: 173, x: -4 },
  m013: { side: 175, x: 0 },
  f001: { side: 195, x: -5 },
  f002: { side: 188, x: -6 },
  f003: { side: 195, x: -10 },
  f004: { side: 195, x: -10 },
  f005: { side: 183, x: 0 },
  f006: { side: 178, x: 0 },
  f007: { side: 178, x: -4 },
  f008: { side: 178, x: 0 },
  f009: { side: 175, x: 0 },
  f010: { side: 183, x: 0 },
  f011: { side: 178, x: 0 },
};
