import { SECT_PEAK_NAMES } from '../DiscipleTypes';
import { PEAK_IDS } from '../peaks';
import type { IdentityReviewChange } from './RegularIdentities';

/** What the review changed on one peak. */
interface PeakReport {
  peakName: string;
  /** Everybody with the new title, for the event log. */
  names: string;
}

/** One line for the whole sect, however many peaks have changes. */
export function summarizeReview(changes: readonly IdentityReviewChange[]): string {
  const promotions = changes.filter(({ promoted }) => promoted).length;
  const demotions = changes.length - promotions;
  if (changes.length === 1) {
    const [{ memberName, peak, titles }] = changes;
    return `${SECT_PEAK_NAMES[peak]}·${memberName}：${titles.join('→')}（自动${promotions > 0 ? '晋升' : '降级'}）`;
  }
  const counts = [promotions > 0 && `晋升${promotions}人`, demotions > 0 && `降级${demotions}人`];
  const isOnePeak = changes.every(({ peak }) => peak === changes[0]!.peak);
  return `${isOnePeak ? SECT_PEAK_NAMES[changes[0]!.peak] : ''}十年身份评定：${counts.filter(Boolean).join('，')}`;
}

/** "甲晋为圣子；乙、丙晋为内门；丁降为外门" */
function listNames(changes: readonly IdentityReviewChange[]): string {
  const namesByStep = new Map<string, string[]>();
  for (const { memberName, promoted, titles } of changes) {
    const step = `${promoted ? '晋' : '降'}为${titles[1]}`;
    namesByStep.set(step, [...(namesByStep.get(step) ?? []), memberName]);
  }
  return [...namesByStep].map(([step, names]) => names.join('、') + step).join('；');
}

/** One report for each peak with changes. */
export function listPeakReports(changes: readonly IdentityReviewChange[]): PeakReport[] {
  return PEAK_IDS.flatMap(peak => {
    const own = changes.filter(change => change.peak === peak);
    if (own.length === 0) return [];
    return [{ peakName: SECT_PEAK_NAMES[peak], names: listNames(own) }];
  });
}
