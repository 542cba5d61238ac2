const UNITS = [
  [1e16, '万万亿'],
  [1e12, '万亿'],
  [1e8, '亿'],
  [1e6, '百万'],
  [1e4, '万'],
] as const;

/** Three figures and a unit: what fits on the top bar, however rich the sect becomes. */
export function formatHudQuantity(value: number): string {
  const amount = Math.max(0, Number.isFinite(value) ? value : 0);
  const [size, unit] = UNITS.find(([least]) => amount >= least) ?? [1, ''];
  if (!unit) return String(Math.floor(amount));
  const figure = amount / size;
  const decimals = figure >= 100 ? 0 : figure >= 10 ? 1 : 2;
  return `${Number(figure.toFixed(decimals))}${unit}`;
}
