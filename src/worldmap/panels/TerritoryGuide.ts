/*
 * Works out which spot to light and which hint to show so that the player wins a first cell beside
 * the sect. Each request looks at the present state afresh: open dispatch popups come first, then
 * teams already away, then the cell card on show, and last the best course among the neighbours.
 * That course leads to a cell on the map, to another panel, or to a wait for the next months. The
 * list of neighbours is cached for some frames, while their visibility is tested on each request.
 * The neighbour last judged on its card is remembered for the envoy popup that may follow.
 */
import type { ForcePanelView } from '../../diplomacy/screens/forces/ForcePanelView';
import { GameNode, SceneDirector, Time } from '../../engine';
import { getMemberPanel } from '../../hud/guide/GuideStepView';
import { MEANWHILE, waitMonthly } from '../../hud/guide/waitMonthly';
import type { HUDRootBottomNav } from '../../hud/HUDRootBottomNav';
import {
  getAvailablePower,
  getTruceMonths,
  listNeighbours,
  mustDeclareWar,
  type Neighbour,
} from '../../hud/services/quest/firstTerritory';
import {
  chooseCellCourse,
  chooseTerritoryCourse,
  type Talks,
  type TerritoryCourse,
} from '../../hud/services/quest/territoryCourse';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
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

/** The guide asks several times a second, which would cost a phone too much time for all the trial battles. */
const WEIGHING_FRAMES = 40;

/**
 * A hint without any node to light.
 */
const advise = (hint: string): GuideTarget => ({ node: null, hint, free: true });

function comparePower({ holderName, power, rival }: Neighbour): string {
  // Against a rival two figures are given, its total power and the part that can arrive in time to
  // defend; otherwise the holder's power alone.
  const enemy = rival
    ? `${holderName}总战力 ${formatNumber(rival.power)}，赶得及来守的 ${formatNumber(power)}`
    : `${holderName}战力 ${formatNumber(power)}`;
  return `${enemy}，本宗 ${formatNumber(getAvailablePower())}`;
}

/**
 * A neighbour without an outlook gets the power comparison alone, with no colon left hanging.
 */
const describeAttack = (neighbour: Neighbour) =>
  [comparePower(neighbour), neighbour.outlook?.text].filter(Boolean).join('：');

function describeTalks({ neighbour, approachName, price, chance }: Talks): string {
  const cost = price > 0 ? `需灵石 ${formatNumber(price)}` : '不花灵石';
  return `可派使者“${approachName}”${neighbour.holderName}，${cost}，有 ${chance}% 可能谈成`;
}

function describeSaving(talks: Talks): string {
  // With a price of 500 and 320 in stock, the text adds that 180 are missing. At zero or below,
  // the plain offer is enough.
  const missing = talks.price - EconomyRepository.getLingShi();
  return missing > 0 ? `${describeTalks(talks)}，还差灵石 ${formatNumber(missing)}` : describeTalks(talks);
}

/** Why the sect can only wait for this neighbour. */
function describeDelay(neighbour: Neighbour, talks?: Talks): string {
  // A running truce is named first, even when talks are passed in as well.
  const months = getTruceMonths(neighbour);
  if (months > 0) return `与${neighbour.holderName}停战未满，还有 ${months} 个月`;
  return talks ? describeSaving(talks) : '眼下也没有肯谈的邻居';
}

type WaitingCourse = Extract<TerritoryCourse, { kind: 'save' | 'wait' }>;

/**
 * Saving has a known goal and a number of months. Otherwise the weakest neighbour is described,
 * and a missing outlook is reported as having nobody able to march.
 */
function describeWait(course: WaitingCourse, weakest?: Neighbour): string {
  if (course.kind === 'save')
    return `${describeSaving(course.talks)}，约 ${course.months} 个月可攒够。\n${MEANWHILE}`;
  if (!weakest?.outlook) return `眼下没有能出征的门人。\n${MEANWHILE}`;
  return `邻地里最弱的${describeAttack(weakest)}。\n${describeDelay(weakest, course.talks)}。\n${MEANWHILE}`;
}

/** Whether a team or an envoy is away to win a cell. */
function isTeamOut(): boolean {
  return TaskRepository.getActiveRuntimeView().some(task => isKind(task, 'conquest', 'negotiation'));
}

/** The main quest's next tap towards the sect's first new cell, on the best course that there is. */
export class TerritoryGuide implements GuidedPanel {
  /** An invisible node for the spotlight to follow; taps pass through it to the map. */
  private mark: GameNode | null = null;
  /**
   * The cached result of the costly weighing. An end frame of 0 makes the first request fill it.
   */
  private weighing: { neighbours: Neighbour[]; validUntilFrame: number } = {
    neighbours: [],
    validUntilFrame: 0,
  };
  /** The neighbour whose card was shown last. */
  private partner: Neighbour | null = null;

  constructor(
    private readonly map: WorldMapTilePreview,
    private readonly hub: HUDRootBottomNav,
  ) {}

  /**
   * The order of the checks matters: an open dispatch popup has to win over the card and the map,
   * or the hint would point away from the step that the player is on.
   */
  getMainQuestGuideTarget(): GuideTarget {
    if (!this.map.canFocus) return advise('正在前往任务所在界面……');
    const army = findInPopups('WorldConquestDispatchPanel');
    if (army) return { node: army, hint: '选择出征成员，查看敌方战力，再点击确认征服' };
    const { isVisible, selectedCell } = this.map.panels.info;
    // Skipped while a card is open, so that the card's cell is still judged although a team is
    // away.
    if (!isVisible && isTeamOut()) return waitWhile(isTeamOut, '门人已经出发。让时间继续，等候消息');
    const neighbours = this.listNeighbours();
    const envoy = findInPopups('WorldLocalNegotiationDispatchPanel');
    if (envoy) {
      // Weighs the remembered neighbour again, as the best approach may have changed since the
      // card was shown. Without a neighbour, or when talks are no longer the course, the hint
      // leaves the approach out.
      const course = this.partner && chooseCellCourse(this.partner);
      const approach = course?.kind === 'talk' ? `以“${course.talks.approachName}”交涉，` : '';
      return { node: envoy, hint: `选择一名使者，${approach}再确认派遣` };
    }
    const shown = neighbours.find(({ cell }) => cell === selectedCell);
    if (shown) return this.judgeCell(shown);
    if (isVisible || neighbours.length === 0) {
      return advise('点击与宗门领地相邻的地块，按地块提示探索、征服并占领；可自由拖动地图');
    }
    // Relies on the check above: the list is not empty here, so its first entry exists and can
    // stand for the weakest.
    return this.follow(chooseTerritoryCourse(neighbours), neighbours[0]);
  }

  private listNeighbours(): Neighbour[] {
    // A list weighed at frame 100 serves through frame 139 and is renewed at frame 140.
    if (Time.frameCount >= this.weighing.validUntilFrame) {
      // A small cell can lie wholly under the sect's marker.
      const neighbours = listNeighbours(cell => listFreePoints(this.map, cell).length === 0);
      this.weighing = { neighbours, validUntilFrame: Time.frameCount + WEIGHING_FRAMES };
    }
    // The markers grow over the cells when the map is zoomed out.
    return this.weighing.neighbours.filter(({ cell }) => listFreePoints(this.map, cell).length > 0);
  }

  private judgeCell(shown: Neighbour): GuideTarget {
    // The two sides are the node names that the cell card gives to its buttons: negotiation sits
    // on the left, conquest on the right.
    const find = (side: string) => findGuideNode(SceneDirector.scene, `WorldCellAction${side}`);
    const course = chooseCellCourse(shown);
    if (!course) return advise(`${describeAttack(shown)}。点击别处，回到地图`);
    // Stored just for cells with a course, so that the envoy popup can later name the approach for
    // this one.
    this.partner = shown;
    if (course.kind === 'talk')
      return { node: find('Left'), hint: `${describeTalks(course.talks)}。点击“交涉”` };
    // War is declared in another panel, so the player is first told to leave the card.
    return mustDeclareWar(shown)
      ? advise(`这是${shown.holderName}的领地，须先宣战。点击别处，回到地图`)
      : { node: find('Right'), hint: '确认这是与宗门领地相邻的地块，再点击征服' };
  }

  private follow(course: TerritoryCourse, weakest: Neighbour): GuideTarget {
    const { panels, bottomBar, worldButton } = this.hub;
    // Handled before the test for an open panel, because these steps lead through the member
    // panel, which must not be closed. Until that panel supplies a target of its own, the light
    // stays on the button that opens it.
    if (course.kind === 'breakthrough' || course.kind === 'pill') {
      const hint = course.kind === 'pill' ? '给门人服用修炼丹' : '让门人突破';
      return (
        getMemberPanel(this.hub)?.getMainQuestGuideTarget() ?? {
          node: bottomBar.getButton('chengyuan'),
          hint: `攻打邻地还没有把握，先壮大宗门。\n点击“成员”，${hint}`,
        }
      );
    }
    // Also ahead of that test, since the declaration happens inside a hub panel.
    if (course.kind === 'attack' && mustDeclareWar(course.neighbour)) return this.leadToWar(course.neighbour);
    if (panels.selected) return advise('关闭面板，回到地图');
    switch (course.kind) {
      case 'attack': {
        const risk = course.neighbour.outlook?.chance === 'even' ? '，败了会有死伤，可以一搏' : '，可以一战';
        return this.pointAt(course.neighbour, `${describeAttack(course.neighbour)}${risk}`);
      }
      case 'talk':
        return this.pointAt(course.talks.neighbour, describeTalks(course.talks));
      case 'recruit':
        return { node: worldButton.node, hint: '居所还有空位，先收些弟子。\n点击“宗门”，去山门看看' };
      // Just save and wait are left at this point, which is what the parameter type of wait
      // demands. A new kind of course without its own case would fail to compile here.
      default:
        return this.wait(course, weakest);
    }
  }

  private pointAt({ cell }: Neighbour, hint: string): GuideTarget {
    return { node: this.markCell(cell), hint: `${hint}。\n点击这块地` };
  }

  private wait(course: WaitingCourse, weakest: Neighbour): GuideTarget {
    // The callback chooses the course anew. It gives fresh text while waiting is still best, null
    // once something can be done, and the last hint when no neighbour is visible to judge by.
    return waitMonthly(describeWait(course, weakest), lastHint => {
      const neighbours = this.listNeighbours();
      // On a map that is zoomed out, markers may cover all of them.
      if (neighbours.length === 0) return lastHint;
      const next = chooseTerritoryCourse(neighbours);
      return next.kind === 'save' || next.kind === 'wait' ? describeWait(next, neighbours[0]) : null;
    });
  }

  /**
   * Tests the steps from last to first: the confirmation, then the wrong panel, then the
   * declaration button. That way the light follows the player forward and falls back when a panel
   * is closed.
   */
  private leadToWar(neighbour: Neighbour): GuideTarget {
    const { panels, bottomBar } = this.hub;
    // The assertion holds as long as mustDeclareWar is true just for neighbours that have a rival.
    const { force } = neighbour.rival!;
    const decision = findInPopups('DiplomacyDecision');
    if (decision)
      return { node: findGuideNode(decision, 'Confirm'), hint: `点击“确认宣战”，与${force.name}开战` };
    if (panels.selected !== 'shili')
      return {
        node: bottomBar.getButton('shili'),
        hint: `${describeAttack(neighbour)}。\n点击“势力”，先向其宣战；此后对方也会来攻`,
      };
    // The cast rests on the test above, which lets nothing but the shili panel through.
    const forcePanel = panels.view as ForcePanelView | null;
    return {
      node: forcePanel?.revealOperation(force, 'declareWar') ?? null,
      hint: `先在此宣战，才能攻占${force.name}的领地`,
    };
  }

  private markCell(cell: WorldCell): GameNode {
    // Needs a cell with at least one free point, which the filter in listNeighbours ensures for
    // its results. With none, point would be undefined and the next lines would throw.
    const [point] = listFreePoints(this.map, cell);
    const { camera, root } = this.map;
    const { x, y } = camera.mapPointToLocalPoint(point.x, point.y);
    this.mark ??= root.addChild(new GameNode('MainQuestCell'));
    // Dividing by the scale cancels the map's zoom: at a scale of 0.5 the node is 160 units wide
    // and still covers 80 on the screen.
    return this.mark.setPosition(x, y).setSize(MARK_SIZE / camera.scale, MARK_SIZE / camera.scale);
  }
}
