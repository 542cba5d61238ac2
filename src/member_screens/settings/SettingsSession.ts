import { succeededOrToast } from '../../core/log/succeededOrToast';
import type { GameNode } from '../../engine';
import {
  MemberSettingsService,
  type MemberSettingsTopic,
} from '../../growth/automation/MemberSettingsService';
import type { PeakId } from '../../members/peaks';
import { column, type Item, PAGE_WIDTH, PopupSlot, rebuildChildren, watchChoices } from '../../ui';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import { chooserPage, peakChooserPage } from './chooserPages';
import { combatPage } from './combatPage';
import { medicinePage } from './medicinePage';
import { gongfaPage, relationshipPage } from './sectWidePages';
import { talismanBulkPage, talismanPage } from './talismanPages';

const GAP = 20;

/** The topics whose rules are set by peak and rank. */
export type PeakTopic = Exclude<MemberSettingsTopic, 'gongfa'>;

/** A page is created whenever it is entered, so its own state starts afresh. */
export interface SettingsPage {
  readonly title: string;
  /** The items of the page's column. Called again after every edit, which must not change the height. */
  listItems(): readonly Item[];
  /** For choices that are not in the session's draft. */
  hasUnsavedChoices?(): boolean;
}

const PAGES = {
  chooser: chooserPage,
  peakChooser: peakChooserPage,
  medicine: medicinePage,
  talisman: talismanPage,
  talismanBulk: talismanBulkPage,
  combat: combatPage,
  gongfa: gongfaPage,
  relationship: relationshipPage,
};

type PageId = keyof typeof PAGES;

/** Where the page's button leads back to. The chooser's closes the dialog. */
const PARENTS: Readonly<Record<Exclude<PageId, 'chooser'>, PageId>> = {
  peakChooser: 'chooser',
  medicine: 'peakChooser',
  talisman: 'peakChooser',
  talismanBulk: 'talisman',
  combat: 'peakChooser',
  gongfa: 'chooser',
  relationship: 'chooser',
};

/** One opening of the settings dialog: its draft and the page it shows. Each page is a popup of its own height. */
export class SettingsSession {
  /** Shared by all pages: saving on one also saves the changes made on the others. */
  readonly draft = MemberSettingsService.createDraft();
  pageId: PageId = 'chooser';
  /** Where the peak chooser leads. */
  topic: PeakTopic = 'medicine';
  peak: PeakId = 'main';
  /** The page of rows in the medicine or talisman grid, from 0. */
  rowPage = 0;
  private readonly isDraftChanged = watchChoices(() => this.draft);
  private page!: SettingsPage;
  private readonly slot: PopupSlot;

  constructor(owner: GameNode) {
    this.slot = new PopupSlot(owner);
    this.show('chooser');
  }

  /** The node that holds the page; null once the dialog has closed. */
  get content(): GameNode | null {
    return this.slot.current?.content ?? null;
  }

  show(pageId: PageId): void {
    this.pageId = pageId;
    this.page = PAGES[pageId](this);
    openFittedPopup(this.slot, 'MemberSettings', this.page.title, this.page.listItems(), {
      width: PAGE_WIDTH,
      gap: GAP,
      hasUnsavedChoices: () => this.isDraftChanged() || this.hasPageChoices(),
      escape: () => {
        if (pageId === 'chooser' || this.hasPageChoices()) this.slot.current?.leave();
        else this.goBack();
      },
    });
  }

  goBack(): void {
    if (this.pageId === 'chooser') this.close();
    else this.show(PARENTS[this.pageId]);
  }

  private hasPageChoices(): boolean {
    return this.page.hasUnsavedChoices?.() ?? false;
  }

  /** Shows this peak's rules for the current topic. */
  showPeak(peak: PeakId): void {
    this.peak = peak;
    this.rowPage = 0;
    this.show(this.topic);
  }

  showRowPage(rowPage: number): void {
    if (rowPage === this.rowPage) return;
    this.rowPage = rowPage;
    this.build();
  }

  /** Returns a tap action that makes the change and builds the page again. It does nothing during a save. */
  edit(change: () => unknown): () => void {
    return () => {
      if (MemberSettingsService.isSaving()) return;
      change();
      this.build();
    };
  }

  /** The dialog stays open with its draft when the save fails. */
  async save(topic: MemberSettingsTopic): Promise<void> {
    if (MemberSettingsService.isSaving()) return;
    if (succeededOrToast(await MemberSettingsService.save(this.draft, topic))) this.close();
  }

  close(): void {
    this.slot.closePopup();
  }

  private build(): void {
    const { content, page } = this;
    if (content) rebuildChildren(content, () => column(content, { gap: GAP }, page.listItems()));
  }
}
