import type { GameNode } from '../../engine';
import { AudioSettingsPanelView } from '../../shell/settings/AudioSettingsPanelView';
import { isWideWindow } from '../../ui';
import { HudPart } from '../HudPart';

const PLACE = [410, -155] as const;
const SIZE = 85;

/** The gear that hangs from the top bar and opens the settings. */
export class SettingsButton extends HudPart {
  private node!: GameNode;

  override create(): void {
    const { topBar, root } = this.hub;
    this.node = AudioSettingsPanelView.attachLauncher(topBar.node, ...PLACE, SIZE, root, true);
  }

  override bind(): void {
    this.watch(this.hub.panels.onSelected(() => this.layout()));
  }

  /** Except in a wide window, an open panel leaves only a sliver of it in view. */
  override layout(): void {
    this.node.active = isWideWindow() || this.hub.panels.selected === null;
  }
}
