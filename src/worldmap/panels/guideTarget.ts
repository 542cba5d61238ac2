import { SceneDirector } from '../../engine';
import { isStrongerThanDefenders } from '../../hud/services/quest/firstTerritory';
import { isKind } from '../../tasks/kinds/isKind';
import { TaskRepository } from '../../tasks/TaskRepository';
import { findGuideNode, findInPopups, type GuideTarget, isWindowOpen, SILENCE, waitWhile } from '../../ui';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const advise = (hint: string): GuideTarget => ({ node: null, hint, free: true });

/** Whether a team or an envoy is away to win a cell. */
function isTeamOut(): boolean {
  return TaskRepository.getActiveRuntimeView().some(task => isKind(task, 'conquest', 'negotiation'));
}

/** Whether a panel or the settings are open. A cell's card leaves the map in view, and its mask outlives it during a drag. */
function isMapHidden(): boolean {
  return isWindowOpen() && findGuideNode(SceneDirector.scene, 'WorldCellInfoMask') === null;
}

/**
 * The main quest's next tap towards the sect's first new cell. Which one it is, and how it is won, is for the player to
 * choose.
 */
export function getTerritoryGuideTarget(map: WorldMapTilePreview): GuideTarget {
  if (!map.canFocus) return advise('正在前往任务所在界面……');
  const army = findInPopups('WorldConquestDispatchPanel');
  if (army) return { node: army, hint: '选择出征成员，查看敌方战力，再点击确认征服' };
  if (isMapHidden()) return SILENCE;
  const { selectedCell, offersConquest } = map.panels.info;
  if (!selectedCell && isTeamOut()) return waitWhile(isTeamOut, '门人已经出发。让时间继续，等候消息');
  if (selectedCell && offersConquest && isStrongerThanDefenders(selectedCell)) {
    const node = findGuideNode(SceneDirector.scene, 'WorldCellActionRight');
    return { node, hint: '确认这是与宗门领地相邻的地块，再点击征服' };
  }
  return advise('点击与宗门领地相邻的地块，按地块提示探索、征服并占领；可自由拖动地图');
}
