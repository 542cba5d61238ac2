/** Pairs of a pattern and a mark. The first that fits the reason counts. */
type Marks = readonly (readonly [RegExp, string])[];

/** Reasons are matched at their beginning, because a commission's title or a place name may hold any word. */
const MARKS: Marks = [
  [/^已陨落/, '已陨落'],
  [/^正在(炼丹|炼器|制阵|制符|闭关|演武|外出)/, '$1中'],
  [/^正在照料药田/, '药田中'],
  [/^正在执行/, '任务中'],
  [/^受伤静养（剩余(\d+)月/, '静养$1月'],
  [/^受伤静养/, '静养中'],
];

const ENVOY_MARKS: Marks = [
  [/^已陨落/, '已陨落'],
  [/^受伤静养/, '静养中'],
  [/^正在(外出|执行)/, '外出中'],
  [/^正在(炼丹|炼器|闭关)/, '$1中'],
];

function findMark(reason: string, marks: Marks): string {
  for (const [pattern, mark] of marks) {
    const [matched] = pattern.exec(reason) ?? [];
    if (matched) return matched.replace(pattern, mark);
  }
  return '忙碌中';
}

/** Why a member can't be sent, in a few characters. */
export const getBusyMark = (reason: string) => findMark(reason, MARKS);

export const getEnvoyBusyMark = (reason: string) => findMark(reason, ENVOY_MARKS);
