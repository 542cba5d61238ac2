/*
 * Turns whatever a save holds for the member settings into a complete state in the current layout,
 * and registers that conversion as a save section. Each peak row comes from its own stored row,
 * else from the sect-wide row of the same rank, else from defaults with every rule off. New games
 * take the same path with an empty object, so fresh and loaded settings have one shape.
 */
import { readFields, readFlag, readOneOf, readText } from '../../base/fields';
import { SaveSection } from '../../core/save/SaveSection';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../DiscipleTypes';
import type { PeakId } from '../peaks';
import {
  AUTO_TALISMAN_TYPES,
  GATE_PILL_KEYS,
  getRuleRows,
  MEDICINE_RULE_KEYS,
  MEMBER_RULE_RANKS,
  type MemberRuleGroup,
  type MemberRuleRank,
  SETTINGS_PEAKS,
} from './MemberSettingsTable';

/** From this version on the sect master has a separate row; older saves used the starred members' row. */
const SECT_MASTER_RULE_VERSION = 1;

export const GONGFA_PRIORITIES = ['suitability', 'grade', 'off'] as const;

export interface MemberSettingsState {
  sectMasterRuleVersion: number;
  medicineSwipeGuideShown: boolean;
  /** The older, sect-wide rows. They only supply the rows that a stored `peakGroups` lacks. */
  groups: MemberRuleGroup[];
  peakGroups: Record<PeakId, MemberRuleGroup[]>;
  gongfaPriority: (typeof GONGFA_PRIORITIES)[number];
  /** What an automatic breakthrough does when no pill is in stock: go ahead without one, or wait. */
  insufficient: 'bare' | 'wait';
}

/** Earlier layouts of `groups`, by their length. */
const OLDER_LAYOUTS: Readonly<Record<number, readonly MemberRuleRank[]>> = {
  7: [
    'sect_master',
    'supreme_elder',
    'elder',
    'peak_master',
    'true_disciple',
    'inner_disciple',
    'outer_disciple',
  ],
  9: MEMBER_RULE_RANKS.slice(1),
};

function mapKeys<Key extends string, Value>(
  keys: readonly Key[],
  read: (key: Key) => Value,
): Record<Key, Value> {
  return Object.fromEntries(keys.map(key => [key, read(key)])) as Record<Key, Value>;
}

function normalizeAutoTalismanSettings(stored: unknown): MemberRuleGroup['autoConfigureTalismans'] {
  const types = AUTO_TALISMAN_TYPES.map(({ id }) => id);
  // Types are taken in table order, so when more are switched on than there are slots, the later
  // ones come out as off.
  const enabled = types
    .filter(type => readFlag(readFields(stored)[type]))
    .slice(0, MEMBER_LOADOUT_SLOT_COUNT);
  return mapKeys(types, type => enabled.includes(type));
}

function normalizeGroup(stored: unknown): MemberRuleGroup {
  const fields = readFields<MemberRuleGroup>(stored);
  return {
    ...mapKeys(MEDICINE_RULE_KEYS, key => readFlag(fields[key])),
    ...mapKeys(GATE_PILL_KEYS, key => readText(fields[key], null)),
    autoConfigureTalismans: normalizeAutoTalismanSettings(fields.autoConfigureTalismans),
    autoWeaponMode: readOneOf(fields.autoWeaponMode, ['fill_empty', 'optimize'], 'off'),
    autoShentongMode: readOneOf(fields.autoShentongMode, ['optimize'], 'off'),
  };
}

/** Returns complete settings in the current layout. They share no object with `stored`. */
export function normalizeMemberSettings(stored: unknown): MemberSettingsState {
  const fields = readFields<MemberSettingsState>(stored);
  const storedGroups: unknown[] = Array.isArray(fields.groups) ? fields.groups : [];
  // The row count alone picks the layout: 7 or 9 rows mean an older order, any other count, 0
  // included, the current one. A rank that the layout lacks has index -1 and so yields undefined,
  // which normalizes to a row with every rule off. With 9 rows this happens to `starred`.
  const layout = OLDER_LAYOUTS[storedGroups.length] ?? MEMBER_RULE_RANKS;
  const getSectWideGroup = (rank: MemberRuleRank) => storedGroups[layout.indexOf(rank)];

  const peakGroups = mapKeys(SETTINGS_PEAKS, peak => {
    const storedRows = readFields(readFields(fields.peakGroups)[peak]);
    // A stored row is taken whole: `??` tests only the row itself, so fields it lacks are not
    // filled from the sect-wide row.
    return getRuleRows(peak).map((rank, row) => normalizeGroup(storedRows[row] ?? getSectWideGroup(rank)));
  });
  if (fields.sectMasterRuleVersion !== SECT_MASTER_RULE_VERSION) {
    // Relies on the main peak's rows starting with the starred and then the sect master's. Only
    // the cultivation pill switch is carried over, and `||=` can turn it on but not off.
    const [starred, sectMaster] = peakGroups.main;
    sectMaster.autoUseCultivationPills ||= starred.autoUseCultivationPills;
  }
  return {
    sectMasterRuleVersion: SECT_MASTER_RULE_VERSION,
    medicineSwipeGuideShown: readFlag(fields.medicineSwipeGuideShown),
    groups: MEMBER_RULE_RANKS.map(rank => normalizeGroup(getSectWideGroup(rank))),
    peakGroups,
    gongfaPriority: readOneOf(fields.gongfaPriority, GONGFA_PRIORITIES, 'suitability'),
    insufficient: readOneOf(fields.insufficient, ['wait'], 'bare'),
  };
}

/** Every rule is off. */
export function createInitialMemberSettings(): MemberSettingsState {
  return normalizeMemberSettings({});
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    memberSettings: MemberSettingsState;
  }
}

export const memberSettingsSection: SaveSection<'memberSettings', MemberSettingsState> = new SaveSection({
  key: 'memberSettings',
  create: createInitialMemberSettings,
  normalize: normalizeMemberSettings,
});
