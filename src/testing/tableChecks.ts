/*
 * Checks the game's static tables for forces, rosters, sect income and rations, and collects the
 * errors as messages instead of throwing, so that one run shows them together and an empty list
 * means a valid table. Each validator stands alone and keeps its working state in local variables.
 * The force and roster checks hand each entry to a helper, then compare entries or count them
 * across the whole table. Three validators take their tables as arguments with the game's own as
 * defaults; the ration check reads the imported tables directly.
 */
import {
  IDENTITY_RATION_SCHEMES,
  type IdentityRationScheme,
  MAJOR_REALM_MONTHLY_DEMAND,
} from '../members/cultivation/CultivationRationTable';
import { DISCIPLE_IDENTITY_NAMES, type DiscipleIdentity, MAX_REALM_INDEX } from '../members/DiscipleTypes';
import {
  FORCE_COLORS,
  type ForceDefinition,
  type ForceLandmass,
  LANDMASS_CELL_COUNTS,
  listForces,
} from '../world/forces/ForceCatalog';
import {
  SECT_ECONOMY_LEVEL_DEFINITIONS,
  type SectEconomyLevelDefinition,
} from '../world/resources/SectEconomyLevelTable';
import {
  FORCE_ROSTER_STRUCTURES,
  type ForceRosterStructure,
  HIGHEST_LOW_REALM,
  isFillBand,
  LOW_REALM_SHARE,
} from '../world/rosters/ForceRosterStructureTable';

/**
 * Tradition and weapon branch depend on each other: `wudao` needs a branch and other traditions
 * must have none. Without a tradition the branch can't be judged, so that error is reported alone.
 */
function findCraftProblems({
  name,
  type,
  level,
  tradition,
  weaponBranch,
  surname,
}: ForceDefinition): string[] {
  const problems: string[] = [];
  if (!tradition) problems.push(`${name} 缺少唯一主修流派 tradition`);
  else if (tradition === 'wudao' && !weaponBranch) problems.push(`${name} 武宗缺少 weaponBranch`);
  else if (tradition !== 'wudao' && weaponBranch) problems.push(`${name} 非武宗不应填写 weaponBranch`);
  // Only a level 1 family or dynasty needs a surname; the same force at level 2 passes without
  // one.
  const isClan = type === 'family' || type === 'dynasty';
  if (isClan && level === 1 && !surname) problems.push(`${name} 世家/王朝缺少 surname`);
  return problems;
}

/** Lists the errors in a table of forces, by default the game's own. */
export function validateForceTable(
  forces: readonly ForceDefinition[] = listForces(),
  colors: Readonly<Record<string, number>> = FORCE_COLORS,
): string[] {
  const problems: string[] = [];
  const seenIds = new Set<string>();
  const seenColors = new Set<number>();
  const claimedCells = new Map<ForceLandmass, number>();
  for (const force of forces) {
    const { id, name, landmass, cellCount } = force;
    // A repeated id usually brings a second message, because both entries look up the same colour
    // and the later one finds it taken.
    if (seenIds.has(id)) problems.push(`势力 id 重复: ${id}`);
    seenIds.add(id);
    const color = colors[id];
    // Compared with undefined because 0 is a valid colour number and must not count as missing.
    if (color === undefined) problems.push(`${name} 缺少专属颜色`);
    else if (seenColors.has(color)) problems.push(`${name} 颜色与其他势力重复`);
    else seenColors.add(color);
    problems.push(...findCraftProblems(force));
    const capacity = LANDMASS_CELL_COUNTS[landmass];
    if (capacity === undefined) problems.push(`${name} 驻地未知: ${landmass}`);
    else if (cellCount > capacity) problems.push(`${name} 占地 ${cellCount} 超 ${landmass} 容量 ${capacity}`);
    // An unknown landmass is summed too, but its capacity is undefined and no sum compares as
    // greater, so the loop below adds no second message for it.
    claimedCells.set(landmass, (claimedCells.get(landmass) ?? 0) + cellCount);
  }
  // Forces that fit one by one can still be too large together: 60 and 50 cells on a landmass of
  // 100 pass the check above, but their sum of 110 is reported here.
  for (const [landmass, sum] of claimedCells) {
    const capacity = LANDMASS_CELL_COUNTS[landmass];
    if (sum > capacity) problems.push(`${landmass} 势力合计 ${sum} 超容量 ${capacity}`);
  }
  return problems;
}

/**
 * Levels run from 1 to this number. The message about the size of the roster table spells out the
 * 12, so the two have to change together.
 */
const LEVEL_COUNT = 12;

/**
 * The fill band takes the people left over after the fixed bands, so there must be exactly one and
 * it must come last. An empty list of bands fails this check and the realm check after it.
 */
function findBandProblems(level: number, { total, bands }: ForceRosterStructure): string[] {
  const problems: string[] = [];
  const last = bands.at(-1);
  if (bands.filter(isFillBand).length !== 1 || !last || !isFillBand(last)) {
    problems.push(`${level}阶必须且只能在末尾配置一个补足人数带`);
  }
  if (!last || last.realms[1] > HIGHEST_LOW_REALM) problems.push(`${level}阶补足人数带必须位于境界1~14`);
  bands.forEach(({ count, realms }, index) => {
    if (count[0] < 0 || count[1] < count[0]) problems.push(`${level}阶第${index + 1}境界带人数非法`);
    const isInOrder = realms[0] >= 1 && realms[1] >= realms[0] && realms[1] <= MAX_REALM_INDEX;
    if (!isInOrder) problems.push(`${level}阶第${index + 1}境界带范围非法`);
  });
  // Takes the worst draw: the smallest total with every fixed band at its maximum. With a total
  // from 100, fixed bands of up to 40 and 30, and a share of 0.35, 30 places are left where 35 are
  // needed, so the level is reported.
  const mostAbove = bands.reduce((sum, band) => sum + (isFillBand(band) ? 0 : band.count[1]), 0);
  if (Math.max(0, total[0] - mostAbove) < Math.ceil(total[0] * LOW_REALM_SHARE)) {
    problems.push(`${level}阶最坏抽取无法保留35%的炼气/筑基层`);
  }
  return problems;
}

/** Lists the errors in a table of structures, by default the game's own. */
export function validateForceRosterStructureTable(
  structures: Readonly<Record<number, ForceRosterStructure>> = FORCE_ROSTER_STRUCTURES,
): string[] {
  const problems: string[] = [];
  for (let level = 1; level <= LEVEL_COUNT; level++) {
    const structure = structures[level];
    if (!structure) {
      problems.push(`缺少${level}阶人员结构`);
      continue;
    }
    const [fewest, most] = structure.total;
    if (fewest <= 0 || most < fewest) problems.push(`${level}阶总人数区间非法: ${fewest}~${most}`);
    problems.push(...findBandProblems(level, structure));
  }
  // Finds levels outside 1 to 12, which the loop never visits. A table that merely lacks one level
  // gets two messages, one from the loop and one from here.
  const count = Object.keys(structures).length;
  if (count !== LEVEL_COUNT) problems.push(`人员结构表应有12阶，实际${count}阶`);
  return problems;
}

/** Lists the errors in a table of levels, by default the game's own. */
export function validateSectEconomyLevelTable(
  definitions: readonly SectEconomyLevelDefinition[] = SECT_ECONOMY_LEVEL_DEFINITIONS,
): string[] {
  const problems: string[] = [];
  definitions.forEach(({ level, stableMonthlyIncome: [low, high], cultivationBudgetRatio }, position) => {
    const index = position + 1;
    if (level !== index) problems.push(`宗门经济表索引 ${index} 的 level=${level}`);
    // The finite checks are needed because NaN makes both comparisons false and would otherwise
    // pass.
    if (!Number.isFinite(low) || !Number.isFinite(high) || low <= 0 || high < low) {
      problems.push(`${level}阶稳定月收入区间非法: ${low}~${high}`);
    }
    // The first level has no predecessor and is skipped. Both ends must rise strictly: 150 to 200
    // after 100 to 200 is reported because the upper end stays the same.
    const previous = definitions[position - 1]?.stableMonthlyIncome;
    if (previous && (low <= previous[0] || high <= previous[1])) {
      problems.push(`${level}阶稳定月收入未严格高于前一阶`);
    }
    if (cultivationBudgetRatio <= 0 || cultivationBudgetRatio >= 1) {
      problems.push(`${level}阶供养预算比例非法: ${cultivationBudgetRatio}`);
    }
  });
  if (definitions.length !== 12) problems.push(`宗门经济表应有12阶，实际${definitions.length}阶`);
  return problems;
}

/** One message per problem found in the tables; empty when they are valid. */
export function validateCultivationRationTable(): string[] {
  const problems: string[] = [];
  MAJOR_REALM_MONTHLY_DEMAND.forEach((demand, tier) => {
    if (!Number.isFinite(demand) || demand <= 0) problems.push(`第${tier}阶灵石需求必须为正数：${demand}`);
    // Equal demands are allowed here, unlike in the income table. For the first tier the
    // comparison is with undefined, which is false, so nothing is reported.
    if (demand < MAJOR_REALM_MONTHLY_DEMAND[tier - 1]) problems.push(`第${tier}阶灵石需求低于前一阶`);
  });
  for (const identity of Object.keys(DISCIPLE_IDENTITY_NAMES) as DiscipleIdentity[]) {
    const scheme: IdentityRationScheme | undefined = IDENTITY_RATION_SCHEMES[identity];
    // Comparing the scheme's own identity catches both a missing scheme and one stored under
    // another identity's key.
    if (scheme?.identity !== identity) problems.push(`身份${identity}缺少俸禄方案`);
    else if (!Number.isFinite(scheme.multiplier) || scheme.multiplier <= 0) {
      problems.push(`身份${identity}的俸禄倍率必须为正数`);
    }
  }
  return problems;
}
