import { isNumber } from '../../base/fields';
import { CULTIVATION_CORE_KEYS } from '../../members/DiscipleTypes';
import {
  createNpcGrowth,
  NPC_GROWTH_VERSION,
  type NpcGrowthState,
  npcGrowthYears,
} from '../../members/npc/NpcGrowthRules';
import { NPC_TIER_CONFIGS } from '../../members/npc/NpcTierTable';
import type { ForceRosterMember } from '../../world/rosters/ForceRosterMember';

/** In version 1 the skill reached its ceiling after this many years, half as many as now. */
const VERSION_1_SKILL_YEARS = 1000;

const NUMBER_FIELDS = [
  'birthMonth',
  'startAge',
  'initialSkill',
  'centurySkill',
  'ceilingSkill',
  'skillExtra',
  'cultivationMonth',
  'cultivationPercent',
  'cultivationRate',
  'nextAttemptMonth',
  'retryAfterMonth',
  'attempts',
  'initializedAtMonth',
  'realmCeilingFloor',
] as const;

function isValidGrowth(growth: NpcGrowthState, version: number): boolean {
  const { skillGrowthYearsOffset: offset, coreBase, coreLateGain, coreExtra } = growth;
  return (
    growth.version === version &&
    (version === 1 || (isNumber(offset) && offset >= 0 && offset <= VERSION_1_SKILL_YEARS)) &&
    NUMBER_FIELDS.every(field => isNumber(growth[field])) &&
    growth.initialSkill < growth.centurySkill &&
    growth.centurySkill < growth.ceilingSkill &&
    Boolean(coreBase && coreLateGain && coreExtra) &&
    CULTIVATION_CORE_KEYS.every(
      key => isNumber(coreBase[key]) && isNumber(coreLateGain[key]) && isNumber(coreExtra[key] ?? 0),
    )
  );
}

/** Keeps the skill that the member had reached on the steeper curve. */
function migrateVersion1(growth: NpcGrowthState, month: number): void {
  const years = Math.floor(npcGrowthYears(growth, month));
  growth.skillGrowthYearsOffset = Math.max(0, 2 * Math.min(VERSION_1_SKILL_YEARS, years) - years);
  growth.version = NPC_GROWTH_VERSION;
}

/** The member's growth record, migrated if it is old, or a new one if it is missing or damaged. */
export function resolveGrowth(member: ForceRosterMember, month: number): NpcGrowthState {
  const { growth: stored, disciple, aptitudeTier, specialty, seed, origin } = member;
  if (stored && isValidGrowth(stored, 1)) migrateVersion1(stored, month);
  if (stored && isValidGrowth(stored, NPC_GROWTH_VERSION)) return stored;

  const keepsPresentValues = origin === 'player_defector' || Boolean(stored);
  const growth = createNpcGrowth(disciple, aptitudeTier, specialty, seed, month, keepsPresentValues);
  if (!keepsPresentValues) {
    // A generated skill exceeds its tier's range only through talents, and that bonus stays.
    const { specialtySkill, wudaoSpecialtySkill } = NPC_TIER_CONFIGS[aptitudeTier];
    const { max } = specialty === 'wudao' ? wudaoSpecialtySkill : specialtySkill;
    growth.skillExtra = Math.max(0, disciple.skills[specialty] - max);
  }
  return growth;
}
