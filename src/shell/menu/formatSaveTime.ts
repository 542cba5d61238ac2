const twoDigits = (value: number) => String(value).padStart(2, '0');

/** When a game was saved, by the clock of this device: 03-07 09:05. */
export function formatSaveTime(milliseconds: number): string {
  const time = new Date(milliseconds);
  const day = `${twoDigits(time.getMonth() + 1)}-${twoDigits(time.getDate())}`;
  return `${day} ${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}
