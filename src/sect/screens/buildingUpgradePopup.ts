import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { GameNode } from '../../engine';
import { type Fact, formatNumber, LING_SHI_COST_NAME, LING_SHI_ICON } from '../../ui';
import { getBuildingDefinition, getBuildingLevelConfig } from '../buildings/BuildingCatalog';
import { BuildingRepository, type BuildingUpgradeResult } from '../buildings/BuildingRepository';
import type { BuildingUpgrade } from '../buildings/BuildingSection';
import { EconomyRepository } from '../economy/EconomyRepository';
import { getRequiredSectLevelForProfessionalBuildingLevel } from '../SectLevelConfig';
import { openUpgradePopup } from './upgradePopup';

/** A row of the popup: its name, and its value at a level. */
type LevelFact = readonly [name: string, getValue: (level: number) => string];

export interface BuildingUpgradeOffer {
  readonly buildingId: string;
  /** What the building work is called. */
  readonly verb: '升级' | '扩建';
  readonly facts: readonly LevelFact[];
  /** In place of the usual name of the duration row, and of the toast that names the duration. */
  readonly durationName?: string;
  readonly startedText?: string;
  readonly note: string;
  readonly noteAtTop: string;
  /** In place of the usual name of the price row, and of the row that replaces it at the highest level. */
  readonly priceName?: string;
  readonly priceAtTop?: Fact;
  /** For a building that keeps the timer of its upgrade itself. */
  readonly running?: BuildingUpgrade | null;
  start(): BuildingUpgradeResult;
  /** Defaults to a toast. */
  showRefusal?(button: GameNode, reason: string): void;
}

export const AT_TOP_LEVEL: Fact = { name: '当前状态', value: '已达最高等级' };

/** The price row of work that is under way. */
export function describePaidPrice(price: number, name = LING_SHI_COST_NAME): Fact {
  return { name, icon: LING_SHI_ICON, value: `${formatNumber(price)}（已支付）` };
}

/** Offers the next level of a building, or shows its running upgrade. */
export function openBuildingUpgradePopup(owner: GameNode, upgrade: BuildingUpgradeOffer): void {
  const { buildingId, verb, priceName, durationName = `${verb}耗时` } = upgrade;
  const { name } = getBuildingDefinition(buildingId)!;
  const level = BuildingRepository.getLevel(buildingId);
  const running = upgrade.running ?? BuildingRepository.getUpgradeProgress(buildingId);
  const target = getBuildingLevelConfig(buildingId, running?.targetLevel ?? level + 1);
  const months = running
    ? Math.max(0, running.completesAtMonth - GameTimeService.totalMonths)
    : target?.upgradeMonths;
  const price = target?.upgradeLingShiCost ?? 0;
  const gateReason =
    target && !running ? BuildingRepository.getUpgradeGateReason(buildingId, target.level) : null;

  const getCost = (): number | Fact => {
    if (!target) return upgrade.priceAtTop ?? AT_TOP_LEVEL;
    return running ? describePaidPrice(price, priceName) : price;
  };
  const getObstacle = (): string | null => {
    if (!target) return AT_TOP_LEVEL.value;
    if (running) return verb === '升级' ? '升 级 中' : '扩 建 中';
    if (EconomyRepository.getLingShi() < price) return '灵石不足';
    return gateReason && `需宗门${getRequiredSectLevelForProfessionalBuildingLevel(target.level)}阶`;
  };
  const start = (button: GameNode): boolean => {
    const result = upgrade.start();
    if (!result.ok) {
      if (upgrade.showRefusal) upgrade.showRefusal(button, result.reason);
      else ToastCenter.show(result.reason);
      return false;
    }
    const duration = Math.max(1, result.value.completesAtMonth - GameTimeService.totalMonths);
    ToastCenter.show(upgrade.startedText ?? `${name}开始${verb}，预计${duration}个月完成`, true);
    return true;
  };

  const obstacle = getObstacle();
  openUpgradePopup({
    owner,
    title: `升级${name}`,
    headline: `${name}  Lv.${level}${target ? `  →  Lv.${target.level}` : ''}`,
    facts: [
      ...upgrade.facts.map(([name, getValue]) => ({
        name,
        value: getValue(level),
        next: target ? getValue(target.level) : undefined,
      })),
      { name: running ? '剩余工期' : durationName, value: target ? `${months}个月` : '--' },
    ],
    cost: getCost(),
    costName: priceName,
    note: target ? upgrade.note : upgrade.noteAtTop,
    warning: gateReason,
    confirm: {
      label: obstacle ?? `升级${name}`,
      enabled: !obstacle,
      // The refusal of a gated upgrade is shown in full.
      run: button => (!obstacle || !!gateReason) && start(button),
    },
  });
}
