/** A figure that must not exceed its limit. */
export interface Limited {
  readonly value: number;
  readonly limit: number;
}
