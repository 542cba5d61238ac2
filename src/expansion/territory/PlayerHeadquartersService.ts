/*
 * Moves the seat of the player's sect to another cell over a number of months, for spirit stones
 * paid in advance. A start checks the target, takes the payment and stores one relocation record
 * in the save. After that, each passed month and each change in warfare examines the record again
 * and cancels the move, completes it or lets it run on. That record is all a move consists of, so
 * a move survives a reload. The two triggers work only after `ensureStarted`, which a start calls
 * by itself. Listeners hear of the start and of either ending.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { ListenerSet } from '../../base/ListenerSet';
import type { MapPoint } from '../../base/MapPoint';
import { once } from '../../base/once';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import { TaskRepository } from '../../tasks/TaskRepository';
import { getHeadquartersPoint, isOwnCell } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId, type WorldState } from '../../world/WorldState';
import type { HeadquartersRelocation } from './HeadquartersRelocation';
import { WorldTerritoryBuildingService } from './WorldTerritoryBuildingService';

export interface HeadquartersRelocationEvent {
  kind: 'started' | 'completed' | 'cancelled';
  fromCellId: string;
  fromName: string;
  targetCellId: string;
  targetName: string;
  /** Set only when the relocation was cancelled. */
  reason?: string;
  refundedLingShi?: number;
}

const COST_PER_SQUARED_LEVEL = 50_000;
const BASE_MONTHS = 6;
const MONTHS_PER_LEVEL = 2;

const changes = new ListenerSet<HeadquartersRelocationEvent>('PlayerHeadquartersService');

/**
 * Two triggers share one check: a passed month can make the move due, while a change in warfare
 * can spoil the target between two months.
 */
const subscribe = once(() => {
  GameTimeService.onMonthPassed(resolveIfDue, 'PlayerHeadquartersService');
  WorldNpcWarfareService.onChanged(resolveIfDue);
});

function announce(
  { fromCellId, fromName, targetCellId, targetName }: HeadquartersRelocation,
  details: Pick<HeadquartersRelocationEvent, 'kind' | 'reason' | 'refundedLingShi'>,
): void {
  changes.notify({ ...details, fromCellId, fromName, targetCellId, targetName });
}

/**
 * Trips store the seat's position when they set out. Those of older saves may lack it: they are given it now, so that
 * their routes stay in place.
 */
function pinTripsUnderWay({ world, diplomaticAffairs }: GameSave, seat: MapPoint): void {
  // Writes both coordinates or neither: a trip with only one finite value gets both replaced, so
  // that a point is not mixed from two seats. The result tells whether the trip was changed. The
  // keys are parameters because the kinds of trip name these fields differently.
  const pin = <Key extends string>(trip: { [Field in Key]?: number }, x: Key, y: Key): boolean => {
    if (Number.isFinite(trip[x]) && Number.isFinite(trip[y])) return false;
    trip[x] = seat.x;
    trip[y] = seat.y;
    return true;
  };
  TaskRepository.updateActiveEntries(task => pin(task, 'headquartersOriginMapX', 'headquartersOriginMapY'));
  const auctions = Object.values(world.auctionEvents ?? {});
  // An auction without an invitation yields an empty array, which `flatMap` drops.
  const invitations = auctions.flatMap(auction => auction.invitationExpedition ?? []);
  for (const envoy of [...(diplomaticAffairs?.expeditions ?? []), ...invitations]) {
    if (envoy.status !== 'returned') pin(envoy, 'playerHeadquartersMapX', 'playerHeadquartersMapY');
  }
  for (const { playerExpedition } of auctions) {
    if (playerExpedition) pin(playerExpedition, 'headquartersMapX', 'headquartersMapY');
  }
}

/**
 * Names the first obstacle that has arisen at the target since the start, or null while the move
 * may go on.
 */
function getCancellationReason(cellId: string): string | null {
  if (!isOwnCell(cellId)) return '目标领地已失守';
  if (WorldNpcWarfareService.hasActiveWarAtCell(cellId)) return '目标领地正在交战';
  return WorldTerritoryBuildingService.getByCell(cellId) ? '目标领地已有建筑' : null;
}

/**
 * The record goes before the refund and the announcement, so a listener that sets off another
 * check finds no move and half of the cost is not paid twice. A move that cost 50,000 returns
 * 25,000.
 */
function cancel(world: WorldState, move: HeadquartersRelocation, reason: string): void {
  delete world.headquartersRelocation;
  const refundedLingShi = Math.floor(move.costLingShi / 2);
  EconomyRepository.addLingShi(refundedLingShi);
  announce(move, { kind: 'cancelled', reason, refundedLingShi });
}

/**
 * Works from the name, point and aura noted at the start, so it needs no map data. The aura goes
 * both into the save and to the cultivation service, which have to agree.
 */
function complete(world: WorldState, move: HeadquartersRelocation): void {
  delete world.headquartersRelocation;
  world.playerHeadquartersCellId = move.targetCellId;
  world.playerHeadquartersMapPoint = { ...move.targetMapPoint };
  world.sectAura = move.targetAura;
  CultivationService.setEnvironmentAura(move.targetAura);
  RecordRepository.addMajor('force', 'headquarters_relocated', [move.fromName, move.targetName]);
  announce(move, { kind: 'completed' });
}

function resolveIfDue(): void {
  const world = getCurrentSave()?.world;
  const move = world?.headquartersRelocation;
  if (!move) return;
  // Cancellation is examined before the date: a move that falls due in the month its target is
  // lost is cancelled, not completed.
  const reason = getCancellationReason(move.targetCellId);
  if (reason) cancel(world, move, reason);
  else if (GameTimeService.totalMonths >= move.completesAtMonth) complete(world, move);
}

/** The cell on which the sect stands, and the one move to another cell that may run at a time. */
export class PlayerHeadquartersService {
  /** Also lets a loaded game catch up on a move that is due. */
  static ensureStarted(): void {
    subscribe();
    // Stays outside `once`, since a different save may have been loaded after the listeners were
    // registered.
    resolveIfDue();
  }

  static onChanged(listener: (event: HeadquartersRelocationEvent) => void): () => void {
    return changes.add(listener);
  }

  static getCurrentCellId(): string | null {
    return getPlayerHeadquartersCellId(getCurrentSave()?.world);
  }

  /** A copy of the running move. */
  static getRelocation(): HeadquartersRelocation | null {
    // The spread copies only the top level, so the point needs a copy of its own to keep callers
    // away from the save's record.
    const move = getCurrentSave()?.world.headquartersRelocation;
    return move ? { ...move, targetMapPoint: { ...move.targetMapPoint } } : null;
  }

  /**
   * Only the level is squared: level 4 costs 50,000 * 16 = 800,000.
   */
  static getCostLingShi(sectLevel = getCurrentSave()?.sect.level): number {
    return COST_PER_SQUARED_LEVEL * normalizeSectLevel(sectLevel) ** 2;
  }

  /**
   * Level 4 takes 6 + 2 * 4 = 14 months.
   */
  static getDurationMonths(sectLevel = getCurrentSave()?.sect.level): number {
    return BASE_MONTHS + MONTHS_PER_LEVEL * normalizeSectLevel(sectLevel);
  }

  /**
   * Gives 0 both without a move and for one that is due but not yet resolved.
   */
  static getRemainingMonths(move = PlayerHeadquartersService.getRelocation()): number {
    return move ? Math.max(0, move.completesAtMonth - GameTimeService.totalMonths) : 0;
  }

  /**
   * Returns the first obstacle, or null if the move can start. `startRelocation` relies on the
   * checks for a known seat and a known cell centre.
   */
  static getStartUnavailableReason(cells: WorldMapCellData, cell: WorldCell): string | null {
    const world = getCurrentSave()?.world;
    if (!world) return '当前没有可用存档';
    if (world.headquartersRelocation) return '已有一项驻地迁移工程正在进行';
    const seatId = getPlayerHeadquartersCellId(world);
    if (!seatId) return '尚未确定当前宗门驻地';
    if (cell.id === seatId) return '这里已经是本宗总驻地';
    if (cell.isWater) return '宗门总驻地不能迁入水域';
    if (!isOwnCell(cell)) return '只能迁往本宗实际控制的领地';
    if (WorldNpcWarfareService.hasActiveWarAtCell(cell.id)) return '目标领地正在交战，不能迁入';
    if (WorldTerritoryBuildingService.getByCell(cell.id)) return '目标领地已有建筑，不能迁入总驻地';
    // A branch on its way reserves its target before it stands there, so the search for a building
    // on the cell is not enough.
    if (WorldTerritoryBuildingService.isBranchRelocationTarget(cell.id))
      return '目标领地已预留给正在迁移的分舵';
    if (!cells.getCellCenter(cell)) return '无法确定目标驻地坐标';
    const cost = PlayerHeadquartersService.getCostLingShi();
    return EconomyRepository.getLingShi() < cost ? `灵石不足，需要${formatNumber(cost)}` : null;
  }

  static startRelocation(cells: WorldMapCellData, cellId: string): ActionResult<HeadquartersRelocation> {
    // Settles an earlier move that is already due, which would otherwise block this one.
    PlayerHeadquartersService.ensureStarted();
    const save = getCurrentSave();
    const target = cells.getCellById(cellId);
    if (!save || !target) return refuse('没有找到目标领地');
    const reason = PlayerHeadquartersService.getStartUnavailableReason(cells, target);
    if (reason) return refuse(reason);
    const costLingShi = PlayerHeadquartersService.getCostLingShi();
    // The last point at which a start can be refused; nothing of the new move has been stored yet.
    if (!EconomyRepository.spendLingShi(costLingShi)) return refuse('灵石不足，未能开始迁移');

    const seatPoint = getHeadquartersPoint();
    if (seatPoint) pinTripsUnderWay(save, seatPoint);
    // Neither assertion can fail: a missing seat or centre was refused above.
    const fromCellId = getPlayerHeadquartersCellId(save.world)!;
    const seat = cells.getCellById(fromCellId);
    const [x, y] = cells.getCellCenter(target)!;
    // Read once, so that both months count from the same moment: a start in month 100 at level 4
    // completes in month 114.
    const now = GameTimeService.totalMonths;
    const move = {
      fromCellId,
      fromName: seat ? cells.getDisplayName(seat) : '旧驻地',
      targetCellId: cellId,
      targetName: cells.getDisplayName(target),
      targetMapPoint: { x, y },
      targetAura: cells.getResourcePreview(target).aura,
      startedAtMonth: now,
      completesAtMonth: now + PlayerHeadquartersService.getDurationMonths(),
      costLingShi,
    };
    // Stores a deep clone, so that the caller, who receives `move`, shares nothing with the save.
    save.world.headquartersRelocation = structuredClone(move);
    announce(move, { kind: 'started' });
    return succeed(move);
  }
}
