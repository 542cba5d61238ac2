import { getCurrentSave } from '../../../src/core/save/currentSave';
import { ForceDiplomacyService } from '../../../src/diplomacy/ForceDiplomacyService';
import { ForceSettlementDecision } from '../../../src/expansion/conquest/ForceSettlementDecision';
import { ForceSettlementService } from '../../../src/expansion/conquest/ForceSettlementService';
import { ForceStrongholdDefenseService } from '../../../src/expansion/conquest/ForceStrongholdDefenseService';
import { WorldConquestCenter } from '../../../src/expansion/conquest/WorldConquestCenter';
import { getDiscipleExploration } from '../../../src/expansion/conquest/WorldExplorationRules';
import { getWorldLocalControllerCombatPower } from '../../../src/expansion/conquest/WorldLocalNegotiationRules';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { isKind } from '../../../src/tasks/kinds/isKind';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { CellNet } from '../../../src/world/cells/CellNet';
import { NO_OWNER, type WorldCell } from '../../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../../src/world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../../src/world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../../src/world/groups/WorldNpcGenerator';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';
import { listSpareMembers } from '../teams/spareMembers';

const ARMY_SIZE = 6;
const EXPLORER_SHARE = 0.08;
/** How much stronger than its enemy an army has to be. */
const SAFE_MARGIN = 2;
/** The chance of attacking a stronghold that is within reach instead of pressing on to the headquarters. */
const STRONGHOLD_CHANCE = 0.5;

const getCells = () => WorldMapCellData.shared!;

/** The teams that the free members can form, the strongest first. Each is of like strength, since the weak fall first. */
function listArmies(random: Random): string[][] {
  const ids = listSpareMembers(random).map(({ id }) => id);
  return ids.map((_, first) => ids.slice(first, first + ARMY_SIZE));
}

const canBeat = (memberIds: string[], enemyPower: number) =>
  Dispatch.getTeamCombatPower(memberIds) > SAFE_MARGIN * enemyPower;

/** Those of the cells that the sect can reach and that no team is on its way to. */
function listWithinReach(cellIds: readonly string[]): WorldCell[] {
  const isReachable = WorldConquestCenter.createReachabilityQuery(getCells());
  const visited = new Set(TaskRepository.getActiveRuntimeView().map(({ locationId }) => locationId));
  return cellIds
    .flatMap(id => getCells().getCellById(id) ?? [])
    .filter(cell => !visited.has(cell.id) && isReachable(cell));
}

/** An exploration takes years, so only a few members are spared for them at a time. */
export function canSpareExplorer(): boolean {
  const explorers = TaskRepository.getActiveRuntimeView().filter(task => isKind(task, 'exploration')).length;
  return explorers < EXPLORER_SHARE * DiscipleRepository.listLiving().length;
}

function scout(random: Random): Outcome {
  if (!canSpareExplorer()) return null;
  const [explorer] = listSpareMembers(random).sort(
    (a, b) => getDiscipleExploration(b) - getDiscipleExploration(a),
  );
  const targets = explorer ? listWithinReach(getCurrentSave()!.world.scoutedCellIds) : [];
  return withOneOf(random, targets, ({ id }) => Dispatch.dispatchWorldExploration(id, explorer.id).ok);
}

function getControllerPower(cell: WorldCell): number {
  const controller =
    cell.owner === NO_OWNER && WorldNpcGenerator.getOrCreateLocalController(getCells(), cell);
  return controller ? getWorldLocalControllerCombatPower(controller) : Infinity;
}

/** With the weakest army that is enough, so that the best members stay at home and cultivate. */
function takeFreeCell(random: Random): Outcome {
  const armies = listArmies(random);
  const targets = listWithinReach(getCurrentSave()!.world.revealedCellIds).filter(cell =>
    canBeat(armies[0] ?? [], getControllerPower(cell)),
  );
  return withOneOf(random, targets, cell => {
    const enemyPower = getControllerPower(cell);
    return Dispatch.dispatchWorldConquest(cell.id, armies.findLast(army => canBeat(army, enemyPower))!).ok;
  });
}

/** One of the force's strongholds, or else the cell that is nearest to its headquarters. */
function chooseTarget(random: Random, forceId: string, front: readonly WorldCell[]): WorldCell {
  const strongholds = ForceStrongholdDefenseService.getActiveStrongholds(forceId);
  const stronghold = front.find(({ id }) => strongholds.some(({ cellId }) => cellId === id));
  if (stronghold && random() < STRONGHOLD_CHANCE) return stronghold;
  const seat = getCells().getCellById(ForceTerritoryService.getForceHeadquartersLocation(forceId)?.cellId)!;
  return (
    [...CellNet.of(getCells().getCells()).walkFrom([seat]).keys()].find(cell => front.includes(cell)) ??
    front[0]
  );
}

/** Declares war where necessary. */
function attackWeakerForce(random: Random): Outcome {
  const [memberIds = []] = listArmies(random);
  const border = listWithinReach(getCurrentSave()!.world.revealedCellIds);
  const victims = ForceKnowledgeService.listKnownForces().filter(
    ({ id }) =>
      ForceSettlementService.isIndependent(id) &&
      border.some(({ owner }) => owner === id) &&
      canBeat(memberIds, ForceStrongholdDefenseService.buildAllocation(id).totalPower),
  );
  const enemies = victims.filter(({ id }) => ForceDiplomacyService.isAtWar(id));
  return withOneOf(random, enemies.length > 0 ? enemies : victims, ({ id }) => {
    const target = chooseTarget(
      random,
      id,
      border.filter(({ owner }) => owner === id),
    );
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
      while (ForceSettlementService.getPendingSettlement()) {
        if (!ForceSettlementDecision.resolvePending(random() < 0.5 ? 'vassal' : 'defeat').ok) return false;
      }
      return true;
    },
  },
  { name: 'scout the border', timesPerYear: 4, play: scout },
  { name: 'attack a weaker force', timesPerYear: 1, play: attackWeakerForce },
  { name: 'take a weakly held cell', timesPerYear: 2, play: takeFreeCell },
  {
    name: 'release a vassal',
    timesPerYear: 0.01,
    play: random =>
      withOneOf(
        random,
        ForceKnowledgeService.listKnownForces().filter(({ id }) => ForceSettlementService.isVassal(id)),
        ({ id }) => ForceSettlementService.releaseVassal(id).ok,
      ),
  },
];
