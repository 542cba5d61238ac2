/*
 * Fills the frame with a sentence saying that the place isn't open yet, under a picture if the row
 * has one.
 */
import { PanelView, palette, picture, text } from '../../ui';
import type { PanelContext } from './PanelContext';
import { getTitleY, panelTitle } from './panelTitle';

/** The placeholder for panels that don't exist yet. */
export class UnbuiltPanelView extends PanelView<PanelContext> {
  protected build(): void {
    const { name, title, logo, picture: building } = this.context.row;
    // Two-character titles are spaced out.
    const words = name.length === 2 ? [...name].join(' ') : name;
    // The frame writes a row's title or logo itself, so the name goes into the title band only
    // when both are missing.
    if (!title && !logo) panelTitle(this.node, words, getTitleY(this.panelHeight));
    if (building) picture(this.node, building, { y: 120, width: 460 });
    const sentence = '此处尚未开放，且待来日。';
    text(this.node, sentence, {
      y: building ? -170 : 40,
      style: 'heading',
      bold: false,
      color: palette.inkSoft,
    });
  }
}
