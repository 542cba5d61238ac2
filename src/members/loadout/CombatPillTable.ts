/** In the order in which free slots are filled. */
export const COMBAT_PILL_CATEGORIES = ['restore_hp', 'max_hp', 'attack', 'defense', 'speed'] as const;
export type CombatPillCategory = (typeof COMBAT_PILL_CATEGORIES)[number];

export interface CombatPill {
  readonly productId: string;
  readonly category: CombatPillCategory;
  /** A percentage of full health for healing pills, and of the stat for pills taken before the fight. */
  readonly percent: number;
}

const ROWS: Readonly<Record<CombatPillCategory, Readonly<Record<string, number>>>> = {
  restore_hp: { buxue: 25, shengxue: 35, huiyuan: 45, shengji: 60 },
  max_hp: { qiangti: 10, xueyuan: 20, xuepo: 30, diyuan: 40 },
  attack: { manli: 10, baoxue: 20, pojun: 30, fengming: 40 },
  defense: { tiefu: 10, tiegu: 20, xuanjia: 30, jingang: 40 },
  speed: { qingshen: 10, shenxing: 20, yufeng: 30, tianxing: 40 },
};

/** The 20 pills that can be carried into battle. */
export const COMBAT_PILLS: readonly CombatPill[] = Object.freeze(
  COMBAT_PILL_CATEGORIES.flatMap(category =>
    Object.entries(ROWS[category]).map(([key, percent]) =>
      Object.freeze({ productId: `pill_${key}`, category, percent }),
    ),
  ),
);

const byProductId = new Map(COMBAT_PILLS.map(pill => [pill.productId, pill]));

export function getCombatPill(productId: string | null | undefined): CombatPill | null {
  return byProductId.get(productId ?? '') ?? null;
}

export function getCombatPillCategory(productId: string | null | undefined): CombatPillCategory | null {
  return getCombatPill(productId)?.category ?? null;
}
