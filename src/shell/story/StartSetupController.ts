import { Component, GameNode, type Graphics, type Label, Time, tween, View } from '../../engine';
import { type Button, button, palette, shape, text } from '../../ui';
import { GameAudioService } from '../GameAudioService';
import { applyFullscreenNoBorder } from '../ScreenAdapter';
import type { StartSetupRecord } from '../StartSetupData';
import { TransitionManager } from '../TransitionManager';
import { ChoiceArea } from './ChoiceArea';
import { RulerNameArea } from './RulerNameArea';
import { SectFounding } from './SectFounding';
import { SectNameArea } from './SectNameArea';
import { SkipDialog } from './SkipDialog';
import { createPresetStartSetupResult } from './StartPresets';
import { StartStory } from './StartStory';
import { isIntroStep, START_STORY_PAGES } from './StartStoryPages';
import { StoryIllustration } from './StoryIllustration';
import { layStory, type StoryPlace } from './StoryLayout';

const EXIT_SECONDS = 0.28;
const ENTER_SECONDS = 0.32;
const BUTTON_SPACING = 400;
/** After so long the story goes on without the pictures that are still missing; they appear when they arrive. */
const LONGEST_PICTURE_WAIT_SECONDS = 5;

/** The opening story: eleven pages from a ruined shrine to a sect of one's own, and the skip past them. */
export class StartSetupController extends Component {
  worldMapSceneName = 'WorldMapPreview';
  storyIllustrationBasePath = 'textures/start/story';
  backgroundOpacity = 175;
  storyDimOpacity = 95;

  readonly story = new StartStory();
  private readonly founding = new SectFounding();
  /** A page is turning, or the sect is being founded: no tap counts. */
  private isTransitioning = false;
  private arePicturesReady = false;
  private stopResizing: (() => void) | null = null;

  private veil!: Graphics;
  private page!: GameNode;
  private illustration!: StoryIllustration;
  private heading!: GameNode;
  private headingLabel!: Label;
  private words!: GameNode;
  private titleLabel!: Label;
  private bodyLabel!: Label;
  private carvedName!: Label;
  private choices!: ChoiceArea;
  private rulerArea!: RulerNameArea;
  private sectArea!: SectNameArea;
  private buttons!: GameNode;
  private backButton!: Button;
  private nextButton!: Button;
  private startButton!: Button;
  private skipPlace!: GameNode;
  private skipButton!: Button;
  private skipDialog: SkipDialog | null = null;

  protected override onLoad(): void {
    applyFullscreenNoBorder();
  }

  protected override start(): void {
    const background = this.node.getChild('Background');
    if (background) background.opacity = this.backgroundOpacity;
    this.build();
    this.refreshView();
    this.stopResizing = View.onResized(() => this.applyStepLayout());
    if (TransitionManager.isActive()) this.page.opacity = 0;
    void this.illustration
      .preloadStoryIllustrations(Object.values(START_STORY_PAGES))
      .then(() => this.onStoryContentReady());
    this.scheduleOnce(() => this.onStoryContentReady(), LONGEST_PICTURE_WAIT_SECONDS);
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
  }

  private onStoryContentReady(): void {
    if (!this.isValid || this.arePicturesReady) return;
    this.arePicturesReady = true;
    this.page.opacity = 255;
    this.updateInteractiveState();
    TransitionManager.notifySceneReady('StartSetupScene');
  }

  // Building

  private build(): void {
    const root = this.node.addChild(new GameNode('StartSetupStoryRoot'));
    this.veil = shape(root, () => {}, 0, 0, 'PaperVeil');
    this.page = root.addChild(new GameNode('StoryPageRoot'));
    this.illustration = new StoryIllustration(this.page, this.storyIllustrationBasePath);
    this.buildWords();
    this.buildButtons();
    const accept = (control: GameNode) => this.accept(control);
    const changed = () => this.updateInteractiveState();
    this.choices = new ChoiceArea(this.page, {
      choose: (index, card) => this.answer(card, () => this.story.selectOption(index)),
      chooseRandomly: control =>
        this.answer(control, () =>
          this.story.selectOption(Math.floor(Time.random() * this.story.getCurrentOptions().length)),
        ),
    });
    this.rulerArea = new RulerNameArea(this.page, this.story, { accept, changed });
    this.sectArea = new SectNameArea(this.page, this.story, { accept, changed });
  }

  private buildWords(): void {
    this.heading = this.page.addChild(new GameNode('StoryHeading'));
    this.headingLabel = text(this.heading, '', { size: 30, color: palette.accent, bold: true });
    shape(this.heading, drawing => {
      for (const side of [-1, 1])
        drawing
          .moveTo(side * 90, 0)
          .lineTo(side * 210, 0)
          .stroke(palette.gold, 2, 0.7);
    });
    this.words = this.page.addChild(new GameNode('StoryWords'));
    this.titleLabel = text(this.words, '', {
      bold: true,
      width: 900,
      color: palette.inkDeep,
      name: 'PageTitle',
    });
    this.bodyLabel = text(this.words, '', {
      width: 960,
      height: 210,
      wrap: true,
      verticalAlign: 'top',
      name: 'PageBody',
    });
    this.carvedName = text(this.illustration.node, '', {
      x: 2,
      y: -70,
      size: 58,
      lineHeight: 62,
      bold: true,
      width: 80,
      height: 320,
      color: 0x4b4a44,
      name: 'CarvedName',
    });
  }

  private buildButtons(): void {
    this.buttons = this.page.addChild(new GameNode('StoryButtons'));
    const make = (
      parent: GameNode,
      name: string,
      caption: string,
      action: () => void,
      kind: 'primary' | 'plain',
    ) => button(parent, caption, action, { name, kind, width: 340, height: 108, size: 38, sound: false });
    this.backButton = make(this.buttons, 'BackButton', '上一步', () => this.onBackClick(), 'plain');
    this.nextButton = make(this.buttons, 'NextButton', '', () => this.onNextClick(), 'primary');
    this.startButton = make(
      this.buttons,
      'StartGameButton',
      '',
      () => void this.onStartGameClick(),
      'primary',
    );
    this.skipPlace = this.page.addChild(new GameNode('SkipPlace'));
    this.skipButton = button(this.skipPlace, '跳过', () => this.onSkipClick(), {
      name: 'SkipButton',
      width: 170,
      height: 88,
      kind: 'plain',
      size: 32,
      sound: false,
    });
  }

  // Showing the state

  private refreshView(): void {
    const { story } = this;
    const { step, page } = story;
    this.headingLabel.text = isIntroStep(step) ? '新潮开山' : '开山令';
    this.titleLabel.text = page.title;
    this.bodyLabel.text = page.body;
    void this.illustration.refreshIllustration(page);
    this.choices.show(story.getCurrentOptions(), story.getSelectedValueForStep());
    this.rulerArea.node.active = step === 'rulerName';
    this.sectArea.node.active = step === 'sectName';
    this.backButton.node.active = story.canGoBack();
    this.backButton.setLabel(story.choosingVariantRoot ? '返回灵根' : '上一步');
    this.nextButton.node.active = step !== 'sectName';
    this.nextButton.setLabel(story.getNextButtonText());
    this.startButton.node.active = step === 'sectName';
    this.startButton.setLabel('云开立宗');
    this.skipButton.node.active = !isIntroStep(step);
    this.applyStepLayout();
    this.updateInteractiveState();
  }

  private applyStepLayout(): void {
    const { visibleWidth, visibleHeight } = View;
    this.veil
      .clear()
      .rect(-visibleWidth / 2, -visibleHeight / 2, visibleWidth, visibleHeight)
      .fill(palette.paper, this.storyDimOpacity / 255);
    const layout = layStory(isIntroStep(this.story.step));
    put(this.heading, layout.heading);
    put(this.illustration.node, layout.illustration);
    put(this.words, layout.words);
    for (const area of [this.choices, this.rulerArea, this.sectArea]) put(area.node, layout.answers);
    put(this.buttons, layout.buttons);
    put(this.skipPlace, layout.skip);
    this.titleLabel.fontSize = layout.titleSize;
    this.titleLabel.lineHeight = layout.titleSize * 1.3;
    this.bodyLabel.fontSize = layout.bodySize;
    this.bodyLabel.lineHeight = layout.lineHeight;
    this.bodyLabel.node.y = -layout.titleSize / 2 - 34 - this.bodyLabel.node.height / 2;
    const shown = [this.backButton, this.nextButton, this.startButton].filter(each => each.node.active);
    shown.forEach((each, index) => {
      each.node.x = (index - (shown.length - 1) / 2) * BUTTON_SPACING;
    });
  }

  /** A turning page takes no taps, but its buttons keep their looks: they would only flicker. */
  private updateInteractiveState(): void {
    const { story } = this;
    const isFree = !this.founding.isFounded;
    this.backButton.setEnabled(isFree && this.arePicturesReady);
    this.nextButton.setEnabled(this.mayGoNext());
    this.startButton.setEnabled(this.mayStartGame());
    this.skipButton.setEnabled(isFree);
    this.carvedName.text = story.step === 'sectName' ? [...story.getSectName()].join('\n') : '';
  }

  private mayGoNext(): boolean {
    return this.arePicturesReady && this.story.canGoNext();
  }

  private mayStartGame(): boolean {
    return this.arePicturesReady && this.story.canStartGame();
  }

  // Taps

  /** Every tap that counts is heard; after the founding nothing counts but another try to enter the world. */
  private accept(control: GameNode, isAllowed = true, afterFounding = false): boolean {
    if (this.isTransitioning || !isAllowed || (this.founding.isFounded && !afterFounding)) return false;
    GameAudioService.playUiClickActionFeedback(control);
    return true;
  }

  private answer(control: GameNode, change: () => void): void {
    if (!this.accept(control)) return;
    change();
    this.refreshView();
  }

  private onNextClick(): void {
    if (this.accept(this.nextButton.node, this.mayGoNext())) this.turnPage(() => this.story.goNext());
  }

  private onBackClick(): void {
    if (this.accept(this.backButton.node, this.arePicturesReady)) this.turnPage(() => this.story.goBack());
  }

  private turnPage(change: () => void): void {
    this.isTransitioning = true;
    tween(this.page)
      .to(EXIT_SECONDS, { opacity: 0 }, 'quadIn')
      .call(() => {
        change();
        this.refreshView();
      })
      .to(ENTER_SECONDS, { opacity: 255 }, 'quadOut')
      .call(() => {
        this.isTransitioning = false;
      })
      .start();
  }

  private onSkipClick(): void {
    if (!this.accept(this.skipButton.node)) return;
    this.skipDialog = new SkipDialog(this.node, {
      accept: control => this.accept(control, true, true),
      confirm: pursuit => void this.enterWorldWithSetup(createPresetStartSetupResult(pursuit)),
      closed: () => this.updateInteractiveState(),
    });
  }

  private async onStartGameClick(): Promise<void> {
    if (!this.accept(this.startButton.node, this.mayStartGame(), true)) return;
    await this.enterWorldWithSetup(this.story.createSelectedStartSetupResult());
  }

  // Into the world

  private async enterWorldWithSetup(record: StartSetupRecord): Promise<void> {
    if (this.isTransitioning) return;
    this.isTransitioning = true;
    const dialog = this.skipDialog?.isOpen ? this.skipDialog : null;
    if (dialog) dialog.showWaiting();
    else this.showWaiting();
    const failure = await this.founding.enterWorld(record, this.worldMapSceneName);
    if (!this.isValid || failure === null) return;
    this.isTransitioning = false;
    this.refreshView();
    if (dialog) dialog.showFailure(failure, this.founding.isFounded);
    else this.bodyLabel.text = failure;
  }

  private showWaiting(): void {
    this.startButton.setLabel('正在立宗…');
    for (const each of [this.startButton, this.backButton, this.skipButton]) each.setEnabled(false);
  }
}

function put(node: GameNode, { x, y, scale }: StoryPlace): void {
  node.setPosition(x, y).setScale(scale);
}
