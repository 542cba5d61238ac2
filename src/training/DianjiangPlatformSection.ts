import { SaveSection } from '../core/save/SaveSection';

export interface DeploymentAutonomySettings {
  enabled: boolean;
  explore: boolean;
  conquer: boolean;
  defend: boolean;
  adventure: boolean;
  autoResolveAdventure: boolean;
  useFormation: boolean;
  waitForSupplies: boolean;
}

/** What a member should carry in one slot; a null product keeps the slot empty. */
export interface DeploymentSupplyRule {
  productId: string | null;
  allowSubstitute: boolean;
}

/** Five slots each; null leaves the slot to the sect's automatic rules. */
export interface DeploymentSupplySlots {
  talisman: (DeploymentSupplyRule | null)[];
  pill: (DeploymentSupplyRule | null)[];
}

/** A standing team. The optional fields appear when they are first written. */
export interface DeploymentPreset {
  id: string;
  name: string;
  leaderRosterIndex: number;
  /** The leader comes first. */
  memberRosterIndices: number[];
  teamFormationTemplateId: string | null;
  autonomy?: DeploymentAutonomySettings;
  /** By stable roster index. */
  memberSupplies?: Record<string, DeploymentSupplySlots>;
  activeAutonomousTaskId?: string;
  nextAutonomousDecisionAtMonth?: number;
  nextAutonomousExplorationAtMonth?: number;
  /** The text shown on the autonomy page. */
  autonomousStatus?: string;
}

export interface DianjiangPlatformState {
  sequence: number;
  presets: DeploymentPreset[];
}

export function createInitialDianjiangPlatformState(): DianjiangPlatformState {
  return { sequence: 1, presets: [] };
}

export const dianjiangPlatformSection: SaveSection<'dianjiangPlatform', DianjiangPlatformState> =
  new SaveSection({
    key: 'dianjiangPlatform',
    create: createInitialDianjiangPlatformState,
  });
