/*
 * Builds the nodes of a story page once and then refills them from `StartStory` whenever the step
 * or an answer changes. `refreshView` sets the contents and ends with `applyStepLayout`, which
 * places them and can also run alone after a resize. Taps on answers change the story here, while
 * navigation taps are passed to the handlers. Which buttons are enabled is told from outside
 * through `updateInteractiveState`, and founding messages replace the page's text through
 * `message`.
 */
import { GameNode, type Graphics, type Label, Time, View } from '../../engine';
import { type Button, button, palette, shape, text } from '../../ui';
import { ChoiceArea } from './choices/ChoiceArea';
import { RulerNameArea } from './choices/RulerNameArea';
import { SectNameArea } from './choices/SectNameArea';
import type { StartStory } from './StartStory';
import { isIntroStep } from './StartStoryPages';
import { StoryIllustration } from './StoryIllustration';
import { layStory, type StoryPlace } from './StoryLayout';
import { StoryWords } from './StoryWords';

/** Fades the background, so that the text is readable and nothing behind the pictures draws the eye. */
const VEIL_OPACITY = 190 / 255;
/**
 * Measured between centres: with buttons 340 wide it leaves a gap of 60.
 */
const BUTTON_SPACING = 400;
/**
 * The buttons' own sound is off because the click belongs to `accept`, which plays it only for a
 * tap that counts.
 */
const NAVIGATION = { width: 340, height: 108, size: 38, sound: false } as const;

export type StoryAction = 'back' | 'next' | 'start' | 'skip';

export interface StoryHandlers {
  /** Whether a tap on this control is accepted now; if so, plays the click. */
  accept(control: GameNode): boolean;
  /**
   * Called for every tap these buttons report, without asking `accept` first; the control is
   * handed over so that the receiver can do so.
   */
  tapped(action: StoryAction, control: GameNode): void;
  /** Called when an answer or a name changes. */
  changed(): void;
}

/** Draws one page of the opening story: picture, text, answers and navigation. */
export class StoryPageView {
  /** The node that fades when the page is turned. */
  readonly page: GameNode;
  readonly illustration: StoryIllustration;
  /**
   * A sibling of `page` and not a child, so it stays in place while the page fades.
   */
  private readonly veil: Graphics;
  private readonly heading: GameNode;
  private readonly headingLabel: Label;
  private readonly words: StoryWords;
  private readonly choices: ChoiceArea;
  private readonly rulerArea: RulerNameArea;
  private readonly sectArea: SectNameArea;
  private readonly navigation: GameNode;
  /**
   * Has a place of its own because the layout puts Skip in a corner, away from the other buttons.
   */
  private readonly skipPlace: GameNode;
  private readonly buttons: Readonly<Record<StoryAction, Button>>;
  /** Replaces the page's text until the page is drawn again. */
  private message: string | null = null;

  constructor(
    parent: GameNode,
    private readonly story: StartStory,
    handlers: StoryHandlers,
  ) {
    const root = parent.addChild(new GameNode('StartSetupStoryRoot'));
    // Starts without a shape; `applyStepLayout` fits it to the window.
    this.veil = shape(root, () => {}, 0, 0, 'PaperVeil');
    this.page = root.addChild(new GameNode('StoryPageRoot'));
    this.illustration = new StoryIllustration(this.page);
    this.heading = this.page.addChild(new GameNode('StoryHeading'));
    this.headingLabel = text(this.heading, '', { style: 'label', color: palette.accent });
    // The two gold lines are 120 long and centred 150 to either side, so they run from 90 to 210
    // and leave the middle to the label.
    for (const side of [-1, 1]) {
      shape(this.heading, drawing => drawing.rect(-60, -1, 120, 2).fill(palette.gold, 0.7), side * 150);
    }
    this.words = new StoryWords(this.page);
    // Asks `accept` first, so a refused tap leaves the story untouched. The view is redrawn before
    // `changed` is called, because an answer can also open the variant page.
    const choose = (control: GameNode, index: number) => {
      if (!handlers.accept(control)) return;
      story.selectOption(index);
      this.refreshView();
      handlers.changed();
    };
    this.choices = new ChoiceArea(this.page, {
      choose: (index, card) => choose(card, index),
      // Reads the options at the moment of the tap, as they differ from page to page. With 12
      // variants a draw of 0.5 gives index 6.
      chooseRandomly: control =>
        choose(control, Math.floor(Time.random() * story.getCurrentOptions().length)),
    });
    this.rulerArea = new RulerNameArea(this.page, story, handlers);
    this.sectArea = new SectNameArea(this.page, story, handlers);

    this.navigation = this.page.addChild(new GameNode('StoryNavigation'));
    this.skipPlace = this.page.addChild(new GameNode('SkipPlace'));
    const add = (place: GameNode, action: StoryAction, name: string, style: object) => {
      // `style` is spread after the shared values and overrides them: Skip becomes 170 by 100
      // instead of 340 by 108.
      const made: Button = button(place, '', () => handlers.tapped(action, made.node), {
        ...NAVIGATION,
        ...style,
        name,
      });
      return made;
    };
    this.buttons = {
      back: add(this.navigation, 'back', 'BackButton', { kind: 'plain' }),
      next: add(this.navigation, 'next', 'NextButton', {}),
      start: add(this.navigation, 'start', 'StartGameButton', {}),
      skip: add(this.skipPlace, 'skip', 'SkipButton', { kind: 'plain', width: 170, height: 100, size: 32 }),
    };
    this.buttons.skip.setLabel('跳过');
  }

  refreshView(): void {
    const { story, buttons } = this;
    const { step } = story;
    const isIntro = isIntroStep(step);
    // Must be cleared before the layout below, which would otherwise show the old message in place
    // of the page's text.
    this.message = null;
    this.headingLabel.text = isIntro ? '新潮开山' : '开山令';
    // Not awaited: the rest of the page appears at once, and a picture that arrives after the page
    // has changed is dropped.
    void this.illustration.refreshIllustration(story.page);
    this.choices.show(story.getCurrentOptions(), story.getSelectedValueForStep());
    this.rulerArea.node.active = step === 'rulerName';
    this.sectArea.node.active = step === 'sectName';
    buttons.back.node.active = !isIntro;
    buttons.back.setLabel(story.choosingVariantRoot ? '返回灵根' : '上一步');
    buttons.next.node.active = step !== 'sectName';
    buttons.next.setLabel(story.getNextButtonText());
    buttons.start.node.active = step === 'sectName';
    buttons.start.setLabel('云开立宗');
    buttons.skip.node.active = !isIntro;
    // Comes last, because the buttons are spaced by which of them are active.
    this.applyStepLayout();
  }

  /** Also after every resize of the window. */
  applyStepLayout(): void {
    const { visibleWidth, visibleHeight } = View;
    this.veil.cover(visibleWidth, visibleHeight, palette.paper, VEIL_OPACITY);
    const { step, page } = this.story;
    // Depends on the step alone, so the variant page is laid out like the root page it covers.
    const layout = layStory(isIntroStep(step));
    put(this.heading, layout.heading);
    put(this.illustration.node, layout.illustration);
    put(this.words.node, layout.words);
    // The three areas can share one place: options exist only on question steps, and each name
    // area is active on its own step.
    for (const area of [this.choices, this.rulerArea, this.sectArea]) put(area.node, layout.answers);
    put(this.navigation, layout.navigation);
    put(this.skipPlace, layout.skip);
    this.words.show(page.title, this.message ?? page.body, layout);
    // Hidden buttons take no room. One button stands at 0, two at -200 and 200.
    const shown = this.navigation.children.filter(each => each.active);
    shown.forEach((each, index) => {
      each.x = (index - (shown.length - 1) / 2) * BUTTON_SPACING;
    });
  }

  updateInteractiveState(allowed: Readonly<Record<StoryAction, boolean>>): void {
    for (const [action, each] of Object.entries(this.buttons))
      each.setEnabled(allowed[action as StoryAction]);
    // Elsewhere the carving is emptied, since the label lies over every picture. It changes only
    // with this call, so it has to follow each change of the name.
    this.illustration.carve(this.story.step === 'sectName' ? this.story.getSectName() : '');
  }

  /** Reveals a narration page line by line. */
  tell(afterSeconds = 0): void {
    // Works on the lines already drawn, so `refreshView` must come first. Question pages keep
    // their text fully visible.
    if (isIntroStep(this.story.step)) this.words.tell(afterSeconds);
  }

  /** Shows the progress of the founding. */
  showFounding(news: string): void {
    // Set before the layout is applied, which is what puts it on the page.
    this.message = news;
    this.sectArea.node.active = false;
    this.applyStepLayout();
    this.buttons.start.setLabel('正在立宗…');
    this.updateInteractiveState({ back: false, next: false, start: false, skip: false });
  }

  /** Once the sect is founded the answers are fixed, and only a retry is offered. */
  showFailure(message: string, isFounded: boolean): void {
    this.message = message;
    if (isFounded) this.sectArea.node.active = false;
    this.applyStepLayout();
  }
}

function put(node: GameNode, { x, y, scale }: StoryPlace): void {
  node.setPosition(x, y).setScale(scale);
}
