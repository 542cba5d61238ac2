import { AudioSettingsPanelView } from '../../shell/AudioSettingsPanelView';
import { isWideWindow } from '../../ui';
import { HudPart } from '../HudPart';

const SIZE = 85;
/** From the middle of the bar. */
const PLACE = { x: 410, y: -155 };
const CORNER_DISTANCE = 100;

/** Opens the settings. It hangs from the top bar, or in the free corner of a wide window. */
export class SettingsGear extends HudPart {
  override layout(width: number, height: number): void {
    const { root, topBar, scale } = this.hub;
    const distance = CORNER_DISTANCE * scale;
    const { x, y } = isWideWindow()
      ? topBar.node.toLocal(width / 2 - distance, height / 2 - distance)
      : PLACE;
    AudioSettingsPanelView.attachLauncher(topBar.node, x, y, SIZE, root, true);
  }
}
