/*
 * Shows the save slots in a popup and runs what the player does with them. The slots and the busy
 * flag belong to the menu; the panel reads them afresh for each drawing. Opening reads the slots,
 * builds the popup unless it is open, fills the rows and then starts listing the cloud archives
 * without waiting for them. Loading and deleting go through runAlone, which redraws the rows when
 * the action starts and when it ends.
 */
import { GameSaveService } from '../../core/save/GameSaveService';
import type { SaveSlotEntry } from '../../core/save/slots/listSlots';
import type { GameNode, Label } from '../../engine';
import { button, column, confirm, grow, Popup, palette, rebuildChildren, text } from '../../ui';
import { CloudSaveActions } from './CloudSaveActions';
import { describeSaveSlot } from './describeSaveSlot';
import type { MainMenuController } from './MainMenuController';
import { saveSlotRow } from './saveSlotRow';

/** The six slots, opened from the launch menu: load a game, delete it, keep a copy of it in the cloud. */
export class SaveSlotPanel {
  /**
   * The panel is handed over while still under construction: popup, hint and list are set after
   * this line, so the receiver can keep the reference but not use those fields yet.
   */
  private readonly cloud = new CloudSaveActions(this);
  /**
   * Still holds the old popup after closing, as do hint and list their nodes. That is why the
   * methods below ask isOpen before they touch them.
   */
  private popup: Popup | null = null;
  private hint: Label | null = null;
  private list: GameNode | null = null;

  constructor(private readonly menu: MainMenuController) {}

  get slots(): readonly SaveSlotEntry[] {
    return this.menu.currentSlots;
  }

  get isBusy(): boolean {
    return this.menu.isBusy;
  }

  async show(): Promise<void> {
    await this.readSlots();
    // The menu may have been destroyed while the slots were being read, and the popup needs its
    // root as owner.
    if (!this.menu.isValid) return;
    // An open popup stays as it is and only gets new rows, so show also serves as a full refresh.
    if (!this.popup?.isOpen) this.build();
    this.refreshRows();
    void this.cloud.refreshCloudArchives();
  }

  hide(): void {
    this.popup?.close();
  }

  readSlots(): Promise<void> {
    return this.menu.readSlots();
  }

  refreshRows(): void {
    const { list } = this;
    if (this.popup?.isOpen && list) rebuildChildren(list, () => this.buildRows(list));
  }

  /** Uses the panel's own hint line, because the panel covers the menu's. */
  showHint(message: string): void {
    if (this.popup?.isOpen && this.hint) this.hint.text = message;
  }

  /** Shows the message in both hint lines, since the player may have closed the panel meanwhile. */
  tell(message: string): void {
    this.menu.showHint(message);
  }

  ask(title: string, question: string, yes: string, danger = false): Promise<boolean> {
    // What follows the question gets a line of its own.
    const lines = question.replace(/？(?=.)/, '？\n');
    return confirm({ title, text: lines, yes, danger, owner: this.menu.menuRoot });
  }

  /** Runs one action at a time for the whole menu, with the buttons dimmed meanwhile. */
  async runAlone(action: () => Promise<void>): Promise<void> {
    // Starts the action first and awaits it after the redraw, so that the rows are drawn while it
    // runs. Awaiting at once would leave the buttons undimmed.
    const done = this.menu.runAlone(action);
    this.refreshRows();
    await done;
    this.refreshRows();
  }

  /** An unreadable slot is tried again, and the failure is shown. */
  async loadSlot(slot: SaveSlotEntry): Promise<void> {
    // Neither a save nor an error means an empty slot. The dimmed button isn't relied on here.
    if (!slot.save && slot.error === undefined) return;
    await this.runAlone(async () => {
      const outcome = await this.menu.enterSavedGame('载入存档', () =>
        GameSaveService.loadSaveSlot(slot.slotId, { syncTime: true }),
      );
      // The save has gone since the list was read, so the list is read again.
      if (outcome !== 'missing') return;
      this.tell('该存档不存在。');
      await this.show();
    });
  }

  async deleteSlot({ slotNumber, slotId, save, error }: SaveSlotEntry): Promise<void> {
    // An unreadable slot can be deleted too; only an empty one is refused.
    if ((!save && error === undefined) || this.isBusy) return;
    const name = save ? save.setup.sectName || `存档${slotNumber}` : '读取失败的存档';
    const question = `确定删除本地存档 ${slotNumber}：${name} 吗？云端备份保留。`;
    if (!(await this.ask('删除存档', question, '确认删除', true))) return;
    await this.runAlone(async () => {
      // Names the step that is under way. Once the file is deleted, a failure can only concern the
      // new list, and the message must not say that the deletion failed.
      let trouble = '删除存档失败。';
      try {
        await GameSaveService.deleteSaveSlot(slotId);
        trouble = '存档列表读取失败，请重试。';
        await this.show();
        this.tell(`已删除本地存档 ${slotNumber}，云端备份保留。`);
      } catch (failure) {
        console.warn('[MainMenuController] 删除存档失败。', failure);
        this.tell(GameSaveService.getLoadErrorMessage(failure, trouble));
      }
    });
  }

  private build(): void {
    const popup = new Popup({
      title: '载入存档',
      ground: 'page',
      height: 1760,
      owner: this.menu.menuRoot,
    });
    column(popup.content, { gap: 18 }, [
      slot => {
        const style = { name: 'SavePanelHint', style: 'detail', height: 48, color: palette.accent } as const;
        this.hint = text(slot, this.cloud.firstHint, style);
      },
      grow(slot => {
        // Starts empty; refreshRows fills it once the popup is open.
        this.list = column(slot, { name: 'SaveSlots' }, []);
      }),
      slot =>
        button(slot, '返回', () => this.hide(), { name: 'CloseSavePanelButton', width: 320, kind: 'plain' }),
    ]);
    this.popup = popup.open();
  }

  private buildRows(list: GameNode): void {
    // Each row's actions hold the entry they were built from, so the rows must be rebuilt after
    // the slots are read again, or they would act on old entries.
    const rows = this.slots.map(entry =>
      grow(slot =>
        saveSlotRow(
          slot,
          `SaveSlot${entry.slotNumber}`,
          describeSaveSlot(entry, this.cloud.state),
          this.isBusy,
          {
            upload: () => void this.cloud.requestCloudUpload(entry),
            download: () => void this.cloud.requestCloudDownload(entry),
            load: () => void this.loadSlot(entry),
            deleteLocal: () => void this.deleteSlot(entry),
            deleteArchive: () => void this.cloud.requestCloudDelete(entry),
          },
        ),
      ),
    );
    column(list, { gap: 14 }, rows);
  }
}
