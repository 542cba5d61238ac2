import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SaveFiles } from '../../core/save/files/SaveFiles';
import { serializeSaveText } from '../../core/save/files/SaveText';
import { createInitialGameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { StartSetupData } from '../../core/save/StartSetupData';
import { MemoryTextDriver } from '../../core/storage/MemoryTextDriver';
import { Assets, Engine, type GameNode, Input, Label, SceneDirector, View } from '../../engine';
import { createTestSetup } from '../../testing/createTestSetup';
import { FontManager } from '../../ui/FontManager';
import { type CloudArchiveEntry, TapTapCloudSaveService } from '../services/cloud/TapTapCloudSaveService';
import { NativeApplication } from '../services/native/NativeBridge';
import { TransitionManager } from '../transition/TransitionManager';
import { buildMainMenuScene } from './MainMenuScene';

vi.mock('../../world/rosters/ForceRosterRepository', () => ({
  ensureForceRostersInSave: () => {},
  ensureForceRostersInSaveSteps: function* () {},
  rehydrateForceRosterGroupReferences: () => false,
}));

let driver: MemoryTextDriver;

/** Frames with every answer between them, until all that was begun has ended. */
async function settle(seconds = 1): Promise<void> {
  for (let passed = 0; passed < seconds; passed += 0.05) {
    Engine.step(0.05);
    await vi.advanceTimersByTimeAsync(50);
  }
}

function* shownLabels(node: GameNode = SceneDirector.root): Generator<Label> {
  if (!node.active) return;
  const label = node.getComponent(Label);
  if (label?.text) yield label;
  for (const child of node.children) yield* shownLabels(child);
}

const texts = () => [...shownLabels()].map(label => label.text);

async function tap(what: string | GameNode): Promise<void> {
  const node =
    typeof what === 'string' ? [...shownLabels()].findLast(label => label.text === what)?.node : what;
  if (!node) throw new Error(`nothing says ${what}; there is ${texts().join(', ')}`);
  Input.tap(node);
  await settle();
}

const putGame = (slotNumber: number, sectName: string) =>
  driver.writeText(
    `slots/slot_${slotNumber}.json`,
    serializeSaveText(createInitialGameSave(createTestSetup({ sectName }), `slot_${slotNumber}`)),
  );

const openMenu = async () => {
  await SceneDirector.load('MainMenuScene');
  await settle();
};

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 7, 9, 5) });
  for (const method of ['info', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
  vi.spyOn(FontManager, 'ensureLoaded').mockResolvedValue(null);
  vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
  driver = new MemoryTextDriver();
  GameSaveService.startOver(new SaveFiles(() => driver));
  StartSetupData.clear();
  Engine.bootHeadless();
  SceneDirector.register('MainMenuScene', buildMainMenuScene);
});
afterEach(() => {
  SceneDirector.clear();
  View.setWindowSize(1080, 2400);
  vi.useRealTimers();
  vi.restoreAllMocks();
  NativeApplication.isAndroid = false;
});

describe('a new game', () => {
  it('begins with the mode and leads into the story, even without a picture', async () => {
    await openMenu();
    expect(texts()).not.toContain('继续游戏');
    await tap('开始游戏');
    await tap('返回');
    expect(TransitionManager.closeThenLoadScene).not.toHaveBeenCalled();
    await tap('开始游戏');
    await tap(
      SceneDirector.scene!.find('MainMenuRoot/GameModeSelection/ModeSelectionArtwork/ChallengeMode')!,
    );
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledWith('StartSetupScene');
    const { pendingGameMode, pendingSaveSlotId, result } = StartSetupData;
    expect([pendingGameMode, pendingSaveSlotId, result]).toEqual(['challenge', 'slot_1', null]);
  });

  it('keeps waiting for the choice when the window becomes a wide one', async () => {
    await openMenu();
    await tap('开始游戏');
    View.setWindowSize(1920, 1080);
    await tap('踏入此途');
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledWith('StartSetupScene');
  });

  it('needs a free slot', async () => {
    for (let slot = 1; slot <= 6; slot++) await putGame(slot, '玄云宗');
    await openMenu();
    await tap('开始游戏');
    await tap('踏入此途');
    expect(texts()).toContain('存档已满，无法开始新游戏。请先在载入存档中删除一个存档。');
    expect(texts()).not.toContain('踏入此途');
  });
});

describe('going on', () => {
  it('hands the last game over to the world', async () => {
    await putGame(3, '太虚剑阁');
    await openMenu();
    await tap('继续游戏');
    expect(StartSetupData.result?.sectName).toBe('太虚剑阁');
    const [scene, options] = vi.mocked(TransitionManager.closeThenLoadScene).mock.calls[0]!;
    expect(scene).toBe('WorldMapPreview');
    expect(options?.additionalSpritePaths).toContain('textures/common/member_portraits/female/f011/teen');
  });

  it.each([
    ['refused', () => Promise.resolve(false)],
    ['broken', () => Promise.reject(new Error('场景加载超时: WorldMapPreview'))],
  ])('says so when the way is %s, and can be tried again', async (_what, change) => {
    await putGame(1, '玄云宗');
    await openMenu();
    vi.mocked(TransitionManager.closeThenLoadScene).mockImplementation(change);
    await tap('继续游戏');
    expect(texts()).toContain('场景加载失败，请重试。');
    await tap('继续游戏');
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledTimes(2);
  });
});

describe('the slots', () => {
  const row = (number: number) => SceneDirector.scene!.find(`MainMenuRoot/Popup/Body/SaveSlot${number}`)!;
  const says = (number: number) => [...shownLabels(row(number))].slice(0, 2).map(label => label.text);

  beforeEach(async () => {
    await putGame(1, '玄云宗');
    await driver.writeText('slots/slot_2.json', '{"half a game');
    await openMenu();
    await tap('载入存档');
  });

  it('tell what lies in them', () => {
    expect(says(1)[0]).toBe('1. 玄云宗');
    expect(says(2)).toEqual(['2. 读取失败', '本地：读取失败，可重试\n云端：仅安卓可用']);
    expect(says(3)).toEqual(['3. 空存档位', '本地：无\n云端：仅安卓可用']);
  });

  it('say why a damaged game cannot be loaded, where the player looks', async () => {
    await tap(row(2).getChild('LoadSlotButton')!);
    const hint = SceneDirector.scene!.find('MainMenuRoot/Popup/Body/SavePanelHint')!.getComponent(Label)!;
    expect(hint.text).toBe('存档无法读取或校验未通过，现有文件已保留。');
    expect(TransitionManager.closeThenLoadScene).not.toHaveBeenCalled();
  });

  it('are emptied only after a question, and the last game takes "go on" with it', async () => {
    await tap(row(1).getChild('DeleteSlotButton')!);
    expect(texts()).toContain('确定删除本地存档 1：玄云宗 吗？\n云端备份保留。');
    await tap('取消');
    expect(says(1)[0]).toBe('1. 玄云宗');
    await tap(row(1).getChild('DeleteSlotButton')!);
    await tap('确认删除');
    expect(says(1)[0]).toBe('1. 空存档位');
    expect(texts()).toContain('已删除本地存档 1，云端备份保留。');
    await tap('返回');
    expect(texts()).not.toContain('继续游戏');
  });

  it('refer to the Android package for the cloud', async () => {
    await tap('载入存档');
    await tap(row(1).getChild('UploadCloudSaveButton')!);
    expect(texts().filter(text => text === '云存档仅限 Android 游戏包使用。')).toHaveLength(2);
  });
});

describe('the cloud', () => {
  const archive = (slotId: string, sectName: string, updatedAt: number) =>
    ({
      slotId,
      uuid: slotId,
      fileId: slotId,
      modifiedTime: 0,
      metadata: { sectName, updatedAt },
    }) as unknown as CloudArchiveEntry;
  const button = (slot: number, name: string) =>
    SceneDirector.scene!.find(`MainMenuRoot/Popup/Body/SaveSlot${slot}/${name}`)!;

  beforeEach(async () => {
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

  it('is asked before anything in it is overwritten, and not otherwise', async () => {
    const upload = vi
      .spyOn(TapTapCloudSaveService, 'uploadSlot')
      .mockResolvedValue({ ok: true, message: '存档2已上传到云端' });
    expect(texts()).toEqual(expect.arrayContaining(['3. 云中旧梦', '本地：无\n云端：01-02 03:04']));
    await tap(button(1, 'UploadCloudSaveButton'));
    expect(texts()).toContain('云端已有存档1（未知时间）。确定用本地存档覆盖云端吗？');
    await tap('取消');
    expect(upload).not.toHaveBeenCalled();
    await tap(button(2, 'UploadCloudSaveButton'));
    expect(upload).toHaveBeenCalledWith('slot_2');
    expect(texts()).toContain('存档2已上传到云端');
  });

  it('brings a game back that can be gone on with at once', async () => {
    await GameSaveService.deleteSaveSlot('slot_1');
    await GameSaveService.deleteSaveSlot('slot_2');
    vi.spyOn(TapTapCloudSaveService, 'downloadSlot').mockImplementation(async () => {
      await putGame(3, '云中旧梦');
      GameSaveService.noteSlotChange();
      return { ok: true, message: '存档3已从云端恢复' };
    });
    await tap(button(3, 'DownloadCloudSaveButton'));
    expect(texts()).toContain('存档3已从云端恢复');
    await tap('返回');
    expect(texts()).toContain('继续游戏');
  });

  it('says what went wrong', async () => {
    vi.spyOn(TapTapCloudSaveService, 'deleteSlot').mockRejectedValue(new Error(''));
    await tap(button(3, 'DeleteCloudSaveButton'));
    expect(texts()).toContain(
      '确定删除存档3（云中旧梦）的全部云端备份吗？\n删除后无法从云端恢复，本地存档保留。',
    );
    await tap('确认');
    expect(texts()).toContain('云存档删除失败，请刷新后重试。');
  });
});
