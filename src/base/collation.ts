const nameCollator = new Intl.Collator('zh-Hans-CN-u-co-pinyin', { numeric: false, sensitivity: 'variant' });

/** Sorts names by Chinese collation, regardless of the browser's locale. */
export function compareNames(a: string, b: string): number {
  return nameCollator.compare(a, b);
}

/** Orders ids by their code units, the same on every machine. */
export function compareIds(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
