import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createInitialGameSave, type GameSave } from '../../../core/save/GameSave';
import { GameSaveService } from '../../../core/save/GameSaveService';
import { Assets, EditBox, Engine, GameNode, SceneDirector, ScrollView, Time } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { createTestSetup } from '../../../testing/createTestSetup';
import { readScreen, tapOn } from '../../../testing/testScreen';
import { FontManager } from '../../../ui/FontManager';
import { FAN_GONGFA_IDS } from '../../gongfa/GongfaCatalog';
import { listScriptureCatalog } from '../../scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../scriptures/ScriptureRepository';
import { ScripturePanelView } from './ScripturePanelView';

let now = 0;
let restoreClock: () => void;
let save: GameSave;

beforeEach(() => {
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
  vi.spyOn(Assets, 'loadSound').mockResolvedValue(null);
  vi.spyOn(FontManager, 'ensureLoaded').mockResolvedValue(null);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  restoreClock = Time.replace({ now: () => now });
  Engine.bootHeadless();
  save = createInitialGameSave(createTestSetup(), 'slot_1');
  save.scriptures = { collectedIds: [], unseenIds: [], copyCounts: {} };
  GameSaveService.replaceCurrentSave(save);
});
afterEach(() => {
  SceneDirector.clear();
  GameSaveService.replaceCurrentSave(null);
  restoreClock();
  vi.restoreAllMocks();
});

async function openPanel(): Promise<GameNode> {
  const node = SceneDirector.overlay.addChild(new GameNode('ScripturePanelView'));
  await node.addComponent(ScripturePanelView).init(900, 1600);
  return node;
}

/** Taps and lets everything that moves come to rest. */
function tap(what: string, waitMs = 1000): string[] {
  tapOn(what);
  now += waitMs;
  for (let frame = 0; frame < 5; frame++) Engine.step(0.1);
  return readScreen();
}

const SWORD_ART = '庚金裂锋剑法';
const OTHER_GONGFA = FAN_GONGFA_IDS[0]!;

it('tells an empty library from filters that let nothing through', async () => {
  await openPanel();
  expect(readScreen()).toEqual(expect.arrayContaining(['典籍  0部', '阁中空空如也，尚需收集典籍', '壹级']));
  expect(tap('丹方')).toContain('阁中空空如也，尚需收集典籍');
  expect(tap('新收录')).toContain('没有符合条件的典籍');
});

it('unfolds one scripture at a time and remembers that it was read', async () => {
  ScriptureRepository.addCopies([
    { id: 'gongfa_fan_universal', quantity: 1 },
    { id: 'shentong_common_sword_metal', quantity: 3 },
  ]);
  await openPanel();
  expect(readScreen()).toContain(`${SWORD_ART} ×3`);
  expect(tap('混元引气诀')).toContain('功法信息');
  expect(save.scriptures.unseenIds).toEqual(['shentong_common_sword_metal']);

  const texts = tap(`${SWORD_ART} ×3`);
  expect(texts).toContain('神通信息');
  expect(texts).not.toContain('功法信息');
  expect(save.scriptures.unseenIds).toEqual([]);

  ScriptureRepository.collect(OTHER_GONGFA);
  Engine.step();
  expect(readScreen()).toContain('神通信息');
  expect(tap(`${SWORD_ART} ×3`)).not.toContain('神通信息');
});

it('forgets a filter that the next category does not know', async () => {
  ScriptureRepository.collectMany(listScriptureCatalog().map(({ id }) => id));
  await openPanel();
  tap('器谱');
  tap('武器类型');
  expect(tap('剑')).not.toContain('武器类型');
  expect(tap('丹方')).toContain('固元丹方');
  expect(tap('器谱')).toContain('武器类型');
});

it('keeps a menu open against the tap that opened it', async () => {
  await openPanel();
  tap('品阶', 300);
  expect(tap('MenuCover', 200)).toContain('全部品阶');
  now += 300;
  expect(tap('MenuCover')).not.toContain('全部品阶');
});

it('searches while the player types, and keeps what he typed through changes of the library', async () => {
  ScriptureRepository.collectMany(['gongfa_fan_universal', 'shentong_common_sword_metal']);
  const node = await openPanel();
  const [box] = node.getComponentsInChildren(EditBox);
  box!.type(' 裂锋 ');
  expect(readScreen()).toContain(SWORD_ART);
  expect(readScreen()).not.toContain('混元引气诀');
  ScriptureRepository.collect(OTHER_GONGFA);
  Engine.step();
  expect(box!.isValid && box!.text).toBe(' 裂锋 ');
  expect(readScreen()).toEqual(expect.arrayContaining(['典籍  3部', SWORD_ART]));
  expect(tap('ClearSearch')).toContain('混元引气诀');
});

it('makes only the cards in view of a full library', async () => {
  const catalog = listScriptureCatalog();
  ScriptureRepository.collectMany(catalog.map(({ id }) => id));
  const node = await openPanel();
  const list = node.getChild('Scroller')!;
  list.getComponent(ScrollView)!.scrollToBottom();
  expect(readScreen()).toContain(catalog.at(-1)!.name);
  expect(list.getChild('Content')!.children.length).toBeLessThan(12);
});

it('shows what came in while it was hidden, and the level its building has by then', async () => {
  const node = await openPanel();
  node.active = false;
  ScriptureRepository.collect('gongfa_fan_universal');
  BuildingRepository.setLevel('cangjingge', 12);
  Engine.step();
  node.active = true;
  node.getComponent(ScripturePanelView)!.refreshBuildingLevel();
  Engine.step();
  expect(readScreen()).toEqual(expect.arrayContaining(['典籍  1部', '混元引气诀', '12级']));
});

it('ends quietly when it is closed before it is ready', async () => {
  const onChanged = vi.spyOn(ScriptureRepository, 'onChanged');
  const node = SceneDirector.overlay.addChild(new GameNode('ScripturePanelView'));
  const opening = node.addComponent(ScripturePanelView).init(900, 1600);
  node.destroy();
  await opening;
  expect(onChanged).not.toHaveBeenCalled();
});
