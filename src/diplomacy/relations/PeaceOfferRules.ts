export const PLAYER_PEACE_TRUCE_MONTHS = 60;

/** The terms on which a force at war with the sect makes peace. The price is fixed when the offer is made. */
export interface PlayerPeaceOffer {
  readonly forceId: string;
  readonly offeredAtMonth: number;
  readonly playerPower: number;
  readonly opponentPower: number;
  /** Opponent to player; infinite when only the opponent has any power. */
  readonly powerRatio: number;
  /** The share of `currentLingShi` that the force asks, from 0 to 0.5. */
  readonly lingShiRate: number;
  readonly currentLingShi: number;
  readonly lingShiAmount: number;
  readonly truceMonths: number;
}

/** The rate is linear between these points and constant outside them. */
const RATE_BY_POWER_RATIO = [
  { ratio: 1, rate: 0 },
  { ratio: 2, rate: 0.05 },
  { ratio: 5, rate: 0.25 },
  { ratio: 10, rate: 0.5 },
];

export function getPowerRatio(playerPower: number, opponentPower: number): number {
  if (playerPower > 0) return opponentPower / playerPower;
  return opponentPower > 0 ? Number.POSITIVE_INFINITY : 1;
}

export function getPeaceLingShiRate(powerRatio: number): number {
  const index = RATE_BY_POWER_RATIO.findIndex(({ ratio }) => powerRatio <= ratio);
  if (index <= 0) return RATE_BY_POWER_RATIO.at(index)!.rate;
  const [from, to] = RATE_BY_POWER_RATIO.slice(index - 1);
  return from.rate + ((to.rate - from.rate) * (powerRatio - from.ratio)) / (to.ratio - from.ratio);
}
