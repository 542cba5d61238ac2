/*
 * Sets up wars between forces for tests. startWarGame has to run first, since sendArmy and corner
 * look up the current world and assert that it exists. From there a test picks sects by level,
 * hands cells over, and lets sendArmy build both sides and launch a war whose outcome is chosen
 * beforehand; corner reduces a force to its seat for the cases near its end.
 */
import type { GameSave } from '../core/save/GameSave';
import { GameTimeService } from '../core/time/GameTimeService';
import type { NpcWarRecord } from '../diplomacy/NpcWarRecord';
import {
  createPlayerSide,
  createSide,
  listControllerMembers,
  listForceMembers,
  type WarSide,
} from '../diplomacy/wars/sides';
import { launchWar } from '../diplomacy/wars/starts/launchWar';
import { getWinChance, unitRoll } from '../diplomacy/wars/WarRules';
import { WarWorld } from '../diplomacy/wars/WarWorld';
import { transferCells } from '../expansion/territory/transferCells';
import { isOwnCell } from '../world/cells/cellLookup';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../world/cells/WorldCell';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { getForceDefinition, listForces } from '../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../world/groups/WorldNpcGenerator';
import { buildAllForceRosterSaveData, FORCE_ROSTER_VERSION } from '../world/rosters/ForceRosterRepository';
import type { GameOptions } from './headless';
import { startSectOfTravellers } from './journeys';
import { holdCell } from './territory';

/**
 * The rosters are built once and kept as text. Each game parses its own copy, so what one test
 * changes in them can't reach the next.
 */
let rostersText: string | undefined;

/** Starts a game with its land, a seated sect of a few members and the rosters of all forces. */
export async function startWarGame(options: GameOptions = {}): Promise<WarWorld> {
  rostersText ??= JSON.stringify(buildAllForceRosterSaveData());
  const edit = ({ world }: GameSave) => {
    world.forceRosters = JSON.parse(rostersText!);
    world.forceRosterVersion = FORCE_ROSTER_VERSION;
  };
  await startSectOfTravellers(3, { ...options, edit });
  return WarWorld.find()!;
}

/** The ids of the sects of these levels, the strongest first. */
export function listSectIds(minLevel: number, maxLevel = minLevel): string[] {
  return listForces()
    .filter(({ type, level }) => type === 'sect' && level >= minLevel && level <= maxLevel)
    .sort((a, b) => b.level - a.level)
    .map(({ id }) => id);
}

export function getForceSeat(forceId: string): WorldCell {
  return WorldMapCellData.shared!.getCellById(
    ForceTerritoryService.getForceHeadquartersLocation(forceId)!.cellId,
  )!;
}

export function giveCell(cell: WorldCell, ownerId: string): void {
  if (ownerId === PLAYER_OWNER) holdCell(cell);
  else transferCells([cell], ownerId);
}

function createHolderSide({ cells }: WarWorld, cell: WorldCell): WarSide | null {
  // Own land is checked first, then land of another force; only a cell without an owner gets a
  // local controller, which is created here if need be.
  if (isOwnCell(cell)) return createPlayerSide(cell.id);
  if (cell.owner !== NO_OWNER) return createSide(listForceMembers(cell.owner));
  WorldNpcGenerator.getOrCreateLocalController(cells, cell);
  return createSide(listControllerMembers(cell.id));
}

/**
 * Sends a force's whole roster from its headquarters against any cell and reveals both. The war gets a number with
 * which a battle two months from now ends as asked.
 */
export function sendArmy(attackerId: string, targetCell: WorldCell, wins = true): NpcWarRecord {
  const land = WarWorld.find()!;
  const { world, save } = land;
  const sourceCell = getForceSeat(attackerId);
  world.revealedCellIds = [...new Set([...world.revealedCellIds, sourceCell.id, targetCell.id])];
  // Reads the sequence anew on each call, so raising it below changes the text and with it the
  // roll.
  const roll = () =>
    unitRoll(`npc-war:${save.slotId}:${world.npcWarSequence}:resolve:${GameTimeService.totalMonths + 2}`);
  // Skips numbers until the roll suits the wish. A win needs a roll below getWinChance(0, 1), a
  // defeat one of at least getWinChance(1, 0). The number found must still be current when
  // launchWar runs.
  while (wins ? roll() >= getWinChance(0, 1) : roll() < getWinChance(1, 0)) world.npcWarSequence++;
  const attackers = createSide(listForceMembers(attackerId))!;
  const defenders = createHolderSide(land, targetCell);
  const attacker = getForceDefinition(attackerId)!;
  return launchWar(land, { attacker, sourceCell, targetCell, attackers, defenders, defenderPower: 1 });
}

/** Leaves the force nothing but its headquarters, after losses to the attacker. Returns that cell. */
export function corner(forceId: string, attackerId: string): WorldCell {
  const land = WarWorld.find()!;
  const seat = getForceSeat(forceId);
  // Cells are compared as objects, so the seat has to be the very object that the world lists.
  for (const cell of land.listOwnedCells(forceId)) if (cell !== seat) giveCell(cell, attackerId);
  land.world.npcWarCapturedCellsByDirectedPair[`${attackerId}->${forceId}`] = 1;
  return seat;
}
