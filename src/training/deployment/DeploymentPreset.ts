import { isObject, readFields, readFlag, readText } from '../../base/fields';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../../members/DiscipleTypes';

export const MAX_PRESET_NAME_LENGTH = 10;
/** How long a preset waits before it first acts on its own. */
export const FIRST_AUTONOMOUS_ACTION_MONTHS = 6;

export const DEPLOYMENT_DUTIES = ['explore', 'conquer', 'defend', 'adventure'] as const;

export type DeploymentDuty = (typeof DEPLOYMENT_DUTIES)[number];

export interface DeploymentAutonomySettings extends Record<DeploymentDuty, boolean> {
  /** The master switch. */
  enabled: boolean;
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

/** A standing team. It is only a saved selection and doesn't occupy its members. */
export interface DeploymentPreset {
  id: string;
  name: string;
  leaderRosterIndex: number;
  /** Saved with the leader first. */
  memberRosterIndices: number[];
  /** Nothing is reserved: the plate is taken from the warehouse at dispatch. */
  teamFormationTemplateId: string | null;
  autonomy: DeploymentAutonomySettings;
  /** By stable roster index. */
  memberSupplies: Record<string, DeploymentSupplySlots>;
  activeAutonomousTaskId?: string;
  nextAutonomousDecisionAtMonth: number;
  nextAutonomousExplorationAtMonth: number;
  /** The text shown on the autonomy page. */
  autonomousStatus: string;
}

/** A copy of a preset that names its members by id. */
export interface DeploymentPresetView
  extends Omit<
    DeploymentPreset,
    'leaderRosterIndex' | 'memberRosterIndices' | 'memberSupplies' | 'activeAutonomousTaskId'
  > {
  leaderId: string | null;
  memberIds: string[];
  activeAutonomousTaskId: string | null;
}

export function getDefaultPresetName(ordinal: number): string {
  return `第${ordinal}编队`;
}

export function readPresetName(value: unknown, ordinal: number): string {
  const characters = [...readText(value, '').trim()];
  return characters.slice(0, MAX_PRESET_NAME_LENGTH).join('').trim() || getDefaultPresetName(ordinal);
}

export function readAutonomy(value: unknown): DeploymentAutonomySettings {
  const stored = readFields<DeploymentAutonomySettings>(value);
  return {
    enabled: readFlag(stored.enabled),
    explore: readFlag(stored.explore),
    conquer: readFlag(stored.conquer),
    defend: readFlag(stored.defend),
    adventure: readFlag(stored.adventure),
    autoResolveAdventure: readFlag(stored.autoResolveAdventure, true),
    useFormation: readFlag(stored.useFormation),
    waitForSupplies: readFlag(stored.waitForSupplies),
  };
}

function readSupplyRule(value: unknown): DeploymentSupplyRule | null {
  if (!isObject(value)) return null;
  const { productId, allowSubstitute } = readFields<DeploymentSupplyRule>(value);
  return { productId: readText(productId, null), allowSubstitute: readFlag(allowSubstitute) };
}

/** Always a copy. Without a value, every slot follows the sect's rules. */
export function readSupplySlots(value?: unknown): DeploymentSupplySlots {
  const readRules = (list: unknown) =>
    Array.from({ length: MEMBER_LOADOUT_SLOT_COUNT }, (_, slot) =>
      readSupplyRule(Array.isArray(list) ? list[slot] : null),
    );
  const { talisman, pill } = readFields<DeploymentSupplySlots>(value);
  return { talisman: readRules(talisman), pill: readRules(pill) };
}

/** Replaces the members. The first becomes leader if the leader is gone, and the plans of those who left are dropped. */
export function setPresetMembers(preset: DeploymentPreset, rosterIndices: number[]): void {
  preset.memberRosterIndices = rosterIndices;
  if (!rosterIndices.includes(preset.leaderRosterIndex)) preset.leaderRosterIndex = rosterIndices[0];
  for (const key of Object.keys(preset.memberSupplies)) {
    if (!rosterIndices.some(index => String(index) === key)) delete preset.memberSupplies[key];
  }
}
