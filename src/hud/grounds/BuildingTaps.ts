import { GameAudioService } from '../../shell/GameAudioService';
import { onTap } from '../../ui';
import { BUILDING_ENTRIES } from '../BuildingTable';
import { HudPart } from '../HudPart';
import { SectGround } from './SectGround';

/** A tap on a building opens its panel; a drag that begins on one pans the scene. */
export class BuildingTaps extends HudPart {
  override bind(): void {
    const { peaks, panels } = this.hub;
    for (const { id } of BUILDING_ENTRIES) {
      const building = SectGround.findBuilding(this.hub.node.parent, id);
      if (!building) continue;
      const open = () => {
        if (!panels.consumePanelAction()) return;
        GameAudioService.playUiClickActionFeedback(building);
        peaks.close();
        panels.openBuildingPanel(id);
      };
      this.watch(onTap(building, open, { gapMs: 0, sound: false }));
    }
  }
}
