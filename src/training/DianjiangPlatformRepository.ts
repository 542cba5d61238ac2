// Not built yet: the deployment platform; until then that section of the save stays as it was loaded.
import type { DianjiangPlatformState } from '../core/save/GameSaveTypes';

/** What a member shall carry in one slot; without a product the slot shall stay empty. */
export interface DeploymentSupplyRule {
  productId: string | null;
  allowSubstitute: boolean;
}

/** Five slots each; null leaves the slot to the sect's automatic rules. */
export interface DeploymentSupplySlots {
  talisman: (DeploymentSupplyRule | null)[];
  pill: (DeploymentSupplyRule | null)[];
}

export class DianjiangPlatformRepository {
  static ensureStarted(): void {}

  /** The supply plan of the member in the preset it belongs to. */
  static getMemberSupplies(_memberId: string): DeploymentSupplySlots | null {
    return null;
  }

  /** For a member who leaves the sect. */
  static removeMemberFromAllPresets(_memberId: string): void {}

  static onConfigurationChanged(_listener: () => void): () => void {
    return () => {};
  }

  static toSaveStateIfBound(): DianjiangPlatformState | null {
    return null;
  }
}
