import { Input } from '../../../engine';
import { PopupSlot } from '../../../member_screens/PopupSlot';
import { column, type Item, type Popup, rebuildChildren } from '../../../ui';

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
}

/** The deployment platform's one popup. Configuration pages of one height take turns in the same frame. */
export class DeploymentPopups extends PopupSlot {
  private shown: { popup: Popup; page: ConfigurationPage } | null = null;

  showPage(page: ConfigurationPage): void {
    const { name, title, height = PAGE_SIZE.height, items } = page;
    const last = this.shown?.popup;
    const popup =
      last?.isOpen && last.body.height === height
        ? last
        : this.openPopup('ConfigurationPopup', { ...PAGE_SIZE, height, title });
    this.shown = { popup, page };
    popup.setTitle(title);
    rebuildChildren(popup.content, () => column(popup.content, { name, gap: 16 }, items));
  }

  /** Skipped while a finger is on the page, since a rebuild would swallow the tap or end the drag. */
  refreshPage(): void {
    const { shown } = this;
    if (shown?.popup.isOpen && Input.pressesOn(shown.popup.root).length === 0) shown.page.refresh?.();
  }
}
