import type { Grade } from '../../base/Grade';

export type ArrayPlateAssignmentKind = 'team' | 'sect' | 'fixed_deploy';

export interface ArrayPlateInstance {
  instanceId: string;
  /** The plate's product id. */
  templateId: string;
  grade: Grade;
  /** Only sect plates wear out. */
  currentDurability: number | null;
  /** A sect plate's activation fee is paid only once. */
  activatedOnce: boolean;
  /** Stable roster index of the crafter; null for a plate obtained elsewhere. */
  crafterRosterIndex: number | null;
  craftedMonth: number;
  /** Where the plate is in use; both fields are null while it is stored. */
  assignmentKind: ArrayPlateAssignmentKind | null;
  assignmentId: string | null;
  isNew: boolean;
}
