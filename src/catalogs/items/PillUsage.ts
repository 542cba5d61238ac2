export type PillUsageCategory =
  'cultivation' | 'breakthrough' | 'combat' | 'longevity' | 'revive' | 'special' | 'enhancement';

function pillIds(keys: string): ReadonlySet<string> {
  return new Set(keys.split(' ').map(key => `pill_${key}`));
}

const HARMFUL_PILLS = pillIds('mihun zhenyan suoling huagong fugu yirong shimai fengling xiaohun lianxi');

const PILLS_BY_CATEGORY: readonly (readonly [PillUsageCategory, ReadonlySet<string>])[] = [
  ['cultivation', pillIds('juqi yangqi ningyuan disuipeiyuan')],
  ['breakthrough', pillIds('guyuan zhuji jiejin bingxin jieying due')],
  [
    'combat',
    pillIds(
      'buxue qiangti manli tiefu qingshen xueyuan tiegu baoxue shenxing shengxue ' +
        'xuepo pojun xuanjia yufeng huiyuan diyuan fengming jingang tianxing shengji',
    ),
  ],
  ['longevity', pillIds('yangsheng changchun zhuyan yanshou jiazi wanshou')],
  ['revive', pillIds('fansheng huihun huanyang niepan huanhun taisuhuitian')],
  ['special', HARMFUL_PILLS],
];

/** A pill's usage category. Unlisted pills, including unknown ids, count as strengthening or healing. */
export function getPillUsageCategory(productId: string): PillUsageCategory {
  return PILLS_BY_CATEGORY.find(([, ids]) => ids.has(productId))?.[0] ?? 'enhancement';
}

/** True for the ten pills that are used to harm or deceive others. */
export function isNegativePillProductId(productId: string | null | undefined): boolean {
  return !!productId && HARMFUL_PILLS.has(productId);
}
