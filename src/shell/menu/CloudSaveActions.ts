/*
 * Connects the cloud buttons of the slot panel with the TapTap save service. A refresh fills the
 * map of archives by slot id, and the three requests work from that map: they check their
 * preconditions, ask where something would be overwritten or deleted, then do the work through
 * run, which turns exceptions into messages. Upload, download and delete need one successful
 * refresh first, because isLoaded stays false until then.
 */
import type { SaveSlotEntry } from '../../core/save/slots/listSlots';
import type { CloudArchiveEntry } from '../services/cloud/CloudArchive';
import { type CloudResult, TapTapCloudSaveService } from '../services/cloud/TapTapCloudSaveService';
import { type CloudState, getCloudSectName } from './describeSaveSlot';
import { formatSaveTime } from './formatSaveTime';
import type { SaveSlotPanel } from './SaveSlotPanel';

const ONLY_ON_ANDROID = '云存档仅限 Android 游戏包使用。';
const LISTING = '正在读取 TapTap 云存档…';

function messageOf(error: unknown, fallback: string): string {
  // An Error with an empty message also gets the fallback, so the player never sees a blank hint.
  return (error instanceof Error && error.message) || fallback;
}

/** The cloud actions of the slot panel: list, upload, download and delete. */
export class CloudSaveActions {
  /**
   * Keyed by slot id. A slot without a cloud archive has no entry.
   */
  private archives = new Map<string, CloudArchiveEntry>();
  private isLoading = false;
  private isLoaded = false;

  constructor(private readonly panel: SaveSlotPanel) {}

  get state(): CloudState {
    const { isLoading, isLoaded, archives } = this;
    // Hands out the map itself, not a copy. A refresh replaces the map, but a deletion changes it
    // in place.
    return { isSupported: TapTapCloudSaveService.isSupported(), isLoading, isLoaded, archives };
  }

  /** The panel's hint before any action. */
  get firstHint(): string {
    return TapTapCloudSaveService.isSupported() ? LISTING : ONLY_ON_ANDROID;
  }

  async refreshCloudArchives(): Promise<void> {
    if (!TapTapCloudSaveService.isSupported() || this.isLoading) return;
    const { panel } = this;
    this.isLoading = true;
    // Cleared before the first await, so requests made during the listing are refused. After a
    // failed listing it stays false until a later refresh succeeds.
    this.isLoaded = false;
    panel.showHint(LISTING);
    panel.refreshRows();
    try {
      const found = await TapTapCloudSaveService.listCloudArchives();
      this.archives = new Map(
        panel.slots.flatMap(({ slotId }) => {
          const archive = TapTapCloudSaveService.getArchiveForSlot(found, slotId);
          return archive ? [[slotId, archive]] : [];
        }),
      );
      this.isLoaded = true;
      panel.showHint('本地与云端存档同时保留，覆盖前会再次确认。');
    } catch (error) {
      this.archives = new Map();
      panel.showHint(messageOf(error, '读取 TapTap 云存档失败。'));
    } finally {
      // Must come before refreshRows, or the rows would be drawn as still loading.
      this.isLoading = false;
      panel.refreshRows();
    }
  }

  async requestCloudUpload(slot: SaveSlotEntry): Promise<void> {
    // Uploading needs a readable local game; an empty or unreadable slot is ignored without a
    // message.
    if (!this.checkSupport() || !slot.save || !this.isLoaded || this.panel.isBusy) return;
    const { slotNumber, slotId } = slot;
    const archive = this.archives.get(slotId);
    if (archive) {
      const time = TapTapCloudSaveService.getArchiveUpdatedAt(archive);
      // A time of zero means that none is known, so the question says so instead of showing a
      // meaningless date.
      const when = time > 0 ? formatSaveTime(time) : '未知时间';
      const question = `云端已有存档${slotNumber}（${when}）。确定用本地存档覆盖云端吗？`;
      if (!(await this.ask(question))) return;
    }
    await this.run('上传', `正在压缩并上传存档${slotNumber}…`, '云存档上传失败。', async () => {
      const result = await TapTapCloudSaveService.uploadSlot(slotId);
      this.tellResult(result);
      // The refresh catches its own errors, so a failed listing is not reported as a failed
      // upload.
      if (result.ok) await this.refreshCloudArchives();
    });
  }

  async requestCloudDownload(slot: SaveSlotEntry): Promise<void> {
    const { slotNumber, slotId } = slot;
    const archive = this.findUsableArchive(slotId);
    if (!archive) return;
    // Asks when the slot holds a game or an unreadable file. An empty slot has nothing to lose and
    // is filled at once.
    if (slot.save || slot.error !== undefined) {
      const question = slot.save
        ? `下载会用云端存档覆盖本地存档${slotNumber}，当前本地档会自动保留为备份。确定下载吗？`
        : `下载会替换槽位${slotNumber}中读取失败的本地存档。确定用云端存档恢复吗？`;
      if (!(await this.ask(question))) return;
    }
    await this.run('下载', `正在下载并校验存档${slotNumber}…`, '云存档下载失败。', async () => {
      const result = await TapTapCloudSaveService.downloadSlot(slotId, archive);
      this.tellResult(result);
      // Reads the local slots again, as the download has changed one of them.
      if (result.ok) await this.panel.readSlots();
    });
  }

  async requestCloudDelete({ slotNumber, slotId }: SaveSlotEntry): Promise<void> {
    const archive = this.findUsableArchive(slotId);
    if (!archive) return;
    const name = getCloudSectName(archive) || `存档${slotNumber}`;
    const question = `确定删除存档${slotNumber}（${name}）的全部云端备份吗？删除后无法从云端恢复，本地存档保留。`;
    if (!(await this.ask(question))) return;
    await this.run(
      '删除',
      `正在删除存档${slotNumber}的云端备份…`,
      '云存档删除失败，请刷新后重试。',
      async () => {
        const result = await TapTapCloudSaveService.deleteSlot(slotId);
        // Removed before the refresh, which keeps the old map until the new list arrives and would
        // show the deleted archive meanwhile.
        if (result.ok) this.archives.delete(slotId);
        await this.refreshCloudArchives();
        // Told last, because the refresh writes hints of its own. It refreshes even after a
        // refusal.
        this.tellResult(result);
      },
    );
  }

  private tellResult(result: CloudResult): void {
    this.panel.tell(result.ok ? result.value.message : result.reason);
  }

  private checkSupport(): boolean {
    const isSupported = TapTapCloudSaveService.isSupported();
    if (!isSupported) this.panel.tell(ONLY_ON_ANDROID);
    return isSupported;
  }

  private findUsableArchive(slotId: string): CloudArchiveEntry | undefined {
    // Only missing support is explained to the player; the other cases return undefined and the
    // request ends silently.
    if (!this.checkSupport() || !this.isLoaded || this.isLoading || this.panel.isBusy) return undefined;
    return this.archives.get(slotId);
  }

  private ask(question: string): Promise<boolean> {
    return this.panel.ask('云存档确认', question, '确认');
  }

  private run(action: string, progress: string, failure: string, work: () => Promise<void>): Promise<void> {
    return this.panel.runAlone(async () => {
      this.panel.showHint(progress);
      // The catch lies inside the action given to runAlone, so the failure is told before that
      // action ends.
      try {
        await work();
      } catch (error) {
        console.warn(`[MainMenuController] ${action}云存档失败。`, error);
        this.panel.tell(messageOf(error, failure));
      }
    });
  }
}
