/*
 * Prices a force's members in spirit stones, both for a roster that exists and for the dearest one
 * its structure allows. Both functions use the same ration function, so cost and budget can be
 * compared.
 */
import { computePromisedLingShi } from '../../members/cultivation/CultivationRationTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { ForceDefinition } from '../forces/ForceCatalog';
import { getMaxMonthlyCultivationBudget } from '../resources/SectEconomyLevelTable';
import { getForceRosterPositionRoles } from './ForcePosts';
import { getForceRosterStructure, isFillBand } from './ForceRosterStructureTable';

/** The spirit stones that a force owes its members each month. */
export function calculateForceRosterMonthlySupply(
  members: readonly { readonly disciple: Pick<DiscipleRecord, 'identity' | 'realm'> }[],
): number {
  return members.reduce(
    (sum, { disciple }) => sum + computePromisedLingShi(disciple.identity, disciple.realm),
    0,
  );
}

/** The highest cost of any roster the force can generate, or what its income allows if that is more. */
export function getForceRosterMonthlySupplyBudget(force: Pick<ForceDefinition, 'type' | 'level'>): number {
  const { total, bands } = getForceRosterStructure(force.level);
  const roles = getForceRosterPositionRoles(force.type);
  const getPostSupply = (realm: number) =>
    Math.max(0, ...roles.map(({ identity }) => computePromisedLingShi(identity, realm)));
  // The fill band is read as the last entry, so the structure table must keep it there.
  const fillBand = bands.at(-1)!;
  const base = getPostSupply(fillBand.realms[1]);
  let remaining = total[1];
  let budget = remaining * base;
  const dearestFirst = bands
    .filter(band => !isFillBand(band))
    .map(({ count, realms }) => ({ most: count[1], supply: getPostSupply(realms[1]) }))
    .toSorted((a, b) => b.supply - a.supply);
  // Every place is first priced at the fill band's rate, then the dearest bands replace as many
  // places as they can. With 10 places at 2 and a band of at most 3 at 5, the budget is 10 * 2 + 3
  // * (5 - 2) = 29.
  for (const { most, supply } of dearestFirst) {
    const taken = Math.min(remaining, most);
    budget += taken * Math.max(0, supply - base);
    remaining -= taken;
  }
  return Math.max(getMaxMonthlyCultivationBudget(force.level), Math.ceil(budget));
}
