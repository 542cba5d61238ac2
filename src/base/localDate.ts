/** The player's local date, such as `2026-03-09`. Daily counters reset when it changes. */
export function getLocalDateKey(milliseconds: number): string {
  const date = new Date(milliseconds);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
