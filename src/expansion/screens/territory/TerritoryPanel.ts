import { callGuarded } from '../../../base/guard';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { type PanelSize, type PanelView, PopupSlot } from '../../../ui';

const FRAME = { width: 940, height: 1600, ground: 'page' } as const;

type TerritoryView<Context> = PanelView<TerritoryViewContext & Context> & { hasUnsavedChoices?(): boolean };

export interface TerritoryViewContext extends PanelSize {
  /** Closes only this showing of the panel, never a later one. */
  close(): void;
}

/**
 * A modal page over the world map that holds the clock and closes with its owner. Every showing gets a new view, so it
 * starts with nothing chosen and nothing armed.
 */
export abstract class TerritoryPanel {
  private readonly slot: PopupSlot;

  constructor(
    owner: GameNode,
    private readonly name: string,
  ) {
    this.slot = new PopupSlot(owner);
  }

  protected open<Subject>(title: string, View: new () => TerritoryView<Subject>, subject: Subject): void {
    const { name } = this;
    const popup = this.slot.openPopup(name, {
      ...FRAME,
      title,
      hasUnsavedChoices: () => view.hasUnsavedChoices?.() ?? false,
      pause: () => GameTimeService.acquirePause(name),
    });
    const view = popup.content.addComponent(View);
    const { width, height } = popup.content;
    const context = { ...subject, width, height, close: () => popup.close() };
    callGuarded(name, each => each.init(context), view);
  }
}
