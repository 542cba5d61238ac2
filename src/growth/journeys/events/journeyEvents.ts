/*
 * Rolls the events that a traveller meets and later settles them. tryEvent first leaves room for
 * an encounter, then rolls an event for the cell, which becomes either a wild fight or a pending
 * event stored on the journey with a seed. resolvePendingEvent takes that record up again, draws
 * success, reward and gathered item from the seed in that order, and writes the result to the
 * journey and the member's progress. Ordinary attribute growth is not granted here but when the
 * member comes home.
 */
import { mulberry32, pickOne } from '../../../base/random';
import { clamp } from '../../../base/rounding';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import type { WorldCell } from '../../../world/cells/WorldCell';
import {
  TRAINING_DIRECTIONS,
  TRAINING_EVENT_BY_ID,
  TRAINING_EVENTS,
  type TrainingEventDefinition,
} from '../DiscipleTrainingCatalog';
import { TrainingRepository } from '../TrainingRepository';
import type { Traveller } from '../travel/JourneyLand';
import { getPosition, ROAMING, reserveReturn, stopAt } from '../travel/legs';
import { beginWildFight, tryEncounter } from './encounters';
import { EVENT_CHANCE, getAttribute, getRareEncounterChance, grantRareGrowth } from './journeyGrowth';

const INSIGHT_MONTHS = 60;
const SEED_RANGE = 4294967295;

type EventDirection = TrainingEventDefinition['direction'];

/** What the rare events leave goes to the journey's direction, the general events and the other directions, 6:2:1. */
function rollDirections({ journey, member }: Traveller, random: () => number): readonly EventDirection[] {
  // The rare chance is divided by EVENT_CHANCE because this roll happens after an event is already
  // certain. With a rare chance of 0.06 the ordinary share is 0.9: rolls below 0.6 give the
  // journey's direction, below 0.8 the general events, below 0.9 the other directions, and the
  // rest a rare one.
  const ordinaryShare = 1 - getRareEncounterChance(member) / EVENT_CHANCE;
  const roll = random();
  if (roll >= ordinaryShare) return ['rare'];
  if (roll < (ordinaryShare * 2) / 3) return [journey.direction];
  if (roll < (ordinaryShare * 8) / 9) return ['general'];
  return TRAINING_DIRECTIONS.filter(direction => direction !== journey.direction);
}

function rollEvent(
  traveller: Traveller,
  cell: WorldCell,
  random: () => number,
): TrainingEventDefinition | null {
  // Three draws are taken in a fixed order: whether there is an event, its direction, and the
  // event itself.
  if (random() >= EVENT_CHANCE) return null;
  const listPossible = (directions: readonly EventDirection[]) =>
    TRAINING_EVENTS.filter(
      ({ direction, kind, habitat }) =>
        directions.includes(direction) && kind !== 'relation' && traveller.land.matches(cell, habitat),
    );
  const pool = listPossible(rollDirections(traveller, random));
  // If the rolled directions have nothing that suits this cell, the journey's own direction is
  // tried instead. When that is empty too, there is no event.
  return pickOne(random, pool.length > 0 ? pool : listPossible([traveller.journey.direction])) ?? null;
}

function beginEvent(
  traveller: Traveller,
  event: TrainingEventDefinition,
  cell: WorldCell,
  seed: number,
): void {
  const { journey, land } = traveller;
  const month = GameTimeService.totalMonths;
  // The partner is optional: a force event without an available peer goes ahead alone, and its
  // resolution then skips the partner check.
  const partner = event.habitat === 'force' ? land.findFirstPeer(cell) : null;
  const partnerIds = partner ? { personId: partner.id, forceId: cell.owner } : {};
  // The position is worked out from the leg still under way, before stopAt changes it.
  stopAt(journey, getPosition(journey, month), 'studying');
  reserveReturn(traveller);
  journey.cellId = cell.id;
  journey.nextActionMonth = month + event.months;
  journey.currentActivity = event.title;
  // The seed is stored with the event, so its draws are settled now and stay the same if the game
  // is saved and loaded before the event ends.
  journey.pendingEvent = { id: event.id, cellId: cell.id, ...partnerIds, seed };
  const company = partner ? `，同行者${partner.name}` : '';
  TrainingRepository.log(
    journey,
    event.title,
    `${land.getName(cell)}：${event.activity}${company}。`,
    partnerIds,
  );
}

/** May bring an encounter, a fight or an event where the traveller is, if that leaves time for the way home. */
export function* tryEvent(traveller: Traveller): Steps<void> {
  const { journey, member, land } = traveller;
  const month = GameTimeService.totalMonths;
  const random = TrainingRepository.createRandom(journey, 'event');
  const position = getPosition(journey, month);
  const cell = land.findCellAt(position);
  if (!cell || land.isHome(cell.id) || !land.isAllowed(cell)) return;
  // The way home counts as at least one month. With the planned end at month 36, the present month
  // 30 and a two-month way back, 4 months are spare.
  const spareMonths = journey.plannedEndMonth - month - Math.max(1, land.getMonthsHome(member, position));
  // tryEncounter acts on the journey when it succeeds, so it must come after the time check, and a
  // true result ends the attempt.
  if (spareMonths < 1 || tryEncounter(traveller, cell, random)) return;

  const event = rollEvent(traveller, cell, random);
  // An event too long for the spare months is dropped without a new roll.
  if (!event || event.months > spareMonths) return;
  if (event.kind === 'combat') yield* beginWildFight(traveller, cell);
  else beginEvent(traveller, event, cell, Math.floor(SEED_RANGE * random()));
}

export function getLessonSuccessChance(attribute: number, difficulty: number): number {
  // A lead of 25 points is worth 0.1. The lower bound is reached at 75 points below the
  // difficulty, the upper one at 87.5 above it.
  return clamp(0.5 + (attribute - difficulty) / 250, 0.2, 0.85);
}

function grantReward(traveller: Traveller, event: TrainingEventDefinition, random: () => number): void {
  const { journey, member } = traveller;
  const reward = pickOne(random, event.rewards)!;
  if (reward === 'cultivation') {
    const progress = TrainingRepository.getProgress(member.id);
    const until = GameTimeService.totalMonths + INSIGHT_MONTHS;
    // A second insight moves the end to 60 months from now instead of adding to what is left, and
    // it cannot shorten a longer one.
    progress.insightUntilMonth = Math.max(progress.insightUntilMonth, until);
    TrainingRepository.log(
      journey,
      '修行感悟',
      '瓶颈减速幅度减半；感悟不能越过真实境界上限，同类效果不叠加。',
    );
  } else if (event.direction === 'rare') {
    TrainingRepository.log(journey, `${event.title}收获`, grantRareGrowth(traveller, reward, random));
  } else {
    const text = '沿途心得已记录，普通属性成长按所选方向与年限在返宗时统一结算。';
    TrainingRepository.log(journey, `${event.title}结束`, text);
  }
}

function gather({ journey, land }: Traveller, cell: WorldCell, isOre: boolean, random: () => number): void {
  const { oreEntries, herbEntries } = land.cells.getDetailedResourcePreview(cell);
  const entry = pickOne(random, isOre ? oreEntries : herbEntries);
  // A cell with no matching resource, or an entry unknown to the item catalog, yields nothing and
  // leaves no log.
  if (!entry || !getItemDefinition(entry.id)) return;
  journey.items[entry.id] = (journey.items[entry.id] ?? 0) + 1;
  TrainingRepository.log(journey, '收入行囊', `采得${entry.name}一份，返宗后交入库房。`);
}

export function resolvePendingEvent(traveller: Traveller): void {
  const { journey, member, land } = traveller;
  // The caller must make sure that an event is pending.
  const { id, cellId, personId, seed } = journey.pendingEvent!;
  // The event is cleared before any check, so every early return below still leaves the traveller
  // free to roam.
  delete journey.pendingEvent;
  journey.currentActivity = ROAMING;
  const event = TRAINING_EVENT_BY_ID.get(id);
  const cell = land.cells.getCellById(cellId);
  if (!event || !cell || land.isHome(cellId)) return;
  // The lesson needs the same person to be the first peer of the cell, as when it began; another
  // peer does not take over.
  if (personId && land.findFirstPeer(cell)?.id !== personId) {
    TrainingRepository.log(journey, '行程有变', '原定同道已经离开或无法继续交流，本次学习中止。');
    return;
  }

  const random = mulberry32(seed);
  // This is the first draw from the seed. The reward and the gathered item use the draws after it,
  // so a draw added before this line would change the outcome of events already pending.
  if (random() >= getLessonSuccessChance(getAttribute(member, event.check), event.difficulty)) {
    TrainingRepository.log(
      journey,
      `${event.title}结束`,
      '未获得额外领悟；普通属性成长仍按历练年限在返宗时结算。',
    );
    return;
  }
  grantReward(traveller, event, random);
  if (event.kind === 'gather') gather(traveller, cell, event.habitat === 'ore', random);
}
