/*
 * Gathers defenders for a force's cell when a player task attacks it, and follows each detachment
 * until it is home again. prepareCellDefense ranks the places that can send help, stores a
 * deployment for each one that does, and reports who will be there in time. Deployments live in
 * the current save and pass from travelling to stationed to returning, but may be sent home or
 * deleted earlier. A member named in a deployment is left out of later planning until that record
 * is deleted, so deletion is what frees them. advanceDefenseDeployments has to be called as time
 * passes, since nothing else here moves a deployment on to stationed or clears a finished return.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater, isReached } from '../../core/time/timePoints';
import { canBeCalledUp } from '../../diplomacy/wars/sides';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getLegShare } from '../../tasks/dispatch/mapPosition';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import {
  type ForceSecondaryStronghold,
  ForceStrongholdService,
} from '../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { findSite, type Site } from '../territory/sites';
import { type ForceDefenseDeployment, listDeployments } from './ForceDefenseDeployment';
import {
  allocateDefenders,
  createRouteMeasure,
  DEFENSE_MARGIN,
  type Defender,
  type ForceDefenseAllocation,
  getMarchMonths,
  HEADQUARTERS_RESERVE_SHARE,
  pickDetachment,
  sumPowers,
} from './ForceDefenseRules';

/**
 * The deployments include those that arrive too late, so their members need not all be among the
 * combat-ready ones.
 */
export interface CellDefensePlan {
  readonly playerTaskId: string;
  readonly forceId: string;
  readonly targetCellId: string;
  readonly localMemberIds: string[];
  /** The local defenders and the reinforcements that arrive no later than the attacker. */
  readonly combatReadyMemberIds: string[];
  readonly deployments: ForceDefenseDeployment[];
}

/** Members who are committed to a deployment count for neither the garrison nor the headquarters. */
export interface StrongholdDefenseSnapshot {
  readonly strongholdId: string;
  readonly forceId: string;
  readonly garrisonMemberIds: readonly string[];
  readonly garrisonPower: number;
  readonly headquartersPower: number;
  /**
   * A share of totalReadyPower, not of headquartersPower, so it stays the same while members of
   * the headquarters are away.
   */
  readonly headquartersReservePower: number;
  /**
   * Never negative: 250 present against a reserve of 300 gives 0.
   */
  readonly headquartersAvailablePower: number;
  /**
   * Still counts members who are away in a deployment, so it can exceed garrison and headquarters
   * together.
   */
  readonly totalReadyPower: number;
}

/** A place that can send reinforcements: a stronghold, or else the headquarters. */
interface Source {
  /**
   * Left out for the headquarters; createDeployment tells the two kinds of source apart by this
   * alone.
   */
  readonly strongholdId?: string;
  readonly cellId: string;
  readonly members: readonly Defender[];
  /** The power that has to stay behind. */
  readonly reserve: number;
  /**
   * Measured to the attacked cell. It orders the strongholds and sets how long the march takes.
   */
  readonly routeLength: number;
}

/** One day. */
const SHORTEST_RETURN_MONTHS = 1 / 30;

const idsOf = (members: readonly Defender[]) => members.map(({ id }) => id);

/**
 * The matches are collected into an array of their own first, so deleting entries does not disturb
 * the loop.
 */
function deleteDeployments(isGone: (deployment: ForceDefenseDeployment) => boolean): void {
  for (const { id } of listDeployments().filter(isGone))
    delete getCurrentSave()!.world.forceDefenseDeployments[id];
}

/** The force's allocation without the members who are away in a deployment. `totalPower` still counts them. */
function allocateUncommitted(forceId: string): ForceDefenseAllocation {
  // The split is made with everybody and the absent are removed afterwards. Sending a detachment
  // out therefore doesn't shift the remaining members from one garrison to another.
  const { totalPower, garrisons, headquartersMembers } =
    ForceStrongholdDefenseService.buildAllocation(forceId);
  const committed = ForceStrongholdDefenseService.collectCommittedMemberIds();
  const keepPresent = (members: readonly Defender[]) => members.filter(({ id }) => !committed.has(id));
  return {
    totalPower,
    garrisons: garrisons.map(({ stronghold, members }) => ({ stronghold, members: keepPresent(members) })),
    headquartersMembers: keepPresent(headquartersMembers),
  };
}

/** The strongholds, the nearest first, and then the headquarters. The attacked cell itself may be among them. */
function listSources({ cells, cell }: Site): Source[] {
  const { totalPower, garrisons, headquartersMembers } = allocateUncommitted(cell.owner);
  const measureRoute = createRouteMeasure(cells.getCells(), cell);
  const sources: Source[] = garrisons
    .map(({ stronghold: { id, cellId, distanceFromHeadquarters }, members }) => ({
      strongholdId: id,
      cellId,
      members,
      reserve: 0,
      routeLength: measureRoute(cellId) ?? distanceFromHeadquarters,
    }))
    .sort((a, b) => a.routeLength - b.routeLength);
  const cellId = ForceTerritoryService.getForceHeadquartersLocation(cell.owner)?.cellId;
  if (cellId) {
    // Based on the power of the whole force, so detachments that have already left don't lower
    // what must stay behind.
    const reserve = HEADQUARTERS_RESERVE_SHARE * totalPower;
    // Added after the sort, so the headquarters comes last even when it is nearer than a
    // stronghold. A route that can't be measured counts as length 1.
    sources.push({ cellId, members: headquartersMembers, reserve, routeLength: measureRoute(cellId) ?? 1 });
  }
  return sources;
}

/**
 * Only builds the record; the caller stores it. The id joins the task and the source, so one
 * source has at most one deployment for a task, and a second would replace the first.
 */
function createDeployment(
  playerTaskId: string,
  { cell, name }: Site,
  { strongholdId, cellId, routeLength }: Source,
  members: readonly Defender[],
): ForceDefenseDeployment {
  const travelMonths = getMarchMonths(routeLength);
  return {
    id: `${playerTaskId}:npc-defense:${strongholdId ?? 'headquarters'}`,
    playerTaskId,
    forceId: cell.owner,
    targetCellId: cell.id,
    targetCellName: name,
    sourceType: strongholdId ? 'stronghold' : 'headquarters',
    ...(strongholdId && { sourceStrongholdId: strongholdId }),
    sourceCellId: cellId,
    memberIds: idsOf(members),
    power: sumPowers(members),
    startedAtMonth: GameTimeService.totalMonths,
    startedAtMonthProgress: GameTimeService.getMonthProgress(),
    travelMonths,
    arrivalAtMonth: GameTimeService.getExactMonth() + travelMonths,
    status: 'travelling',
  };
}

/**
 * Turns a detachment around where it stands, so the way back takes as long as the part already
 * covered. With travelMonths 2 and a share of 0.25, the return takes 0.5 months.
 */
function withdraw(deployment: ForceDefenseDeployment): void {
  const { startedAtMonth, startedAtMonthProgress, travelMonths } = deployment;
  const now = GameTimeService.getExactMonth();
  // The start is stored as a whole month and a fraction, so both are subtracted: from 10 and 0.5
  // until 11.25 makes 0.75 months.
  const marched = now - startedAtMonth - startedAtMonthProgress;
  const progress = getLegShare(marched, travelMonths);
  deployment.status = 'returning';
  deployment.returnStartedAtMonth = now;
  deployment.returnStartedRouteProgress = progress;
  // A detachment recalled at the moment it leaves has a share of 0; the minimum still gives it a
  // return of one day.
  deployment.returnTravelMonths = Math.max(SHORTEST_RETURN_MONTHS, travelMonths * progress);
  deployment.returnArrivalAtMonth = now + deployment.returnTravelMonths;
}

/** How a force defends its cells against the sect: with those who are there, and with detachments that march there. */
export class ForceStrongholdDefenseService {
  /** The strongholds on cells that the force still owns. */
  static getActiveStrongholds(forceId: string): ForceSecondaryStronghold[] {
    // Without a loaded map ownership can't be checked, and then all strongholds of the force count
    // as active.
    const cells = WorldMapCellData.shared;
    return ForceStrongholdService.getForceSecondaryStrongholds(forceId).filter(
      ({ cellId }) => !cells || cells.getCellById(cellId)?.owner === forceId,
    );
  }

  /**
   * Looks at the force as a whole and ignores deployments; allocateUncommitted takes out the
   * absent. Powers below 0 are raised to 0, so no member reduces a sum.
   */
  static buildAllocation(forceId: string): ForceDefenseAllocation {
    const defenders = ForceKnowledgeService.getForceMembers(forceId)
      .filter(({ disciple }) => canBeCalledUp(disciple))
      .map(({ disciple }) => ({
        id: disciple.id,
        power: Math.max(0, calculateDiscipleCombatPower(disciple)),
      }));
    return allocateDefenders(defenders, ForceStrongholdDefenseService.getActiveStrongholds(forceId));
  }

  /** The members of all deployments, also of those on their way home. */
  static collectCommittedMemberIds(): Set<string> {
    return new Set(listDeployments().flatMap(({ memberIds }) => memberIds));
  }

  /** Null when no stronghold has the id. */
  static getDefenseSnapshot(strongholdId: string): StrongholdDefenseSnapshot | null {
    const forceId = ForceStrongholdService.getForceSecondaryStrongholdById(strongholdId)?.forceId;
    if (!forceId) return null;
    const { totalPower, garrisons, headquartersMembers } = allocateUncommitted(forceId);
    // A stronghold whose cell the force has lost is not among the active ones, so its garrison is
    // empty although the snapshot itself is not null.
    const garrison = garrisons.find(({ stronghold }) => stronghold.id === strongholdId)?.members ?? [];
    const headquartersPower = sumPowers(headquartersMembers);
    const headquartersReservePower = HEADQUARTERS_RESERVE_SHARE * totalPower;
    return {
      strongholdId,
      forceId,
      garrisonMemberIds: idsOf(garrison),
      garrisonPower: sumPowers(garrison),
      headquartersPower,
      headquartersReservePower,
      headquartersAvailablePower: Math.max(0, headquartersPower - headquartersReservePower),
      totalReadyPower: totalPower,
    };
  }

  /** Sends reinforcements against a commission, unless that was done before. Null unless the force owns the cell. */
  static prepareCellDefense(
    playerTaskId: string,
    forceId: string,
    targetCellId: string,
    attackerPower: number,
    attackerArrivalMonth: number,
  ): CellDefensePlan | null {
    const site = findSite(targetCellId);
    // An unknown cell gives undefined here, which differs from forceId, so it ends in null too.
    if (site?.cell.owner !== forceId) return null;
    // A function rather than a list, because it is read once before the reinforcements are raised
    // and again afterwards.
    const listRaised = () => listDeployments().filter(each => each.playerTaskId === playerTaskId);
    const sources = listSources(site);
    // Strongholds precede the headquarters in the list, so if both stand on the attacked cell, the
    // stronghold is the local source. If only the headquarters does, all its present members
    // defend and the reserve plays no part.
    const local = sources.find(({ cellId }) => cellId === targetCellId);
    const localMembers = local?.members ?? [];
    // Once deployments exist, a repeated call keeps them, whatever attackerPower it passes. If
    // none were needed the first time, the next call calculates again.
    if (listRaised().length === 0) {
      // What the defence lacks after the locals are counted. If 500 are missing and the nearest
      // stronghold sends 300, the next source is asked for 200.
      let missing = DEFENSE_MARGIN * attackerPower - sumPowers(localMembers);
      for (const source of sources) {
        // The locals are already subtracted from the missing power, so drawing on them again would
        // count them twice. The loop has no stop of its own; it relies on pickDetachment returning
        // nobody when nothing more is needed.
        const members = source === local ? [] : pickDetachment(source.members, missing, source.reserve);
        if (members.length === 0) continue;
        const deployment = createDeployment(playerTaskId, site, source, members);
        site.world.forceDefenseDeployments[deployment.id] = deployment;
        missing -= deployment.power;
      }
    }
    const deployments = listRaised();
    // Latecomers stay in the plan and remain committed, but they don't take part in the fight that
    // is planned here.
    const inTime = deployments.filter(({ arrivalAtMonth }) =>
      isNotLater(arrivalAtMonth, attackerArrivalMonth),
    );
    const localMemberIds = idsOf(localMembers);
    const combatReadyMemberIds = [...localMemberIds, ...inTime.flatMap(({ memberIds }) => memberIds)];
    return { playerTaskId, forceId, targetCellId, localMemberIds, combatReadyMemberIds, deployments };
  }

  /** Deletes the deployments planned against a commission that never set out. */
  static cancelPreparedCellDefense(taskId: string): void {
    // Without a march home: the members are available again at once.
    deleteDeployments(({ playerTaskId }) => playerTaskId === taskId);
  }

  /** Sends the deployments raised against a commission home. */
  static finishPlayerAttack(taskId: string): void {
    for (const deployment of listDeployments()) {
      // Withdrawing a detachment that is already returning would start its return anew from the
      // present month.
      if (deployment.playerTaskId === taskId && deployment.status !== 'returning') withdraw(deployment);
    }
  }

  /** Deletes the deployments of a force that has lost its independence. */
  static finishForceConflict(forceId: string): void {
    deleteDeployments(deployment => deployment.forceId === forceId);
  }

  /** Marks those that have arrived as stationed, and deletes those that are home again. */
  static advanceDefenseDeployments(): void {
    const now = GameTimeService.getExactMonth();
    for (const deployment of listDeployments()) {
      if (deployment.status !== 'travelling' || !isReached(deployment.arrivalAtMonth)) continue;
      deployment.status = 'stationed';
      // The time of this check, which may be later than arrivalAtMonth.
      deployment.stationedAtMonth = now;
    }
    // A return without an arrival month counts as infinitely far off, so such a record is kept.
    deleteDeployments(
      ({ status, returnArrivalAtMonth }) =>
        status === 'returning' && isReached(returnArrivalAtMonth ?? Number.POSITIVE_INFINITY),
    );
  }
}
