import { PanelView, palette, picture, text } from '../../ui';
import type { PanelRow } from './PanelTable';

/** Stands in the frame of every panel that the game doesn't have yet, and says so. */
export class UnbuiltPanelView extends PanelView {
  row!: PanelRow;

  protected build(): void {
    const { name, picture: building } = this.row;
    if (building) picture(this.node, building, { y: 150, width: 460 });
    const y = building ? -120 : 60;
    text(this.node, name, { y, size: 52, bold: true });
    text(this.node, '此处尚未开放，且待来日。', { y: y - 80, size: 32, color: palette.inkSoft });
  }
}
