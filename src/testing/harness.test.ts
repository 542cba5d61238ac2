/*
 * Tests the test harness itself, through the same `index.ts` import that other tests use. Tests
 * about a sect begin with `startGame`, which boots the engine and founds a save; tests of input
 * alone call `startEngine` and put their controls straight on `SceneDirector.overlay`. Either call
 * has to come first, because taps, frames and services all work on the engine it boots.
 */
import { expect, it } from 'vitest';
import { ToastCenter } from '../core/log/ToastCenter';
import { GameTimeService } from '../core/time/GameTimeService';
import { GameNode, SceneDirector, Time } from '../engine';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { EconomyRepository } from '../sect/economy/EconomyRepository';
import { button, scroller, searchBox } from '../ui';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import {
  addRecruit,
  openPanel,
  passMonths,
  readScreen,
  readToasts,
  reloadGame,
  startEngine,
  startGame,
  tap,
  typeInto,
} from '.';

it('starts a game as asked, opens a panel in the hub and reads it', async () => {
  const save = await startGame({ sectName: '听雨阁', month: 30, lingShi: 777 });
  const panel = await openPanel('jilu');
  expect(readScreen()).toEqual(expect.arrayContaining(['听雨阁', '灵石 777']));
  await tap('宗门大事 1');
  expect(readScreen(panel)).toContain('听雨阁正式开宗立派');
  expect(GameTimeService.totalMonths).toBe(30);
  // `startNewGame` generates the rosters of the other forces only when asked to.
  expect(save.world.forceRosters).toBeUndefined();
});

it('passes whole months, and fails while a panel holds the clock', async () => {
  await startGame();
  await passMonths(14);
  // `passMonths` runs at speed 3 and then restores the speed it found, here the 0 of a paused new
  // game.
  expect([GameTimeService.totalMonths, GameTimeService.speed]).toEqual([14, 0]);
  expect(GameTimeService.isMonthSettlementInProgress()).toBe(false);
  await openPanel('kufang');
  // With the panel open no month can end, so this runs 5000 frames before it gives up.
  await expect(passMonths(1)).rejects.toThrow('a pause is held');
});

it('reloads the game through its save text, with the land and the scene', async () => {
  const before = await startGame({ land: true, lingShi: 777 });
  const { id } = addRecruit({ seed: 5 });
  await passMonths(2);
  // Read after the two months, since settlements may have moved the stock away from 777.
  const lingShi = EconomyRepository.getLingShi();
  await openPanel('kufang');
  expect(await reloadGame()).not.toBe(before);
  expect([GameTimeService.totalMonths, EconomyRepository.getLingShi()]).toEqual([2, lingShi]);
  // The recruit comes back from the entry that `addRecruit` stored in the save, not from the
  // member object.
  expect(DiscipleRepository.getRuntimeRosterView().map(member => member.id)).toContain(id);
  expect(WorldMapCellData.shared).not.toBeNull();
  // `openPanel` entered this scene because none was open, and `reloadGame` enters it again by
  // name.
  expect(SceneDirector.sceneName).toBe('SectBaseScene');
});

it('scrolls to a control, and refuses one that is missing or covered', async () => {
  startEngine();
  const list = scroller(SceneDirector.overlay, { width: 600, height: 400 });
  // Far below the 400 units that the list shows, so the tap has to scroll first.
  button(list.content, '末行', () => ToastCenter.show('到了'), { y: -2900 });
  list.setContentHeight(3000);
  await tap('末行');
  expect(readToasts()).toEqual(['到了']);

  // Part of a label is no match, and the error lists what could be read instead.
  await expect(tap('末')).rejects.toThrow('On screen: 末行');
  const cover = SceneDirector.overlay.addChild(new GameNode('Cover')).setSize(1080, 2400);
  cover.on('pressStart', () => {});
  await expect(tap('末行')).rejects.toThrow('would hit "Cover"');
});

it('types into an edit box', async () => {
  startEngine();
  let query = '';
  searchBox(SceneDirector.overlay, '', text => (query = text), { placeholder: '搜索名称' });
  await typeInto('搜索名称', '丹');
  expect(query).toBe('丹');
});

// `it.fails` turns the result round: this passes only if the planted error is reported as a
// failure.
it.fails('fails a test in which the engine caught an exception', () => {
  startEngine();
  Time.nextFrame(() => {
    throw new Error('planted');
  });
  Time.runFrame(0);
});
