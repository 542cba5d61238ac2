/*
 * Describes how deployment presets are kept in the save and repairs them on loading. The section
 * object at the end gives the save system a fresh state and `normalize`, which walks the stored
 * presets in order and has `readPreset` complete those it accepts. Ids and roster indices already
 * used are remembered during one load, so no two loaded presets share either. The number of places
 * comes from the building's level in the same save.
 */
import {
  isNumber,
  isObject,
  omitUndefined,
  readFields,
  readList,
  readNumber,
  readRecord,
  readText,
  type Unchecked,
} from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { GameSave } from '../../core/save/GameSave';
import { SaveSection } from '../../core/save/SaveSection';
import { getBuildingLevelConfig } from '../../sect/buildings/BuildingCatalog';
import {
  type DeploymentPreset,
  FIRST_AUTONOMOUS_ACTION_MONTHS,
  readAutonomy,
  readPresetName,
  readSupplySlots,
  setPresetMembers,
} from './DeploymentPreset';

export const DIANJIANG_PLATFORM_ID = 'dianjiangPlatform';

/**
 * Applies when the level has no configuration or its configuration names no slot count; a
 * configured 0 would stand.
 */
const DEFAULT_CAPACITY = 3;

export interface DianjiangPlatformState {
  /** The number in the next preset's id; ids are never reused. */
  sequence: number;
  presets: DeploymentPreset[];
}

export interface DianjiangPlatformChange {
  /** False when only the state of the autonomous runner has changed. */
  readonly isConfiguration: boolean;
}

export function getPresetCapacityAt(level: number): number {
  return getBuildingLevelConfig(DIANJIANG_PLATFORM_ID, level)?.deploymentPresetSlots ?? DEFAULT_CAPACITY;
}

/** A complete preset, with defaults for whatever `stored` lacks. `ordinal` numbers the default name. */
export function readPreset(
  stored: Unchecked<DeploymentPreset> & { id: string; memberRosterIndices: number[] },
  ordinal: number,
  month: number,
): DeploymentPreset {
  // Exploration takes its own stored month first, then the decision month, then a first-action
  // delay from `month`. With neither stored, month 100 and a delay of 6 give 106.
  const { nextAutonomousDecisionAtMonth: decision, nextAutonomousExplorationAtMonth: exploration } = stored;
  const preset: DeploymentPreset = omitUndefined({
    id: stored.id,
    name: readPresetName(stored.name, ordinal),
    leaderRosterIndex: readNumber(stored.leaderRosterIndex, -1),
    memberRosterIndices: [],
    teamFormationTemplateId: findTeamPlate(readText(stored.teamFormationTemplateId, null))?.productId ?? null,
    autonomy: readAutonomy(stored.autonomy),
    memberSupplies: readRecord(stored.memberSupplies, plan =>
      isObject(plan) ? readSupplySlots(plan) : null,
    ),
    nextAutonomousDecisionAtMonth: Math.max(0, readNumber(decision, 0)),
    nextAutonomousExplorationAtMonth: toWholeNumber(
      [exploration, decision].find(isNumber) ?? month + FIRST_AUTONOMOUS_ACTION_MONTHS,
    ),
    autonomousStatus: typeof stored.autonomousStatus === 'string' ? stored.autonomousStatus : '待命',
    activeAutonomousTaskId: readText(stored.activeAutonomousTaskId, undefined),
  });
  // Members go in last, when the stored leader and supplies are already on the preset that this
  // call receives.
  setPresetMembers(preset, stored.memberRosterIndices);
  return preset;
}

/** Doesn't know the roster; the repository drops the members who are gone. */
function normalize(value: unknown, save: GameSave | null): DianjiangPlatformState {
  const stored = readFields<DianjiangPlatformState>(value);
  const capacity = getPresetCapacityAt(save?.buildings?.levels?.[DIANJIANG_PLATFORM_ID] ?? 1);
  const ids = new Set<string>();
  const taken = new Set<number>();
  // Accepts a whole number once per load. If an earlier preset holds 4, a later one listing 4 and
  // 5 keeps just 5.
  const claim = (index: unknown) => {
    if (!isNumber(index) || index !== toWholeNumber(index) || taken.has(index)) return null;
    taken.add(index);
    return index;
  };
  const presets = readList(stored.presets, (entry, position) => {
    const fields = readFields<DeploymentPreset>(entry);
    const { id } = fields;
    // `position` counts damaged entries too, so with three places a null in the second still
    // pushes the fourth entry out. This test must precede the claims: a rejected preset would
    // otherwise take members away from a later one.
    if (position >= capacity || typeof id !== 'string' || ids.has(id)) return null;
    const memberRosterIndices = readList(fields.memberRosterIndices, claim);
    if (memberRosterIndices.length === 0) return null;
    ids.add(id);
    return readPreset({ ...fields, id, memberRosterIndices }, position + 1, save?.time?.totalMonths ?? 0);
  });
  return { sequence: toWholeNumber(stored.sequence, 1), presets };
}

export function createInitialDianjiangPlatformState(): DianjiangPlatformState {
  return { sequence: 1, presets: [] };
}

/**
 * Adds the typed property to the save; its name must equal the section's `key`.
 */
declare module '../../core/save/GameSave' {
  interface GameSave {
    dianjiangPlatform: DianjiangPlatformState;
  }
}

export const dianjiangPlatformSection: SaveSection<
  'dianjiangPlatform',
  DianjiangPlatformState,
  DianjiangPlatformChange
> = new SaveSection({ key: 'dianjiangPlatform', create: createInitialDianjiangPlatformState, normalize });
