/*
 * Adds the round button that leads from the sect or a peak to the world map, and from any other
 * scene back to the sect.
 */
import type { GameNode } from '../../engine';
import { onTap, picture, sinkWhilePressed } from '../../ui';
import { HudPart } from '../HudPart';
import { isSectOrPeakScene, SECT_SCENE, WORLD_SCENE } from '../PeakTable';
import { drawMedal } from './drawMedal';

const SIZE = 184;

/** Switches between the sect base and the world map. */
export class WorldButton extends HudPart {
  node!: GameNode;

  override create(): void {
    // Read once at creation: picture and destination both follow from it and cannot disagree.
    const isAtHome = isSectOrPeakScene(this.hub.sceneName);
    const face = isAtHome ? 'shijie_off' : 'zongmen_off';
    const { node } = picture(this.hub.bottomBar.node, `textures/sect_base/mud/${face}`, {
      name: 'shijie',
      y: 12,
      width: SIZE,
      height: SIZE,
      fallback: drawMedal,
    });
    this.node = node;
    onTap(node, () => {
      this.hub.peaks.close();
      // While a scene loads, a tap still closes the peaks but starts no second change.
      if (this.hub.isLoadingScene) return;
      if (isAtHome) void this.hub.changeScene(WORLD_SCENE, '大世界');
      else void this.hub.changeScene(SECT_SCENE, '宗门');
    });
    sinkWhilePressed(node);
  }
}
