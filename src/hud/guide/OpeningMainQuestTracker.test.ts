import { describe, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Input, intersect, SceneDirector, View } from '../../engine';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getFacility } from '../../production/facilities';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import {
  addRecruit,
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  reloadGame,
  tap,
} from '../../testing';
import { tapSpotlight } from '../../testing/opening/guide';
import { playQuestTo, skipQuestTo, startQuest } from '../../testing/opening/quest';
import { MainQuestGuide } from '../services/MainQuestGuide';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';
import { getAidRewardScripture } from '../services/quest/aidRequest';

const TRACKER = 'OpeningMainQuestTracker';
const readHint = () => readScreen('HintLabel')[0].replaceAll('\n', '');

it('folds, unfolds by itself when its task is done, and pays on a tap', async () => {
  await startQuest();
  await enterScene();
  await tap('收起');
  expect(readScreen(TRACKER)).toEqual(['主线任务', '›']);
  await tap('主线任务');
  expect(MainQuestGuide.isActive()).toBe(false);
  await tap('收起');
  ShanmenRepository.recruit(currentSave().openingMainQuest.targetCandidateId!);
  expect(readScreen(TRACKER)).toEqual([
    '已完成 · 开山纳徒',
    '前往山门，招收一名炼丹强项弟子',
    '点击任务框领取：灵石 100 · 声望 5',
  ]);
  await tap(TRACKER);
  expect(readToasts().at(-1)).toBe('已领取：灵石 100 · 声望 5');
  skipQuestTo('renew_legacy_dialogue');
  expect(findShown(TRACKER)).toBeNull();
});

it('stays in view under an open panel on a phone, also when a new task takes more lines', async () => {
  await startQuest();
  View.setWindowSize(390, 844);
  skipQuestTo('reach_foundation');
  await enterScene();
  await openPanel('chengyuan');
  const isCovered = () =>
    intersect(findShown(TRACKER)!.worldBounds(), findShown('PanelPreview')!.worldBounds()) !== null;
  expect(isCovered()).toBe(false);
  skipQuestTo('enable_auto_cultivation_pills');
  await play();
  expect(readScreen(TRACKER)).toEqual(expect.arrayContaining(['主线 · 丹助修行', '点击前往 ›']));
  expect(isCovered()).toBe(false);
});

describe('the guide that it starts', () => {
  it('opens its panel from a peak without a scene change, also one that was kept hidden', async () => {
    await startQuest();
    const hub = await enterScene('DanFengScene');
    await openPanel('renwutang');
    hub.panels.hidePanelPreview();
    skipQuestTo('visit_task_hall');
    await tap(TRACKER);
    expect([SceneDirector.sceneName, OpeningMainQuestService.isReadyToClaim()]).toEqual([
      'DanFengScene',
      true,
    ]);
  });

  it.each([
    ['its panel is closed', async () => Input.keyDown('Escape')],
    ['another game is loaded', reloadGame],
  ])('ends when %s', async (_, interrupt) => {
    await startQuest();
    await enterScene();
    await tap(TRACKER);
    expect(MainQuestGuide.isActive()).toBe(true);
    await interrupt();
    await play();
    expect(findShown('SkipMainQuestGuide')).toBeNull();
    await playQuestTo('inspect_first_disciple');
  });

  it('ends with a word when the scene change is refused', async () => {
    await startQuest();
    await enterWorld();
    vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(false);
    await tap(TRACKER);
    expect(MainQuestGuide.isActive()).toBe(false);
    expect(readToasts().at(-1)).toBe('任务界面打开失败，请重新点击主线任务重试');
  });

  it('waits for materials that are not due yet, and lets the player leave the scene meanwhile', async () => {
    await startQuest();
    skipQuestTo('fulfill_aid_request');
    const [{ itemId }] = getAidRewardScripture()!.materials;
    InventoryRepository.remove(itemId, InventoryRepository.getQuantity(itemId));
    currentSave().openingMainQuest.nextMaterialsAtMonth = 6;
    await enterScene();
    await tap(TRACKER);
    await tapSpotlight();
    expect(readHint()).toMatch(/^材料已经用尽/);
    await tap('shijie');
    await play(6);
    expect([SceneDirector.sceneName, MainQuestGuide.isActive()]).toEqual(['WorldMapPreview', false]);
    await playQuestTo('deliver_aid_request');
  });

  it("finds the disciple at the end of a long list in the peak's hall, which alone has marks", async () => {
    await startQuest({ sectLevel: 3 });
    skipQuestTo('assign_first_disciple');
    const first = OpeningMainQuestService.getTargetMember()!;
    const last = Array.from({ length: 20 }, (_, index) => addRecruit({ seed: 100 + index })).at(-1)!;
    currentSave().openingMainQuest.targetMemberRosterIndex = DiscipleRepository.getRosterIndex(last.id);
    await openPanel('qiPeakHall');
    expect(findShown('MarkOutline')).toBeNull();
    await openPanel('danPeakHall');
    expect(findShown('MarkOutline')!.parent!.name).toBe('Enlist');
    await tap('Enlist');
    await tap(`MemberEditor_${first.id}`);
    await tap(TRACKER);
    expect(readScreen(`MemberEditor_${last.id}`)).toContain('主线目标');
    await tapSpotlight();
    expect(last.peak).toBe('dan');
  });

  it('waits for a breakthrough once the members are closed, and ends there if one can be attempted', async () => {
    await startQuest();
    skipQuestTo('reach_foundation');
    for (const member of DiscipleRepository.listLiving()) member.realm = 0;
    await enterScene();
    GameTimeService.setSpeed(1);
    await tap(TRACKER);
    expect(readHint()).toMatch(/^当前没有可突破成员/);
    await tap('CloseButton');
    expect(readHint()).toBe('门中弟子正在修炼。让时间继续，待有人可以突破，再点击主线查看');
    Object.assign(DiscipleRepository.getSectMaster()!, { realm: 9, cultivation: 100 });
    await play();
    expect(readHint()).toBe('再次点击主线任务继续');

    await tap(TRACKER);
    expect(readHint()).toMatch(/查看突破条件$|^点击“突破”/);
    Input.keyDown('Escape');
    await play();
    expect(MainQuestGuide.isActive()).toBe(false);
  });

  it('replaces a recipe without materials and a member without the skill, then starts the clock', async () => {
    await startQuest();
    skipQuestTo('renew_legacy');
    const room = getFacility('alchemy');
    const [starter, ...others] = room.listRecipes();
    const lacking = others.flatMap(recipe =>
      recipe.materials
        .filter(({ itemId }) => starter.materials.every(own => own.itemId !== itemId))
        .map(({ itemId }) => ({ recipe, itemId })),
    )[0];
    InventoryRepository.remove(lacking.itemId, InventoryRepository.getQuantity(lacking.itemId));
    const master = DiscipleRepository.getSectMaster()!;
    master.skills.dandao = 1;
    room.selectRecipe(lacking.recipe.id);
    room.selectDisciple(master.id);
    await enterScene();
    await tap(TRACKER);
    expect(readHint()).toBe(`这份配方材料不足，换成《${starter.name}》`);
    await tapSpotlight();
    await tapSpotlight();
    expect(readHint()).toMatch(/^此人技艺不足/);
    for (let taps = 0; taps < 4; taps++) await tapSpotlight();
    expect(GameTimeService.isFlowing()).toBe(true);
    expect(readHint()).toMatch(/^当前设施正在作业/);
  });
});
