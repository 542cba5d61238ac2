/*
 * Answers what a travelling member can do on the world map: where home is, how long a way takes,
 * which cells are open and what they offer. JourneyLand.find builds the view for one member, with
 * either the headquarters or that member's branch sect as home. The home is fixed when the object
 * is made, so a later move shows only in a newly found land. Questions about people pass through
 * getRoster, which applies the limit on force levels.
 */
import type { MapPoint } from '../../../base/MapPoint';
import { toWholeNumber } from '../../../base/rounding';
import { getCurrentSave } from '../../../core/save/currentSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { isCombatReady, isInjuredAt } from '../../../members/membership';
import { getCellPoint } from '../../../world/cells/cellLookup';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import type { TerrainCategory } from '../../../world/terrain/TerrainCategory';
import {
  getWorldRealmTravelSpeed,
  resolveWorldTerrainAdjustedDistance,
  resolveWorldTravelMonths,
} from '../../../world/terrain/WorldTravelRules';
import { getPlayerHeadquartersCellId, getPlayerHeadquartersMapPoint } from '../../../world/WorldState';
import type { TrainingHabitat, TrainingJourney } from '../TrainingJourney';

const HIGHEST_FORCE_LEVEL = 12;
/**
 * The limit is included: a cell with an aura of 50 counts as rich, one with 49 doesn't.
 */
const RICH_AURA = 50;
const MOUNTAIN_TERRAINS: readonly TerrainCategory[] = ['mountain', 'hill', 'canyon', 'volcano'];
/**
 * These cells offer water to a traveller even when they aren't water cells themselves.
 */
const SHORE_TERRAINS: readonly TerrainCategory[] = ['coast', 'wetland'];

/** A journey together with everything that a step of it needs. */
export interface Traveller {
  /**
   * The three belong together: land should be the one found for this member, since its home is
   * where returnHome sends the journey.
   */
  readonly journey: TrainingJourney;
  readonly member: DiscipleRecord;
  readonly land: JourneyLand;
}

export function getSectLevel(): number {
  return toWholeNumber(getCurrentSave()?.sect.level, 1);
}

/** Travellers keep out of the land of stronger forces. */
export function getMaximumTrainingForceLevel(): number {
  // One level above the sect's own is still allowed, up to the cap: a sect of level 3 gives 4, and
  // one of level 12 stays at 12.
  return Math.min(HIGHEST_FORCE_LEVEL, getSectLevel() + 1);
}

/**
 * A peer has to be free as well as fit for combat. Being out, holding a task or having an injury
 * that lasts beyond this month each rules a person out.
 */
function isAvailablePeer(person: DiscipleRecord): boolean {
  return (
    isCombatReady(person) &&
    person.status !== 'out' &&
    !person.currentTask &&
    !isInjuredAt(person, GameTimeService.totalMonths)
  );
}

/** The world as travellers see it: the way home, the cells they may visit and what each offers. */
export class JourneyLand {
  /**
   * Private, so that a land can be had only through find, which checks that cells and headquarters
   * exist.
   */
  private constructor(
    readonly cells: WorldMapCellData,
    readonly home: Readonly<MapPoint>,
    private readonly homeCellId: string | null,
    /** Set when the traveller's home is a branch sect. */
    readonly branchName?: string,
  ) {}

  /**
   * Null until the cells are loaded and the sect has its headquarters. Members set out from there and return there,
   * except those who are stationed at a branch sect.
   */
  static find(member?: DiscipleRecord): JourneyLand | null {
    // Called without a member, this gives the land as seen from the headquarters.
    const cells = WorldMapCellData.shared;
    const world = getCurrentSave()?.world;
    const headquarters = getPlayerHeadquartersMapPoint(world);
    if (!cells || !headquarters) return null;
    const branch =
      member &&
      WorldTerritoryBuildingService.getBranchForMemberRosterIndex(
        DiscipleRepository.getStableIndexOf(member),
      );
    // A branch whose cell has no point on the map can't serve as home. The headquarters takes its
    // place, and branchName stays unset.
    const branchPoint = branch && getCellPoint(branch.cellId);
    return branchPoint
      ? new JourneyLand(cells, branchPoint, branch.cellId, branch.branchName)
      : new JourneyLand(cells, headquarters, getPlayerHeadquartersCellId(world));
  }

  findCellAt({ x, y }: MapPoint): WorldCell | null {
    return this.cells.findCellAt(x, y);
  }

  /**
   * Turns the centre's pair of numbers into a point. Null passes through, so the result of a
   * failed cell lookup can be handed in directly, as recoverReturn does.
   */
  getCenter(cell: WorldCell | null): MapPoint | null {
    const center = cell && this.cells.getCellCenter(cell);
    return center && { x: center[0], y: center[1] };
  }

  getName(cell: WorldCell): string {
    return this.cells.getDisplayName(cell);
  }

  /**
   * Terrain changes the distance and the member's realm sets the speed, so the same way can take
   * two members different times.
   */
  getTravelMonths(member: DiscipleRecord, from: MapPoint, to: MapPoint): number {
    const distance = resolveWorldTerrainAdjustedDistance(this.cells, from, to);
    return resolveWorldTravelMonths(distance, getWorldRealmTravelSpeed(member.realm));
  }

  getMonthsHome(member: DiscipleRecord, from: MapPoint): number {
    return this.getTravelMonths(member, from, this.home);
  }

  /**
   * With an unknown home cell, homeCellId is null and no cell counts as home.
   */
  isHome(cellId: string): boolean {
    return cellId === this.homeCellId;
  }

  isAllowed({ owner }: WorldCell): boolean {
    // An owner without a force definition counts as level 0, which leaves such land open. A force
    // exactly at the maximum is allowed too.
    return (getForceDefinition(owner)?.level ?? 0) <= getMaximumTrainingForceLevel();
  }

  /** The members of the cell's force whom a traveller can meet there, in roster order. */
  listPeers(cell: WorldCell): DiscipleRecord[] {
    return this.getRoster(cell)
      .map(({ disciple }) => disciple)
      .filter(isAvailablePeer);
  }

  /**
   * Gives the same person as the first entry of listPeers but stops at the first match, which
   * suits matches, where one peer is enough.
   */
  findFirstPeer(cell: WorldCell): DiscipleRecord | null {
    return this.getRoster(cell).find(({ disciple }) => isAvailablePeer(disciple))?.disciple ?? null;
  }

  /**
   * Only 'force' takes the owner's level into account, through the roster. For the other habitats
   * a cell can match although isAllowed refuses it, so that has to be asked separately.
   */
  matches(cell: WorldCell, habitat: TrainingHabitat): boolean {
    switch (habitat) {
      case 'force':
        return this.findFirstPeer(cell) !== null;
      case 'land':
        return !cell.isWater;
      case 'settlement':
        return !cell.isWater && this.cells.getResourcePreview(cell).population > 0;
      case 'water':
        return cell.isWater || SHORE_TERRAINS.includes(this.cells.getTerrainCategory(cell));
      case 'forest':
        return this.cells.getTerrainCategory(cell) === 'forest';
      case 'mountain':
        return MOUNTAIN_TERRAINS.includes(this.cells.getTerrainCategory(cell));
      case 'aura':
        return this.cells.getResourcePreview(cell).aura >= RICH_AURA;
      case 'herb':
      case 'ore':
        // The habitat's name is also the name of the resource in the preview, so a new habitat can
        // share this case only if the preview has a field of that name.
        return this.cells.getResourcePreview(cell)[habitat] > 0;
    }
  }

  /**
   * Land of a force that is too strong gives an empty roster, so no peers are found there.
   */
  private getRoster(cell: WorldCell) {
    return this.isAllowed(cell) ? ForceKnowledgeService.getForceMembers(cell.owner) : [];
  }
}
