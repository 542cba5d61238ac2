/*
 * Plays a short picture sequence over a building whose level has changed. Each change puts an id
 * in a queue, and a single loop takes them out in order, waiting for one light to end before the
 * next starts. The pictures are loaded at the first change and kept as a promise for later runs.
 */
import { clamp } from '../../base/rounding';
import { Assets, type Frame, GameNode, Sprite } from '../../engine';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { HudPart } from '../HudPart';
import { SectGround } from './SectGround';

const FRAME_PATHS = [1, 2, 3, 4, 5, 6, 7, 8].map(
  number => `textures/common/building_upgrade_animation/${number}`,
);
const FRAME_SECONDS = 0.1;
const GROWTH = 1.5;
const SMALLEST = 280;
const LARGEST = 680;

/** The light effect over an upgraded building; several upgrades play one after another. */
export class BuildingUpgradeLight extends HudPart {
  private readonly queue: string[] = [];
  private frames: Promise<Frame[]> | null = null;
  private isPlaying = false;

  override bind(): void {
    this.watch(
      BuildingRepository.onLevelChanged(({ id }) => {
        this.queue.push(id);
        if (!this.isPlaying) void this.playAll();
      }),
    );
  }

  override destroy(): void {
    super.destroy();
    // An emptied queue also ends a loop that is still waiting.
    this.queue.length = 0;
  }

  private async playAll(): Promise<void> {
    // Set before the first await, so upgrades that arrive during loading join the queue instead of
    // starting a second loop.
    this.isPlaying = true;
    this.frames ??= Promise.all(FRAME_PATHS.map(path => Assets.loadFrame(path))).then(frames =>
      frames.filter(frame => frame !== null),
    );
    const frames = await this.frames;
    // With no picture loaded the waiting ids are dropped, because play() relies on a first frame.
    if (frames.length === 0) this.queue.length = 0;
    while (this.queue.length > 0 && this.hub.isValid) {
      const building = SectGround.findBuilding(this.hub.node.parent, this.queue.shift()!);
      // A building that is not in this scene is skipped.
      if (building) await this.play(building, frames);
    }
    this.isPlaying = false;
  }

  private play(building: GameNode, frames: readonly Frame[]): Promise<void> {
    const side = Math.max(building.width, building.height) * GROWTH;
    const { width, height } = frames[0]!;
    // A building 300 wide and high asks for 450, within the limits; a frame of 512 by 256 then
    // becomes 450 by 225. One of 500 asks for 750 and gets 680.
    const scale = clamp(side, SMALLEST, LARGEST) / Math.max(width, height, 1);
    const light = building.addChild(new GameNode('BuildingUpgradeCompletedAnimation'));
    light.setSize(width * scale, height * scale);
    const sprite = light.addComponent(Sprite);
    return new Promise(resolve => {
      let index = 0;
      const showNext = () => {
        const frame = frames[index++];
        // Ends after the last frame, or early when the light has gone along with its building.
        if (frame && light.isValid) {
          sprite.frame = frame;
          return;
        }
        stop();
        if (light.isValid) light.destroy();
        resolve();
      };
      const stop = this.hub.schedule(showNext, FRAME_SECONDS);
      showNext();
    });
  }
}
