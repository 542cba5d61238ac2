import type { GameNode } from '../../../engine';
import { column, type Item, type Popup, PopupSlot, type PopupStyle, rebuildChildren } from '../../../ui';

export const PAGE_SIZE = { width: 920, height: 1640, ground: 'page' } as const;

/** One of the pages on which duties and supplies are set. */
export interface ConfigurationPage {
  /** The node name. Showing a page of the same name again keeps its scroll position. */
  readonly name: string;
  readonly title: string;
  readonly height?: number;
  readonly items: readonly Item[];
  /** Only for a page that follows the running game. */
  refresh?(): void;
  /** Leads to the page from which this one was opened, if nothing is lost by that. */
  back?(): void;
  /** Only for a page whose settings count once they are applied. */
  hasUnsavedChoices?(): boolean;
}

/** The deployment platform's one popup. Configuration pages of one height take turns in the same frame. */
export class DeploymentPopups extends PopupSlot {
  private shown: { popup: Popup; page: ConfigurationPage } | null = null;

  constructor(
    owner: GameNode,
    private readonly onClosed: () => void,
  ) {
    super(owner);
  }

  override openPopup(name: string, style: Omit<PopupStyle, 'owner' | 'onClosed'>): Popup {
    return super.openPopup(name, { ...style, onClosed: this.onClosed });
  }

  showPage(page: ConfigurationPage): void {
    const { name, title, height = PAGE_SIZE.height, items } = page;
    const last = this.shown?.popup;
    const popup =
      last?.isOpen && last.body.height === height
        ? last
        : this.openPopup('ConfigurationPopup', {
            ...PAGE_SIZE,
            height,
            title,
            hasUnsavedChoices: () => this.shown?.page.hasUnsavedChoices?.() ?? false,
            escape: () => {
              const { page, popup } = this.shown!;
              if (page.back) page.back();
              else popup.leave();
            },
          });
    this.shown = { popup, page };
    popup.setTitle(title);
    rebuildChildren(popup.content, () => column(popup.content, { name, gap: 16 }, items));
  }

  refreshPage(): void {
    if (this.shown?.popup.isOpen) this.shown.page.refresh?.();
  }
}
