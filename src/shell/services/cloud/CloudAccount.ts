import { isPlainObject } from '../../../base/fields';
import { tapTapBridge } from '../native/NativeBridge';
import { type NativeAnswer, NativeRequests } from '../native/NativeRequests';
import { TapTapAntiAddictionService } from '../TapTapAntiAddictionService';
import { type CloudArchiveEntry, normalizeCloudFile } from './CloudArchive';

/** A file that the native side has made, ready to be sent. */
export interface LocalFile {
  path: string;
  bytes: number;
  sha256: string;
}

const REQUEST_TIMEOUT_MS = 90_000;
/** The error code for a file that no longer exists. */
const ALREADY_GONE = 400002;

const requests = new NativeRequests({
  owner: 'TapTapCloudSaveService',
  subject: '云存档',
  callbackName: '__taptapCloudSaveCallback',
  timeoutMs: REQUEST_TIMEOUT_MS,
  unavailableMessage: 'TapTap 云存档暂时不可用',
  dropLateAnswer: removeAnsweredFiles,
});

function readPath(file: unknown): unknown {
  return isPlainObject(file) ? file.path : undefined;
}

/** Deletes the temporary files of an answer that arrived too late. */
function removeAnsweredFiles(answer: Record<string, unknown>): void {
  const parts = isPlainObject(answer.prepared) ? answer.prepared.parts : null;
  const files = Array.isArray(parts) ? parts : [];
  for (const path of [answer.tempPath, readPath(answer.file), ...files.map(readPath)]) {
    removeTemporaryFile(path);
  }
}

export function removeTemporaryFile(path: unknown): void {
  if (typeof path !== 'string' || !path) return;
  try {
    tapTapBridge.call('deleteCloudTemporaryFile', path);
  } catch (error) {
    console.warn('[TapTapCloudSaveService] 清理云存档临时文件失败', error);
  }
}

/** The cloud files of the account that was logged in when an operation began. */
export class CloudAccount {
  private constructor(private readonly id: string) {}

  static async open(): Promise<CloudAccount> {
    if (!TapTapAntiAddictionService.isRequired()) throw new Error('请在 Android 游戏中使用 TapTap 云存档');
    const gate = await TapTapAntiAddictionService.ensureAuthorized();
    if (!gate.allowed) throw new Error(gate.message || '请先完成 TapTap 登录');
    const id = CloudAccount.readId();
    if (!id) throw new Error('TapTap 登录状态无效，请重新登录');
    return new CloudAccount(id);
  }

  private static readId(): string {
    try {
      return tapTapBridge.readText('getTapAccountId');
    } catch (error) {
      console.warn('[TapTapCloudSaveService] 读取 TapTap 账号失败', error);
      return '';
    }
  }

  /** Throws if the player has switched accounts during the transfer. */
  ensureSame(): void {
    if (CloudAccount.readId() !== this.id) throw new Error('TapTap 登录账号已变化，本次云档操作终止');
  }

  ask(method: string, ...texts: string[]): Promise<NativeAnswer> {
    return requests.request(method, this.id, ...texts);
  }

  /** Throws with the answer's message, or with `failure` when it has none. */
  async demand(failure: string, method: string, ...texts: string[]): Promise<NativeAnswer> {
    const answer = await this.ask(method, ...texts);
    if (answer.ok) return answer;
    removeAnsweredFiles(answer);
    throw new Error(answer.message || failure);
  }

  /** Every file of the account as the cloud lists it, usable or not. */
  async listFiles(): Promise<unknown[]> {
    const { archives } = await this.demand('读取云存档列表失败', 'listCloudArchives');
    if (!Array.isArray(archives)) throw new Error('云存档列表返回不完整');
    return archives;
  }

  async listEntries(): Promise<CloudArchiveEntry[]> {
    return (await this.listFiles()).map(normalizeCloudFile);
  }

  /** Downloads to a temporary file. The native side verifies size and digest before it answers. */
  fetchFile(
    { uuid, fileId }: Pick<CloudArchiveEntry, 'uuid' | 'fileId'>,
    slotId: string,
    { bytes, sha256 }: Pick<LocalFile, 'bytes' | 'sha256'>,
    kind: 'manifest' | 'data',
    failure: string,
  ): Promise<NativeAnswer> {
    return this.demand(failure, 'downloadCloudFile', uuid, fileId, slotId, String(bytes), sha256, kind);
  }

  async deleteFile(uuid: string): Promise<void> {
    if (!uuid) throw new Error('云档文件编号无效');
    const { ok, message, errorCode } = await this.ask('deleteCloudArchive', uuid);
    if (!ok && errorCode !== ALREADY_GONE) throw new Error(message || '云档删除未完成');
  }
}
