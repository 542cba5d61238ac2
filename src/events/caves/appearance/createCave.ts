/*
 * Builds the record of a newly appeared cave from a chosen site, without storing it; the caller
 * adds it to the save. The grade is settled first, because both the reward and the id depend on
 * it. The current rule versions are stamped on the record, so the upgrades for older saves pass
 * over it.
 */
import { fnv1a32 } from '../../../base/random';
import type { GameSave } from '../../../core/save/GameSave';
import { normalizeSectLevel } from '../../../sect/SectLevelConfig';
import type { WorldCell } from '../../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { CAVE_NAME_SUFFIX, CAVE_RULE_VERSIONS, type CaveIncident, PROTECTION_MONTHS } from '../CaveIncident';
import { listRewardScriptures, pickReward, resolveCaveGrade } from '../CaveRewardRules';
import type { CaveSite } from './caveSites';

const PLACE_NOUN = /[城府州镇乡集坊埠市村庄寨屯林原丘岭山峰谷泽漠川岸]$/;
const LANDMASS_NOUN = /[洲岛]$/;

/**
 * Only one trailing character is cut. A place name that consists of nothing else becomes empty,
 * and the landmass lends its name instead.
 */
function nameCave(cells: WorldMapCellData, cell: WorldCell): string {
  const place = cells.getDisplayName(cell).replace(PLACE_NOUN, '');
  return (place || cells.getLandmassName(cell).replace(LANDMASS_NOUN, '')) + CAVE_NAME_SUFFIX;
}

export function createCave(
  save: GameSave,
  cells: WorldMapCellData,
  { cell, expeditions }: CaveSite,
  month: number,
  source: CaveIncident['source'],
): CaveIncident {
  const sectLevel = normalizeSectLevel(save.sect.level);
  const grade = resolveCaveGrade(cell.id, month, sectLevel);
  const reward = pickReward(listRewardScriptures(save.setup?.pursuit), cell.id, grade, month);
  // The id follows from the cell, the whole month and the grade, so month 130.2 and month 130.9
  // give the same id for the same cell and grade.
  return {
    id: `world-cave-${fnv1a32(`${cell.id}:${Math.floor(month)}:${grade}`).toString(36)}`,
    source,
    cellId: cell.id,
    name: nameCave(cells, cell),
    grade,
    sectLevelAtAppearance: sectLevel,
    ...CAVE_RULE_VERSIONS,
    appearanceNoticeAcknowledged: false,
    appearedAtMonth: month,
    opensAtMonth: month + PROTECTION_MONTHS,
    status: 'protected',
    rewardScriptureId: reward.id,
    rewardScriptureName: reward.name,
    rewardGrade: reward.grade,
    rewardDiscoveryResolved: false,
    rewardGranted: false,
    explorationSettlementGranted: false,
    npcExpeditions: expeditions,
  };
}
