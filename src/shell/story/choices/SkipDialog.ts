/*
 * Shows a popup in which one of the presets is chosen and confirmed. Taps pass through accept
 * before they take effect, and confirm hands out only the pursuit; the founding itself is the
 * owner's work. The owner reports back through showFounding and, if that fails, showFailure, which
 * makes the dialog usable again as far as the outcome permits.
 */
import { START_PURSUIT_NAMES } from '../../../core/save/StartSetupData';
import type { GameNode } from '../../../engine';
import { type Button, button, Popup, palette, text } from '../../../ui';
import { breakAtPauses } from '../breakAtPauses';
import { START_PRESETS, type StartPreset } from '../founding/StartPresets';
import { StoryCard } from './StoryCard';

const WIDTH = 900;
const HEIGHT = 1500;
const CARD = { width: 376, height: 168 };
const GAP = 26;
const FIRST_ROW = 300;
const SUMMARY = { y: -350, width: WIDTH - 140, height: 150, size: 32, lineHeight: 48 };
const LEAD = '系统会按所选宗旨，为前五项选择对应的最优答案。\n宗主姓名、性别与宗门名称仍会随机生成。';

interface Handlers {
  accept(control: GameNode): boolean;
  confirm(pursuit: string): void;
}

/** Offers six presets in place of the story. Each opening creates a new instance. */
export class SkipDialog {
  private readonly popup: Popup;
  private readonly cards = new Map<StartPreset, StoryCard>();
  private readonly summary;
  private readonly cancelButton: Button;
  private readonly confirmButton: Button;
  private selected: StartPreset | null = null;
  /**
   * Set once the sect is founded: cards and cancelling then no longer respond, while confirming
   * stays possible for another try.
   */
  private isFixed = false;

  constructor(owner: GameNode, handlers: Handlers) {
    this.popup = new Popup({
      width: WIDTH,
      height: HEIGHT,
      title: '选择开宗方案',
      ground: 'page',
      owner,
      closesOutside: false,
      // Wrapped in a function because cancel is declared further down; naming it directly here
      // would throw.
      escape: () => cancel(),
    });
    const { body } = this.popup;
    text(body, LEAD, { y: 510, width: WIDTH - 130, height: 110, wrap: true, style: 'body', lineHeight: 50 });
    // Two columns at x = -201 and 201, with rows 194 apart. Index 3 is the right card of the
    // second row, at y = 300 - 194 = 106.
    START_PRESETS.forEach((preset, index) => {
      const style = {
        ...CARD,
        name: `PlanCard_${preset.pursuit}`,
        x: (index % 2 === 0 ? -1 : 1) * ((CARD.width + GAP) / 2),
        y: FIRST_ROW - Math.floor(index / 2) * (CARD.height + GAP),
        caption: preset.label,
      };
      const card = new StoryCard(body, START_PURSUIT_NAMES[preset.pursuit]!, style, ({ node }) => {
        if (!this.isFixed && handlers.accept(node)) this.select(preset);
      });
      this.cards.set(preset, card);
    });
    this.summary = text(body, '', {
      ...SUMMARY,
      wrap: true,
      color: palette.jadeDeep,
      bold: true,
      name: 'PlanSummary',
    });
    const place = { y: -560, width: 340, height: 108, sound: false };
    const cancel = () => {
      if (!this.isFixed && handlers.accept(this.cancelButton.node)) this.popup.close();
    };
    const confirm = () => {
      if (this.selected && handlers.accept(this.confirmButton.node)) handlers.confirm(this.selected.pursuit);
    };
    this.cancelButton = button(body, '取消', cancel, {
      ...place,
      name: 'SkipCancelButton',
      x: -190,
      kind: 'plain',
    });
    this.confirmButton = button(body, '', confirm, { ...place, name: 'SkipConfirmButton', x: 190 });
    // Gives the summary and the confirm button their first texts, so both must exist by now.
    this.select(null);
    this.popup.open();
  }

  get isOpen(): boolean {
    return this.popup.isOpen;
  }

  /** While the sect is being founded nothing here can be changed. */
  showFounding(news: string): void {
    this.summary.text = news;
    this.confirmButton.setLabel('正在立宗…');
    this.confirmButton.setEnabled(false);
    this.cancelButton.setEnabled(false);
  }

  /** Once the sect is founded, only entering the world can be retried. */
  showFailure(message: string, isFounded: boolean): void {
    this.isFixed = isFounded;
    // Brings back the label and state of the confirm button that showFounding replaced. It also
    // rewrites the summary, so the message has to be set after it.
    this.select(this.selected);
    this.cancelButton.setEnabled(!isFounded);
    this.summary.text = breakAtPauses(message, SUMMARY.size, SUMMARY.width);
  }

  /**
   * The one place that changes the selection, keeping cards, summary and confirm button in step.
   * Null stands for no choice and disables confirming.
   */
  private select(preset: StartPreset | null): void {
    this.selected = preset;
    for (const [own, card] of this.cards) card.setSelected(own === preset);
    this.summary.text = preset?.summary ?? '请选择一种开宗方案';
    this.confirmButton.setLabel(preset ? '以此开局' : '请选择方案');
    this.confirmButton.setEnabled(preset !== null);
  }
}
