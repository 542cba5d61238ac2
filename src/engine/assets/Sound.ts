/** A loaded piece of music or sound. */
export interface Sound {
  readonly path: string;
  readonly duration: number;
  /** Decoded samples in a browser, nothing under Node. */
  readonly samples: unknown;
}
