/*
 * Plays two long games from the main menu through founding a sect to a reload. One server and one
 * browser are shared by both tests, while each test gets its own player, which is closed
 * afterwards. The tests act and check almost wholly through texts and control names on screen.
 */
import type { Browser } from 'playwright-core';
import type { ViteDevServer } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { launchChromium, startServer } from './browser';
import { Player } from './Player';

let server: ViteDevServer;
let url: string;
let browser: Browser;
let player: Player;

beforeAll(async () => {
  [{ server, url }, browser] = await Promise.all([startServer(), launchChromium()]);
});
afterAll(async () => {
  // The browser goes first, so that no page still needs the server. Either may be unset if
  // starting failed.
  await browser?.close();
  await server?.close();
});
beforeEach(async () => {
  player = await Player.create(browser, url);
  await player.open();
});
afterEach(() => player.leave());

/**
 * Given to each test as its own time limit, since a single wait may already take 150 seconds.
 */
const LONGEST_MS = 600_000;
/**
 * Anchored at both ends, so it finds the date display and not a sentence that mentions a date.
 */
const DATE = /^仙元\d+年\d+月$/;

it(
  'lives through the opening story, founds a sect, finds it again and deletes it',
  async () => {
    await player.tap('开始游戏', 'ChallengeMode');
    await player.read('灵潮已退');
    await player.tap('继续', '继续', '开始');
    await player.tap('山野散修', '继续', '掌令有威', '继续');
    await player.tap('异灵根', '雷灵根', '确认灵根', '继续', '武道根基', '继续');
    await player.tap('女修');
    await player.write('NameInput', '沈青禾');
    await player.tap('写入令中', '边荒开拓令', '继续', '武凌九州', '继续');
    await player.write('NameInput', '听雨阁');
    await player.tap('云开立宗');
    const date = await player.read(DATE);

    // Reloads in the middle of play without saving by hand. The same date and sect name must come
    // back.
    await player.open();
    await player.tap('继续游戏');
    expect(await player.read(DATE)).toBe(date);
    expect(await player.texts()).toContain('听雨阁');

    await player.open();
    await player.tap('载入存档');
    await player.read('1. 听雨阁');
    await player.tap('删本地', '确认删除');
    await player.read('1. 空存档位');
    await player.open();
    // texts() does not wait, so the menu must be seen first. Otherwise the missing entry would
    // prove nothing.
    await player.read('开始游戏');
    expect(await player.texts()).not.toContain('继续游戏');
    expect(player.problems).toEqual([]);
  },
  LONGEST_MS,
);

it(
  'takes a ready founding, lets a year pass, walks through the sect and loses nothing by a reload',
  async () => {
    await player.tap('开始游戏', 'RelaxedMode');
    await player.read('灵潮已退');
    await player.tap('继续', '继续', '开始', '跳过', '武凌九州', '以此开局');
    expect(await player.read(DATE)).toBe('仙元0年1月');

    await player.touch('TimeSpeedHit_2');
    await player.read('仙元1年');
    await player.tap('TimeSpeedHit_0');

    await player.tap('shijie', 'PeakNavigationToggle', '武峰');
    await player.tap('TrainingGround');
    await player.read('演武堂');
    await player.tap('CloseButton', 'shijie');
    await player.touch('TimeSpeedHit_2');
    await player.read('仙元2年');
    await player.tap('TimeSpeedHit_0');
    // Read only after the clock has stopped, or the date could move on before the reload.
    const date = await player.read(DATE);
    await player.open();
    await player.tap('继续游戏');
    expect(await player.read(DATE)).toBe(date);
    expect(player.problems).toEqual([]);
  },
  LONGEST_MS,
);
