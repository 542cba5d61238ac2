/** How a pill changes one breakthrough attempt. */
export interface BreakthroughPillEffect {
  /** Percentage points added to the success rate. */
  readonly successBonus: number;
  readonly daoHeartBonus: number;
  /** The share of the bar that is left after a failure. */
  readonly keepCultivationPercent: number;
  readonly injuredMonths: number;
  /** The realm that the breakthrough must lead to; null for any gate. */
  readonly gateTargetRealm: number | null;
}

function effect(
  successBonus: number,
  daoHeartBonus: number,
  keepCultivationPercent: number,
  injuredMonths: number,
  gateTargetRealm: number | null,
): BreakthroughPillEffect {
  return Object.freeze({
    successBonus,
    daoHeartBonus,
    keepCultivationPercent,
    injuredMonths,
    gateTargetRealm,
  });
}

/** An attempt without a pill. */
export const UNAIDED_BREAKTHROUGH = effect(0, 0, 50, 6, null);

export const BREAKTHROUGH_PILLS: ReadonlyMap<string, BreakthroughPillEffect> = new Map([
  ['pill_guyuan', effect(10, 0, 50, 6, 10)],
  ['pill_zhuji', effect(20, 0, 100, 0, 10)],
  ['pill_jiejin', effect(30, 0, 100, 6, 15)],
  ['pill_jieying', effect(40, 0, 75, 6, 20)],
  ['pill_due', effect(60, 0, 50, 6, 50)],
  ['pill_bingxin', effect(0, 20, 75, 3, null)],
]);

export function getPillBreakthroughEffect(
  productId: string | null | undefined,
): BreakthroughPillEffect | null {
  return BREAKTHROUGH_PILLS.get(productId ?? '') ?? null;
}
