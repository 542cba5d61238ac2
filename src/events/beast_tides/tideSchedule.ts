/*
 * Decides month by month when the next beast tide comes, and builds it. For each scale the save
 * holds a due month; scheduleSteps fills in missing ones, waits while the territory is too small,
 * and hands a due scale to createTideSteps, which plans the routes and makes one group for each.
 * The results go into the world's beast tide state, and the return value tells the caller what
 * changed.
 */
import { mixSeed, mulberry32 } from '../../base/random';
import type { GameSave } from '../../core/save/GameSave';
import type { Steps } from '../../core/time/steps';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { CellNet } from '../../world/cells/CellNet';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId, listTerritoryCellIds } from '../../world/WorldState';
import {
  type BeastTideScale,
  MIN_TERRITORY_CELLS,
  OMEN_MONTHS,
  rollInterval,
  TIDE_SCALES,
} from './BeastTideRules';
import { createGroupSteps } from './tideBeasts';
import { planRoutes } from './tideRoutes';
import type { BeastTideEvent } from './WorldBeastTideState';

/**
 * The order matters: scheduleSteps takes the last due entry, so the larger scale has to stay at
 * the end.
 */
const SCALES = ['small', 'large'] as const;
const GRACE_MONTHS = 60;
const RETRY_MONTHS = 12;

function listTerritory({ world }: GameSave, cells: WorldMapCellData): WorldCell[] {
  // Ids for which the map has no cell are dropped along with water, so the length is the number of
  // usable land cells.
  return listTerritoryCellIds(world)
    .flatMap(id => cells.getCellById(id) ?? [])
    .filter(({ isWater }) => !isWater);
}

function* createTideSteps(
  save: GameSave,
  cells: WorldMapCellData,
  scale: BeastTideScale,
  month: number,
): Steps<BeastTideEvent | null> {
  const { sequence } = save.world.beastTide;
  // The same save seed, month and sequence give the same tide. A failed attempt leaves the
  // sequence as it is, but the retry falls in another month and so gets another seed.
  const seed = mixSeed(save.setup?.seed ?? 1, month, sequence);
  const count = TIDE_SCALES[scale].groups;
  const net = CellNet.of(cells.getCells());
  const headquartersId = getPlayerHeadquartersCellId(save.world);
  const routes = planRoutes(net, listTerritory(save, cells), headquartersId, count, mulberry32(seed));
  if (routes.length < count) return null;
  const event: BeastTideEvent = {
    id: `beast_tide_${sequence.toString(36)}_${month.toString(36)}`,
    seed,
    scale,
    noticeAcknowledged: false,
    ...(scale === 'large' && { largeNoticeAcknowledged: false }),
    sectLevelSnapshot: ShanmenRepository.getSectLevel(),
    createdAtMonth: month,
    beginsAtMonth: month + OMEN_MONTHS,
    status: 'omen',
    groups: [],
  };
  // The groups are made one after another, and createGroupSteps receives the event with the groups
  // finished so far.
  for (const route of routes) event.groups.push(yield* createGroupSteps(cells, event, sequence, route));
  return event;
}

/** One month of the calendar while there is no tide. Returns the kind of change that it made, if any. */
export function* scheduleSteps(
  save: GameSave,
  cells: WorldMapCellData,
  month: number,
): Steps<'phase' | 'omen' | null> {
  const state = save.world.beastTide;
  const getDueMonth = (scale: BeastTideScale) => state[TIDE_SCALES[scale].due];
  const due = SCALES.filter(scale => getDueMonth(scale) > 0 && month >= getDueMonth(scale));
  // A due month of 0 stands for no date, which is why the line above also asks for a value above
  // 0.
  const unscheduled = SCALES.filter(scale => getDueMonth(scale) === 0);
  if (due.length + unscheduled.length === 0 && !state.waitingForTerritory) return null;

  if (listTerritory(save, cells).length < MIN_TERRITORY_CELLS) {
    // A small territory is reported only once, when a tide first falls due in it. Scales without a
    // date stay undated until the territory is large enough.
    if (due.length === 0 || state.waitingForTerritory) return null;
    state.waitingForTerritory = true;
    return 'phase';
  }
  if (state.waitingForTerritory) {
    state.waitingForTerritory = false;
    // Overdue tides get a fresh delay instead of striking at once: one due in month 300, with the
    // territory regained in month 310, moves to 370.
    for (const scale of due) state[TIDE_SCALES[scale].due] = month + GRACE_MONTHS;
    return 'phase';
  }
  for (const scale of unscheduled) {
    const random = mulberry32(
      mixSeed(save.setup?.seed ?? 1, month, 2 * state.sequence + TIDE_SCALES[scale].salt),
    );
    state[TIDE_SCALES[scale].due] = month + rollInterval(random, scale);
  }
  // A scale that is already due waits for the next call. Past this line nothing is unscheduled, so
  // `due` can't be empty.
  if (unscheduled.length > 0) return 'phase';

  // A large tide goes first; the small one stays due.
  const scale = due.at(-1)!;
  const event = yield* createTideSteps(save, cells, scale, month);
  // After a success the 0 makes a later call roll a new interval, counted from that month. After a
  // failure the same scale is tried again 12 months on.
  state[TIDE_SCALES[scale].due] = event ? 0 : month + RETRY_MONTHS;
  if (!event) return 'phase';
  state.activeEvent = event;
  state.sequence++;
  return 'omen';
}
