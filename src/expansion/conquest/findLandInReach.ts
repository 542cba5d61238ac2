import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { sumPower } from '../../members/stats/CombatPowerService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { hasHomeDuty } from '../../tasks/dispatch/hasHomeDuty';
import { listTasksAt } from '../../tasks/expeditions/offers';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { isUnincorporatedLandOwner, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { getWorldDangerIndex } from '../../world/terrain/TaskDangerRules';
import { worldSection } from '../../world/WorldSection';
import { checkConquest } from './checkConquest';
import { forecastFullAttack, listDefenders } from './forecastConquest';
import { chooseEnvoy, FAIR_CHANCE, listTalkOffers, type TalkOffer } from './listTalkOffers';
import { WorldConquestCenter } from './WorldConquestCenter';

/** A small team keeps the trial battles short. */
const TEAM_SIZE = 5;
/** The weakest are the easiest to beat and the readiest to talk. */
const ASKED_NEIGHBOURS = 5;

/** In percent: talks at this chance are worth a price that a rich sect hardly notices. */
const LEAST_CHANCE = 40;
/** Chances that differ by no more, in percentage points, are as good as equal. */
const LIKE_CHANCE = 10;

export type LandInReach = { readonly cell: WorldCell } & (
  | { readonly kind: 'attack'; readonly teamSize: number }
  /** Talks for which the sect has to save first. */
  | { readonly kind: 'talk' | 'save'; readonly talks: TalkOffer }
  | { readonly kind: 'explore' }
);

/** The land beside the sect's that belongs to no force, and that none is about to take. */
function listFreeBorder(cells: WorldMapCellData): WorldCell[] {
  const own = [...WorldConquestCenter.getPlayerTerritoryIds()];
  const border = new Set(own.flatMap(id => cells.getCellById(id)?.neighbors ?? []));
  return [...border]
    .flatMap(index => cells.getCellByIndex(index) ?? [])
    .filter(({ isWater, owner }) => !isWater && isUnincorporatedLandOwner(owner))
    .filter(({ id }) => !WorldNpcWarfareService.hasActiveWarAtCell(id));
}

/** The most weakly defended first. Rating the combat power of everybody around a large sect would take too long. */
function sortByDefence(border: readonly WorldCell[]): WorldCell[] {
  const revealed = new Set(worldSection.state.revealedCellIds);
  return border
    .filter(({ id }) => revealed.has(id) && WorldNpcGenerator.getExistingLocalController(id) !== null)
    .map(cell => {
      const realms = listDefenders(cell).map(({ realm }) => realm);
      return { cell, highest: Math.max(-1, ...realms), count: realms.length };
    })
    .sort((a, b) => a.highest - b.highest || a.count - b.count)
    .map(({ cell }) => cell);
}

function isSureToTake(cell: WorldCell, team: readonly DiscipleRecord[]): boolean {
  return (
    sumPower(listDefenders(cell)) < sumPower(team) &&
    forecastFullAttack(cell, team)?.outlook.chance === 'good'
  );
}

interface Talks {
  readonly cell: WorldCell;
  readonly talks: TalkOffer;
}

/**
 * The cheapest first. `available` begins with the strongest, who would lose the most by a journey and is only sent if nobody
 * else can go.
 */
function listTalks(cells: readonly WorldCell[], available: readonly DiscipleRecord[]): Talks[] {
  const [strongest, ...others] = available.filter(member => !hasHomeDuty(member));
  const envoy = chooseEnvoy(others) ?? strongest;
  return cells
    .flatMap(cell => listTalkOffers(cell.id, envoy).map(talks => ({ cell, talks })))
    .sort((a, b) => a.talks.price - b.talks.price);
}

function chooseTalks(offers: readonly Talks[]): Talks | undefined {
  const funds = EconomyRepository.getLingShi();
  const isFair = ({ price, chance }: TalkOffer) => price <= funds && chance >= FAIR_CHANCE;
  const isWorthATry = ({ price, chance }: TalkOffer) => 10 * price <= funds && chance >= LEAST_CHANCE;
  const fair = offers.filter(({ talks }) => isFair(talks));
  const accepted = fair.length > 0 ? fair : offers.filter(({ talks }) => isWorthATry(talks));
  // A much better chance is worth its price, unless that is most of what the sect has.
  const easy = accepted.filter(({ talks }) => 2 * talks.price <= funds);
  const best = Math.max(...easy.map(({ talks }) => talks.chance));
  return easy.find(({ talks }) => talks.chance >= best - LIKE_CHANCE) ?? accepted.at(0);
}

/** The least dangerous is explored soonest and has the weakest masters. */
function findUnexplored(cells: WorldMapCellData, border: readonly WorldCell[]): LandInReach | null {
  const scouted = new Set(worldSection.state.scoutedCellIds);
  const getDanger = (cell: WorldCell) => getWorldDangerIndex(cells.getResourcePreview(cell).danger);
  const [cell] = border
    .filter(each => scouted.has(each.id) && listTasksAt({ cell: each }, 'exploration').length === 0)
    .sort((a, b) => getDanger(a) - getDanger(b));
  return cell ? { kind: 'explore', cell } : null;
}

/** A cell that the sect can gain now without much risk, or else one that it should explore or save for first. */
export function findLandInReach(): LandInReach | null {
  const cells = WorldMapCellData.shared;
  const available = TaskDispatchService.listAvailableMembers();
  if (!cells || available.length === 0) return null;
  const border = listFreeBorder(cells);
  const weakest = sortByDefence(border).slice(0, ASKED_NEIGHBOURS);
  // The victors stay on the new land.
  const team = available.filter(member => !hasHomeDuty(member)).slice(0, TEAM_SIZE);
  const canAttack = (cell: WorldCell) =>
    checkConquest({ cells, cell, isRevealed: true, isReachable: () => true }) === null;
  const prey = weakest.find(cell => canAttack(cell) && isSureToTake(cell, team));
  if (prey) return { kind: 'attack', cell: prey, teamSize: team.length };
  const offers = listTalks(weakest, available);
  const chosen = chooseTalks(offers);
  if (chosen) return { kind: 'talk', ...chosen };
  const later = offers.find(({ talks }) => talks.chance >= FAIR_CHANCE);
  return findUnexplored(cells, border) ?? (later ? { kind: 'save', ...later } : null);
}
