/*
 * Lets the player pick the founder's gender, portrait and name, and writes each into the shared
 * StartStory. Tapping a card selects its gender and also loads another portrait for it; a change
 * of gender draws a new name as well. Portraits load in the background, separately for each
 * gender, and changed tells the owner whenever the story has moved on.
 */
import { withDeadline } from '../../../base/withDeadline';
import { Assets, GameNode, Time } from '../../../engine';
import { DISCIPLE_PORTRAIT_SET_IDS, getPortraitSetPath } from '../../../members/generation/DisciplePortraits';
import { palette, text } from '../../../ui';
import { createRandomRulerName, drawOtherName, type RulerGender } from '../founding/StartNames';
import type { StartStory } from '../StartStory';
import { GenderCard } from './GenderCard';
import { NameField } from './NameField';

const GENDERS: readonly RulerGender[] = ['male', 'female'];
const CAPTIONS = { male: '男修', female: '女修' };
const CARD_X = 212;
const CARD_TOP = -56;
/** After this time the player may continue without the portrait, which still appears when it arrives. */
const MAX_WAIT_MS = 6000;

interface Handlers {
  /** Whether the tap is accepted; if so, plays the click. */
  accept(control: GameNode): boolean;
  changed(): void;
}

/** The founder's gender, portrait and name. Its top edge is at its origin. */
export class RulerNameArea {
  readonly node: GameNode;
  private readonly cards = {} as Record<RulerGender, GenderCard>;
  private readonly field: NameField;
  /** Incremented by every load, so that stale results are dropped. */
  private readonly rulerPortraitLoadVersions: Record<RulerGender, number> = { male: 0, female: 0 };

  constructor(
    parent: GameNode,
    private readonly story: StartStory,
    private readonly handlers: Handlers,
  ) {
    this.node = parent.addChild(new GameNode('RulerNameArea'));
    text(this.node, '选择性别 · 点击头像换一张', { y: -16, color: palette.inkSoft });
    const cardY = CARD_TOP - GenderCard.HEIGHT / 2;
    for (const gender of GENDERS) {
      const x = gender === 'male' ? -CARD_X : CARD_X;
      const select = (card: GameNode) => this.onRulerGenderSelected(gender, card);
      this.cards[gender] = new GenderCard(
        this.node,
        `GenderCard_${gender}`,
        CAPTIONS[gender],
        x,
        cardY,
        select,
      );
      // Runs only up to its first await here, so the loading flag is set at once, while the
      // handlers are first called after the constructor has finished.
      void this.loadRulerPortrait(gender, story.rulerPortraitSetIds[gender]);
    }
    this.field = new NameField(this.node, '宗主名', CARD_TOP - GenderCard.HEIGHT - 148, {
      changed: value => {
        story.rulerNameText = value;
        handlers.changed();
      },
      drawRandomly: control => {
        if (handlers.accept(control)) this.putRandomName();
      },
    });
    // Calls changed while the constructor is still running, so the owner may not hold this area
    // yet.
    this.putRandomName();
    this.refresh();
  }

  refresh(): void {
    for (const gender of GENDERS) this.cards[gender].setSelected(gender === this.story.selectedRulerGender);
  }

  private putRandomName(): void {
    const { story } = this;
    // The current name is passed in so that the button visibly changes it, as far as the limited
    // redraws allow.
    story.rulerNameText = drawOtherName(story.rulerNameText, () =>
      createRandomRulerName(Time.random, story.selectedRulerGender),
    );
    this.field.setText(story.rulerNameText);
    this.handlers.changed();
  }

  private onRulerGenderSelected(gender: RulerGender, card: GameNode): void {
    if (!this.handlers.accept(card)) return;
    const { story } = this;
    if (gender !== story.selectedRulerGender) {
      // Must precede the draw, which takes the given name from the list of the selected gender.
      story.selectedRulerGender = gender;
      this.putRandomName();
    }
    void this.loadRulerPortrait(gender, pickOtherSet(gender, story.rulerPortraitSetIds[gender]));
    this.refresh();
    this.handlers.changed();
  }

  private async loadRulerPortrait(gender: RulerGender, setId: string): Promise<void> {
    const { story } = this;
    // Remembered to find out, after the wait, whether the player has gone on to a later step.
    const { stepIndex } = story;
    const version = ++this.rulerPortraitLoadVersions[gender];
    const isLatest = () => this.node.isValid && version === this.rulerPortraitLoadVersions[gender];
    story.rulerPortraitLoading[gender] = true;
    const path = getPortraitSetPath(gender, setId, 'adult');
    const load = Assets.loadFrame(path);
    // Null means either that the time is up or that the load itself gave no picture. Awaiting the
    // same load again below tells the two apart.
    const promptFrame = await withDeadline(load, MAX_WAIT_MS, () => null);
    if (!isLatest()) return;
    // Cleared at the deadline even if the picture is still on its way; otherwise a slow load would
    // keep the flag set.
    story.rulerPortraitLoading[gender] = false;
    this.handlers.changed();
    const frame = promptFrame ?? (await load);
    // Checked again, since a newer load may have started or the node may have gone during the
    // second wait.
    if (!isLatest()) return;
    // Whoever has gone on without it has settled for the portrait on the card.
    if (!promptFrame && story.stepIndex > stepIndex && this.cards[gender].hasPortrait) return;
    if (frame) {
      this.cards[gender].setPortrait(frame);
      // The id is stored only together with its picture, so a failed or dropped load leaves the
      // story matching the card.
      story.rulerPortraitSetIds[gender] = setId;
    } else console.warn('[StartSetupController] 头像加载失败，保留当前头像:', path);
  }
}

function pickOtherSet(gender: RulerGender, current: string): string {
  const sets = DISCIPLE_PORTRAIT_SET_IDS[gender];
  const position = sets.indexOf(current);
  if (position < 0) return sets[0]!;
  // The step runs from 1 to length - 1, so it never lands on the current set if there are others.
  // With five sets, position 3 and a draw of 0.5, the step is 3 and the result is set 1. A single
  // set yields itself.
  const step = 1 + Math.floor(Time.random() * (sets.length - 1));
  return sets[(position + step) % sets.length]!;
}
