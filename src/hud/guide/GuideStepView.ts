import type { GameNode } from '../../engine';
import type { MemberPanelView } from '../../member_screens/MemberPanelView';
import { findAnchorX } from '../../ui';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { WORLD_SCENE } from '../PeakTable';
import { OpeningGuideService } from '../services/OpeningGuideService';
import type { GuideView } from './GuideView';
import { HintBox } from './HintBox';
import { Spotlight, type SpotlightAim } from './Spotlight';

/** Most waits end sooner, and then the text would only flash. */
const WAITING_TEXT_SECONDS = 0.5;
const LONGEST_WAIT_SECONDS = 8;

/** The member screen, once it is open and built. */
export function getMemberPanel({ panels }: HUDRootBottomNav): MemberPanelView | null {
  return panels.selected === 'chengyuan' ? (panels.view as MemberPanelView | null) : null;
}

/** Points at the one control that takes the opening guide on from this scene, and blocks all others. */
export class GuideStepView implements GuideView {
  private readonly spotlight: Spotlight;
  private readonly waitingText: HintBox;
  private waitedSeconds = 0;

  constructor(
    parent: GameNode,
    private readonly hub: HUDRootBottomNav,
  ) {
    this.spotlight = new Spotlight(parent);
    this.waitingText = new HintBox(parent, 'WaitingText');
  }

  update(deltaSeconds: number): void {
    const aim = this.findAim();
    this.spotlight.follow(aim, deltaSeconds);
    this.waitedSeconds = aim ? 0 : this.waitedSeconds + deltaSeconds;
    this.waitingText.node.active = this.waitedSeconds > WAITING_TEXT_SECONDS;
    if (this.waitingText.node.active) {
      this.waitingText.show('正在整理门中名册……');
      this.waitingText.node.x = findAnchorX();
    }
    if (this.waitedSeconds > LONGEST_WAIT_SECONDS) this.stopWaiting();
  }

  /** Null while the member screen or the peak master's entry isn't there yet. */
  private findAim(): SpotlightAim | null {
    const { sceneName, bottomBar, worldButton, panels } = this.hub;
    if (sceneName === WORLD_SCENE) {
      return { node: worldButton.node, margin: 14, isRound: true, hint: '点击“宗门”，进入山门' };
    }
    if (panels.selected !== 'chengyuan') {
      OpeningGuideService.restoreMembersNavigation();
      const node = bottomBar.getButton('chengyuan');
      return { node, margin: 18, isRound: true, hint: '点击“成员”，清点门中人手' };
    }
    const master = OpeningGuideService.getGuidePeakMaster();
    if (!master) OpeningGuideService.skipPeakMasterChoice();
    const node = master && getMemberPanel(this.hub)?.prepareOpeningGuideMemberTarget(master.id);
    return node ? { node, margin: 12, hint: `点击峰主 ${master.name}` } : null;
  }

  /** A screen that never came is closed for another try; one that doesn't list the peak master goes on without. */
  private stopWaiting(): void {
    if (getMemberPanel(this.hub)) OpeningGuideService.skipPeakMasterChoice();
    else this.hub.panels.hidePanelPreview();
  }
}
