/*
 * Drives the speed controls and time cues of a running scene and compares them with the state of
 * the game clock. Each test starts a new game and enters the scene, then taps or sets the clock
 * directly and plays some seconds so that animations and cues can advance. The cases cover tap
 * tolerance, the ring, the resume cue, and the notices on entering and leaving day mode.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { GameTimeService } from '../core/time/GameTimeService';
import { Input, View } from '../engine';
import { enterScene, findNode, play, readScreen, readToasts, startGame, tap } from '../testing';
import type { HUDRootBottomNav } from './HUDRootBottomNav';

let hub: HUDRootBottomNav;

beforeEach(async () => {
  await startGame();
  hub = await enterScene();
});

/**
 * Presses at the node's origin and releases to the side, so the distance is the whole movement of
 * the finger.
 */
function dragOn(name: string, distance: number): void {
  const { x, y } = findNode(name)!.toWorld(0, 0);
  Input.press(x, y);
  Input.release(x + distance, y);
}

it('accepts a speed tap that moves up to 20 units', () => {
  // One unit too far leaves the clock at 0, which also proves that the next gesture is what sets
  // the speed.
  dragOn('TimeSpeedHit_1', 21);
  expect(GameTimeService.speed).toBe(0);
  dragOn('TimeSpeedHit_1', 19);
  expect(GameTimeService.speed).toBe(1);
  expect(findNode('speed_one')!.scaleX).toBeGreaterThan(findNode('speed_two')!.scaleX);
});

it('says why time stands still when a speed is chosen beside an open panel', async () => {
  // On a phone the panel covers the speeds.
  View.setWindowSize(1440, 900);
  await play();
  await tap('TimeSpeedHit_1');
  await tap('jilu');
  await tap('TimeSpeedHit_0');
  // Pausing beside the panel needs no explanation, so no toast may exist before a running speed is
  // tapped.
  expect(readToasts()).toEqual([]);
  await tap('TimeSpeedHit_2');
  expect(readToasts()).toEqual(['关闭面板后，时间才会流动']);
});

describe('the ring', () => {
  it('turns while time flows, and stops when it is paused', async () => {
    const ring = findNode('TimeSpeedRing')!;
    GameTimeService.setSpeed(2);
    await play(0.5);
    // Half a second at speed 2 brings the angle to 70. The same value after the pause shows that
    // the ring keeps its position instead of springing back.
    expect(ring.angle).toBeCloseTo(70);
    expect(ring.x).toBe(findNode('speed_two')!.x);
    GameTimeService.pause();
    await play(0.5);
    expect(ring.angle).toBeCloseTo(70);
  });
});

describe('the cue that time has resumed', () => {
  it('waits until no panel holds the clock, and disappears on pause', async () => {
    await play(1);
    hub.panels.openBuildingPanel('kufang');
    // The speed is already 1 here, but the open panel still holds the clock, so the cue has to
    // wait for the panel to close.
    GameTimeService.setSpeed(1);
    await play();
    expect(findNode('TimeResumeCue')).toBeNull();
    hub.panels.hidePanelPreview();
    await play(0.8);
    expect(readScreen('TimeResumeCue')).toEqual(['时光流逝中..']);
    GameTimeService.pause();
    await play(0.05);
    expect(findNode('TimeResumeCue')).toBeNull();
  });

  // The speed is set before the first frames are played, so the scene sees no change from standing
  // to flowing.
  it('is not shown when time is already running as the scene opens', async () => {
    GameTimeService.setSpeed(1);
    await play(1.5);
    expect(findNode('TimeResumeCue')).toBeNull();
  });
});

it('shows the day and a notice in day mode', async () => {
  GameTimeService.setDailyModeRequest('battle', true);
  await play(0.1);
  expect(readScreen('BattleDayDate')).toEqual(['仙元0年1月1日']);
  expect(readScreen('BattleTimeStateCue')).toEqual(['进入战时状态\n时间流速放缓，改为按日推进']);
  await play(1.3);
  GameTimeService.setSpeed(2);
  await play(0.1);
  // Choosing a speed in day mode does not bring up the resume cue.
  expect(findNode('TimeResumeCue')).toBeNull();
  GameTimeService.setDailyModeRequest('battle', false);
  await play(0.1);
  // The date node is kept and merely switched off, whereas the cue is gone from the scene once its
  // time is over.
  expect(findNode('BattleDayDate')!.active).toBe(false);
  expect(readScreen('BattleTimeStateCue')).toEqual(['战事已经结束\n时间恢复为按月推进']);
  await play(2.4);
  expect(findNode('BattleTimeStateCue')).toBeNull();
});
