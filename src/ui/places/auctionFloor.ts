/** The painting of the auction hall. `lotY` is the height of the lot on display above the painting's centre. */
export const AUCTION_FLOOR = { width: 900, height: 520, lotY: 26, lotDiameter: 196 } as const;
