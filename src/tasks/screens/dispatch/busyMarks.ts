import type { DispatchObstacle, DispatchRefusal } from '../../dispatch/availability';

/** Short labels for why a member can't be sent. */
export type BusyMarks = Readonly<Partial<Record<DispatchObstacle, string>>>;

/** For whatever has no mark of its own. */
export const BUSY = '忙碌中';

const MARKS: BusyMarks = {
  fallen: '已陨落',
  task: '任务中',
  alchemy: '炼丹中',
  crafting: '炼器中',
  gardening: '药田中',
  talisman: '制符中',
  formation: '制阵中',
  secluded: '闭关中',
  training: '演武中',
  out: '外出中',
  injured: '静养中',
};

/** For the choice of an envoy to a local controller. */
const ENVOY_MARKS: BusyMarks = {
  task: '外出中',
  gardening: BUSY,
  talisman: BUSY,
  formation: BUSY,
  injured: '静养中',
};

/** `ownMarks` are those in which a screen differs from the others. */
export function getBusyMark({ code, restMonths }: DispatchRefusal, ownMarks: BusyMarks = {}): string {
  return ownMarks[code] ?? (restMonths ? `静养${restMonths}月` : (MARKS[code] ?? BUSY));
}

export function getEnvoyBusyMark(refusal: DispatchRefusal): string {
  return getBusyMark(refusal, ENVOY_MARKS);
}
