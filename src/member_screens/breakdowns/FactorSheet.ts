import type { Color } from '../../engine';

export interface FactorRow {
  name: string;
  value: string;
  /** An explanation under the row; it wraps. */
  detail?: string;
  /** The colour of the value. */
  color?: Color;
}

/** The texts of a factor popup. */
export interface FactorSheet {
  title: string;
  rows: readonly FactorRow[];
  total: FactorRow;
  note?: string;
}
