import type { StartSetupRecord } from '../../core/save/StartSetupData';
import { Component, type GameNode, tween, View } from '../../engine';
import { STORY_SCENE } from '../../hud/PeakTable';
import { applyFullscreenNoBorder } from '../../ui/ScreenAdapter';
import { GameAudioService } from '../GameAudioService';
import { TransitionManager } from '../transition/TransitionManager';
import { SkipDialog } from './choices/SkipDialog';
import { SectFounding } from './founding/SectFounding';
import { createPresetStartSetupResult } from './founding/StartPresets';
import { StartStory } from './StartStory';
import { START_STORY_PAGES } from './StartStoryPages';
import { type StoryAction, StoryPageView } from './StoryPageView';

const EXIT_SECONDS = 0.28;
const ENTER_SECONDS = 0.32;
/** After this time the story starts without the missing pictures; they appear when they arrive. */
const MAX_PICTURE_WAIT_SECONDS = 5;
/** The time until the scene transition has opened; the text should not start behind it. */
const CLOUDS_SECONDS = 1.3;

/** The opening story: eleven pages that lead from a ruined shrine to the founding, or a preset that skips them. */
export class StartSetupController extends Component {
  private readonly story = new StartStory();
  private readonly founding = new SectFounding();
  private view!: StoryPageView;
  private skipDialog: SkipDialog | null = null;
  /** Taps are ignored while a page turns or the sect is being founded. */
  private isTransitioning = false;
  private areIllustrationsReady = false;
  private stopResizing: (() => void) | null = null;

  protected override onLoad(): void {
    applyFullscreenNoBorder();
  }

  protected override start(): void {
    this.view = new StoryPageView(this.node, this.story, {
      accept: control => this.accept(control),
      tapped: (action, control) => this.onTapped(action, control),
      changed: () => this.updateInteractiveState(),
    });
    this.refreshView();
    this.stopResizing = View.onResized(() => this.view.applyStepLayout());
    // Hidden during the transition, so that pictures don't pop in one by one.
    if (TransitionManager.isActive()) this.view.page.opacity = 0;
    void this.view.illustration
      .preloadStoryIllustrations(Object.values(START_STORY_PAGES))
      .then(() => this.onStoryContentReady());
    this.scheduleOnce(() => this.onStoryContentReady(), MAX_PICTURE_WAIT_SECONDS);
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
  }

  private onStoryContentReady(): void {
    if (!this.isValid || this.areIllustrationsReady) return;
    this.areIllustrationsReady = true;
    this.view.page.opacity = 255;
    this.view.tell(TransitionManager.isActive() ? CLOUDS_SECONDS : 0);
    this.updateInteractiveState();
    TransitionManager.notifySceneReady(STORY_SCENE);
  }

  private refreshView(): void {
    this.view.refreshView();
    this.updateInteractiveState();
  }

  /** The actions available now. Once the sect is founded, only entering the world can be retried. */
  private get allowed(): Record<StoryAction, boolean> {
    const { story, areIllustrationsReady } = this;
    const isOpen = !this.founding.isFounded;
    return {
      back: isOpen && areIllustrationsReady,
      next: isOpen && areIllustrationsReady && story.canGoNext(),
      start: areIllustrationsReady && story.canStartGame(),
      skip: isOpen,
    };
  }

  /** A turning page ignores taps, but its buttons are not dimmed, which would flicker. */
  private updateInteractiveState(): void {
    this.view?.updateInteractiveState(this.allowed);
  }

  private accept(control: GameNode): boolean {
    if (this.isTransitioning) return false;
    GameAudioService.playUiClickActionFeedback(control);
    return true;
  }

  private onTapped(action: StoryAction, control: GameNode): void {
    if (!this.allowed[action] || !this.accept(control)) return;
    if (action === 'next') this.turnPage(() => this.story.goNext());
    else if (action === 'back') this.turnPage(() => this.story.goBack());
    else if (action === 'skip') this.showSkipConfirm();
    else void this.enterWorldWithSetup(this.story.createSelectedStartSetupResult());
  }

  private turnPage(change: () => void): void {
    this.isTransitioning = true;
    tween(this.view.page)
      .to(EXIT_SECONDS, { opacity: 0 }, 'quadIn')
      .call(() => {
        change();
        this.refreshView();
        this.view.tell();
      })
      .to(ENTER_SECONDS, { opacity: 255 }, 'quadOut')
      .call(() => {
        this.isTransitioning = false;
      })
      .start();
  }

  private showSkipConfirm(): void {
    this.skipDialog = new SkipDialog(this.node, {
      accept: control => this.accept(control),
      confirm: pursuit => void this.enterWorldWithSetup(createPresetStartSetupResult(pursuit)),
    });
  }

  private async enterWorldWithSetup(record: StartSetupRecord): Promise<void> {
    if (this.isTransitioning) return;
    this.isTransitioning = true;
    const shown = this.skipDialog?.isOpen ? this.skipDialog : this.view;
    const tell = (news: string) => shown.showFounding(news);
    const failure = await this.founding.enterWorld(record, tell);
    if (failure === null || !this.isValid) return;
    this.isTransitioning = false;
    this.refreshView();
    shown.showFailure(failure, this.founding.isFounded);
  }
}
