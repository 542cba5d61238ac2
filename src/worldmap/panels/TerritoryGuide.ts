import { GameNode, SceneDirector } from '../../engine';
import { getMemberPanel } from '../../hud/guide/GuideStepView';
import type { HUDRootBottomNav } from '../../hud/HUDRootBottomNav';
import {
  canNegotiate,
  canOverpower,
  canRecruit,
  getAvailablePower,
  listNeighbours,
  type Neighbour,
} from '../../hud/services/quest/firstTerritory';
import { findBreakthroughMember } from '../../hud/services/quest/questTarget';
import { isKind } from '../../tasks/kinds/isKind';
import { TaskRepository } from '../../tasks/TaskRepository';
import {
  findGuideNode,
  findInPopups,
  formatNumber,
  type GuidedPanel,
  type GuideTarget,
  waitWhile,
} from '../../ui';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { listFreePoints } from './freePoints';

/** The side of the lit square on a cell, in screen units. */
const MARK_SIZE = 80;

const DISPATCH_HINTS = [
  ['WorldConquestDispatchPanel', '选择出征成员，查看敌方战力，再点击确认征服'],
  ['WorldLocalNegotiationDispatchPanel', '选择一名使者，再确认派遣；灵石不够时改用“威慑”'],
] as const;

const advise = (hint: string): GuideTarget => ({ node: null, hint, free: true });

const comparePower = ({ controllerName, power }: Neighbour) =>
  `${controllerName}战力 ${formatNumber(power)}，本宗 ${formatNumber(getAvailablePower())}`;

/** Whether a team or an envoy is away to win a cell. */
function isTeamOut(): boolean {
  return TaskRepository.getActiveRuntimeView().some(task => isKind(task, 'conquest', 'negotiation'));
}

/**
 * The main quest's next tap towards the sect's first new cell. A young sect is usually weaker than all its neighbours,
 * so the guide leads to an attack only when it can be won. Until then it leads to breakthroughs and to talks.
 */
export class TerritoryGuide implements GuidedPanel {
  /** An invisible node for the spotlight to follow; taps pass through it to the map. */
  private mark: GameNode | null = null;

  constructor(
    private readonly map: WorldMapTilePreview,
    private readonly hub: HUDRootBottomNav,
  ) {}

  getMainQuestGuideTarget(): GuideTarget {
    if (!this.map.canFocus) return advise('正在前往任务所在界面……');
    for (const [name, hint] of DISPATCH_HINTS) {
      const node = findInPopups(name);
      if (node) return { node, hint };
    }
    // A small cell can lie wholly under the sect's marker.
    const neighbours = listNeighbours().filter(({ cell }) => listFreePoints(this.map, cell).length > 0);
    const shown = neighbours.find(({ cell }) => cell === this.map.panels.info.selectedCell);
    if (shown) return this.judgeCell(shown);
    if (this.map.panels.info.isVisible || neighbours.length === 0) {
      return advise('点击与宗门领地相邻的地块，按地块提示探索、征服并占领；可自由拖动地图');
    }
    if (isTeamOut()) return waitWhile(isTeamOut, '门人已经出发。让时间继续，等候消息');
    return this.chooseCourse(neighbours);
  }

  private judgeCell(neighbour: Neighbour): GuideTarget {
    const find = (side: string) => findGuideNode(SceneDirector.scene, `WorldCellAction${side}`);
    if (canOverpower(neighbour))
      return { node: find('Right'), hint: '确认这是与宗门领地相邻的地块，再点击征服' };
    return canNegotiate(neighbour)
      ? { node: find('Left'), hint: '硬攻没有把握。点击“交涉”，先去谈谈' }
      : advise(`${comparePower(neighbour)}，硬攻没有把握。点击别处，换一块地`);
  }

  private chooseCourse(neighbours: readonly Neighbour[]): GuideTarget {
    const { panels, bottomBar } = this.hub;
    const [weakest] = neighbours;
    const isStrong = canOverpower(weakest);
    const situation = `邻地里最弱的${comparePower(weakest)}，${isStrong ? '可以一战' : '硬攻没有把握'}。`;
    if (!isStrong && findBreakthroughMember()) {
      return (
        getMemberPanel(this.hub)?.getMainQuestGuideTarget() ?? {
          node: bottomBar.getButton('chengyuan'),
          hint: `${situation}\n点击“成员”，先让门人突破`,
        }
      );
    }
    if (panels.selected) return advise('关闭面板，回到地图');
    if (isStrong) return { node: this.markCell(weakest.cell), hint: `${situation}\n点击这块地` };
    const partner = neighbours.find(canNegotiate);
    if (partner) {
      return {
        node: this.markCell(partner.cell),
        hint: `${situation}${canRecruit() ? '\n去山门多收弟子，胜算更大。' : ''}\n点击这块地，试着与${partner.controllerName}交涉`,
      };
    }
    return waitWhile(
      () => !findBreakthroughMember() && !canOverpower(weakest) && !neighbours.some(canNegotiate),
      `${situation}\n让时间继续，等门人修炼；也可去山门多收些弟子`,
    );
  }

  private markCell(cell: WorldCell): GameNode {
    const [point] = listFreePoints(this.map, cell);
    const { camera, root } = this.map;
    const { x, y } = camera.mapPointToLocalPoint(point.x, point.y);
    this.mark ??= root.addChild(new GameNode('MainQuestCell'));
    return this.mark.setPosition(x, y).setSize(MARK_SIZE / camera.scale, MARK_SIZE / camera.scale);
  }
}
