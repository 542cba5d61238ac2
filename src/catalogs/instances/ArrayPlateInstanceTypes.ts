import type { Grade } from '../../base/Grade';

export type ArrayPlateAssignmentKind = 'team' | 'sect' | 'fixed_deploy';

export interface ArrayPlateInstance {
  instanceId: string;
  /** The plate's product id. */
  templateId: string;
  grade: Grade;
  /** Only sect plates wear out. */
  currentDurability: number | null;
  /** A sect plate's activation is paid once in its life. */
  activatedOnce: boolean;
  /** Stable roster index of the maker, none for a plate that came from elsewhere. */
  crafterRosterIndex: number | null;
  craftedMonth: number;
  /** Where the plate is in use; both none while stored. */
  assignmentKind: ArrayPlateAssignmentKind | null;
  assignmentId: string | null;
  isNew: boolean;
}
