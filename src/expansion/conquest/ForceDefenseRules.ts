import { compareIds } from '../../base/collation';
import { CellNet } from '../../world/cells/CellNet';
import { getCellCenter, getSquaredDistance } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { ForceSecondaryStronghold } from '../../world/forces/ForceStrongholdService';

export interface Defender {
  readonly id: string;
  readonly power: number;
}

/** Where a force keeps its ready members. Every list has the weakest first. */
export interface ForceDefenseAllocation {
  readonly totalPower: number;
  /** In the strongholds' order. */
  readonly garrisons: readonly Garrison[];
  readonly headquartersMembers: readonly Defender[];
}

export interface Garrison {
  readonly stronghold: ForceSecondaryStronghold;
  readonly members: readonly Defender[];
}

/** Shares of a force's ready power. */
const GARRISON_SHARE = 0.3;
export const HEADQUARTERS_RESERVE_SHARE = 0.4;
/** A force tries to meet an attack with this multiple of its power. */
export const DEFENSE_MARGIN = 1.1;
const POWER_TOLERANCE = 0.000001;
const CELLS_PER_MONTH = 3;

export const sumPowers = (members: readonly Defender[]) => members.reduce((sum, { power }) => sum + power, 0);

/** The weakest members man the strongholds, one each and then evenly, until those hold their share. */
export function allocateDefenders(
  defenders: readonly Defender[],
  strongholds: readonly ForceSecondaryStronghold[],
): ForceDefenseAllocation {
  const waiting = [...defenders].sort((a, b) => a.power - b.power || compareIds(a.id, b.id));
  const totalPower = sumPowers(waiting);
  const garrisons = [...strongholds]
    .sort((a, b) => a.order - b.order || compareIds(a.id, b.id))
    .map(stronghold => ({ stronghold, members: waiting.splice(0, 1) }));
  let garrisonPower = sumPowers(garrisons.flatMap(({ members }) => members));
  while (garrisons.length > 0 && waiting.length > 0 && garrisonPower < GARRISON_SHARE * totalPower) {
    const weakest = garrisons.reduce((a, b) => (sumPowers(b.members) < sumPowers(a.members) ? b : a));
    garrisonPower += waiting[0].power;
    weakest.members.push(waiting.shift()!);
  }
  return { totalPower, garrisons, headquartersMembers: waiting };
}

/** Takes the strongest until `need` is met, passing over those without whom less than `reserve` would stay behind. */
export function pickDetachment(members: readonly Defender[], need: number, reserve = 0): Defender[] {
  const spare = sumPowers(members) - reserve + POWER_TOLERANCE;
  const picked: Defender[] = [];
  let gathered = 0;
  for (const member of [...members].sort((a, b) => b.power - a.power || compareIds(a.id, b.id))) {
    if (gathered >= need) break;
    if (gathered + member.power > spare) continue;
    picked.push(member);
    gathered += member.power;
  }
  return picked;
}

export function getMarchMonths(routeLength: number): number {
  return Math.ceil(Math.max(1, routeLength) / CELLS_PER_MONTH);
}

/** The straight line between two cells, in units of the usual distance to their neighbours. */
function estimateSteps(net: CellNet, source: WorldCell, target: WorldCell): number | null {
  const measure = (a: WorldCell, b: WorldCell) =>
    Math.sqrt(getSquaredDistance(getCellCenter(a), getCellCenter(b)));
  const spacings = [source, target]
    .flatMap(cell => net.neighborsOf(cell).map(neighbor => measure(cell, neighbor)))
    .filter(distance => distance > 0 && Number.isFinite(distance))
    .sort((a, b) => a - b);
  const steps = Math.ceil(measure(source, target) / spacings[Math.floor(spacings.length / 2)]);
  return Number.isFinite(steps) ? steps : null;
}

/** Measures routes to `target` in cells: through its owner's land where possible, else in a straight line. */
export function createRouteMeasure(cells: readonly WorldCell[], target: WorldCell) {
  const net = CellNet.of(cells);
  const walked = net.walkFrom([target], ({ isWater, owner }) => !isWater && owner === target.owner);
  return (sourceCellId: string): number | null => {
    const source = net.getById(sourceCellId);
    return source ? (walked.get(source) ?? estimateSteps(net, source, target)) : null;
  };
}
