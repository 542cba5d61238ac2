import { FrameSlices } from '../../core/time/FrameSlices';
import { runStepsInSlices, type Steps } from '../../core/time/steps';

/** Spreads a layer's redraw over frames. Changes that come while it runs cause one more redraw. */
export class SlicedRedraw {
  private isStale = false;
  private isDrawing = false;

  constructor(private readonly draw: () => Steps<void>) {}

  request(): void {
    this.isStale = true;
  }

  /** Call every frame. */
  update(): void {
    if (this.isStale && !this.isDrawing) void this.run();
  }

  private async run(): Promise<void> {
    this.isStale = false;
    this.isDrawing = true;
    try {
      await runStepsInSlices(this.draw(), new FrameSlices());
    } finally {
      this.isDrawing = false;
    }
  }
}
