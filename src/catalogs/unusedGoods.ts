import { GRADES } from '../base/Grade';

const PILLS =
  'dingpo qingdu bidu yanghun mihun zhenyan suoling huagong fugu yirong shimai fengling xiaohun lianxi';
const TEAM_PLATES = 'yansuo tianluo shimian tianwang bahuang zhoutian';
const TALENTS = 'xinwu_pangwu zhenfa_zengxiao';

/**
 * Products and talents whose effect no rule of the game reads. Commissions still ask for such products, so the
 * workshops make them like any other.
 */
const UNUSED_IDS: ReadonlySet<string> = new Set([
  ...PILLS.split(' ').map(key => `pill_${key}`),
  ...GRADES.flatMap(grade => [`talisman_${grade}_seal`, `talisman_${grade}_formation_break`]),
  ...TEAM_PLATES.split(' ').map(key => `${key}_array_plate`),
  ...TALENTS.split(' '),
]);

/** Such a thing is never preselected in an offer. */
export function isUnused(id: string | undefined): boolean {
  return UNUSED_IDS.has(id ?? '');
}

export const UNUSED_REMARK = '暂无效用';

/** Puts the remark in front of an effect, because some screens cut long texts. */
export function markUnused(id: string | undefined, effect: string): string {
  return isUnused(id) ? `（${UNUSED_REMARK}）${effect}` : effect;
}
