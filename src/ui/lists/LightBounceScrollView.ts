import { ScrollView } from '../../engine/input/ScrollView';

/** A scroll view with a stiffer rubber band, for long lists. */
export class LightBounceScrollView extends ScrollView {
  /** Share of the finger's movement that the content follows beyond its bounds. */
  static readonly OUT_OF_BOUNDARY_DAMPING = 0.2;

  protected override get outsideFollow(): number {
    return LightBounceScrollView.OUT_OF_BOUNDARY_DAMPING;
  }
}
