/*
 * Plays the main menu through its screen: the tests tap captions or nodes and read the visible
 * texts back. Saves live in a memory driver and scene changes are replaced by a spy, so the menu
 * stays on screen and StartSetupData shows what the next scene would receive. Games must be
 * written before openMenu, or be followed by SlotStore.noteChange and another reading of the
 * slots.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SaveFiles } from '../../core/save/files/SaveFiles';
import { serializeSaveText } from '../../core/save/files/SaveText';
import { GameSaveService } from '../../core/save/GameSaveService';
import { StartSetupData } from '../../core/save/StartSetupData';
import { SlotStore } from '../../core/save/slots/SlotStore';
import { MemoryTextDriver } from '../../core/storage/MemoryTextDriver';
import { Label, View } from '../../engine';
import { createTestSave, findNode, loadScene, play, readScreen, startEngine, tap } from '../../testing';
import type { CloudArchiveEntry } from '../services/cloud/CloudArchive';
import { TapTapCloudSaveService } from '../services/cloud/TapTapCloudSaveService';
import { NativeApplication } from '../services/native/NativeBridge';
import { TransitionManager } from '../transition/TransitionManager';

// Vitest moves this call above the imports, so the stubs are in place before any save code loads.
// Loading a game then creates no rosters.
vi.mock('../../world/rosters/ForceRosterRepository', () => ({
  ensureForceRostersInSave: () => {},
  ensureForceRostersInSaveSteps: function* () {},
  // A plain false, where the two stubs above return nothing or yield nothing.
  rehydrateForceRosterGroupReferences: () => false,
}));

/**
 * Replaced before each test, so no stored game passes from one test to the next.
 */
let driver: MemoryTextDriver;

/**
 * Writes the file directly, past the save service. The sections override parts of the test save,
 * and slotId comes last so that it always agrees with the file name.
 */
const putGame = (slotNumber: number, sectName: string, sections: object = {}) =>
  driver.writeText(
    `slots/slot_${slotNumber}.json`,
    serializeSaveText({ ...createTestSave({ sectName }), ...sections, slotId: `slot_${slotNumber}` }),
  );

const openMenu = async () => {
  await loadScene('MainMenuScene');
  await play();
};

beforeEach(() => {
  driver = new MemoryTextDriver();
  // The timers are fake, so waits and delays of the menu pass only when a test plays on.
  startEngine({ pictures: false, fakeTimers: true, storage: driver });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Resolves with true, which the menu takes for a successful change. Tests of failures replace it
  // later.
  vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
});
afterEach(() => {
  // This flag is static and would otherwise leave the cloud switched on for the tests that follow.
  NativeApplication.isAndroid = false;
});

describe('a new game', () => {
  it('begins with the mode and leads into the story, even without a picture', async () => {
    await openMenu();
    expect(readScreen()).not.toContain('继续游戏');
    await tap('开始游戏');
    // Going back resolves the choice with null, so no scene may be requested and the next tap must
    // open the page afresh.
    await tap('返回');
    expect(TransitionManager.closeThenLoadScene).not.toHaveBeenCalled();
    await tap('开始游戏');
    await tap('ChallengeMode');
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledWith('StartSetupScene');
    const { pendingGameMode, pendingSaveSlotId, result } = StartSetupData;
    // With no stored games the first free slot is slot_1. The result is null because the setup is
    // cleared before the new values are set.
    expect([pendingGameMode, pendingSaveSlotId, result]).toEqual(['challenge', 'slot_1', null]);
  });

  it('keeps waiting for the choice when the window becomes a wide one', async () => {
    await openMenu();
    await tap('开始游戏');
    // The wide window makes ModeSelection destroy its page and build the other one. The pending
    // choice must survive, so that a tap on the new button still answers it.
    View.setWindowSize(1920, 1080);
    await tap('踏入此途');
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledWith('StartSetupScene');
  });

  it('is preceded by a lasting warning where the browser denies storage', async () => {
    GameSaveService.startOver(new SaveFiles(() => driver));
    const warning = GameSaveService.getStorageWarning();
    await openMenu();
    expect(readScreen()).toContain(warning);
    await tap('开始游戏');
    await tap('返回');
    // Opening the mode page may put a loading hint in place of the warning. The empty hint that
    // follows has to bring the warning back.
    expect(readScreen()).toContain(warning);
  });

  it('needs a free slot', async () => {
    // Six games leave no free slot. The menu finds this out only after the mode is chosen, so the
    // test goes through the page and then checks that it is gone.
    for (let slot = 1; slot <= 6; slot++) await putGame(slot, '玄云宗');
    await openMenu();
    await tap('开始游戏');
    await tap('踏入此途');
    expect(readScreen()).toContain('存档已满，无法开始新游戏。请先在载入存档中删除一个存档。');
    expect(readScreen()).not.toContain('踏入此途');
  });
});

it('gives way to the player before it writes what closed pages have left', async () => {
  const fold = vi.spyOn(GameSaveService, 'foldDeltas');
  await openMenu();
  expect(fold).not.toHaveBeenCalled();
  // Four seconds take the clock past the three that the menu waits before folding.
  await play(4);
  expect(fold).toHaveBeenCalledTimes(1);
});

describe('continuing', () => {
  it('loads the last game and opens the world map', async () => {
    const candidate = { id: 'cand_8', seed: 8, spiritRootId: 'fire', age: 10 };
    // The candidate is stored so that the menu has a portrait to request along with the world map.
    await putGame(3, '太虚剑阁', { shanmen: { candidates: [candidate] } });
    await openMenu();
    await tap('继续游戏');
    expect(StartSetupData.result?.sectName).toBe('太虚剑阁');
    const [scene, options] = vi.mocked(TransitionManager.closeThenLoadScene).mock.calls[0]!;
    expect(scene).toBe('WorldMapPreview');
    expect(options?.additionalSpritePaths).toContain('textures/common/member_portraits/male/m004/teen2');
  });

  // A refused change resolves with false and a broken one rejects. Both must end in the same hint,
  // not in the text of the error.
  it.each([
    ['refused', () => Promise.resolve(false)],
    ['broken', () => Promise.reject(new Error('场景加载超时: WorldMapPreview'))],
  ])('shows an error when the scene change is %s, and can be retried', async (_what, change) => {
    await putGame(1, '玄云宗');
    await openMenu();
    vi.mocked(TransitionManager.closeThenLoadScene).mockImplementation(change);
    await tap('继续游戏');
    expect(readScreen()).toContain('场景加载失败，请重试。');
    await tap('继续游戏');
    // The second call shows that the menu is no longer busy after a failure; otherwise the tap
    // would be ignored.
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledTimes(2);
  });
});

describe('the slots', () => {
  const row = (number: number) => findNode(`SaveSlot${number}`)!;
  // The first two texts of a row are its title and the state of its local and cloud saves.
  const says = (number: number) => readScreen(row(number)).slice(0, 2);

  beforeEach(async () => {
    await putGame(1, '玄云宗');
    // Text cut off in the middle of a string cannot be parsed, so slot 2 stands for a damaged file
    // in this group.
    await driver.writeText('slots/slot_2.json', '{"half a game');
    await openMenu();
    await tap('载入存档');
  });

  it('describe their contents', () => {
    expect(says(1)[0]).toBe('1. 玄云宗');
    expect(says(2)).toEqual(['2. 读取失败', '本地：读取失败，可重试\n云端：仅安卓可用']);
    expect(says(3)).toEqual(['3. 空存档位', '本地：无\n云端：仅安卓可用']);
  });

  it('call a sect without a name as the rest of the game does', async () => {
    await putGame(3, '');
    // The slots were already read in beforeEach, and the file was written past the store, so the
    // store has to be told.
    SlotStore.noteChange();
    await openMenu();
    await tap('载入存档');
    expect(says(3)[0]).toBe('3. 玄云宗');
  });

  it('show in the panel why a damaged game cannot be loaded', async () => {
    await tap(findNode('LoadSlotButton', row(2))!);
    const hint = findNode('SavePanelHint')!.getComponent(Label)!;
    expect(hint.text).toBe('存档无法读取或校验未通过，现有文件已保留。');
    expect(TransitionManager.closeThenLoadScene).not.toHaveBeenCalled();
  });

  it('are deleted only after confirmation, and Continue disappears with the last game', async () => {
    await tap(findNode('DeleteSlotButton', row(1))!);
    expect(readScreen()).toContain('确定删除本地存档 1：玄云宗 吗？\n云端备份保留。');
    await tap('取消');
    expect(says(1)[0]).toBe('1. 玄云宗');
    await tap(findNode('DeleteSlotButton', row(1))!);
    await tap('确认删除');
    expect(says(1)[0]).toBe('1. 空存档位');
    expect(readScreen()).toContain('已删除本地存档 1，云端备份保留。');
    await tap('返回');
    // Slot 2 still holds its damaged file, which shows that an unreadable slot does not keep
    // Continue on screen.
    expect(readScreen()).not.toContain('继续游戏');
  });

  it('refer to the Android package for the cloud', async () => {
    await tap('载入存档');
    await tap(findNode('UploadCloudSaveButton', row(1))!);
    // The text is expected twice, so showing it in just one place fails the test.
    expect(readScreen().filter(text => text === '云存档仅限 Android 游戏包使用。')).toHaveLength(2);
  });
});

describe('the cloud', () => {
  // Holds just the fields these tests need, hence the cast. Both times are zero for slot 1, which
  // gives the unknown time in the overwrite question.
  const archive = (slotId: string, sectName: string, updatedAt: number) =>
    ({
      slotId,
      uuid: slotId,
      fileId: slotId,
      modifiedTime: 0,
      metadata: { sectName, updatedAt },
    }) as unknown as CloudArchiveEntry;
  // Searches inside the row, since the rows use the same button names.
  const button = (slot: number, name: string) => findNode(name, findNode(`SaveSlot${slot}`)!)!;

  beforeEach(async () => {
    // Must be set before the panel opens, or the service counts as unsupported and lists nothing.
    NativeApplication.isAndroid = true;
    vi.spyOn(TapTapCloudSaveService, 'listCloudArchives').mockResolvedValue([
      archive('slot_1', '玄云宗', 0),
      archive('slot_3', ' 云中旧梦 ', new Date(2026, 0, 2, 3, 4).getTime()),
    ]);
    await putGame(1, '玄云宗');
    await putGame(2, '太虚剑阁');
    await openMenu();
    await tap('载入存档');
  });

  it('asks for confirmation only before overwriting an archive', async () => {
    const upload = vi
      .spyOn(TapTapCloudSaveService, 'uploadSlot')
      .mockResolvedValue({ ok: true, value: { message: '存档2已上传到云端' } });
    // Slot 3 has no local game, so its title comes from the archive, with the surrounding spaces
    // trimmed. The date was built in local time, so the expected text holds in any time zone.
    expect(readScreen()).toEqual(expect.arrayContaining(['3. 云中旧梦', '本地：无\n云端：01-02 03:04']));
    await tap(button(1, 'UploadCloudSaveButton'));
    expect(readScreen()).toContain('云端已有存档1（未知时间）。确定用本地存档覆盖云端吗？');
    await tap('取消');
    expect(upload).not.toHaveBeenCalled();
    await tap(button(2, 'UploadCloudSaveButton'));
    expect(upload).toHaveBeenCalledWith('slot_2');
    expect(readScreen()).toContain('存档2已上传到云端');
  });

  it('restores a game that can be continued at once', async () => {
    // Removes the local games, so that Continue can come only from the restored one.
    await GameSaveService.deleteSaveSlot('slot_1');
    await GameSaveService.deleteSaveSlot('slot_2');
    vi.spyOn(TapTapCloudSaveService, 'downloadSlot').mockImplementation(async () => {
      // Stands in for the real download by writing the game itself; the menu then has to read the
      // slots again to notice it.
      await putGame(3, '云中旧梦');
      SlotStore.noteChange();
      return { ok: true, value: { message: '存档3已从云端恢复' } };
    });
    await tap(button(3, 'DownloadCloudSaveButton'));
    expect(readScreen()).toContain('存档3已从云端恢复');
    await tap('返回');
    expect(readScreen()).toContain('继续游戏');
  });

  it('shows an error when a deletion fails', async () => {
    // The message is empty on purpose: the hint must then fall back to the general text for
    // deletions.
    vi.spyOn(TapTapCloudSaveService, 'deleteSlot').mockRejectedValue(new Error(''));
    await tap(button(3, 'DeleteCloudSaveButton'));
    expect(readScreen()).toContain(
      '确定删除存档3（云中旧梦）的全部云端备份吗？\n删除后无法从云端恢复，本地存档保留。',
    );
    await tap('确认');
    expect(readScreen()).toContain('云存档删除失败，请刷新后重试。');
  });
});
