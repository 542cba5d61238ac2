import type { ForcePanelView } from '../../diplomacy/screens/forces/ForcePanelView';
import { GameNode, SceneDirector } from '../../engine';
import { getMemberPanel } from '../../hud/guide/GuideStepView';
import type { HUDRootBottomNav } from '../../hud/HUDRootBottomNav';
import {
  canNegotiate,
  canOverpower,
  getAvailablePower,
  getTruceMonths,
  listNeighbours,
  mustDeclareWar,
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

function comparePower({ holderName, power, rival }: Neighbour): string {
  const enemy = rival
    ? `${holderName}总战力 ${formatNumber(rival.power)}，赶得及来守的 ${formatNumber(power)}`
    : `${holderName}战力 ${formatNumber(power)}`;
  return `${enemy}，本宗 ${formatNumber(getAvailablePower())}`;
}

const warnOf = ({ outlook }: Neighbour) => outlook?.text ?? '眼下没有能出征的门人';

/** Whether a team or an envoy is away to win a cell. */
function isTeamOut(): boolean {
  return TaskRepository.getActiveRuntimeView().some(task => isKind(task, 'conquest', 'negotiation'));
}

/**
 * The main quest's next tap towards the sect's first new cell. A young sect is usually weaker than all its neighbours,
 * so the guide leads to an attack only when it can be won. Until then it leads to breakthroughs and to talks. Only when
 * forces have taken all the land around the sect does it lead to a war with one of them.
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
    const neighbours = this.listNeighbours();
    const shown = neighbours.find(({ cell }) => cell === this.map.panels.info.selectedCell);
    if (shown) return this.judgeCell(shown);
    const isCellShown = this.map.panels.info.isVisible;
    if (!isCellShown && isTeamOut()) return waitWhile(isTeamOut, '门人已经出发。让时间继续，等候消息');
    if (isCellShown || neighbours.length === 0) {
      return advise('点击与宗门领地相邻的地块，按地块提示探索、征服并占领；可自由拖动地图');
    }
    return this.chooseCourse(neighbours);
  }

  private listNeighbours(): Neighbour[] {
    // A small cell can lie wholly under the sect's marker.
    return listNeighbours().filter(({ cell }) => listFreePoints(this.map, cell).length > 0);
  }

  private judgeCell(neighbour: Neighbour): GuideTarget {
    const find = (side: string) => findGuideNode(SceneDirector.scene, `WorldCellAction${side}`);
    if (canOverpower(neighbour)) {
      if (mustDeclareWar(neighbour))
        return advise(`这是${neighbour.holderName}的领地，须先宣战。点击别处，回到地图`);
      return { node: find('Right'), hint: '确认这是与宗门领地相邻的地块，再点击征服' };
    }
    return canNegotiate(neighbour)
      ? { node: find('Left'), hint: `${warnOf(neighbour)}。点击“交涉”，先去谈谈` }
      : advise(`${comparePower(neighbour)}。${warnOf(neighbour)}。点击别处，换一块地`);
  }

  private chooseCourse(neighbours: readonly Neighbour[]): GuideTarget {
    const { panels, bottomBar } = this.hub;
    const winnable = neighbours.filter(canOverpower);
    const prey = winnable.find(each => !mustDeclareWar(each)) ?? winnable[0];
    const situation = prey ? `${comparePower(prey)}，实力占优，可以一战。` : '攻打邻地还没有把握。';
    if (!prey && findBreakthroughMember()) {
      return (
        getMemberPanel(this.hub)?.getMainQuestGuideTarget() ?? {
          node: bottomBar.getButton('chengyuan'),
          hint: `${situation}\n点击“成员”，先让门人突破`,
        }
      );
    }
    if (prey && mustDeclareWar(prey)) return this.leadToWar(prey, situation);
    if (panels.selected) return advise('关闭面板，回到地图');
    if (prey) return { node: this.markCell(prey.cell), hint: `${situation}\n点击这块地` };
    const partner = neighbours.find(canNegotiate);
    if (partner) {
      return {
        node: this.markCell(partner.cell),
        hint: `${situation}\n点击这块地，试着与${partner.holderName}交涉`,
      };
    }
    const prospect = mustDeclareWar(neighbours[0]) ? '。\n有了把握，再到“势力”向其宣战，夺取邻地' : '';
    const isWinnable = (neighbour: Neighbour) => canOverpower(neighbour) || canNegotiate(neighbour);
    return waitWhile(
      // The neighbours change too.
      () => !findBreakthroughMember() && !this.listNeighbours().some(isWinnable),
      `邻地里最弱的${comparePower(neighbours[0])}。${warnOf(neighbours[0])}。\n让时间继续，等门人修炼；也可去山门多收些弟子${prospect}`,
    );
  }

  private leadToWar(neighbour: Neighbour, situation: string): GuideTarget {
    const { panels, bottomBar } = this.hub;
    const { force } = neighbour.rival!;
    const isBound = () => getTruceMonths(neighbour) > 0;
    if (isBound()) return waitWhile(isBound, `邻地都已有主，与${force.name}又在停战。让时间继续，等停战期满`);
    const decision = findInPopups('DiplomacyDecision');
    if (decision)
      return { node: findGuideNode(decision, 'Confirm'), hint: `点击“确认宣战”，与${force.name}开战` };
    if (panels.selected !== 'shili')
      return { node: bottomBar.getButton('shili'), hint: `${situation}\n点击“势力”，先向其宣战` };
    const forcePanel = panels.view as ForcePanelView | null;
    return {
      node: forcePanel?.revealWarButton(force) ?? null,
      hint: `先在此宣战，才能攻占${force.name}的领地`,
    };
  }

  private markCell(cell: WorldCell): GameNode {
    const [point] = listFreePoints(this.map, cell);
    const { camera, root } = this.map;
    const { x, y } = camera.mapPointToLocalPoint(point.x, point.y);
    this.mark ??= root.addChild(new GameNode('MainQuestCell'));
    return this.mark.setPosition(x, y).setSize(MARK_SIZE / camera.scale, MARK_SIZE / camera.scale);
  }
}
