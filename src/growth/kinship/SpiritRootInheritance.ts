/*
 * Picks a child's spirit root from the parents' two root ids and returns the id of the result. One
 * percentage roll is compared with cumulative bounds, which depend on whether the parents share a
 * root. It leads to a parent's own root, a recombination of the parents' elements or a fresh draw
 * from the table. Chance comes from the `random` argument, so the order of calls to it is part of
 * the result.
 */
import { pickOne, rollBetween } from '../../base/random';
import {
  FIVE_ELEMENTS,
  getSpiritRootById,
  getSpiritRootElements,
  SPIRIT_ROOTS,
  type SpiritRootDefinition,
} from '../../members/cultivation/SpiritRootTable';

type Random = () => number;

/** The upper bounds, in percent, of the outcomes in order; what is left gives a variant root. */
const SAME_ROOT_ODDS = { inherited: 85, recombined: 97, ordinary: 99 };
/**
 * As shares: 60% a parent's root, 30% recombined, 8% ordinary and 2% variant.
 */
const DIFFERENT_ROOT_ODDS = { inherited: 60, recombined: 90, ordinary: 98 };

const isVariant = (root: SpiritRootDefinition) => root.grade === 'variant';
const isOrdinary = (root: SpiritRootDefinition) => !isVariant(root);

function drawRoot(random: Random, isOfKind: typeof isVariant, excluded: readonly string[] = []): string {
  const roots = SPIRIT_ROOTS.filter(root => isOfKind(root) && !excluded.includes(root.id));
  return pickOne(random, roots)?.id ?? 'metal';
}

/** A variant root passes on no elements. */
function listHeritableElements(rootId: string): readonly string[] {
  const root = getSpiritRootById(rootId);
  return root && isOrdinary(root) ? getSpiritRootElements(rootId) : [];
}

/** A root made of a random selection of the parents' elements. */
function recombine(random: Random, parentRootIds: readonly string[]): string {
  const elements = [...new Set(parentRootIds.flatMap(listHeritableElements))];
  // Two variant parents start with no elements and end up with one; two parents with the same
  // single element go from one to two.
  if (elements.length < 2) {
    const missing = FIVE_ELEMENTS.filter(element => !elements.includes(element));
    elements.push(pickOne(random, missing)!);
  }
  for (let position = elements.length - 1; position > 0; position--) {
    const other = rollBetween(random, 0, position);
    [elements[position], elements[other]] = [elements[other], elements[position]];
  }
  const chosen = elements.length <= 2 ? elements : elements.slice(0, rollBetween(random, 2, elements.length));
  const match = SPIRIT_ROOTS.find(({ id }) => {
    // A variant gives an empty list here while `chosen` has at least one element, so a variant
    // cannot match.
    const own = listHeritableElements(id);
    return own.length === chosen.length && own.every(element => chosen.includes(element));
  });
  return match?.id ?? drawRoot(random, isOrdinary);
}

export function inheritSpiritRoot(random: Random, fatherRootId: string, motherRootId: string): string {
  const parents = [fatherRootId, motherRootId];
  const isSame = fatherRootId === motherRootId;
  const odds = isSame ? SAME_ROOT_ODDS : DIFFERENT_ROOT_ODDS;
  const roll = 100 * random();
  if (roll < odds.inherited) return isSame || random() < 0.5 ? fatherRootId : motherRootId;
  if (roll < odds.recombined) return recombine(random, parents);
  // A roll of 90 is recombined for equal roots (90 < 97), but lands here for different ones,
  // because 90 < 90 fails.
  return drawRoot(random, roll < odds.ordinary ? isOrdinary : isVariant, parents);
}
