import { GameTimeService } from '../../core/time/GameTimeService';
import { BlockInput, GameNode, tween } from '../../engine';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import { isWindowOpen, releaseWith } from '../../ui';
import { fitNodeToVisibleSize } from '../../ui/ScreenAdapter';
import { HudPart } from '../HudPart';
import { WORLD_SCENE } from '../PeakTable';
import { MainQuestGuide } from '../services/MainQuestGuide';
import type { OpeningGuideStep } from '../services/OpeningGuideSection';
import { OpeningGuideService } from '../services/OpeningGuideService';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';
import { ClickGuideView } from './ClickGuideView';
import { type Dialogue, DialogueView } from './DialogueView';
import { GuideStepView, getMemberPanel } from './GuideStepView';
import type { GuideView } from './GuideView';
import { HintBox } from './HintBox';

const FADE_SECONDS = 0.3;
/** Just below the map's failure card, which is in the middle of the window. */
const FAILURE_HINT_Y = -230;

/** What the overlay should show now. It is built again only when the name changes. */
interface Mode {
  readonly name: string;
  readonly holdsClock: boolean;
  /** One dimmed view follows another without a fade, which would let the screen flash. */
  readonly isDimmed: boolean;
  build(parent: GameNode): GuideView;
}

/** Swallows all input, unseen, while the clouds part and the camera flies. */
const CINEMATIC: Mode = {
  name: 'GuideCinematicInputBlocker',
  holdsClock: true,
  isDimmed: false,
  build: parent => {
    parent.addComponent(BlockInput);
    return { update: () => fitNodeToVisibleSize(parent) };
  },
};

/**
 * Shows the opening guide, the main quest's dialogues and its click guide, above the hub and all popups. It decides no
 * step itself: on every frame it shows what the services' state calls for.
 */
export class OpeningGuideOverlay extends HudPart {
  private shown: { readonly mode: Mode; readonly node: GameNode; readonly view: GuideView } | null = null;

  /** True while the guide or a dialogue has the player's attention, so that notices wait. */
  get holdsClock(): boolean {
    return this.shown?.mode.holdsClock ?? false;
  }

  override refresh(): void {
    if (this.hub.sceneName !== WORLD_SCENE) OpeningGuideService.notifySectNavigationAccepted();
    this.update(0);
  }

  override update(deltaSeconds: number): void {
    const mode = this.chooseMode();
    if (mode?.name !== this.shown?.mode.name) this.show(mode);
    // Popups are added to the scene, on top.
    this.shown?.node.setSiblingIndex(Number.POSITIVE_INFINITY);
    this.shown?.view.update(deltaSeconds);
  }

  private show(mode: Mode | null): void {
    const previous = this.shown;
    this.shown = null;
    if (mode) {
      const node = this.hub.root.parent!.addChild(new GameNode(mode.name));
      if (mode.holdsClock) releaseWith(node, GameTimeService.acquirePause('OpeningGuideOverlay'));
      this.shown = { mode, node, view: mode.build(node) };
      if (!mode.isDimmed || !previous?.mode.isDimmed) {
        node.opacity = 0;
        tween(node).to(FADE_SECONDS, { opacity: 255 }).start();
      }
    }
    previous?.node.destroy();
  }

  private chooseMode(): Mode | null {
    const step = OpeningGuideService.getStep();
    if (step !== 'complete') return this.chooseGuideMode(step);
    if (OpeningMainQuestService.isMainQuestDialogueActive()) {
      return this.isSceneOpening() ? CINEMATIC : questDialogue();
    }
    if (!MainQuestGuide.isActive()) return null;
    return {
      name: `MainQuestGuide_${MainQuestGuide.revision}`,
      holdsClock: false,
      isDimmed: false,
      build: parent => new ClickGuideView(parent, this.hub),
    };
  }

  private chooseGuideMode(step: OpeningGuideStep): Mode {
    if (this.isSceneOpening()) return CINEMATIC;
    const isOnMap = this.hub.sceneName === WORLD_SCENE;
    if (isOnMap && OpeningGuideService.getWorldState() === 'failed') return this.mapFailure();
    // A loaded game opens on the map at any step, and is led back to the sect from there.
    const isTalking = isOnMap ? step === 'world_intro' : step === 'sect_intro' || step === 'member_intro';
    if (isTalking) return this.guideDialogue(step);
    return {
      name: 'GuideStep',
      holdsClock: true,
      isDimmed: true,
      build: parent => new GuideStepView(parent, this.hub),
    };
  }

  private isSceneOpening(): boolean {
    const isMapLoading =
      this.hub.sceneName === WORLD_SCENE && OpeningGuideService.getWorldState() === 'loading';
    return isMapLoading || TransitionManager.isActive();
  }

  /** Blocks nothing, so that the map's own offer of a retry can be taken. */
  private mapFailure(): Mode {
    return {
      name: 'GuideMapFailure',
      holdsClock: true,
      isDimmed: false,
      build: parent => {
        const box = new HintBox(parent, 'GuideHint');
        const update = () => {
          box.show('也可点击“宗门”，先进山门');
          box.node.setPosition(0, FAILURE_HINT_Y * this.hub.scale).active = !isWindowOpen();
        };
        return { update };
      },
    };
  }

  private guideDialogue(step: OpeningGuideStep): Mode {
    const findStrengthBadge = () => {
      const master = OpeningGuideService.getGuidePeakMaster();
      return (master && getMemberPanel(this.hub)?.getOpeningGuideStrengthTarget(master.id)) ?? null;
    };
    return dialogueMode(step, () => ({
      lines: OpeningGuideService.getDialogue(step),
      getSpeakerMember: OpeningGuideService.getSpeakerMember,
      findHighlight: findStrengthBadge,
      finish: () => OpeningGuideService.finishDialogue(step),
    }));
  }
}

function questDialogue(): Mode {
  return dialogueMode(OpeningMainQuestService.getStep(), () => ({
    lines: OpeningMainQuestService.getActiveDialogue(),
    getSpeakerMember: speaker => OpeningMainQuestService.getDialogueSpeakerMember(speaker),
    finish: () => OpeningMainQuestService.finishActiveDialogue(),
  }));
}

function dialogueMode(step: string, write: () => Dialogue): Mode {
  return {
    name: `GuideDialogue_${step}`,
    holdsClock: true,
    isDimmed: true,
    build: parent => new DialogueView(parent, write()),
  };
}
