// Not built yet: names and effects of the policies; until then only their ids.

export type SectPolicyId = 'strict' | 'benevolent' | 'carefree';

export const DEFAULT_SECT_POLICY_ID: SectPolicyId = 'benevolent';

export function isSectPolicyId(value: unknown): value is SectPolicyId {
  return value === 'strict' || value === 'benevolent' || value === 'carefree';
}
