/** One label per ten points; the last one also covers all higher values. */
type Bands = readonly string[];

const BONE_ROOT_LABELS: Bands = '羸弱 薄弱 平平 尚可 中正 健旺 坚实 上佳 玉骨 仙骨'.split(' ');
const INSIGHT_LABELS: Bands = '愚钝 迟缓 平平 尚可 机敏 聪颖 敏悟 通达 通明 近道'.split(' ');
const FORTUNE_LABELS: Bands = '命薄 低迷 浅薄 平平 小吉 顺遂 昌隆 福厚 鸿运 天眷'.split(' ');
const APTITUDE_LABELS: Bands =
  '朽木难雕 难成大道 资质平平 略有灵性 中人之姿 小有天分 良材美质 百里挑一 天资卓绝 天纵之才'.split(' ');

function getBandLabel(labels: Bands, value: number): string {
  // Rounds before dividing, so 9.5 becomes 10 and falls into band 1, while 9.4 stays in band 0.
  // Negative values are raised to 0, and 250 would give index 25, which is cut to the last one.
  return labels[Math.min(labels.length - 1, Math.floor(Math.max(0, Math.round(value)) / 10))];
}

export const getBoneRootLabel = (value: number) => getBandLabel(BONE_ROOT_LABELS, value);
export const getInsightLabel = (value: number) => getBandLabel(INSIGHT_LABELS, value);
export const getFortuneLabel = (value: number) => getBandLabel(FORTUNE_LABELS, value);
export const getAptitudeLabel = (value: number) => getBandLabel(APTITUDE_LABELS, value);

/** Highest first, down to 0. */
type Thresholds = readonly (readonly [minimum: number, label: string])[];

const COMMON_STAT_LABELS: Thresholds = [
  [90, '天赋级优势'],
  [80, '强项'],
  [60, '优秀'],
  [40, '普通'],
  [20, '偏弱'],
  [0, '明显短板'],
];
const RISK_LABELS: Thresholds = [
  [80, '极高风险'],
  [60, '高风险'],
  [40, '需警惕'],
  [20, '风险可控'],
  [0, '低风险'],
];

function getThresholdLabel(thresholds: Thresholds, value: number): string {
  const rounded = Math.max(0, Math.round(value));
  // Takes the first minimum that is reached, so the order from high to low matters: 85 stops at
  // 80. The value is at least 0 and the tables end with 0, which is why a match can be assumed.
  return thresholds.find(([minimum]) => rounded >= minimum)![1];
}

export const getCommonStatLabel = (value: number) => getThresholdLabel(COMMON_STAT_LABELS, value);
export const getRiskLabel = (value: number) => getThresholdLabel(RISK_LABELS, value);

/** The overall aptitude of a member or candidate. */
export function computeAptitudeScore(
  spiritRootScore: number,
  boneRoot: number,
  insight: number,
  fortune: number,
): number {
  // The weights add up to 1, so four equal values give that same value. The result is a whole
  // number, never below 0, with no upper limit here.
  return Math.max(0, Math.round(0.35 * spiritRootScore + 0.25 * boneRoot + 0.25 * insight + 0.15 * fortune));
}
