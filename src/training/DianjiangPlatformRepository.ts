// Not built yet: the deployment platform; until then that section of the save stays as it was loaded.
import type { DeploymentSupplySlots } from './DianjiangPlatformSection';

export class DianjiangPlatformRepository {
  static ensureStarted(): void {}

  /** The supply plan of the member in the preset it belongs to. */
  static getMemberSupplies(_memberId: string): DeploymentSupplySlots | null {
    return null;
  }

  /** Called when a member leaves the sect. */
  static removeMemberFromAllPresets(_memberId: string): void {}

  static onConfigurationChanged(_listener: () => void): () => void {
    return () => {};
  }
}
