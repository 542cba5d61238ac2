/*
 * Lays out the options of a question as a grid of cards, with a panel below that explains the
 * selected one. It holds no selection itself: a tap goes out through the handlers as an index, and
 * the owner calls show again with the selected id. Cards are kept between calls and built anew
 * only when the number of options changes.
 */
import { GameNode } from '../../../engine';
import { type Button, button, FINGER_HEIGHT } from '../../../ui';
import type { StartSetupOption } from '../founding/StartSetupOptions';
import { BenefitPanel } from './BenefitPanel';
import { StoryCard } from './StoryCard';

interface Grid {
  columns: number;
  width: number;
  height: number;
  gap: number;
  size: number;
}

const SIX: Grid = { columns: 2, width: 456, height: 136, gap: 26, size: 38 };
const TWELVE: Grid = { columns: 3, width: 300, height: 98, gap: 16, size: 34 };
const PANEL_GAP = 36;

interface Handlers {
  choose(index: number, card: GameNode): void;
  chooseRandomly(control: GameNode): void;
}

/** The cards of a founding question with what the chosen one means; its top edge is at its origin. */
export class ChoiceArea {
  readonly node: GameNode;
  /**
   * The card at an index stands for the option at that index in the latest call of show.
   */
  private cards: StoryCard[] = [];
  private grid = SIX;
  private readonly panel: BenefitPanel;
  private readonly random: Button;

  constructor(
    parent: GameNode,
    private readonly handlers: Handlers,
  ) {
    this.node = parent.addChild(new GameNode('ChoiceArea'));
    this.panel = new BenefitPanel(this.node);
    this.random = button(this.node, '随机选择', () => handlers.chooseRandomly(this.random.node), {
      name: 'RandomVariantRootButton',
      width: 260,
      height: FINGER_HEIGHT,
      kind: 'plain',
      sound: false,
    });
  }

  show(options: readonly StartSetupOption[], selectedId: string | null): void {
    this.node.active = options.length > 0;
    if (options.length === 0) return;
    // Questions with equally many options share the cards; only titles and selection are replaced
    // below. New cards start with an empty title, so this must come before the loop.
    if (this.cards.length !== options.length) this.layCards(options.length);
    this.cards.forEach((card, index) => {
      const { id, title } = options[index]!;
      card.setTitle(title);
      card.setSelected(id === selectedId);
    });
    this.panel.show(options.find(option => option.id === selectedId));
  }

  private layCards(count: number): void {
    for (const card of this.cards) card.node.destroy();
    this.grid = count > 6 ? TWELVE : SIX;
    const { columns, width, height, gap, size } = this.grid;
    this.cards = Array.from({ length: count }, (_, index) => {
      // Columns are centred on x = 0 and rows run downwards from y = 0. In TWELVE, index 4 is
      // column 1 of row 1, so x is 0 and y is -49 - 114 = -163.
      const x = ((index % columns) - (columns - 1) / 2) * (width + gap);
      const y = -height / 2 - Math.floor(index / columns) * (height + gap);
      const style = { name: `OptionCard_${index}`, x, y, width, height, size };
      return new StoryCard(this.node, '', style, card => this.handlers.choose(index, card.node));
    });
    const rows = Math.ceil(count / columns);
    // Twelve cards fill four rows, which end at -4 * 98 - 3 * 16 = -440. Six cards fill three
    // rows, which end at -460.
    const bottom = -rows * height - (rows - 1) * gap;
    const offersChance = count > 6;
    this.random.node.active = offersChance;
    this.random.node.y = bottom - 22 - this.random.node.height / 2;
    const panelTop = offersChance
      ? this.random.node.y - this.random.node.height / 2 - 22
      : bottom - PANEL_GAP;
    this.panel.node.y = panelTop - BenefitPanel.HEIGHT / 2;
  }
}
