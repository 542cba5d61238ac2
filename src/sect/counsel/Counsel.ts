import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { ProfessionalPeakId } from '../../members/peaks';
import type { Facility } from '../../production/facility/Facility';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import type { WorldMapFocusTarget } from '../../worldmap/services/WorldMapFocusService';

/** Something that the player can do now for the sect's next level. */
export interface Counsel {
  readonly text: string;
  /** The panel, the member or the point of the world map where it is done. Absent where only time helps. */
  readonly place?: CounselPlace;
}

export type CounselPlace =
  | 'chengyuan'
  | 'shiwu'
  | 'jusuo'
  | 'shanmen'
  | 'renwutang'
  | 'trainingGround'
  | 'lingtian'
  | `${ProfessionalPeakId}PeakHall`
  | Facility['description']['buildingId']
  /** The list from which closed peaks are opened. */
  | 'peaks'
  /** The offices in the main hall itself. */
  | 'offices'
  /** Without a `part`, it is done at the top of the member's page, which is always in view. */
  | { readonly member: DiscipleRecord; readonly part?: 'journeys' | 'loadout' | 'gongfa' | 'expulsion' }
  | { readonly market: ForceDefinition }
  | WorldMapFocusTarget;

/** For a list with at least one member. */
export function nameFirst([{ name }, ...others]: readonly DiscipleRecord[]): string {
  return others.length > 0 ? `${name}等${others.length + 1}人` : name;
}
