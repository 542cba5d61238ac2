/** Pairs of a pattern and a mark, in which `$1` stands for the pattern's group. The first that fits a reason counts. */
export type BusyMarks = readonly (readonly [RegExp, string])[];

/** Reasons are matched at their beginning, because a commission's title or a place name may hold any word. */
const MARKS: BusyMarks = [
  [/^已陨落/, '已陨落'],
  [/^正在(炼丹|炼器|制阵|制符|闭关|演武|外出)/, '$1中'],
  [/^正在照料药田/, '药田中'],
  [/^正在执行/, '任务中'],
  [/^受伤静养（剩余(\d+)月/, '静养$1月'],
  [/^受伤静养/, '静养中'],
];

const ENVOY_MARKS: BusyMarks = [
  [/^已陨落/, '已陨落'],
  [/^受伤静养/, '静养中'],
  [/^正在(外出|执行)/, '外出中'],
  [/^正在(炼丹|炼器|闭关)/, '$1中'],
];

/** Shortens the reason for which a member can't be sent. Null when no pattern fits. */
export function findBusyMark(reason: string, marks: BusyMarks): string | null {
  for (const [pattern, mark] of marks) {
    const [matched] = pattern.exec(reason) ?? [];
    if (matched) return matched.replace(pattern, mark);
  }
  return null;
}

export function getBusyMark(reason: string, marks = MARKS): string {
  return findBusyMark(reason, marks) ?? '忙碌中';
}

export function getEnvoyBusyMark(reason: string): string {
  return getBusyMark(reason, ENVOY_MARKS);
}
