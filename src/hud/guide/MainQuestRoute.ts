import { GameTimeService } from '../../core/time/GameTimeService';
import { findGuideNode, type GuidedPanel, type GuideTarget, waitWhile } from '../../ui';
import { worldSection } from '../../world/WorldSection';
import { getPlayerHeadquartersMapPoint } from '../../world/WorldState';
import { WorldMapFocusService } from '../../worldmap/services/WorldMapFocusService';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { isSectOrPeakScene, SECT_SCENE, WORLD_SCENE } from '../PeakTable';
import type { PanelId } from '../panels/PanelTable';
import { MainQuestGuide } from '../services/MainQuestGuide';
import type { LegacyActivity } from '../services/OpeningMainQuestSection';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';
import { getAwaitedActivity, isAwaitingMaterials } from '../services/quest/questMaterials';
import { findBreakthroughMember } from '../services/quest/questTarget';

/** The panel in which a step is done, and the hint while it opens. */
interface Destination {
  readonly panel: PanelId;
  readonly opening: string;
}

const FACILITIES: Readonly<Record<LegacyActivity, PanelId>> = {
  alchemy: 'alchemyRoom',
  refining: 'refiningRoom',
  talisman: 'talismanHall',
  formation: 'formationHall',
  training: 'trainingGround',
  herb_garden: 'herbGarden',
};

/** Null for the world map. */
function getDestination(): Destination | null {
  const activity = getAwaitedActivity();
  if (activity) return { panel: FACILITIES[activity], opening: '正在打开任务所需设施……' };
  switch (OpeningMainQuestService.getStep()) {
    case 'recruit_first_disciple':
      return { panel: 'shanmen', opening: '正在打开任务界面……' };
    case 'assign_first_disciple':
    case 'enable_peak_steward':
      return {
        panel: `${OpeningMainQuestService.getTargetPeak()!}PeakHall`,
        opening: '正在打开目标峰主殿……',
      };
    case 'visit_task_hall':
    case 'inspect_aid_request':
    case 'fulfill_aid_request':
    case 'deliver_aid_request':
      return { panel: 'renwutang', opening: '正在打开任务堂……' };
    case 'claim_adjacent_territory':
      return null;
    default:
      return { panel: 'chengyuan', opening: '正在打开成员界面……' };
  }
}

const isCultivating = () => findBreakthroughMember() === null;

/**
 * Leads the player through one step of the main quest: it opens the scene and the panel once for each run of the guide,
 * and then asks that panel for the next tap. Every scene's hub has its own, so a run continues after its scene change.
 */
export class MainQuestRoute {
  /** Set in the world scene, whose map answers for the step that needs no panel. */
  askMap: (() => GuideTarget) | null = null;
  private routedRevision = -1;
  private destination: Destination | null = null;
  private wait: GuideTarget | null = null;
  /** Set while the guide itself changes the scene. */
  private isTravelling = false;

  constructor(private readonly hub: HUDRootBottomNav) {}

  getTarget(): GuideTarget {
    if (!this.hub.isLoadingScene && this.routedRevision !== MainQuestGuide.revision) this.route();
    if (this.hub.isLoadingScene) {
      // A player who leaves the scene, perhaps during a wait, must not be pulled back by the next hub.
      if (!this.isTravelling) MainQuestGuide.stop();
      return { node: null, hint: '正在前往任务所在界面……' };
    }
    if (this.wait) return this.describeWait(this.wait);
    const target = this.search();
    if (!target.waiting) return target;
    this.wait = target;
    // An open panel holds the clock.
    this.hub.panels.hidePanelPreview();
    return this.describeWait(target);
  }

  private route(): void {
    const { panels, peaks, sceneName } = this.hub;
    this.routedRevision = MainQuestGuide.revision;
    this.destination = getDestination();
    this.wait = null;
    peaks.close();
    if (isAwaitingMaterials()) return;
    if (this.destination) {
      if (isSectOrPeakScene(sceneName)) panels.open(this.destination.panel);
      else void this.travel(SECT_SCENE);
      return;
    }
    const seat = getPlayerHeadquartersMapPoint(worldSection.state);
    if (seat && !WorldMapFocusService.focusCurrent(seat.x, seat.y, true))
      WorldMapFocusService.queuePending(seat);
    if (sceneName === WORLD_SCENE) panels.hidePanelPreview();
    else void this.travel(WORLD_SCENE);
  }

  private async travel(sceneName: string): Promise<void> {
    this.isTravelling = true;
    await this.hub.changeScene(sceneName, '主线任务', '任务界面打开失败，请重新点击主线任务重试');
    this.isTravelling = false;
    // The hub outlives only a change that has failed.
    if (this.hub.isValid) MainQuestGuide.stop();
  }

  private search(): GuideTarget {
    if (isAwaitingMaterials())
      return waitWhile(isAwaitingMaterials, '材料已经用尽，新的还在筹措。让时间继续，再点击主线查看');
    return this.destination ? this.searchPanel(this.destination) : this.askMap!();
  }

  private searchPanel({ panel, opening }: Destination): GuideTarget {
    const { selected, view } = this.hub.panels;
    if (selected === null && OpeningMainQuestService.getStep() === 'reach_foundation' && isCultivating())
      return waitWhile(isCultivating, '门中弟子正在修炼。让时间继续，待有人可以突破，再点击主线查看');
    if (selected === panel && view) return (view as typeof view & GuidedPanel).getMainQuestGuideTarget();
    // The player has left the panel, which ends the run.
    if (selected !== panel) MainQuestGuide.stop();
    return { node: null, hint: opening };
  }

  /** The clock stands still at first, and nothing else tells a new player how to start it. */
  private describeWait(wait: GuideTarget): GuideTarget {
    if (!wait.waiting?.()) return { ...wait, hint: '再次点击主线任务继续' };
    if (GameTimeService.speed > 0 || GameTimeService.getExactMonth() > 0) return wait;
    return {
      node: findGuideNode(this.hub.bottomBar.node, 'TimeSpeedHit_2'),
      hint: '点击，让时间流动',
    };
  }
}
