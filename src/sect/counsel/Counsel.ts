import type { MapPoint } from '../../base/MapPoint';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { Facility } from '../../production/facility/Facility';

/** Something that the player can do now for the sect's next level. */
export interface Counsel {
  readonly text: string;
  /** The panel or the point of the world map where it is done. Absent where only time helps. */
  readonly place?: CounselPlace;
}

export type CounselPlace =
  | 'chengyuan'
  | 'shanmen'
  | 'renwutang'
  | 'trainingGround'
  | Facility['description']['buildingId']
  /** The offices in the main hall itself. */
  | 'offices'
  | MapPoint;

/** For a list with at least one member. */
export function nameFirst([{ name }, ...others]: readonly DiscipleRecord[]): string {
  return others.length > 0 ? `${name}等${others.length + 1}人` : name;
}
