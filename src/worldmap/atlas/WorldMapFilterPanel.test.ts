/*
 * Plays through the atlas drawer and the list of the sect's places by tapping captions and node
 * names, as a player would. Each test gets a new game and a freshly entered world. `tap` resolves
 * with the texts on screen, which are checked together with the state behind them: the map's
 * layers, its camera and the game clock.
 */
import { beforeEach, expect, it } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { View } from '../../engine';
import { enterWorld, findShown, play, readScreen, readToasts, startGame, tap } from '../../testing';
import { listFreeNeighbors } from '../../testing/teams';
import { holdCell, loseCell, startBuilding } from '../../testing/territory';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

let map: WorldMapTilePreview;

beforeEach(async () => {
  await startGame({ lingShi: 1_000_000 });
  map = await enterWorld();
});

it('switches one filter at a time, and holds the clock only while it is open', async () => {
  expect(map.layers.playerTint.node.active).toBe(true);
  await tap('图 鉴');
  expect(GameTimeService.isPauseRequested()).toBe(true);
  expect(await tap('危险分布')).toContain('当前图层：危险分布');
  expect(map.layers.filter.getCurrentFilter()).toBe('danger');
  // The player's own tint gives way to a filter and has to return once the filter is off.
  expect(map.layers.playerTint.node.active).toBe(false);
  // A second tap on the active row switches it off.
  const screen = await tap('危险分布');
  expect(screen).toContain('当前未启用图层');
  expect(screen).not.toContain('已启用');
  expect(map.layers.playerTint.node.active).toBe(true);
  await tap('CloseButton');
  expect(findShown('AtlasDrawer')).toBeNull();
  expect(GameTimeService.isPauseRequested()).toBe(false);
});

it('leaves the clock in view on a desktop, and stops it, however many places there are', async () => {
  View.setWindowSize(1440, 900);
  // Two places ask for a content height of 820 + 2 * 150 = 1120, above the limit of 900 for a wide
  // window, so the limit is put to work.
  for (const cell of listFreeNeighbors().slice(0, 2)) startBuilding(holdCell(cell), 'branch_sect');
  GameTimeService.setSpeed(2);
  await tap('定 位', 1);
  const clock = findShown('timi_bg')!;
  const drawer = findShown('OwnLocationMenu')!;
  // World y grows upwards: the drawer's lower edge must stay above a point 48 units over the
  // clock's origin.
  expect(drawer.toWorld(0, -drawer.height / 2).y).toBeGreaterThan(clock.toWorld(0, 48).y);
  const month = GameTimeService.getExactMonth();
  await play(3);
  expect(GameTimeService.getExactMonth()).toBe(month);
});

it('tracks one resource across grades and pages, until another filter replaces it', async () => {
  for (const target of ['图 鉴', '矿石分布', '灵矿', '寒晶矿']) await tap(target);
  const otherGrade = await tap('凡矿');
  expect(otherGrade).toContain('当前追踪：寒晶矿');
  expect(otherGrade).not.toContain('追踪中');
  // The clear button is tapped on the herb page while an ore is tracked, and must leave the ore
  // alone.
  for (const target of ['返回图鉴', '草药分布', '清除草药追踪']) await tap(target);
  expect(await tap('返回图鉴')).toContain('寒晶矿  ＞');
  // The page opens on the tracked ore's grade, although "凡矿" was the last tab chosen.
  expect(await tap('矿石分布')).toContain('追踪中');
  for (const target of ['返回图鉴', '灵气浓度']) await tap(target);
  // The ore is no longer tracked, yet its card is listed, because the grade is remembered.
  expect(await tap('矿石分布')).toEqual(expect.arrayContaining(['尚未选择追踪矿石', '寒晶矿']));
});

it('flies to a branch, and says so when it was lost meanwhile', async () => {
  const cell = holdCell(listFreeNeighbors()[0]);
  startBuilding(cell, 'branch_sect');
  const before = map.camera.view;
  await tap('定 位');
  expect(readScreen('OwnLocationMenu')).toEqual(expect.arrayContaining(['1 处', '0 处', '尚未建造灵脉矿']));
  await tap(`Location_${cell.id}`);
  await play(2);
  expect(map.camera.view).not.toEqual(before);
  await tap('定 位');
  // The cell is lost while the list is open, so its row is still there to tap.
  loseCell(cell);
  await tap(`Location_${cell.id}`);
  expect(readToasts()).toContain('该据点暂时无法定位');
});
