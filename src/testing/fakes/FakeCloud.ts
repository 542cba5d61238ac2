/*
 * Answers the game's cloud calls from memory, so that saves can be listed, uploaded, downloaded
 * and deleted without a network. A call recorded by the parent class reaches an entry of
 * `answers`; those made by `serve` do their work at once and send the result later through the
 * global callback. An upload goes through `operate`, which prepares parts and a manifest, and then
 * `store`, which adds the file that a download is checked against.
 */
import { getPartBytes, PART_BYTES } from '../../shell/services/cloud/CloudArchive';
import { FakeNativeApplication } from './FakeNativeApplication';

interface StoredFile {
  uuid: string;
  fileId: string;
  name: string;
  summary: string;
  extra: string;
  saveSize: number;
  modifiedTime: number;
  [field: string]: unknown;
}

/**
 * The digest is the text's length in hexadecimal: 26 characters give 62 zeros and `1a`. Texts of
 * equal length share a digest, so manifests that a test must tell apart need different lengths.
 */
const digestOf = (text: string) => text.length.toString(16).padStart(64, '0');

/** A fake cloud account behind the native bridge. Files are only sizes and digests; replies arrive in a microtask. */
export class FakeCloud extends FakeNativeApplication {
  files: StoredFile[] = [];
  /**
   * Paths leave this set only through `deleteCloudTemporaryFile`, so whatever remains was handed
   * out and not cleaned up.
   */
  readonly temporaryFiles = new Set<string>();
  accountId = 'player_1';
  compressedBytes = 1000;
  /** Lets a test change a reply, or drop it by returning nothing. */
  meddle: (method: string, answer: Record<string, unknown>) => unknown = (_method, answer) => answer;
  /**
   * One counter numbers temporary files, batches and stored files, so a file stored later also
   * gets a later `modifiedTime`.
   */
  private serial = 0;
  private readonly manifests = new Map<string, string>();

  constructor() {
    super();
    // These three answer directly with their return value; the methods below reply through the
    // callback.
    this.answers.queryState = () => 1;
    this.answers.getTapAccountId = () => this.accountId;
    this.answers.deleteCloudTemporaryFile = path => this.temporaryFiles.delete(path);
    this.serve('listCloudArchives', () => ({ archives: this.files }));
    this.serve('cloudFileOperation', (_slotId, operation, order) =>
      this.operate(operation!, JSON.parse(order!)),
    );
    this.serve('uploadCloudFile', (...texts) => ({ archive: this.store(...texts) }));
    this.serve('deleteCloudArchive', uuid => this.remove(uuid!));
    this.serve('downloadCloudArchive', () => ({ tempPath: this.makeTemporaryFile('earlier') }));
    this.serve('downloadCloudFile', (uuid, _fileId, _slotId, bytes, sha256, kind) => {
      const file = this.files.find(stored => stored.uuid === uuid);
      // For an unknown file the size comparison is already false, so `extra` is not parsed. The
      // size arrives as text and must be converted first.
      const isRight = file?.saveSize === Number(bytes) && JSON.parse(file.extra).sha256 === sha256;
      if (!isRight) return { ok: false, message: '云档文件校验未通过' };
      return kind === 'manifest'
        ? { text: this.manifests.get(sha256!) }
        : { tempPath: this.makeTemporaryFile('part') };
    });
  }

  reply(answer: unknown): void {
    this.send('__taptapCloudSaveCallback', answer);
  }

  private serve(method: string, work: (...texts: string[]) => Record<string, unknown>): void {
    this.answers[method] = (requestId, _account, ...texts) => {
      // The result of `work` is spread last, so its `ok: false` replaces the default. The work is
      // done even if `meddle` drops the answer: an upload without a reply still leaves its file in
      // `files`.
      const answer = this.meddle(method, { requestId, ok: true, ...work(...texts) });
      if (answer) queueMicrotask(() => this.reply(answer));
    };
  }

  private makeTemporaryFile(kind: string): string {
    const path = `cache/${kind}_${++this.serial}`;
    this.temporaryFiles.add(path);
    return path;
  }

  private operate(operation: string, order: Record<string, unknown>): Record<string, unknown> {
    if (operation === 'assemble') return { tempPath: this.makeTemporaryFile('save') };
    if (operation === 'manifest') {
      const text = String(order.text);
      const sha256 = digestOf(text);
      this.manifests.set(sha256, text);
      return { file: { path: this.makeTemporaryFile('manifest'), bytes: text.length, sha256 } };
    }
    const { compressedBytes } = this;
    const batchId = (++this.serial).toString(16).padStart(32, '0');
    // The count rounds up: one byte more than `PART_BYTES` gives two parts.
    const parts = Array.from({ length: Math.ceil(compressedBytes / PART_BYTES) }, (_, index) => ({
      path: this.makeTemporaryFile('upload'),
      bytes: getPartBytes(compressedBytes, index),
      sha256: digestOf(`part ${index} of ${batchId}`),
    }));
    return { prepared: { batchId, sha256: digestOf(batchId), compressedBytes, parts } };
  }

  private store(name = '', summary = '', extra = ''): StoredFile {
    const uuid = `file_${++this.serial}`;
    // An `extra` that isn't JSON throws here, out of the native call itself, because `serve` works
    // before it queues the reply.
    const saveSize = JSON.parse(extra).fileBytes as number;
    const modifiedTime = 1_700_000_000 + this.serial;
    const file = { uuid, fileId: `id_${uuid}`, name, summary, extra, saveSize, modifiedTime };
    this.files.push(file);
    return file;
  }

  private remove(uuid: string): Record<string, unknown> {
    // This must be looked up before the filter, which removes the evidence.
    const isThere = this.files.some(file => file.uuid === uuid);
    this.files = this.files.filter(file => file.uuid !== uuid);
    return isThere ? {} : { ok: false, errorCode: 400002, message: 'not found' };
  }
}
