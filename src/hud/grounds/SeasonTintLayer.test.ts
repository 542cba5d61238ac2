/*
 * Checks the colours calculated for single months, then the layer in a running scene: its place
 * among the siblings and its repainting when a month passes.
 */
import { expect, it } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Draw, GameNode, Graphics, SceneDirector } from '../../engine';
import { enterScene, play, startEngine, startGame } from '../../testing';
import { getSeasonTintColor, SeasonTintLayer } from './SeasonTintLayer';

const round = (month: number) => Object.values(getSeasonTintColor(month)).map(Math.round);

it('blends from season to season in three steps', () => {
  // Month 1 is a third of the way from spring to summer: red is 150 + 105 / 3 = 185. Month 12
  // wraps to 0, and -1 to 11.
  expect([0, 1, 3, 6, 9, 11, 12, -1].map(round)).toEqual([
    [150, 205, 130, 26],
    [185, 208, 130, 25],
    [255, 215, 130, 22],
    [235, 165, 80, 32],
    [160, 185, 225, 40],
    [153, 198, 162, 31],
    [150, 205, 130, 26],
    [153, 198, 162, 31],
  ]);
});

it('lies between the land and the hub, once a scene, and follows the months', async () => {
  await startGame();
  const hub = await enterScene();
  // attach returns a layer that is already present, so the order below must list it only once.
  const { node } = SeasonTintLayer.attach(hub.root.parent, hub.root)!;
  const order = hub.root.parent!.children.map(({ name }) => name);
  expect(order).toEqual(['SceneMap', 'SeasonTintLayer', 'PeakNavigation', 'HUDRoot']);
  const getColor = () => {
    const { commands } = node.getComponent(Graphics)!;
    return commands[commands.indexOf(Draw.Fill) + 1];
  };
  const before = getColor();
  GameTimeService.setSpeed(1);
  await play(1.7);
  GameTimeService.pause();
  // The clock stands still, but the blend of 0.6 seconds runs to its end.
  await play(1);
  expect(GameTimeService.totalMonths).toBe(1);
  expect(getColor()).not.toBe(before);
  // The colour of month 1: 185, 208, 130.
  expect(getColor()).toBe(0xb9d082);
});

it('becomes the first child when the hub has another parent', () => {
  startEngine();
  const parent = SceneDirector.overlay.addChild(new GameNode());
  parent.addChild(new GameNode());
  expect(SeasonTintLayer.attach(parent, new GameNode())!.node.siblingIndex).toBe(0);
});
