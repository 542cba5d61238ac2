/*
 * Runs uploads, downloads and deletions against an in-memory cloud and checks the files left
 * there, the results and the messages for the player. Export and import of the game are mocked, so
 * no real save is read or replaced. Tests provoke trouble through `cloud.meddle`, which is handed
 * an answer and returns it, a changed one, or null for none. `cloud` and `updatedAt` are set
 * afresh before each test, and the clock is faked so that timeouts pass at once.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { refuse } from '../../../base/ActionResult';
import type { GameSave } from '../../../core/save/GameSave';
import { GameSaveService } from '../../../core/save/GameSaveService';
import { FakeCloud } from '../../../testing/fakes/FakeCloud';
import { PART_BYTES } from './CloudArchive';
import { TapTapCloudSaveService as CloudSaves } from './TapTapCloudSaveService';

let cloud: FakeCloud;
let updatedAt: number;

/**
 * Drops the 32-digit batch id, which leaves 'vl2_s2 p0' of a part's name; a name without such an
 * id, like 'morvel_slot_4', stays whole.
 */
const namesInCloud = () => cloud.files.map(({ name }) => name.replace(/_[0-9a-f]{32}_/, ' '));

/** Files of another game: they use up quota but belong to no archive. */
const fillCloud = (count: number, bytes: number) => {
  for (let index = 0; index < count; index++) {
    // The first file carries the whole size, so count and bytes can be set independently: 97 files
    // with 90,934,463 bytes are one file of that size and 96 empty ones.
    const saveSize = index === 0 ? bytes : 0;
    cloud.files.push({
      uuid: `other_${index}`,
      fileId: 'x',
      name: 'x',
      summary: '',
      extra: '',
      saveSize,
      modifiedTime: 1,
    });
  }
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  cloud = new FakeCloud();
  updatedAt = 1_700_000_000_000;
  vi.spyOn(GameSaveService, 'prepareCloudSaveExport').mockImplementation(async slotId => ({
    slotId,
    absolutePath: `saves/slots/${slotId}.json`,
    sourceChecksum: '0badcafe',
    schemaVersion: 92,
    persistenceRevision: 7,
    persistenceChecksum: 'deadbeef',
    updatedAt: updatedAt++,
    sectName: ' 玄云宗 ',
    rulerName: '沈无尘',
    totalMonths: 30,
  }));
  vi.spyOn(GameSaveService, 'importCloudSaveFromNativePath').mockImplementation(
    async (_slotId, path) => ({ updatedAt: path.length }) as GameSave,
  );
});

afterEach(() => {
  // Applies to failed transfers too: a temporary file that an operation caused must be gone by the
  // end of the test.
  expect([...cloud.temporaryFiles]).toEqual([]);
  cloud.leave();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

describe('an upload', () => {
  it('is one file, described by the save, and keeps the archive before it', async () => {
    const first = await CloudSaves.uploadSlot('slot_2');
    expect(first).toMatchObject({
      ok: true,
      value: { message: '存档2已上传到云端', archive: { saveSize: 1000 } },
    });
    // The blanks around the sect name are trimmed, and 30 months are two years and six months,
    // shown as year 2, month 7.
    expect(cloud.files[0]!.summary).toBe('玄云宗 · 仙元2年7月');
    expect(Object.entries(JSON.parse(cloud.files[0]!.extra)).slice(0, 4)).toEqual([
      ['cloudSlot', 'slot_2'],
      ['batchId', '1'.padStart(32, '0')],
      ['compressedBytes', 1000],
      ['schemaVersion', 92],
    ]);
    await CloudSaves.uploadSlot('slot_2');
    cloud.compressedBytes = PART_BYTES + 1;
    // Both start without waiting for each other, yet `inTurn` runs them one after the other, so
    // the files of slot_2 precede those of slot_1 below.
    await Promise.all([CloudSaves.uploadSlot('slot_2'), CloudSaves.uploadSlot('slot_1')]);
    // Of three uploads to slot_2 the first is gone, the second remains as the backup in one file,
    // and the third, a byte over the part size, takes two parts and a closing 'm' file.
    expect(namesInCloud()).toEqual([
      'vl2_s2 s',
      'vl2_s2 p0',
      'vl2_s2 p1',
      'vl2_s2 m',
      'vl2_s1 p0',
      'vl2_s1 p1',
      'vl2_s1 m',
    ]);
    const archives = await CloudSaves.listCloudArchives();
    expect(archives.map(({ slotId, saveSize }) => [slotId, saveSize])).toEqual([
      ['slot_2', 1000],
      ['slot_2', PART_BYTES + 1],
      ['slot_1', PART_BYTES + 1],
    ]);
    expect(CloudSaves.getArchiveForSlot(archives, 'slot_2')).toBe(archives[1]);
  });

  it('needs room for itself beside all that is there', async () => {
    cloud.compressedBytes = PART_BYTES + 1;
    // 97 files and the three of this upload make 100, which still fits; the refusals below come
    // from one byte more and, separately, from one file more.
    fillCloud(97, 90_934_463);
    expect(await CloudSaves.uploadSlot('slot_1')).toMatchObject({ ok: true });
    cloud.files = [];
    fillCloud(1, 90_934_464);
    expect(await CloudSaves.uploadSlot('slot_1')).toMatchObject({
      reason: expect.stringMatching(/^云端剩余空间或文件数量不足/),
    });
    cloud.files = [];
    fillCloud(98, 0);
    expect(await CloudSaves.uploadSlot('slot_1')).toMatchObject({ ok: false });
    // The cloud still holds 98 files, so this other message shows that the size of the export is
    // judged before the free room.
    cloud.compressedBytes = 100_000_001;
    expect(await CloudSaves.uploadSlot('slot_1')).toEqual(refuse('云档副本不完整，已有存档保留'));
  });

  it('that breaks off takes its parts away again and leaves the old archive', async () => {
    await CloudSaves.uploadSlot('slot_1');
    const before = namesInCloud();
    cloud.compressedBytes = PART_BYTES * 2;
    // The old file and the first new part make two, so reading back fails only once the second
    // part is stored and there are parts to take away again.
    cloud.meddle = (method, answer) =>
      method === 'downloadCloudFile' && cloud.files.length > 2 ? { ...answer, ok: false } : answer;
    expect(await CloudSaves.uploadSlot('slot_1')).toEqual(refuse('云档已上传但回读校验未完成，旧备份保留'));
    expect(namesInCloud()).toEqual(before);
  });

  it('says when older files could not be removed', async () => {
    await CloudSaves.uploadSlot('slot_1');
    await CloudSaves.uploadSlot('slot_1');
    // The third upload is the first with a file to remove, since the second keeps the first as its
    // backup. A failed removal changes the message but not the success.
    cloud.meddle = (method, answer) =>
      method === 'deleteCloudArchive' ? { ...answer, ok: false, errorCode: 500 } : answer;
    expect(await CloudSaves.uploadSlot('slot_1')).toMatchObject({
      value: { message: '存档1已上传到云端；旧备份清理未完成，仍占用云端空间' },
    });
  });
});

describe('a download', () => {
  it('puts the newest archive together and hands it to the saves', async () => {
    expect(await CloudSaves.downloadSlot('slot_3')).toEqual(refuse('存档3没有云端备份'));
    cloud.compressedBytes = PART_BYTES * 2 + 5;
    await CloudSaves.uploadSlot('slot_3');
    expect(await CloudSaves.downloadSlot('slot_3')).toMatchObject({
      ok: true,
      value: { message: '存档3已从云端恢复' },
    });
    const order = cloud.calls.find(texts => texts.includes('assemble'))!;
    expect(JSON.parse(order.at(-1)!).parts.map((part: { bytes: number }) => part.bytes)).toEqual([
      PART_BYTES,
      PART_BYTES,
      5,
    ]);
    const archives = await CloudSaves.listCloudArchives();
    expect(await CloudSaves.downloadSlot('slot_1', archives[0])).toEqual(refuse('云档槽位不匹配'));
    // `archives[0]` was listed while the part was still there, so the download itself has to
    // notice the gap; a new listing leaves the incomplete archive out.
    cloud.files = cloud.files.filter(({ name }) => !name.endsWith('p1'));
    expect(await CloudSaves.downloadSlot('slot_3', archives[0])).toEqual(
      refuse('云档分片缺失或批次不匹配，本地存档未覆盖'),
    );
    expect(await CloudSaves.listCloudArchives()).toEqual([]);
  });

  it('takes archives of the earlier form, which uploads leave alone', async () => {
    const file = { uuid: 'old', fileId: 'old', summary: '', extra: '{}', saveSize: 5, modifiedTime: 9 };
    cloud.files.push({ ...file, name: 'morvel_slot_4' });
    expect(await CloudSaves.downloadSlot('slot_4')).toMatchObject({ ok: true });
    await CloudSaves.uploadSlot('slot_4');
    expect(namesInCloud()).toEqual(['morvel_slot_4', 'vl2_s4 s']);
    cloud.files.push({ ...file, uuid: 'gone', name: 'morvel_slot_4' });
    cloud.meddle = (method, answer) => {
      // The answer still names the file while the cloud has already lost it, so `deleteSlot` asks
      // for the removal of something absent and must succeed all the same.
      if (method === 'listCloudArchives') cloud.files = cloud.files.filter(({ uuid }) => uuid !== 'gone');
      return answer;
    };
    expect(await CloudSaves.deleteSlot('slot_4')).toMatchObject({
      value: { message: '存档4的云端备份已删除，本地存档保留' },
    });
    expect(cloud.files).toEqual([]);
  });

  it('touches nothing when the player has changed the account meanwhile', async () => {
    await CloudSaves.uploadSlot('slot_1');
    cloud.meddle = (_method, answer) => {
      cloud.accountId = 'player_2';
      return answer;
    };
    expect(await CloudSaves.downloadSlot('slot_1')).toEqual(
      refuse('TapTap 登录账号已变化，本次云档操作终止'),
    );
    expect(GameSaveService.importCloudSaveFromNativePath).not.toHaveBeenCalled();
  });
});

describe('an answer', () => {
  it('that never comes ends as a failure, and what comes too late is cleaned up', async () => {
    await CloudSaves.uploadSlot('slot_1');
    let late: unknown;
    cloud.meddle = (method, answer) => {
      if (method !== 'downloadCloudFile') return answer;
      late = answer;
      return null;
    };
    const download = CloudSaves.downloadSlot('slot_1');
    await vi.advanceTimersByTimeAsync(90_000);
    expect(await download).toEqual(refuse('云存档请求超时，请检查网络后重试'));
    expect(cloud.temporaryFiles.size).toBe(1);
    // The timed-out id is still remembered, so this answer goes to `dropLateAnswer`, and the check
    // after each test shows that its file was removed.
    cloud.reply(late);
  });

  it('that comes twice or makes no sense does no harm', async () => {
    await CloudSaves.uploadSlot('slot_1');
    cloud.meddle = (_method, answer) => {
      for (const nonsense of ['{', 'null', '[]', { requestId: 1 }, { requestId: '999', tempPath: 'x' }]) {
        cloud.reply(nonsense);
      }
      queueMicrotask(() => cloud.reply(answer));
      return answer;
    };
    // Shows that the repeated answer did not delete the file. A failed expectation in here would
    // be caught by `answerFor` and come out as a refusal, which the `ok: true` below would reveal.
    vi.mocked(GameSaveService.importCloudSaveFromNativePath).mockImplementation(async (_slotId, path) => {
      expect(cloud.temporaryFiles.has(path)).toBe(true);
      return { updatedAt: 5 } as GameSave;
    });
    expect(await CloudSaves.downloadSlot('slot_1')).toMatchObject({
      ok: true,
      value: { importedUpdatedAt: 5 },
    });
  });

  it('is the same everywhere outside the application', async () => {
    cloud.leave();
    const message = '请在 Android 游戏中使用 TapTap 云存档';
    expect(await CloudSaves.uploadSlot('slot_1')).toEqual({ ok: false, reason: message });
    // Listing is not wrapped in `answerFor`, so it rejects where an upload returns a refusal.
    await expect(CloudSaves.listCloudArchives()).rejects.toThrow(message);
  });
});
