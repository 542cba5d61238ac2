/*
 * Checks where travelling teams are and how long their trips take. A table of task states pins
 * down the leg and the progress on it, and the other tests cover what changes speed or work time:
 * sacrifices, a formation plate and a talisman spent in a fight. Sects, teams and offers come from
 * the shared testing helpers, while single services are mocked to fix the one value a test depends
 * on.
 */
import { describe, expect, test, vi } from 'vitest';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import { TaskCombatResolutionService } from '../../combat/task/TaskCombatResolutionService';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { rosterIndexOf } from '../../members/whereabouts';
import { TalismanSacrificePlatformRepository } from '../../production/sacrifice/TalismanSacrificePlatformRepository';
import { startSectOfTravellers } from '../../testing/journeys';
import { listFreeNeighbors, postOffer, sendOnTask } from '../../testing/teams';
import { getCellPoint, getHeadquartersPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { ActiveTaskEntry } from '../TaskEntry';
import { getTaskWorkMonths } from './departure';
import { getTaskMapProgress, resolveTaskLeg } from './mapPosition';
import { rollFight } from './results/consequences';
import { getLoneTravelMonths, getRouteLength, getTravelMonths } from './travel';

/**
 * Names for the points a leg can start or end at, so that the table rows stay readable. The test
 * maps them to coordinates.
 */
type Place = 'home' | 'site' | 'destination' | 'field' | 'ambush';

/**
 * An encounter lost halfway along the route, with the return starting at month 104. With 8 months
 * for the way home, month 106 is 2 of 8, or 0.25.
 */
const lostEncounter = {
  routineEncounter: {
    startedAtMonth: 103,
    resumeElapsedMonths: 3,
    mapProgress: 0.5,
    enemyPower: 1,
    result: { outcome: 'retreat' } as TaskCombatResult,
  },
  returnStartedAtMonth: 104,
};
const redirected = { travelOriginMapX: 7, travelOriginMapY: 9 };
/**
 * The recall starts at 101.5 and takes 2 months, so month 102 is 0.5 of 2, or 0.25. Its origin is
 * the 'field' point.
 */
const recalled = {
  recalledAtMonth: 101,
  recallStartedAtMonthProgress: 0.5,
  recallOriginMapX: 7,
  recallOriginMapY: 9,
  recallReturnMonths: 2,
};

test('the ends of every leg, and the progress on it', async () => {
  const search = sendOnTask('general_search_common', await startSectOfTravellers(1));
  // Three different lengths, so that mixing up two phases changes the result. From month 100 the
  // team arrives at 102, works until 106 and is home at 114.
  Object.assign(search, {
    startMonth: 100,
    startMonthProgress: 0,
    outboundMonths: 2,
    workMonths: 4,
    returnMonths: 8,
  });
  const escort = { objectiveKind: 'escort', destinationId: listFreeNeighbors().at(-1)!.id } as const;
  const [site, destination] = [search.locationId, escort.destinationId].map(id => getCellPoint(id)!);
  // The midpoint, because the lost encounter has a map progress of 0.5.
  const ambush = { x: site.x + (destination.x - site.x) / 2, y: site.y + (destination.y - site.y) / 2 };
  const places = { home: getHeadquartersPoint(), site, destination, ambush, field: { x: 7, y: 9 } };
  // An ordinary return keeps the leg from home to site and runs it backwards: at 108, 2 of 8
  // months have passed, so progress is 1 - 0.25 = 0.75. Returns after a recall or a lost
  // encounter, and those of an escort, get a leg that ends at home and count upwards. An escort
  // also moves while working: at 103 it has done 1 of 4 months.
  const cases: [fields: Partial<ActiveTaskEntry>, month: number, from: Place, to: Place, progress: number][] =
    [
      [{ status: 'travelling', startMonthProgress: 0.5 }, 101, 'home', 'site', 0.25],
      [{ status: 'travelling', ...redirected }, 101, 'field', 'site', 0.5],
      [{ status: 'working' }, 103, 'home', 'site', 1],
      [{ status: 'returning', ...redirected }, 108, 'home', 'site', 0.75],
      [{ status: 'returning', returnStartedAtMonth: 120 }, 122, 'home', 'site', 0.75],
      [{ status: 'returning', ...lostEncounter }, 106, 'site', 'home', 0.25],
      [{ status: 'returning', ...recalled }, 102, 'field', 'home', 0.25],
      [{ ...escort, status: 'travelling' }, 101, 'home', 'site', 0.5],
      [{ ...escort, status: 'working' }, 103, 'site', 'destination', 0.25],
      [{ ...escort, status: 'fighting', ...lostEncounter }, 103, 'site', 'destination', 0.5],
      [{ ...escort, status: 'returning' }, 108, 'destination', 'home', 0.25],
      [{ ...escort, status: 'returning', ...lostEncounter }, 106, 'ambush', 'home', 0.25],
    ];
  for (const [fields, month, from, to, progress] of cases) {
    const task = { ...search, ...fields };
    // The fields serve as the message, so a failure shows which row it came from.
    expect([resolveTaskLeg(task), getTaskMapProgress(task, month)], JSON.stringify(fields)).toEqual([
      [places[from], places[to]],
      progress,
    ]);
  }
});

describe('sacrifices', () => {
  // Every other effect reads as 0, so a test sees only the bonus it asked for.
  const sacrifice = (effect: string, percent: number) =>
    vi
      .spyOn(TalismanSacrificePlatformRepository, 'getActiveEffectPercent')
      .mockImplementation(kind => (kind === effect ? percent : 0));

  test('one for movement and a swift plate multiply the speed', async () => {
    const team = await startSectOfTravellers(1);
    const plate = ARRAY_PLATE_CATALOG.find(({ formationType }) => formationType === 'swift')!;
    // The far target keeps the walk above the one-day minimum, which would hide the change in
    // speed.
    const [from, to] = [getHeadquartersPoint()!, { x: 1e5, y: 1e5 }];
    // Measured before the mock is set, as the baseline for both expectations.
    const months = getLoneTravelMonths(from, to, team[0]);
    sacrifice('movement', 10);
    expect(getLoneTravelMonths(from, to, team[0])).toBeCloseTo(months / 1.1);
    // The bonuses multiply rather than add up: 10% and, say, 20% make 1.32 times the speed, not
    // 1.3. A team's trip is rounded up to whole months, unlike the lone walk above.
    expect(getTravelMonths(from, to, team, plate)).toBe(
      Math.ceil(months / 1.1 / (1 + plate.percentEffect! / 100)),
    );
  });

  test.each([
    ['general_search_refined', 25, 9],
    ['general_search_spirit', 95, 2],
    ['zhen_formation_survey_common', 50, 2],
    ['general_guard_common', 50, 12],
  ])('%s with one of %i%% for exploration takes %i months', async (id, percent, months) => {
    // No travellers are needed, since work time is computed from the offer and its prototype
    // alone.
    await startSectOfTravellers(0);
    sacrifice('explore', percent);
    expect(getTaskWorkMonths(postOffer(id), getSectTaskPrototype(id)!)).toBe(months);
  });
});

test('a speed talisman that is spent in a lost fight brings the whole team home sooner', async () => {
  const team = await startSectOfTravellers(2);
  const task = sendOnTask('general_combat_common', team);
  const { productId, productName: itemName } = FUPU_CATALOG.find(
    ({ talismanType }) => talismanType === 'speed',
  )!;
  const use = { rosterIndex: rosterIndexOf(team[0]), productId, itemName, kind: 'speed' } as const;
  // A first roll supplies a complete result, of which only the outcome and the talisman are
  // replaced. The talisman's 12 months outlast the 6-month way home.
  const result: TaskCombatResult = {
    ...rollFight(task),
    outcome: 'retreat',
    escapeTalismanUses: [{ ...use, speedPercent: 50, durationMonths: 12 }],
  };
  vi.spyOn(TaskCombatResolutionService, 'resolve').mockReturnValue(result);
  // Equal realms put both members at the same speed, so a 50% boost for one raises the mean of the
  // two by 25%.
  team[1].realm = team[0].realm;
  // Set after the first roll, so that the second starts from a known value.
  task.returnMonths = 6;
  rollFight(task);
  // 6 months at 1.25 times the speed are 4.8, rounded up to 5. The total duration must shrink
  // along with it: 5 for the way home and 1 more besides the way out.
  expect([task.returnMonths, task.durationMonths]).toEqual([5, task.outboundMonths + 6]);
});

test('a route is the straight line until the land has loaded', () => {
  const land = vi.spyOn(WorldMapCellData, 'shared', 'get').mockReturnValue(null);
  // A 3-4-5 triangle, so the straight line is exactly 500.
  expect(getRouteLength({ x: 0, y: 0 }, { x: 300, y: 400 })).toBe(500);
  land.mockRestore();
});
