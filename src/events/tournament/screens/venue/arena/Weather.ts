/*
 * Drifts snow and two banks of mist across the arena by working out their places from the clock at
 * every update. No position is carried over, so `onEnable` can place them right away.
 */
import { Component, Time } from '../../../../../engine';
import { palette, picture, shape } from '../../../../../ui';
import { ARENA, MIST_ART } from './arenaArt';

const FLAKE_COUNT = 26;
const MARGIN = 20;

/** Snow and mist over the summit. Positions depend on the time alone, so a redraw doesn't interrupt them. */
export class Weather extends Component {
  private readonly mists = [-1, 1].map(
    () => picture(this.node, MIST_ART, { y: 34, width: 340, height: 80, opacity: 170 }).node,
  );
  private readonly flakes = Array.from({ length: FLAKE_COUNT }, (_, index) => {
    const radius = 1.6 + (index % 3) * 0.7;
    return shape(this.node, drawing => drawing.circle(0, 0, radius).fill(palette.white, 0.9)).node;
  });

  protected override onEnable(): void {
    this.update();
  }

  protected override update(): void {
    const seconds = Time.now() / 1000;
    const [width, height] = [ARENA.width - 2 * MARGIN, ARENA.height - MARGIN];
    this.mists.forEach((mist, index) => {
      mist.x = (index ? 170 : -170) + Math.sin(seconds / 6 + index * 2) * 60;
    });
    this.flakes.forEach((flake, index) => {
      // The share of the way down, which wraps to the top at 1. Steps of 0.618 scatter the
      // starting heights, and the three speeds take 20, about 14 or about 11 seconds for a fall.
      const fall = (index * 0.618 + seconds * (0.05 + (index % 3) * 0.02)) % 1;
      const x = ((index + 0.5) / FLAKE_COUNT - 0.5) * width + Math.sin(seconds * 0.8 + index) * 14;
      flake.setPosition(x, (0.5 - fall) * height);
    });
  }
}
