/*
 * Expansion on the world map starts from the revealed or scouted cells, cut down to those within
 * reach. One army is raised per attempt, and its power decides which cells or forces are worth
 * attacking. The same members are then dispatched, so the comparison holds for the team that
 * fights. Captured forces are settled and vassals released by moves of their own.
 */
import { getCurrentSave } from '../../src/core/save/currentSave';
import { ForceDiplomacyService } from '../../src/diplomacy/ForceDiplomacyService';
import { ForceSettlementService } from '../../src/expansion/conquest/ForceSettlementService';
import { ForceStrongholdDefenseService } from '../../src/expansion/conquest/ForceStrongholdDefenseService';
import { WorldConquestCenter } from '../../src/expansion/conquest/WorldConquestCenter';
import { getDiscipleExploration } from '../../src/expansion/conquest/WorldExplorationRules';
import { getWorldLocalControllerCombatPower } from '../../src/expansion/conquest/WorldLocalNegotiationRules';
import { TaskDispatchService as Dispatch } from '../../src/tasks/TaskDispatchService';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { CellNet } from '../../src/world/cells/CellNet';
import { NO_OWNER, type WorldCell } from '../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../src/world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../src/world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../src/world/groups/WorldNpcGenerator';
import { type Move, type Outcome, type Random, withOneOf } from './Move';

const ARMY_SIZE = 10;
/** How much stronger than its enemy an army has to be. */
const SAFE_MARGIN = 1.4;
/** The chance of attacking a stronghold that is within reach instead of pressing on to the headquarters. */
const STRONGHOLD_CHANCE = 0.5;

/**
 * The power belongs to exactly these members, so they have to be dispatched together.
 */
interface Army {
  readonly memberIds: string[];
  readonly power: number;
}

/**
 * The map has to be loaded before a move here asks for cells.
 */
const getCells = () => WorldMapCellData.shared!;

/** The strongest free members. */
function raiseArmy(): Army {
  const memberIds = Dispatch.listAvailableMembers()
    .slice(0, ARMY_SIZE)
    .map(({ id }) => id);
  return { memberIds, power: Dispatch.getTeamCombatPower(memberIds) };
}

/** Those of the cells that the sect can reach and that no team is on its way to. */
function listWithinReach(cellIds: readonly string[]): WorldCell[] {
  // The query is built once per call and then asked about each cell.
  const isReachable = WorldConquestCenter.createReachabilityQuery(getCells());
  const visited = new Set(TaskRepository.getActiveRuntimeView().map(({ locationId }) => locationId));
  // An id without a cell on the map yields an empty array, which flatMap drops.
  return cellIds
    .flatMap(id => getCells().getCellById(id) ?? [])
    .filter(cell => !visited.has(cell.id) && isReachable(cell));
}

function scout(random: Random): Outcome {
  const [explorer] = Dispatch.listAvailableMembers().sort(
    (a, b) => getDiscipleExploration(b) - getDiscipleExploration(a),
  );
  // Without a free member there are no targets, so the callback that reads the explorer's id has
  // nothing to run on.
  const targets = explorer ? listWithinReach(getCurrentSave()!.world.scoutedCellIds) : [];
  return withOneOf(random, targets, ({ id }) => Dispatch.dispatchWorldExploration(id, explorer.id).ok);
}

function takeFreeCell(random: Random): Outcome {
  const { memberIds, power } = raiseArmy();
  const targets = listWithinReach(getCurrentSave()!.world.revealedCellIds).filter(cell => {
    // Cells with an owner give false here and are filtered out before a controller is looked up or
    // created for them. The comparison is strict: a controller with a power of 500 takes an army
    // of more than 700.
    const controller =
      cell.owner === NO_OWNER && WorldNpcGenerator.getOrCreateLocalController(getCells(), cell);
    return controller && SAFE_MARGIN * getWorldLocalControllerCombatPower(controller) < power;
  });
  return withOneOf(random, targets, ({ id }) => Dispatch.dispatchWorldConquest(id, memberIds).ok);
}

/** One of the force's strongholds, or else the cell that is nearest to its headquarters. */
function chooseTarget(random: Random, forceId: string, front: readonly WorldCell[]): WorldCell {
  const strongholds = ForceStrongholdDefenseService.getActiveStrongholds(forceId);
  // The front holds only cells within reach, so a stronghold deeper inside the territory isn't
  // considered. The front must not be empty, or the last fallback would have no cell to return.
  const stronghold = front.find(({ id }) => strongholds.some(({ cellId }) => cellId === id));
  if (stronghold && random() < STRONGHOLD_CHANCE) return stronghold;
  const seat = getCells().getCellById(ForceTerritoryService.getForceHeadquartersLocation(forceId)?.cellId)!;
  // The walk spreads out from the headquarters, and the first cell it meets that is also on the
  // front wins. If it meets none, as when the front isn't connected to the seat, the first cell of
  // the front has to do.
  return (
    [...CellNet.of(getCells().getCells()).walkFrom([seat]).keys()].find(cell => front.includes(cell)) ??
    front[0]
  );
}

/** Declares war where necessary. */
function attackWeakerForce(random: Random): Outcome {
  const { memberIds, power } = raiseArmy();
  const border = listWithinReach(getCurrentSave()!.world.revealedCellIds);
  // A victim has to be independent, own a cell within reach and be weak enough for the army. The
  // second condition also guarantees that the front passed to chooseTarget has at least one cell.
  const victims = ForceKnowledgeService.listKnownForces().filter(
    ({ id }) =>
      ForceSettlementService.isIndependent(id) &&
      border.some(({ owner }) => owner === id) &&
      SAFE_MARGIN * ForceStrongholdDefenseService.buildAllocation(id).totalPower < power,
  );
  const enemies = victims.filter(({ id }) => ForceDiplomacyService.isAtWar(id));
  // Forces already at war with the sect come first, so a new war is started only when none of them
  // can be beaten.
  return withOneOf(random, enemies.length > 0 ? enemies : victims, ({ id }) => {
    const target = chooseTarget(
      random,
      id,
      border.filter(({ owner }) => owner === id),
    );
    // The army leaves only if declareWar returns a truthy value; otherwise the move counts as
    // failed.
    return ForceDiplomacyService.declareWar(id) && Dispatch.dispatchWorldConquest(target.id, memberIds).ok;
  });
}

/** A player who expands on purpose, and attacks only what the army can beat. */
export const CONQUEST_MOVES: readonly Move[] = [
  {
    // Its dialog can't be dismissed, so it is answered before anything else.
    name: 'settle a captured force',
    timesPerYear: 12,
    play(random) {
      if (!ForceSettlementService.getPendingSettlement()) return null;
      // Several settlements can be pending, and each gets its own coin toss. A refused answer ends
      // the loop, which would otherwise go on with the same settlement for ever.
      while (ForceSettlementService.getPendingSettlement()) {
        if (!ForceSettlementService.resolvePending(random() < 0.5 ? 'vassal' : 'defeat').ok) return false;
      }
      return true;
    },
  },
  { name: 'scout the border', timesPerYear: 0.6, play: scout },
  { name: 'attack a weaker force', timesPerYear: 1, play: attackWeakerForce },
  { name: 'take a weakly held cell', timesPerYear: 0.6, play: takeFreeCell },
  {
    name: 'release a vassal',
    timesPerYear: 0.01,
    // At this rate there is about one try in a hundred years.
    play: random =>
      withOneOf(
        random,
        ForceKnowledgeService.listKnownForces().filter(({ id }) => ForceSettlementService.isVassal(id)),
        ({ id }) => ForceSettlementService.releaseVassal(id).ok,
      ),
  },
];
