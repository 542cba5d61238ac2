/** The aptitude tiers of other forces' members, lowest first. */
export const APTITUDE_TIERS = Object.freeze(['T1', 'T2', 'T3', 'T4', 'T5', 'T6'] as const);
export type AptitudeTier = (typeof APTITUDE_TIERS)[number];

/** The highest realm that each tier can reach. */
export const NPC_REALM_CAPS: Readonly<Record<AptitudeTier, number>> = Object.freeze({
  T1: 9,
  T2: 14,
  T3: 24,
  T4: 39,
  T5: 64,
  T6: 89,
});

export function getAptitudeTierRank(tier: AptitudeTier): number {
  return APTITUDE_TIERS.indexOf(tier);
}
