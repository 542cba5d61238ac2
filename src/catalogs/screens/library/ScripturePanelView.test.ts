/*
 * Drives the library panel as a player would: most tests fill the repository, open the panel, tap
 * by visible text and compare the texts on screen. They cover filters, drawers, search, the
 * drop-down menu and refreshing after changes. The last ones work closer to the parts, closing a
 * panel while it still loads and measuring every drawer.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { EditBox, GameNode, SceneDirector, ScrollView } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { lookOver } from '../../../shell/debug/lookOver';
import {
  currentSave,
  findNode,
  openPanel,
  play,
  readScreen,
  reloadSave,
  startGame,
  tap,
} from '../../../testing';
import { FAN_GONGFA_CATALOG } from '../../gongfa/GongfaCatalog';
import { listScriptureCatalog } from '../../scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../scriptures/ScriptureRepository';
import { ScripturePanelView } from './ScripturePanelView';
import { getScriptureDrawerHeight, scriptureDrawerView } from './scriptureDrawerView';

beforeEach(async () => {
  const save = await startGame();
  // Writes to the save directly instead of through the repository, so reloadSave has to come
  // afterwards. Every test then starts with an empty library.
  Object.assign(save.scriptures, { collectedIds: [], unseenIds: [], copyCounts: {} });
  reloadSave();
});

async function open(): Promise<GameNode> {
  await openPanel('cangjingge');
  return findNode('ScripturePanelView')!;
}

const SWORD_ART = '庚金裂锋剑法';
/**
 * Must differ from the scriptures that the tests collect by name, or adding it would change
 * nothing.
 */
const OTHER_GONGFA = FAN_GONGFA_CATALOG[0]!.id;

it('tells an empty library from filters that let nothing through', async () => {
  await open();
  expect(readScreen()).toEqual(expect.arrayContaining(['典籍  0部', '阁中空空如也，尚需收集典籍', '壹级']));
  // Choosing a category doesn't count as narrowing, so the library is still called empty; the "new
  // only" box does count.
  expect(await tap('丹方')).toContain('阁中空空如也，尚需收集典籍');
  expect(await tap('新收录')).toContain('没有符合条件的典籍');
});

it('unfolds one scripture at a time and remembers that it was read', async () => {
  ScriptureRepository.addCopies([
    { id: 'gongfa_fan_universal', quantity: 1 },
    { id: 'shentong_common_sword_metal', quantity: 3 },
  ]);
  await open();
  // The number of copies is part of the label, so later taps must include it.
  expect(readScreen()).toContain(`${SWORD_ART} ×3`);
  expect(await tap('混元引气诀')).toContain('功法信息');
  expect(currentSave().scriptures.unseenIds).toEqual(['shentong_common_sword_metal']);

  const texts = await tap(`${SWORD_ART} ×3`);
  expect(texts).toContain('神通信息');
  expect(texts).not.toContain('功法信息');
  expect(currentSave().scriptures.unseenIds).toEqual([]);

  // A change of the library makes the panel read its list again. The open drawer has to survive,
  // because it is remembered by id and not by position.
  ScriptureRepository.collect(OTHER_GONGFA);
  await play();
  expect(readScreen()).toContain('神通信息');
  expect(await tap(`${SWORD_ART} ×3`)).not.toContain('神通信息');
});

it('forgets a filter that the next category does not know', async () => {
  ScriptureRepository.collectMany(listScriptureCatalog().map(({ id }) => id));
  await open();
  await tap('器谱');
  await tap('武器类型');
  expect(await tap('剑')).not.toContain('武器类型');
  expect(await tap('丹方')).toContain('固元丹方');
  // The short label is back only if the sword filter was reset on the way through a category
  // without weapons.
  expect(await tap('器谱')).toContain('武器类型');
});

it('keeps a menu open against the tap that opened it', async () => {
  await open();
  await tap('品阶', 0.3);
  // A tap on the cover straight after opening must leave the menu open; once play has run, the
  // same tap closes it.
  expect(await tap('MenuCover', 0.2)).toContain('全部品阶');
  await play();
  expect(await tap('MenuCover')).not.toContain('全部品阶');
});

it('searches while the player types, and keeps focus and text through changes of the library', async () => {
  ScriptureRepository.collectMany(['gongfa_fan_universal', 'shentong_common_sword_metal']);
  const node = await open();
  const [box] = node.getComponentsInChildren(EditBox);
  box!.focus();
  // The spaces around the word must not spoil the match, yet must still be in the box later.
  box!.type(' 裂锋 ');
  await play();
  expect(readScreen()).toContain(SWORD_ART);
  expect(readScreen()).not.toContain('混元引气诀');
  ScriptureRepository.collect(OTHER_GONGFA);
  await play();
  // Yields false without focus and the text otherwise, so one comparison checks both.
  expect(box!.isFocused && box!.text).toBe(' 裂锋 ');
  expect(readScreen()).toEqual(expect.arrayContaining(['典籍  3部', SWORD_ART]));
  expect(await tap('ClearSearch')).toContain('混元引气诀');
});

it('makes only the cards in view of a full library', async () => {
  const catalog = listScriptureCatalog();
  ScriptureRepository.collectMany(catalog.map(({ id }) => id));
  const node = await open();
  const list = findNode('Scroller', node)!;
  list.getComponent(ScrollView)!.scrollToBottom();
  expect(readScreen()).toContain(catalog.at(-1)!.name);
  // Counts the nodes that exist at the bottom of the list, to show that cards out of view aren't
  // kept.
  expect(list.getChild('Content')!.children.length).toBeLessThan(12);
});

it('shows what came in while it was hidden, and the level its building has by then', async () => {
  const node = await open();
  node.active = false;
  ScriptureRepository.collect('gongfa_fan_universal');
  BuildingRepository.setLevel('cangjingge', 12);
  await play();
  node.active = true;
  // Called by hand, since the test hides the node itself. The level change is picked up through
  // this call.
  node.getComponent(ScripturePanelView)!.onShownAgain();
  await play();
  expect(readScreen()).toEqual(expect.arrayContaining(['典籍  1部', '混元引气诀', '12级']));
});

it('ends quietly when it is closed before it is ready', async () => {
  const onChanged = vi.spyOn(ScriptureRepository, 'onChanged');
  const node = SceneDirector.overlay.addChild(new GameNode('ScripturePanelView'));
  const opening = node.addComponent(ScripturePanelView).init({ width: 900, height: 1600 });
  // Destroyed before init is awaited, so loading finishes on a dead panel, which must not
  // subscribe any more.
  node.destroy();
  await opening;
  expect(onChanged).not.toHaveBeenCalled();
});

it('makes every drawer large enough for its texts', () => {
  const width = 812;
  const findings = listScriptureCatalog().flatMap(scripture => {
    const drawer = SceneDirector.overlay.addChild(new GameNode(scripture.id));
    scriptureDrawerView(drawer.setSize(width, getScriptureDrawerHeight(scripture, width)), scripture);
    // The sizes count on a panel, which a phone scales up.
    const messages = lookOver().flatMap(({ kind, message }) => (kind === 'small' ? [] : message));
    // Removed before the next one is made, so that lookOver judges one drawer at a time.
    drawer.destroy();
    return messages;
  });
  expect(findings).toEqual([]);
});
