/*
 * Plays the opening story through its real scene, by tapping texts and reading the screen, and
 * then checks which games were stored. Storage is an in-memory driver, time is faked and moves on
 * through `play` and `tap`, and pictures and the change of scene are replaced by spies. The
 * helpers lead to a given page, so a test can start where its own subject begins. The main
 * subjects are quick double taps, failures before and after the game has been written, and
 * portraits that arrive late.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { StartSetupData } from '../../core/save/StartSetupData';
import { MemoryTextDriver } from '../../core/storage/MemoryTextDriver';
import { Assets, EditBox, Frame, Input, Label, Sprite } from '../../engine';
import { findShown, loadScene, play, readScreen, startEngine, tap } from '../../testing';
import { TransitionManager } from '../transition/TransitionManager';

vi.mock('../../world/rosters/ForceRosterRepository', () => ({
  ensureForceRostersInSave: () => {},
  ensureForceRostersInSaveSteps: function* () {},
  rehydrateForceRosterGroupReferences: () => false,
}));

const SAVE_FAILED = '开局存档未能完成保存，请重试。若仍失败，请检查存储空间并反馈问题。';

/**
 * Replaced before each test, so no stored game carries over to the next one.
 */
let driver: MemoryTextDriver;

/** Whether the screen shows this text, ignoring line breaks. */
const says = (what: string) => readScreen().join('').replaceAll('\n', '').includes(what.replaceAll('\n', ''));

/**
 * Longer than the 0.28 + 0.32 = 0.6 seconds of a page turn. With less, the next tap would hit a
 * page that is still turning and be ignored.
 */
const PAGE_TURN_SECONDS = 1;

async function tapInOrder(...targets: string[]): Promise<void> {
  for (const target of targets) await tap(target, PAGE_TURN_SECONDS);
}

function write(name: string): void {
  findShown('NameInput')!.getComponent(EditBox)!.type(name);
}

async function openStory(): Promise<void> {
  await loadScene('StartSetupScene');
  await play(PAGE_TURN_SECONDS);
}

/**
 * Ends on the page for the ruler's name, with 富甲商人 as the identity that a later test looks for in
 * the stored game.
 */
const toRulerName = async () => {
  await tapInOrder('继续', '继续', '开始', '富甲商人', '继续', '灵台通明', '继续', '火灵根', '继续');
  await tapInOrder('丹道根基', '继续');
};

/**
 * Types neither name, so the story goes on with the names it offers itself.
 */
const toSectName = async () => {
  await toRulerName();
  await tapInOrder('写入令中', '隐世手札', '继续', '丹道传世', '继续');
};

/**
 * Gives one entry for each of the three slots; an empty slot stays null instead of being parsed.
 */
const storedGames = async () => {
  const games = [1, 2, 3].map(slot => driver.readText(`slots/slot_${slot}.json`));
  return (await Promise.all(games)).map(text => text && JSON.parse(text));
};

/**
 * A frame without image data. Its path is what counts, since the portrait tests compare frames by
 * path.
 */
const picture = (path: string) =>
  new Frame(path, { url: path, width: 400, height: 400, image: null, isValid: true }, 0, 0, 400, 400);

beforeEach(() => {
  driver = new MemoryTextDriver();
  startEngine({ fakeTimers: true, storage: driver });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(Assets, 'loadFrame').mockImplementation(async path => picture(path));
  // By default the change to the world map succeeds. Tests of a failure override this for a single
  // call.
  vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
});

describe('the opening story', () => {
  it('can be tapped through to a saved game and the world map', async () => {
    // Must be set before the scene opens. The second slot and the 'challenge' mode differ from
    // what the preset tests get without them, so the checks below prove that both were used.
    StartSetupData.pendingSaveSlotId = 'slot_2';
    StartSetupData.pendingGameMode = 'challenge';
    await openStory();
    expect([says('灵潮已退'), says('上一步'), says('跳过')]).toEqual([true, false, false]);
    await tapInOrder('继续', '继续', '开始', '继续');
    expect(says('你从何处来')).toBe(true);
    await tapInOrder('乱军归客');
    expect(says('获得：随机精级武器×1、同类精级神通×1。')).toBe(true);
    // The thunder root lies one level deeper than the plain ones: first the group 异灵根, then the
    // root, then a confirmation.
    await tapInOrder('继续', '百折之骨', '继续', '异灵根', '雷灵根', '确认灵根', '继续', '武道根基', '继续');
    await tapInOrder('GenderCard_female');
    // The spaces around the name must be gone in the stored record.
    write(' 阿宁 ');
    await tapInOrder('写入令中', '边荒开拓令', '继续', '武凌九州', '继续');
    write('听雨阁');
    // The name is carved from top to bottom, one character to a line.
    expect(findShown('CarvedName')!.getComponent(Label)!.text).toBe('听\n雨\n阁');
    await tapInOrder('云开立宗');

    const [first, second] = await storedGames();
    expect(first).toBeNull();
    expect(second.setup).toMatchObject({
      rulerName: '阿宁',
      rulerGender: 'female',
      sectName: '听雨阁',
      rulerIdentity: 'war_returnee',
      rulerMotive: 'physique',
      spiritualRoot: 'thunder',
      talent: 'sword',
      origin: 'frontier',
      pursuit: 'demon_slaying',
      initialTags: ['war_returnee', 'physique', 'thunder', 'sword', 'frontier', 'demon_slaying'],
      mode: 'challenge',
    });
    expect(second.setup.rulerPortraitSetId).toMatch(/^f0/);
    expect(StartSetupData.result).toEqual(second.setup);
    // The pending slot is used up, so a later founding can't write to it by accident.
    expect(StartSetupData.pendingSaveSlotId).toBeNull();
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledExactlyOnceWith('WorldMapPreview');
  });

  it('remembers every answer on the way back, and turns one page for two quick taps', async () => {
    await openStory();
    await tapInOrder('继续', '继续', '开始', '凡人求道', '继续', '上一步');
    expect(says('获得：洗髓丹×1、养气丹×3、筑基丹×2。')).toBe(true);
    // No time passes between the two taps, so the second one falls into the page turn started by
    // the first. Were it accepted, the story would go forward twice.
    Input.tap(findShown('NextButton')!);
    Input.tap(findShown('NextButton')!);
    await play(PAGE_TURN_SECONDS);
    expect(says('你为何不退')).toBe(true);
  });
});

describe('a preset founding', () => {
  it('needs a preset, ignores earlier answers, and founds once for two quick taps', async () => {
    await openStory();
    // Taps the confirm button before a preset is chosen; the dialog must stay open and ask for
    // one.
    await tapInOrder('继续', '继续', '开始', '凡人求道', '跳过', '请选择方案');
    expect(says('请选择一种开宗方案')).toBe(true);
    // Two presets are tapped in a row, and the summary must belong to the second.
    await tapInOrder('取消', '跳过', '丹道传世', '武凌九州');
    expect(says('乱军归客 · 百折之骨 · 金灵根\n武道根基 · 边荒开拓令')).toBe(true);
    // The second tap comes while the founding is still under way. A second game would show up in
    // slot 2.
    Input.tap(findShown('以此开局')!);
    Input.tap(findShown('SkipConfirmButton')!);
    await play(PAGE_TURN_SECONDS);
    const [first, second] = await storedGames();
    expect(second).toBeNull();
    // 凡人求道 was chosen in the story before skipping, yet the identity stored is the one from the
    // preset.
    expect(first.setup).toMatchObject({
      rulerIdentity: 'war_returnee',
      pursuit: 'demon_slaying',
      mode: 'relaxed',
    });
    expect(first.setup.initialTags[0]).toBe('preset_start');
    expect(first.setup).not.toHaveProperty('rulerPortraitSetId');
  });

  it('says in the dialog why it failed, and works the next time', async () => {
    // Fails a single time; later calls reach the real method. The player sees the general message,
    // not the code of the error.
    vi.spyOn(GameSaveService, 'createNewSaveFromStartSetup').mockRejectedValueOnce(
      new Error('SAVE_SLOTS_FULL'),
    );
    await openStory();
    await tapInOrder('继续', '继续', '开始', '跳过', '百炼通神', '以此开局');
    expect(says(SAVE_FAILED)).toBe(true);
    expect(TransitionManager.closeThenLoadScene).not.toHaveBeenCalled();
    // Now the game gets written, but the change of scene is refused once. From here on the sect is
    // founded, and only entering the world is left to retry.
    vi.mocked(TransitionManager.closeThenLoadScene).mockResolvedValueOnce(false);
    await tapInOrder('白手兴宗', '以此开局');
    expect(says('宗门已经立好')).toBe(true);
    await tapInOrder('取消', '丹道传世', '以此开局');
    const [first, second] = await storedGames();
    // The third attempt names a different preset, but 'recruitment' from 白手兴宗 stays in the first
    // slot and no second game appears.
    expect([first.setup.pursuit, second]).toEqual(['recruitment', null]);
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledTimes(2);
  });
});

describe('a founding that fails', () => {
  it('keeps every choice when the game cannot be written', async () => {
    // Every replacing write fails until `mockRestore`, so the first founding leaves no result.
    const replaceText = vi.spyOn(driver, 'replaceText').mockRejectedValue(new Error('disk full'));
    await openStory();
    await toSectName();
    await tapInOrder('云开立宗');
    expect(says(SAVE_FAILED)).toBe(true);
    expect(StartSetupData.result).toBeNull();
    replaceText.mockRestore();
    // Since nothing was founded, going back is still allowed, and the answers are still there on
    // return.
    await tapInOrder('上一步', '继续', '云开立宗');
    expect((await storedGames())[0].setup.rulerIdentity).toBe('wealthy_merchant');
  });

  // The cases hold functions, so the rejected promise comes into being when the controller asks
  // for it. Made earlier, it could be reported as unhandled.
  it.each([
    ['refused', () => Promise.resolve(false)],
    ['broken', () => Promise.reject(new Error('场景加载超时: WorldMapPreview'))],
  ])('writes no second game when the change to the world map was %s', async (_what, change) => {
    vi.mocked(TransitionManager.closeThenLoadScene).mockImplementationOnce(change);
    await openStory();
    await toSectName();
    await tapInOrder('云开立宗');
    expect(says('宗门已经立好')).toBe(true);
    // Back and skip must do nothing once the sect is founded. If back still worked, the last tap
    // would not find its button.
    await tapInOrder('上一步', '跳过', '云开立宗');
    expect(TransitionManager.closeThenLoadScene).toHaveBeenCalledTimes(2);
    const [first, second] = await storedGames();
    expect([first.setup.sectName, second]).toEqual([StartSetupData.result!.sectName, null]);
  });
});

describe('pictures', () => {
  it('hold the story back for a few seconds at most', async () => {
    const signal = vi.spyOn(TransitionManager, 'notifySceneReady');
    // With a transition active the controller hides the page until the pictures are there or the
    // wait is over.
    vi.spyOn(TransitionManager, 'isActive').mockReturnValue(true);
    // This promise never settles, so only the time limit can start the story.
    vi.mocked(Assets.loadFrame).mockReturnValue(new Promise(() => {}));
    await openStory();
    await tapInOrder('继续');
    // About two seconds have passed: the page is still hidden, and the tap on 继续 has not moved it.
    expect([says('灵潮已退'), findShown('StoryPageRoot')!.opacity]).toEqual([true, 0]);
    // Brings the time past the limit of five seconds, after which the scene reports itself ready
    // exactly once.
    await play(5);
    expect(signal).toHaveBeenCalledExactlyOnceWith('StartSetupScene');
    await tapInOrder('继续');
    expect([says('新潮复起'), says('插图占位')]).toEqual([true, true]);
  });

  /** From now on portraits arrive only when the test answers. */
  const holdPortraits = () => {
    // Requests are kept in the order they were made, so a test can answer them late, out of order
    // or with null.
    const asked: { path: string; answer: (frame: Frame | null) => void }[] = [];
    vi.mocked(Assets.loadFrame).mockImplementation(path =>
      path.includes('member_portraits')
        ? new Promise(answer => void asked.push({ path, answer }))
        : Promise.resolve(picture(path)),
    );
    return asked;
  };

  it('of the ruler appear when they come late, unless another was chosen meanwhile', async () => {
    const asked = holdPortraits();
    const getShown = () =>
      ['GenderCard_male', 'GenderCard_female'].map(
        card => findShown(card)!.find('Card/RulerPortrait')!.getComponent(Sprite)!.frame?.path,
      );
    await openStory();
    await toRulerName();
    await tapInOrder('GenderCard_male');
    // The page asks for one portrait per card when it opens; tapping the male card then asks for
    // another male one.
    const [male, female, otherMale] = asked;
    for (const { path, answer } of [male!, female!]) answer(picture(path));
    await play(PAGE_TURN_SECONDS);
    // The first male portrait arrives after another was asked for and must not appear, while the
    // female one is still wanted.
    expect(getShown()).toEqual([undefined, female!.path]);
    // The answer comes after six seconds and must still be shown, since no other choice was made
    // in the meantime.
    await play(6);
    otherMale!.answer(picture(otherMale!.path));
    await play(PAGE_TURN_SECONDS);
    expect(getShown()).toEqual([otherMale!.path, female!.path]);

    // A player who goes on without it keeps the one in view, but one who goes back has chosen nothing else.
    for (const [leave, comeBack, isKept] of [
      ['写入令中', '上一步', true],
      ['上一步', '继续', false],
    ] as const) {
      await tapInOrder('GenderCard_male');
      await play(6);
      await tapInOrder(leave);
      // The portrait asked for by the latest tap; it is answered while the player is on another
      // page.
      const late = asked.at(-1)!;
      late.answer(picture(late.path));
      await play(PAGE_TURN_SECONDS);
      await tapInOrder(comeBack);
      expect(getShown()[0]).toBe(isKept ? otherMale!.path : late.path);
    }
  });

  it('of the ruler: the last one asked for is shown and kept; a missing one changes nothing', async () => {
    await openStory();
    await toSectName();
    // Three steps back lead from the sect's name past the pursuit and the origin to the ruler's
    // name.
    await tapInOrder('上一步', '上一步', '上一步');
    // Starts holding only now, so the portraits shown so far came at once and the next requests
    // are those of the taps.
    const asked = holdPortraits();
    await tapInOrder('GenderCard_male', 'GenderCard_male');
    const [early, late] = asked;
    early!.answer(picture(early!.path));
    await tapInOrder('写入令中');
    // The newest portrait is still missing, so the tap on 写入令中 does not leave the page yet.
    expect(says('写下姓名')).toBe(true);
    late!.answer(picture(late!.path));
    await play(PAGE_TURN_SECONDS);
    await tapInOrder('GenderCard_male');
    // Null stands for a picture that could not be loaded; the portrait shown before has to stay.
    asked[2]!.answer(null);
    await play(PAGE_TURN_SECONDS);
    await tapInOrder('写入令中', '继续', '继续', '云开立宗');
    // The stored set must match the last portrait that really arrived, not the failed request
    // after it.
    expect(late!.path).toContain(`/${StartSetupData.result!.rulerPortraitSetId}/`);
  });
});
