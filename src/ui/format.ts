const NUMERALS = ['壹', '贰', '叁', '肆', '伍', '陆', '柒', '捌', '玖', '拾', '拾壹', '拾贰'];
const MONTHS_PER_YEAR = 12;

/** A whole amount with digit groups: 12,345. Never below 0. */
export function formatNumber(value: number): string {
  const whole = Math.max(0, Math.floor(Number.isFinite(value) ? value : 0));
  return String(whole).replace(/\B(?=(\d{3})+$)/g, ',');
}

/** An amount for narrow places: 9999, 3.4万, 2.1亿. */
export function formatShort(value: number): string {
  const whole = Math.max(0, Math.floor(Number.isFinite(value) ? value : 0));
  const [unit, size] = whole >= 1e8 ? ['亿', 1e8] : whole >= 1e4 ? ['万', 1e4] : ['', 1];
  if (!unit) return String(whole);
  // Cut, not rounded: nobody may read more than he owns.
  return `${Math.floor((whole / size) * 10) / 10}${unit}`;
}

export function formatMonth(totalMonths: number): string {
  const months = Math.max(0, Math.floor(totalMonths));
  return `仙元${Math.floor(months / MONTHS_PER_YEAR)}年${(months % MONTHS_PER_YEAR) + 1}月`;
}

/** A span of months as people say it: 5个月, 2年, 2年3个月. */
export function formatDuration(months: number): string {
  const whole = Math.max(0, Math.ceil(months));
  const years = Math.floor(whole / MONTHS_PER_YEAR);
  const rest = whole % MONTHS_PER_YEAR;
  if (years === 0) return `${rest}个月`;
  return rest === 0 ? `${years}年` : `${years}年${rest}个月`;
}

/** The numeral of a level as written on badges; beyond the twelfth the digits. */
export function levelNumeral(level: number): string {
  const whole = Math.max(1, Math.floor(level));
  return NUMERALS[whole - 1] ?? String(whole);
}
