import { getCurrentSave } from '../../../../src/core/save/currentSave';
import { GameTimeService } from '../../../../src/core/time/GameTimeService';
import { Engine, Input, SceneDirector } from '../../../../src/engine';
import { PixiRenderer } from '../../../../src/engine/render/PixiRenderer';
import { TaskRepository } from '../../../../src/tasks/TaskRepository';
import { WorldMapTilePreview } from '../../../../src/worldmap/WorldMapTilePreview';

const FRAME_SECONDS = 1 / 60;
const FRAMES_TO_CORNER = 60;
/** Slightly longer than a camera flight. */
const FRAMES_OF_FLIGHT = 75;

/** Where panning and zooming begin. */
let center = { x: 9000, y: 5200 };

function findMap(): WorldMapTilePreview {
  const [map] = SceneDirector.scene!.getComponentsInChildren(WorldMapTilePreview);
  return map!;
}

/** The camera movements that are measured, one frame at a time. */
const journeys = {
  pan(frame: number): void {
    if (frame === 0) {
      findMap().camera.lookAt(center.x, center.y, 0.85);
      Input.press(0, 0);
      return;
    }
    // Out and back, so that tiles that were unloaded come into view again.
    const turn = Math.abs(((frame / FRAMES_TO_CORNER) % 2) - 1) * FRAMES_TO_CORNER;
    Input.move((FRAMES_TO_CORNER - turn) * -34, (FRAMES_TO_CORNER - turn) * 17);
  },
  zoom(frame: number): void {
    if (frame === 0) findMap().camera.lookAt(center.x, center.y, 0.05);
    if (frame % 3 === 0) Input.wheel(80, 120, frame % 180 < 90 ? 1 : -1);
  },
  flight(frame: number): void {
    if (frame === 0) findMap().camera.lookAt(1500, 1500, 0.05);
    const isOutward = frame % (2 * FRAMES_OF_FLIGHT) === 0;
    if (frame % FRAMES_OF_FLIGHT === 0) {
      void findMap().focusOnMapPoint(isOutward ? 19_000 : 2000, isOutward ? 9500 : 1500, true);
    }
  },
};

export type JourneyName = keyof typeof journeys;

export const mapBench = {
  /** Reveals the world: the names, headquarters and borders of all forces, and every deposit of one ore. */
  showEverything(): void {
    const map = findMap();
    const { world } = getCurrentSave()!;
    world.revealedCellIds = map.cells.getCells().map(({ id }) => id);
    map.refresh({ exploredCellIds: map.fog.readAgain() });
    map.layers.filter.applyOreResourceFilter('iron_ore');
  },

  /** Lets time flow, and pans and zooms over the headquarters, where the sect's teams are. */
  followTeams(): void {
    center = findMap().home;
    GameTimeService.setSpeed(1);
  },

  countTeams(): { moving: number; fighting: number } {
    const count = (status: string) =>
      TaskRepository.listActive().filter(task => task.status === status).length;
    return { moving: count('travelling') + count('returning'), fighting: count('fighting') };
  },

  setDrawing(draws: boolean): void {
    PixiRenderer.drawsNothing = !draws;
  },

  begin(name: JourneyName): void {
    Input.cancel();
    journeys[name](0);
    Engine.step(FRAME_SECONDS);
  },

  step(name: JourneyName, frame: number): void {
    journeys[name](frame);
    Engine.step(FRAME_SECONDS);
  },
};

export type MapBench = typeof mapBench;
