import { toWholeNumber } from '../../../base/rounding';
import { streamRecord } from './RecordSnapshot';
import { type SaveSummary, summarizeSave } from './SaveSlots';
import { EncodedText, getTextMark, recycleBytes } from './SaveText';
import type { SlotNotes } from './SlotNotes';
import { StaleWriteError } from './storeText';
import { createTextDelta, DeltaBase, type TextDelta } from './TextDelta';

type StoredText = string | EncodedText;

/** What a window found in a slot when it read it. */
export interface SlotSighting {
  writeToken: string | null;
  /** Null when there was no main file. */
  mainMark: string | null;
  /** The stored text that the record was read or rebuilt from. */
  text: string | null;
  /** When the record was saved, in wall-clock milliseconds; null when there was none. */
  storedAt: number | null;
}

export interface SlotWrite {
  text: StoredText;
  revision: number;
  summary: SaveSummary;
}

/**
 * What this window knows of one slot since it last read or wrote it. That decides whether it may write again, and lets
 * it store just the changes when the page is left.
 */
export class SlotSession {
  private readonly writeToken: string | null;
  /** The main files that may be replaced; undefined allows any. A write that failed may have been stored anyway. */
  private ownMarks: string[] | undefined;
  /** The last text known to be stored. While a write is under way, it is the main file or has become the backup. */
  private base: { mark: string; text: DeltaBase } | null = null;
  private leavingRevision = -1;
  /** When the newest stored state was saved. A record's own `updatedAt` also counts writes that have failed. */
  storedAt: number | null;

  /** Without a sighting, the session starts by replacing whatever the slot holds. */
  constructor(
    private readonly notes: SlotNotes,
    sighting?: SlotSighting,
  ) {
    this.writeToken = sighting ? sighting.writeToken : notes.read('writeToken');
    this.ownMarks = sighting && (sighting.mainMark === null ? [] : [sighting.mainMark]);
    this.storedAt = sighting?.storedAt ?? null;
    if (sighting?.text) this.keepBase(sighting.text);
  }

  /** `store` writes the text, unless the main file is a valid one with none of the given marks. */
  async write(
    { text, revision, summary }: SlotWrite,
    store: (ownMarks: readonly string[] | undefined) => Promise<void>,
  ): Promise<void> {
    if (!this.takeWriteToken()) throw new StaleWriteError();
    const mark = getTextMark(text);
    this.ownMarks?.push(mark);
    await store(this.ownMarks);
    this.ownMarks = [mark];
    this.keepBase(text);
    // A window that read the slot during the write has seen the old file with the new token.
    this.notes.renewWriteToken();
    if (this.leavingRevision > revision) return;
    this.notes.remove('delta');
    this.noteStored(summary);
  }

  /** Synchronously stores how the record differs from the last stored text. Returns false when that isn't possible. */
  writeOnLeaving(record: SaveSummary & { persistenceRevision?: number }): boolean {
    const { base } = this;
    if (!base || !this.takeWriteToken()) return false;
    const revision = toWholeNumber(record.persistenceRevision);
    const deltas: TextDelta[] = [];
    streamRecord(record, part => deltas.push(createTextDelta(base.text, part)));
    this.leavingRevision = revision;
    if (!this.notes.write('delta', { baseMark: base.mark, revision, steps: deltas.flat() })) {
      this.notes.write('unsaved', { revision, totalMonths: toWholeNumber(record.time?.totalMonths) });
      return false;
    }
    this.noteStored(summarizeSave(record));
    return true;
  }

  /** Frees the copy of the stored text, once another game is being played. */
  dropBase(): void {
    this.base = null;
  }

  private noteStored(summary: SaveSummary): void {
    this.storedAt = summary.updatedAt;
    this.notes.remove('unsaved');
    this.notes.write('summary', summary);
  }

  private takeWriteToken(): boolean {
    if (this.notes.isWrittenElsewhereSince(this.writeToken)) return false;
    this.notes.renewWriteToken();
    return true;
  }

  private keepBase(text: StoredText): void {
    if (!this.notes.isAvailable) {
      if (typeof text !== 'string') recycleBytes(text.bytes);
      return;
    }
    if (this.base) recycleBytes(this.base.text.bytes);
    const encoded = typeof text === 'string' ? new EncodedText(new TextEncoder().encode(text)) : text;
    this.base = { mark: getTextMark(text), text: new DeltaBase(encoded) };
    void this.base.text.prepareInSlices();
  }
}
