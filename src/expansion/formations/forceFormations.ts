/*
 * Lays fixed formations at the headquarters and strongholds of the forces in the catalogue. The
 * exported function gathers each force's fortresses, notes which formations already stand on each,
 * then fills the free slots and commits once if anything was laid. The force level gives the
 * number and grade of the slots, while tradition or type, alignment and the types already standing
 * decide what goes into them. Nothing is random: ids, order and rotation all follow from force and
 * stronghold ids, so a repeated call recognises its own earlier work.
 */
import { compareIds } from '../../base/collation';
import type { Grade } from '../../base/Grade';
import { fnv1a32 } from '../../base/random';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { FixedFormationType } from '../../catalogs/recipes/FormationTypes';
import { getCurrentSave } from '../../core/save/currentSave';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import {
  type ForceAlignment,
  type ForceDefinition,
  type ForceTradition,
  type ForceType,
  listForces,
  resolveForceTradition,
} from '../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { FixedFormationRepository as Formations } from './FixedFormationRepository';
import { findFormationTemplate } from './FixedFormationRules';

interface Fortress {
  readonly force: ForceDefinition;
  readonly kind: 'headquarters' | 'stronghold';
  /**
   * `headquarters:` plus the force id, or the stronghold's own id. Formation ids and the type
   * rotation are built from it, so a changed format would make formations that were laid before go
   * unrecognised.
   */
  readonly sourceId: string;
  readonly cellId: string;
}

type TypeOrder = readonly FixedFormationType[];

/** The grade of each slot, for the force levels 1 to 12. */
const SLOT_GRADES_BY_LEVEL: readonly Readonly<Record<Fortress['kind'], readonly Grade[]>>[] = [
  { headquarters: ['common'], stronghold: ['common'] },
  { headquarters: ['common'], stronghold: ['common'] },
  { headquarters: ['refined'], stronghold: ['common'] },
  { headquarters: ['refined', 'common'], stronghold: ['common'] },
  { headquarters: ['spirit', 'refined'], stronghold: ['refined'] },
  { headquarters: ['spirit', 'spirit'], stronghold: ['refined'] },
  { headquarters: ['treasure', 'spirit', 'spirit'], stronghold: ['spirit', 'refined'] },
  { headquarters: ['treasure', 'treasure', 'spirit'], stronghold: ['spirit', 'spirit'] },
  { headquarters: ['dao', 'treasure', 'treasure'], stronghold: ['treasure', 'spirit'] },
  { headquarters: ['dao', 'dao', 'treasure', 'treasure'], stronghold: ['treasure', 'treasure', 'spirit'] },
  { headquarters: ['immortal', 'dao', 'dao', 'treasure'], stronghold: ['dao', 'treasure', 'treasure'] },
  { headquarters: ['immortal', 'immortal', 'dao', 'dao'], stronghold: ['dao', 'dao', 'treasure'] },
];

/** A sect goes by its tradition, any other force by its type. */
const PREFERRED_TYPES: Readonly<Record<ForceTradition | Exclude<ForceType, 'sect'>, TypeOrder>> = {
  wudao: ['kill', 'empower', 'guard', 'trap', 'suppress', 'illusion'],
  dandao: ['guard', 'empower', 'illusion', 'suppress', 'trap', 'kill'],
  lianqi: ['guard', 'suppress', 'kill', 'trap', 'empower', 'illusion'],
  zhenfa: ['illusion', 'trap', 'suppress', 'kill', 'guard', 'empower'],
  fulu: ['suppress', 'illusion', 'guard', 'kill', 'empower', 'trap'],
  dynasty: ['guard', 'suppress', 'empower', 'kill', 'trap', 'illusion'],
  family: ['guard', 'illusion', 'empower', 'trap', 'suppress', 'kill'],
  merchant: ['guard', 'illusion', 'trap', 'suppress', 'empower', 'kill'],
  escort: ['guard', 'kill', 'empower', 'trap', 'suppress', 'illusion'],
};

/**
 * These move up to directly behind the first preferred type, ahead of the rest of the tradition's
 * order.
 */
const ALIGNMENT_TYPES: Readonly<Record<ForceAlignment, TypeOrder>> = {
  righteous: ['guard', 'empower', 'illusion'],
  neutral: ['guard', 'illusion', 'trap'],
  demonic: ['kill', 'suppress', 'trap'],
};

/**
 * The shift is 0, 1 or 2, so a stronghold starts with one of the first three types of its force's
 * order.
 */
const STRONGHOLD_ROTATIONS = 3;

/** The order is rotated for a stronghold, so that the strongholds of one force differ. */
function getTypeOrder({ force, kind, sourceId }: Fortress): TypeOrder {
  const [first, ...rest] = PREFERRED_TYPES[force.type === 'sect' ? resolveForceTradition(force) : force.type];
  // The set keeps the first occurrence of each type, so the result still names all six once. A
  // demonic `wudao` sect gets kill, suppress, trap, empower, guard, illusion.
  const order = [...new Set([first, ...ALIGNMENT_TYPES[force.alignment], ...rest])];
  if (kind === 'headquarters') return order;
  // Hashing the ids gives a stronghold the same shift on every call. With a shift of 1, the order
  // kill, suppress, trap, empower, guard, illusion becomes suppress, trap, empower, guard,
  // illusion, kill.
  const shift = fnv1a32(`${force.id}:${sourceId}:fixed-formation-types`) % STRONGHOLD_ROTATIONS;
  return [...order.slice(shift), ...order.slice(0, shift)];
}

/** The force's headquarters and strongholds on cells that it still owns, at most one on a cell. */
function listFortresses(cells: WorldMapCellData, force: ForceDefinition): Fortress[] {
  const byCell = new Map<string, Fortress>();
  const add = (kind: Fortress['kind'], sourceId: string, cellId: string | undefined) => {
    const cell = cells.getCellById(cellId);
    // An unknown cell has no owner to match, so it is turned away by the same test as a cell that
    // was lost to somebody else. The first fortress to claim a cell keeps it.
    if (cell?.owner !== force.id || cell.isWater || byCell.has(cell.id)) return;
    byCell.set(cell.id, { force, kind, sourceId, cellId: cell.id });
  };
  // The headquarters is added before the strongholds, so it wins if one of them shares its cell.
  add(
    'headquarters',
    `headquarters:${force.id}`,
    ForceTerritoryService.getForceHeadquartersLocation(force.id)?.cellId,
  );
  for (const { id, cellId } of ForceStrongholdService.getForceSecondaryStrongholds(force.id)) {
    add('stronghold', id, cellId);
  }
  return [...byCell.values()].sort(
    (a, b) => compareIds(a.kind, b.kind) || compareIds(a.sourceId, b.sourceId),
  );
}

/**
 * Goes from grade and type to a plate in the catalogue, and from that plate's product to the
 * template. `fortify` leaves the slot empty when no template comes back.
 */
function findTemplate(grade: Grade, type: FixedFormationType | undefined) {
  const plate = ARRAY_PLATE_CATALOG.find(
    other => other.formationClass === 'fixed' && other.grade === grade && other.formationType === type,
  );
  return findFormationTemplate(plate?.productId);
}

/** Fills the free slots, the last one first, so that the map shows the first. Returns whether it laid anything. */
function fortify(fortress: Fortress, standing: { slotIndex: number; formationType: string }[]): boolean {
  const { force, kind, sourceId, cellId } = fortress;
  // Level 1 reads the first row. The level has to be a whole number from 1 to 12, because the
  // table has no other rows.
  const grades = SLOT_GRADES_BY_LEVEL[force.level - 1][kind];
  const countBefore = standing.length;
  // Looks at `standing` afresh on each call, so formations laid earlier in the loop count too and
  // one place doesn't get the same type twice.
  const isMissing = (type: FixedFormationType) => standing.every(other => other.formationType !== type);
  for (let slotIndex = grades.length - 1; slotIndex >= 0; slotIndex--) {
    const id = `npc_fixed_formation:${sourceId}:${slotIndex}`;
    // The id lookup catches a formation that this place was given before, even one worn down to
    // zero, whose record stays in the save. The second test catches a slot that is filled under
    // some other id.
    if (Formations.find(id) || standing.some(other => other.slotIndex === slotIndex)) continue;
    const order = getTypeOrder(fortress);
    // A slot first tries the type at its own position, then the whole order from the start. With
    // kill, suppress, trap and two slots, slot 1 takes suppress and slot 0 then takes kill; if
    // kill already stood there, slot 0 would go on to trap.
    const template = findTemplate(grades[slotIndex], [order[slotIndex], ...order].find(isMissing));
    if (!template) continue;
    const formation = Formations.add(
      {
        id,
        cellId,
        ownerForceId: force.id,
        sourceStrongholdId: sourceId,
        slotIndex,
        deployerRosterIndex: null,
      },
      template,
    );
    Formations.markActivated(formation);
    // Keeps `isMissing` right for the next slot, and is also what the returned comparison with
    // `countBefore` measures.
    standing.push(formation);
  }
  return standing.length > countBefore;
}

/** Lays each force's formations once for each of its places. One that a battle has destroyed is not replaced. */
export function ensureNpcStrongholdFormations(): void {
  const cells = WorldMapCellData.shared;
  if (!getCurrentSave()?.world || !cells) return;
  // Sorted on a copy, so the catalogue's own list stays as it is and formations are laid in the
  // same order whatever order the catalogue has.
  const forces = [...listForces()].sort((a, b) => compareIds(a.id, b.id));
  // Read before anything is laid, because every new formation discards the lookup.
  const places = forces
    .flatMap(force => listFortresses(cells, force))
    .map(fortress => ({ fortress, standing: Formations.listOwnedAt(fortress.cellId, fortress.force.id) }));
  // The filter is run for its effect: `fortify` has to be called for every place, whereas `some`
  // would stop after the first one that laid something.
  const fortified = places.filter(({ fortress, standing }) => fortify(fortress, standing));
  if (fortified.length > 0) Formations.commit();
}
