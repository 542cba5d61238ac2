/**
 * Holds the sect policies as a frozen list and finds them by id. The lookups take unknown values,
 * because the save stores the id as a plain string.
 */
export type SectPolicyId = 'strict' | 'benevolent' | 'carefree';

export interface SectPolicyDefinition {
  readonly id: SectPolicyId;
  readonly name: string;
  /**
   * In whole percent: 5 means 5 percent, not a factor.
   */
  readonly cultivationSpeedBonusPercent: number;
  readonly loyaltyRecoveryRateBonusPercent: number;
  readonly summary: string;
}

/**
 * Must have a row in the table below, since `getSectPolicyDefinition` falls back on it without a
 * further check.
 */
export const DEFAULT_SECT_POLICY_ID: SectPolicyId = 'benevolent';
export const SECT_POLICY_CHANGE_COOLDOWN_MONTHS = 12;

/**
 * The summaries repeat the percentages as text, so a changed number has to be changed in both
 * places.
 */
export const SECT_POLICY_DEFINITIONS: readonly SectPolicyDefinition[] = Object.freeze([
  Object.freeze({
    id: 'strict',
    name: '严刑峻法',
    cultivationSpeedBonusPercent: 5,
    loyaltyRecoveryRateBonusPercent: 0,
    summary: '全体成员修行速度+5%',
  }),
  Object.freeze({
    id: 'benevolent',
    name: '宽仁厚德',
    cultivationSpeedBonusPercent: 0,
    loyaltyRecoveryRateBonusPercent: 10,
    summary: '成员归属度恢复速率+10%',
  }),
  Object.freeze({
    id: 'carefree',
    name: '逍遥自在',
    cultivationSpeedBonusPercent: 2,
    loyaltyRecoveryRateBonusPercent: 5,
    summary: '修行速度+2%，归属度恢复速率+5%',
  }),
]);

/**
 * Compares strictly, so a value of another type simply finds nothing.
 */
const findPolicy = (id: unknown) => SECT_POLICY_DEFINITIONS.find(policy => policy.id === id);

export function isSectPolicyId(value: unknown): value is SectPolicyId {
  return findPolicy(value) !== undefined;
}

/** An unknown id gives the default policy. */
export function getSectPolicyDefinition(id: unknown): SectPolicyDefinition {
  return findPolicy(id) ?? findPolicy(DEFAULT_SECT_POLICY_ID)!;
}
