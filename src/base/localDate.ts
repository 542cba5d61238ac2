/** The player's own calendar day, `2026-03-09`: what is counted by the day starts anew with it. */
export function getLocalDateKey(milliseconds: number): string {
  const date = new Date(milliseconds);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
