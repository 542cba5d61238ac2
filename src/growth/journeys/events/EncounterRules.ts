import { clamp } from '../../../base/rounding';
import type { ForceAlignment, ForceDefinition } from '../../../world/forces/ForceCatalog';

/** The share of a force's encounters that are friendly. */
export const FRIENDLY_SHARES: Readonly<Record<ForceAlignment, number>> = {
  righteous: 0.6,
  neutral: 0.3,
  demonic: 0.05,
};

type Flavor = readonly [title: string, text: string];

export const FRIENDLY_FLAVORS: readonly Flavor[] = [
  ['交流技艺', '交流修行与技艺心得，双方留下善意'],
  ['同道互助', '在辖地途中互相照应，结下善缘'],
  ['助解难题', '共同解决当地采集难题，彼此增进信任'],
];

export const UNFRIENDLY_FLAVORS: readonly Flavor[] = [
  ['采集争执', '因草药与矿材的取用发生争执'],
  ['交易纠纷', '因物资交换的价格产生纠纷'],
  ['言语冲撞', '因处事方式和言语冲撞结下嫌隙'],
];

/** Forces of the sect's own level are the most quarrelsome. */
function getUnfriendlyChance(levelsAboveSect: number): number {
  if (levelsAboveSect > 0) return 0.2;
  if (levelsAboveSect === 0) return 0.3;
  return levelsAboveSect === -1 ? 0.1 : 0.05;
}

/** The chance of any encounter, set so that the unfriendly ones come with their own chance. */
export function getEncounterChance(
  { level, alignment }: Pick<ForceDefinition, 'level' | 'alignment'>,
  sectLevel: number,
): number {
  const unfriendly = getUnfriendlyChance(level - sectLevel) + (alignment === 'demonic' ? 0.1 : 0);
  return Math.min(1, unfriendly / (1 - FRIENDLY_SHARES[alignment]));
}

/** The chance that an unfriendly encounter escalates. */
export function getConflictChance(waiwu: number, favor: number): number {
  return clamp(0.2 - waiwu / 1000 + Math.max(0, -favor) / 1000, 0.05, 0.35);
}

export function getEscapeChance(ownPower: number, enemyPower: number, waiwu: number): number {
  return clamp(0.55 + (0.2 * ownPower) / enemyPower + waiwu / 2000, 0.2, 0.9);
}
