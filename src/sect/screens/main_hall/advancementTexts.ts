/*
 * Words the gains of a sect advancement. The benefits come from comparing building configs and
 * caps at the two levels, so the lists follow the game's tables. The peak benefit also depends on
 * the current save, and the same call can therefore give another list once more peaks are open.
 */
import { PROFESSIONAL_PEAK_IDS } from '../../../members/peaks';
import { formatQuantity } from '../../../ui';
import {
  type BuildingLevelConfig,
  getBuildingLevelConfig,
  getFarmlandPlotLevelCap,
} from '../../buildings/BuildingCatalog';
import { PEAK_EXPANSION_SECT_LEVELS } from '../../peaks/PeakUnlockRules';
import { PeakUnlockService } from '../../peaks/PeakUnlockService';
import { getProfessionalBuildingLevelCap } from '../../SectLevelConfig';

/** One gain of an advancement, worded for before and after it. */
export interface Benefit {
  readonly preview: string;
  readonly result: string;
}

/** Rounds down, so that an unmet requirement never reads as met. */
export function formatProgress(value: number): string {
  // With `Math.floor`, 299,999 of 300,000 reads 29.9万.
  return formatQuantity(value, Math.floor);
}

/** What going from one sect level to another brings. The buildings of the main peak follow the sect level. */
export function getSectAdvancementBenefits(from: number, to: number): Benefit[] {
  const benefits: Benefit[] = [];
  const add = (preview: string, result: string) => benefits.push({ preview, result });
  // Gives null when the value is unchanged, or when either level has no config or a value that is
  // undefined or 0. The callers then leave the benefit out.
  const getChange = (buildingId: string, read: (config: BuildingLevelConfig) => number | undefined) => {
    const [before, after] = [from, to].map(level => {
      const config = getBuildingLevelConfig(buildingId, level);
      return config && read(config);
    });
    return before && after && before !== after
      ? { range: `${before} → ${after}`, gain: after - before }
      : null;
  };

  const beds = getChange('jusuo', config => config.discipleCapacity);
  if (beds) add(`居所容量 ${beds.range}人`, `居所容量 +${beds.gain}（${beds.range}人）`);

  const plots = getChange('lingtian', config => config.initialPlots);
  const plotCap = getFarmlandPlotLevelCap(to);
  if (plots) {
    add(
      `灵田 +${plots.gain}块 · 单块等级上限 ${getFarmlandPlotLevelCap(from)} → ${plotCap}级`,
      `灵田 +${plots.gain}块，单块等级上限提升至${plotCap}级`,
    );
  }

  const tasks = getChange('renwutang', config => config.taskSlots);
  if (tasks) add(`任务槽位 ${tasks.range}个`, `任务榜槽位 +${tasks.gain}（${tasks.range}个）`);

  // Added without a comparison, so the list is never empty.
  add('山门候选人高品灵根概率提升', '山门候选人高品灵根概率已提升');

  const [oldCap, newCap] = [from, to].map(getProfessionalBuildingLevelCap);
  if (newCap > oldCap) add(`专业建筑等级上限 ${oldCap} → ${newCap}级`, `专业建筑等级上限已提至${newCap}级`);

  // `to` alone is looked up, so a jump past a granting level would not mention its peak. Keep this
  // entry last, since the tests read it from the end.
  const hasClosedPeak = !PROFESSIONAL_PEAK_IDS.every(PeakUnlockService.isUnlocked);
  if (hasClosedPeak && PEAK_EXPANSION_SECT_LEVELS.includes(to)) {
    add('获得1个可自由选择的开峰名额', '已获得1个可自由选择的开峰名额');
  }
  return benefits;
}
