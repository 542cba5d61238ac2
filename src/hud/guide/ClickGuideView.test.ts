/*
 * Plays the main quest's click guide in a started game and checks what it shows, blocks and leaves
 * alone. A spy stands in for the hub's target search, so a test picks the target, hint or wait and
 * then runs frames in which the guide searches and lays itself out. The spy calls through until it
 * is given an answer, so a test sets one before its first frames. Later tests compare world bounds
 * at given window sizes.
 */
import { beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, intersect, View } from '../../engine';
import { enterScene, findShown, play, readScreen, readToasts, startGame, tap } from '../../testing';
import { FRAME_SECONDS } from '../../testing/headless';
import { tapSpotlight } from '../../testing/opening/guide';
import {
  button,
  confirm,
  type GuideTarget,
  Popup,
  rebuildChildren,
  SILENCE,
  scrollColumn,
  waitWhile,
} from '../../ui';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import { MainQuestGuide } from '../services/MainQuestGuide';

let hub: HUDRootBottomNav;
let search: MockInstance<() => GuideTarget>;

beforeEach(async () => {
  await startGame({ opening: true, edit: save => Object.assign(save.openingGuide, { step: 'complete' }) });
  hub = await enterScene();
  search = vi.spyOn(hub, 'getMainQuestGuideTarget');
  MainQuestGuide.start();
});

it('follows a row far down a list through a rebuild and a resize, and blocks the others', async () => {
  const tapped: number[] = [];
  const host = hub.root.addChild(new GameNode('Host')).setSize(600, 500).setScale(1.2);
  const rows = Array.from(
    { length: 30 },
    (_, index) => (slot: GameNode) => button(slot, '行', () => tapped.push(index), { name: `Row${index}` }),
  );
  const build = () => rebuildChildren(host, () => scrollColumn(host, { height: 500, gap: 10 }, rows));
  build();
  // Looks the row up anew in each search. A fixed return value would go on handing out the node
  // that the second build replaces.
  search.mockImplementation(() => ({ node: findShown('Row20'), hint: '点这一行' }));
  await play();
  await tapSpotlight();
  build();
  host.x = 300;
  View.setWindowSize(1440, 900);
  // Shorter than the 0.12 seconds between regular searches: the guide is to find the new row
  // because the old node is no longer active, not by waiting out the interval.
  await play(0.05);
  await tapSpotlight();
  expect(tapped).toEqual([20, 20]);
  await expect(tap('Row19')).rejects.toThrow('GuideDim');
  expect(GameTimeService.isPauseRequested()).toBe(false);
});

it('steps back while a popup covers the target', async () => {
  search.mockReturnValue({ node: hub.worldButton.node, hint: '点这里' });
  await play();
  // Awaited only after the tap, since the promise waits for the player's answer.
  const answer = confirm({ title: '来客', text: '见不见？' });
  await play();
  await tap('确定');
  expect(await answer).toBe(true);
  // With the popup gone, no layer in front of the target's covers its middle, so the light comes
  // back.
  expect(findShown('GuideHighlight')).not.toBeNull();
});

it('blocks nothing without a target, admits after a while that it has none, and can be skipped', async () => {
  search.mockReturnValue({ node: null, hint: '随意走走', free: true });
  // Eleven seconds exceed the ten after which a target counts as lost, but a free hint keeps that
  // count at zero and so keeps its own words.
  await play(11);
  expect(await tap('jilu')).toContain('随意走走');
  // Not free, so the misses add up from zero and pass ten seconds within the next eleven.
  search.mockReturnValue({ node: null, hint: '稍等' });
  await play(11);
  expect(readScreen()).toContain('目标暂未就绪，可跳过引导后重新点击主线任务重试');
  expect(await tap('跳过引导')).not.toContain('跳过引导');
});

it('keeps the hint of a wait off the panels that the player opens meanwhile', async () => {
  search.mockReturnValue(waitWhile(() => true, '且等一等'));
  await play();
  const overPanel = await tap('jilu');
  expect(overPanel).not.toContain('且等一等');
  expect(overPanel).not.toContain('跳过引导');
  expect(await tap('CloseButton')).toContain('且等一等');
  expect(await tap('跳过引导')).not.toContain('且等一等');
});

// Two rules are at work: a wait gives way to an open window, a free hint to a popup.
it.each([
  ['a wait', waitWhile(() => true, '且等一等')],
  ['a free choice', { node: null, hint: '且等一等', free: true }],
])('keeps the hint of %s off a popup', async (_, target) => {
  search.mockReturnValue(target);
  new Popup({ width: 900, height: 900, closesOutside: false }).open();
  await play();
  expect(readScreen()).not.toContain('且等一等');
});

it('looks for its target at once when a window opens', async () => {
  search.mockReturnValue({ node: null, hint: '随意走走', free: true });
  search.mockClear();
  // Stops on the frame of a regular search, which leaves the next one 0.12 seconds away. The
  // search in the single frame after the popup opens then comes from the change of windows.
  while (search.mock.calls.length === 0) await play(FRAME_SECONDS);
  search.mockClear();
  new Popup({ width: 900, height: 900 }).open();
  await play(FRAME_SECONDS);
  expect(search).toHaveBeenCalledOnce();
});

it('shows nothing while it keeps silent', async () => {
  // The first search gets a hint and the later ones silence, so a hint that is already up has to
  // go too.
  search.mockReturnValueOnce({ node: null, hint: '随意走走', free: true }).mockReturnValue(SILENCE);
  await play(11);
  expect([findShown('MainQuestHint'), findShown('SkipMainQuestGuide')]).toEqual([null, null]);
});

it.each([
  [412, 915],
  [1440, 900],
])("leaves a panel's close button in view in a window of %i x %i", async (width, height) => {
  View.setWindowSize(width, height);
  search.mockReturnValue({
    node: null,
    hint: '当前没有可突破成员。关闭成员面板，让弟子继续修炼至可突破',
    free: true,
  });
  await tap('jilu');
  const [hint, cross] = ['MainQuestHint', 'CloseButton'].map(name => findShown(name)!.worldBounds());
  expect(intersect(hint!, cross!)).toBeNull();
});

it.each([
  [1080, 2400],
  [750, 1334],
])("cuts neither the resources nor a panel's title in a window of %i x %i", async (width, height) => {
  View.setWindowSize(width, height);
  const hint = '当前没有可突破成员。关闭成员面板，让弟子继续修炼至可突破，再点击主线查看';
  search.mockReturnValue({ node: null, hint, free: true });
  await tap('jilu');
  const [banner, resource, title] = ['MainQuestHint', 'TopLingShiIcon', 'PanelLogo'].map(name =>
    findShown(name)!.worldBounds(),
  );
  // Bounds start at the lower edge and y grows upwards. The banner's top must reach at least the
  // icon's top, so that no upper part of the resources sticks out above it. Its depth is 20 + 100
  // + 4 = 124 units times the hub's scale.
  expect(banner!.y + banner!.height).toBeGreaterThanOrEqual(resource!.y + resource!.height);
  // The title is a picture with a margin.
  expect(banner!.y).toBeGreaterThan(title!.y + 0.9 * title!.height);
});

it('puts the hint beside a lit window that fills the height of a wide screen', async () => {
  View.setWindowSize(1440, 900);
  const { body } = new Popup({ height: 1800, ground: 'page' }).open();
  search.mockReturnValue({ node: body, hint: '选择一名使者，再确认派遣；灵石不够时改用“威慑”' });
  await play();
  expect(intersect(findShown('GuideActionHint')!.worldBounds(), body.worldBounds())).toBeNull();
});

it.each([
  [390, 844, 'clear of both'],
  [360, 640, 'on the window'],
  [820, 1180, 'on the window'],
])(
  'keeps the hint of a lit window clear of the button that skips it in %i x %i',
  async (width, height, place) => {
    View.setWindowSize(width, height);
    const { body } = new Popup({ width: 940, height: 1700, ground: 'page' }).open();
    search.mockReturnValue({ node: body, hint: '选择一名使者，再确认派遣；灵石不够时改用“威慑”' });
    await play();
    const hint = findShown('GuideActionHint')!.worldBounds();
    expect(intersect(hint, findShown('SkipMainQuestGuide')!.worldBounds())).toBeNull();
    // Compares two booleans, so a row marked as lying on the window fails when the hint does not
    // overlap it.
    expect(intersect(hint, body.worldBounds()) === null).toBe(place === 'clear of both');
  },
);

it('keeps the hint off what stands above a wide button at the foot of a panel', async () => {
  View.setWindowSize(1440, 900);
  const { body } = new Popup({ height: 1800, ground: 'page' }).open();
  const start = button(body, '开炉炼丹', () => {}, { y: -820, width: 480 });
  search.mockReturnValue({ node: start.node, hint: '确认材料与成功率后，点击开始' });
  await play();
  const [hint, target] = [findShown('GuideActionHint')!, start.node].map(node => node.worldBounds());
  expect(hint.x).toBeGreaterThan(target.x + target.width);
  // The hint's lower edge lies below the button's top, so it stands beside the button and not over
  // the content above.
  expect(hint.y).toBeLessThan(target.y + target.height);
});

it('gives the screen back when the search fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  search.mockImplementation(() => {
    throw new Error('broken');
  });
  await play();
  // Exactly one toast: the failed search stops the guide, which would otherwise search and
  // complain again.
  expect(readToasts()).toEqual(['引导暂未就绪，已恢复自由操作，请重新点击主线任务重试']);
  expect(readScreen()).not.toContain('跳过引导');
});
