import type { Grade } from '../../base/Grade';
import type { FixedFormationType } from '../../catalogs/recipes/FormationTypes';

export interface FixedFormationRecord {
  id: string;
  cellId: string;
  /** A force id or "player". */
  ownerForceId: string;
  /** Set only for the formations generated for a force. */
  sourceStrongholdId?: string;
  slotIndex: number;
  arrayPlateTemplateId: string;
  zhentuId: string;
  formationType: FixedFormationType;
  grade: Grade;
  currentDurability: number;
  maxDurability: number;
  active: boolean;
  /** The one-time activation fee has been paid. */
  activatedOnce: boolean;
  /** 0 if never activated. The map draws the most recently activated formation of a cell. */
  lastActivatedSequence: number;
  deployedAtMonth: number;
  deployerRosterIndex: number | null;
}
