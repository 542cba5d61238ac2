// Not built yet: the conquest of land; until then the territory does not grow.

import type { MonthlyResource } from '../sect/economy/ResourceProductionService';
import type { LocalNegotiationApproach } from '../tasks/TaskEntry';

export interface ConquestResult {
  readonly cellId: string;
  readonly cellName: string;
  readonly controllerName: string;
  readonly expelledSurvivorCount: number;
  readonly sourceForceId: string | null;
  readonly capturedHeadquarters: boolean;
  /** Set when a force has lost its headquarters and its fate must be decided first. */
  readonly requiresForceSettlement: boolean;
  readonly acquisitionMode: 'conquest' | 'negotiation';
  readonly negotiationApproach?: LocalNegotiationApproach;
  /** What the cell brings in every month; empty when the sect had it already. */
  readonly monthlyResources: readonly MonthlyResource[];
}

export class WorldConquestCenter {
  static onCellConquered(_listener: (result: ConquestResult) => void): () => void {
    return () => {};
  }
}
