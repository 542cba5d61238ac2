/*
 * Drives the map with simulated wheel and finger input and reads the resulting scale, position and
 * edges. Each test enters a fresh scene through enter(), which also sets the shared map node that
 * the helpers use.
 */
import { describe, expect, it, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { type GameNode, Input, View } from '../../engine';
import { enterScene, findNode, play, startGame } from '../../testing';

let map: GameNode;

/** How far each edge of the land lies beyond the window's. */
function getOverhang(): { left: number; right: number; top: number; bottom: number } {
  // The origin is the window's centre and y grows upwards. A positive result means that the land
  // reaches past that edge, a negative one that a gap shows.
  const { x, y, width, height } = map.worldBounds();
  return {
    left: -View.visibleWidth / 2 - x,
    right: x + width - View.visibleWidth / 2,
    top: y + height - View.visibleHeight / 2,
    bottom: -View.visibleHeight / 2 - y,
  };
}

async function enter(sceneName?: string): Promise<void> {
  await startGame();
  await enterScene(sceneName);
  map = findNode('SceneMap')!;
}

async function turnWheel(notches: number, x = 0, y = 0): Promise<void> {
  for (let notch = 0; notch < Math.abs(notches); notch++) {
    Input.wheel(x, y, Math.sign(notches) * 100);
    // The second event comes within the 30 ms gap and must not count. The 0.2 seconds that follow
    // outlast both this gap and the easing of 0.12.
    Input.wheel(x, y, Math.sign(notches) * 100);
    await play(0.2);
  }
}

describe('the wheel', () => {
  it('zooms in upwards, one step for the events of one notch, and never beyond the limits', async () => {
    await enter();
    const cover = map.scaleX;
    await turnWheel(1);
    expect(map.scaleX / cover).toBeCloseTo(1.15);
    // Five steps of 1.15 would already give 2.01, so ten surely meet the limit of 1.8.
    await turnWheel(10);
    expect(map.scaleX / cover).toBeCloseTo(1.8);
    await turnWheel(-20);
    expect(map.scaleX).toBeCloseTo(cover);
  });

  it('does not zoom over bars and panels', async () => {
    await enter();
    const before = map.scaleX;
    const bar = findNode('BottomNav')!.toWorld(0, 0);
    await turnWheel(3, bar.x, bar.y);
    expect(map.scaleX).toBe(before);
  });
});

it('follows the finger until an edge would come inside the window', async () => {
  await enter();
  // Zooming in first gives the land room to pan.
  await turnWheel(10);
  Input.press(0, 100);
  Input.move(30, 60);
  expect([map.x, map.y]).toEqual([30, -40]);
  Input.move(9000, -9000);
  const { left, top } = getOverhang();
  expect([left, top].map(Math.round)).toEqual([0, 0]);
  Input.release(9000, -9000);
  // Zooming out shrinks that room, so the land must be pushed back from the corner to keep the
  // window covered.
  await turnWheel(-20);
  for (const side of Object.values(getOverhang())) expect(side).toBeGreaterThan(-0.001);
});

it('zooms by two fingers without panning, and stops when one is lifted', async () => {
  await enter();
  const before = map.scaleX;
  Input.press(-100, 0, 1);
  Input.press(100, 0, 2);
  Input.move(150, 0, 2);
  // The fingers move from 200 to 250 apart, a ratio of 1.25.
  expect(map.scaleX / before).toBeCloseTo(1.25);
  Input.release(150, 0, 2);
  // Lifting one finger ended the gesture, so the other neither zooms nor pans until a new press.
  Input.move(-300, 50, 1);
  expect([map.x, map.y]).toEqual([0, 0]);
  Input.release(-300, 50, 1);
});

it('keeps the upper edge in view on the peaks that are entered from above, until the player moves', async () => {
  View.setWindowSize(1600, 2400);
  await enter('WuFengScene');
  expect(getOverhang().top).toBeCloseTo(0);
  // The resize fits the land again and, as nothing has been dragged or zoomed, aligns its top once
  // more.
  View.setWindowSize(1700, 2400);
  expect(getOverhang().top).toBeCloseTo(0);
});

it('ignores input while a paused job runs, and cancels the current drag', async () => {
  await enter();
  await turnWheel(3);
  Input.press(0, 0);
  const isBusy = vi.spyOn(GameTimeService, 'isPausedSimulationInProgress').mockReturnValue(true);
  // This one move drops the gesture, so the next is ignored although the job is over.
  Input.move(50, 50);
  isBusy.mockReturnValue(false);
  Input.move(90, 90);
  expect([map.x, map.y]).toEqual([0, 0]);
  Input.release(90, 90);
});
