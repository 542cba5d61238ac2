/*
 * Runs the traveller layer inside a started game, and checks the choice of routes and the short
 * number format on their own. Layer tests feed it invented families: `party` builds a traveller,
 * `addFamily` registers a source and lets frames pass, and `keysIn`, `markerOf` and `isLabelled`
 * read the outcome from the node tree. `map` and `opened` are shared, and set anew before each
 * test of the `describe` block. The layer shares out markers and draws in its update, so time has
 * to be played between a change and its check.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Input, Label } from '../../engine';
import { enterWorld, play, startGame } from '../../testing';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { formatCombatMarkerNumber } from './markerTexts';
import { during, march } from './motion';
import { PRIORITY, type Traveller, type TravellerSource } from './Traveller';
import { chooseRoutes } from './TravelRouteLayer';

/**
 * The exact key lists below hold only while the game's own sources show nobody around this point.
 */
const CENTER = { x: 10_000, y: 5000 };

let map: WorldMapTilePreview;
let opened: string[];

const at = (dx: number, dy = 0) => ({ x: CENTER.x + dx, y: CENTER.y + dy });

/**
 * `more` is spread last, so it can replace any default. Without a `route` a party counts as
 * standing still, and is lined up with others on its spot.
 */
function party(key: string, dx: number, dy = 0, more: Partial<Traveller> = {}): Traveller {
  return {
    key,
    camp: 'third_party',
    locate: () => at(dx, dy),
    describe: () => ({ person: null, status: key }),
    open: () => opened.push(key),
    ...more,
  };
}

/** Parties `prefix0`, `prefix1`… ever further from the centre. */
const column = (prefix: string, count: number, dx = 0) =>
  Array.from({ length: count }, (_, i) => party(`${prefix}${i}`, dx, i * 30));

async function addFamily(travellers: Traveller[], options: Partial<TravellerSource> = {}): Promise<void> {
  // The array is read again at each listing, so a test can change it in place and then call
  // `relist`.
  map.layers.travellers.addSource({ name: 'Test', list: () => [...travellers], ...options });
  await play(0.5);
}

async function relist(): Promise<void> {
  // The layer's `refresh` only marks its sources as stale. The short play brings the update that
  // lists them.
  map.refresh({});
  await play(0.1);
}

/**
 * A view keeps its marker and its dot when it switches between them, so inactive nodes must be
 * left out. Markers playing their last animation still count.
 */
const keysIn = (group: 'Markers' | 'Dots') =>
  map.layers.travellers.node
    .getChild(group)!
    .children.filter(({ active }) => active)
    .map(({ name }) => name.replace(/^\w+?_/, ''));
const markerOf = (key: string) => map.layers.travellers.node.find(`Markers/Traveller_${key}`);
/**
 * `party` shows its key as the status, which makes the label easy to find. A crowded label may
 * still exist, so its visibility is checked too.
 */
const isLabelled = (key: string) =>
  markerOf(key)!
    .getComponentsInChildren(Label)
    .some(({ text, node }) => text === key && node.activeInHierarchy);

async function zoomTo(scale: number): Promise<void> {
  map.camera.lookAt(CENTER.x, CENTER.y, scale);
  await play(0.5);
}

describe('the traveller layer', () => {
  beforeEach(async () => {
    await startGame({ pictures: false });
    map = await enterWorld();
    opened = [];
    await zoomTo(1);
  });

  it('details 24 parties, by focus, priority and nearness, and draws the rest as dots', async () => {
    await addFamily([
      ...column('p', 30),
      party('urgent', 400, 1000, { priority: PRIORITY.urgent }),
      party('low', 10, 10, { priority: PRIORITY.low }),
      party('away', 9000),
    ]);
    // `urgent` takes one slot and p0 to p22 the other 23. `low` is almost at the centre, but
    // priority counts before distance. `away` is off screen and gets neither marker nor dot.
    expect(keysIn('Markers')).toHaveLength(24);
    expect(keysIn('Markers')).toEqual(expect.arrayContaining(['urgent', 'p0', 'p22']));
    expect(keysIn('Dots').sort()).toEqual(['low', 'p23', 'p24', 'p25', 'p26', 'p27', 'p28', 'p29']);
    // The focused p29 takes the first slot, which leaves 22 for p0 to p21 after `urgent`, so p22
    // becomes a dot.
    map.focusTaskRoute('p29');
    await play(0.1);
    expect(keysIn('Markers')).toContain('p29');
    expect(keysIn('Dots')).toContain('p22');
  });

  it('keeps a family to its limit, and only the always detailed when zoomed out', async () => {
    await addFamily(column('p', 6), { limit: 4 });
    await addFamily(column('army', 2, 300), { isAlwaysDetailed: true });
    expect(keysIn('Dots').sort()).toEqual(['p4', 'p5']);
    // The limit for details is 20 / 62, about 0.3226, so 0.32 and 0.33 lie just on either side of
    // it.
    await zoomTo(0.32);
    expect(keysIn('Markers').sort()).toEqual(['army0', 'army1']);
    expect(keysIn('Dots')).toHaveLength(6);
    await zoomTo(0.33);
    // The others of the family stand too close to the first to have room for a marker at this scale.
    expect(keysIn('Markers').sort()).toEqual(['army0', 'army1', 'p0']);
  });

  it('moves a marker with the month, keeps its node across listings and removes it with its key', async () => {
    const now = GameTimeService.getVisualTotalMonths();
    // 400 units in 4 months make 100 a month, the factor in the check below.
    const travellers = [party('p', 0, 0, { locate: march(at(0), at(400), during(now, now + 4)) })];
    await addFamily(travellers);
    const marker = markerOf('p')!;
    const start = marker.x;
    GameTimeService.setSpeed(1);
    await play(0.5);
    // Time stops before the last frames are played, so the marker is drawn at the same month that
    // the check reads.
    GameTimeService.setSpeed(0);
    await relist();
    expect(markerOf('p')).toBe(marker);
    expect(marker.x).toBeGreaterThan(start);
    expect(marker.x - start).toBeCloseTo(100 * (GameTimeService.getVisualTotalMonths() - now));
    travellers.pop();
    await relist();
    expect(marker.isValid).toBe(false);
  });

  it('gives a tap to the earlier family, then to dots, and none to a drag', async () => {
    // Having a route, even an empty one, keeps `first` and `second` from being lined up, so both
    // stay under the same tap.
    const route = { points: [], startedAtMonth: 0 };
    await addFamily([party('first', 0, 0, { route }), party('dot', 300)], { limit: 1 });
    await addFamily([party('second', 0, 0, { route })]);
    const press = (x: number, slip = 0) => {
      Input.press(x, 0);
      Input.move(x + slip, 0);
      Input.release(x + slip, 0);
    };
    // A slip of 12 still counts as a tap, one of 13 as a drag. The press at 310 is 10 away from
    // the dot.
    press(0, 12);
    press(310);
    press(0, 13);
    expect(opened).toEqual(['first', 'dot']);
    expect(keysIn('Markers').at(-1)).toBe('first');
  });

  it('lines up parties on one spot, and leaves the labels to the first', async () => {
    await addFamily([party('a', 0), party('b', 0)]);
    // The second party on a spot is shifted by -1 * 1 * 48 marker units, to the left.
    expect(markerOf('b')!.x).toBeLessThan(markerOf('a')!.x - 40);
    expect(['a', 'b'].map(isLabelled)).toEqual([true, false]);
  });

  it('gives enemies the spot and the labels before any passer-by, and fighters before those', async () => {
    const camp = 'hostile_to_player';
    const route = { points: [], startedAtMonth: 0 };
    await addFamily([party('explorer', 0), party('walker', 300, 0, { route })]);
    // `herd` has a route, so it must say that it stands still to compete for the spot. Though
    // listed later, it is sorted before `explorer`, which moves aside.
    await addFamily([
      party('herd', 0, 0, { camp, route, isStandingStill: true }),
      party('army', 340, 0, { camp, route }),
      party('raiders', 700, 0, { camp, route }),
    ]);
    await addFamily([party('defenders', 740, 0, { route, isFighting: true })]);
    expect(markerOf('herd')!.x).toBe(CENTER.x - map.camera.width / 2);
    expect(markerOf('explorer')!.x).toBeLessThan(markerOf('herd')!.x - 40);
    expect(['herd', 'army', 'defenders'].map(isLabelled)).toEqual([true, true, true]);
    expect(['explorer', 'walker', 'raiders'].map(isLabelled)).toEqual([false, false, false]);
  });

  it('moves a battle off the name of the headquarters that it is fought for', async () => {
    const { x, y } = map.home;
    map.camera.lookAt(x, y, 1);
    await play(0.5);
    const name = map.layers.forceNames.node.getChild('ForceName_player')!;
    const seat = map.camera.mapPointToLocalPoint(x, y);
    // Map y grows downwards and local y upwards, hence the swapped signs: the spot lands 10 above
    // the name in local space.
    const spot = { x: x + name.x - seat.x, y: y + seat.y - name.y - 10 };
    const locate = () => spot;
    await addFamily([
      party('battle', 0, 0, { locate, isFighting: true }),
      party('walker', 0, 0, { locate, shift: 300 }),
    ]);
    const getGap = (key: string) => markerOf(key)!.y - name.y;
    expect(getGap('walker')).toBeCloseTo(10);
    expect(getGap('battle')).toBeGreaterThan(80);
  });

  it('plays the last animation of a marker to its end, and no more than six death bursts', async () => {
    const travellers = [party('fallen', 0), party('entering', 300)];
    await addFamily(travellers);
    const { travellers: layer } = map.layers;
    for (let i = 0; i < 7; i++) layer.playDeathBurst('fallen');
    expect(layer.node.getChild('DeathBursts')!.children).toHaveLength(6);
    // This must come before the party is unlisted, because only a listed view with a showing
    // marker can release it. Once released, the marker is out of reach of the view's `dropNodes`.
    layer.playFallenFade('fallen');
    travellers.splice(0, 2, party('entering', 300, 0, { vanishesInto: at(350) }));
    await relist();
    expect(keysIn('Markers').sort()).toEqual(['entering', 'fallen']);
    await play(2.2);
    expect([...keysIn('Markers'), ...keysIn('Dots')]).toEqual([]);
    expect(layer.node.getChild('DeathBursts')!.children).toEqual([]);
  });

  it('draws the other families when one fails', async () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    const fail = () => {
      throw new Error('broken');
    };
    await addFamily([], { list: fail });
    await addFamily([
      party('mute', 300, 0, { describe: fail }),
      party('lost', 0, 300, { locate: fail }),
      party('p', 0),
    ]);
    expect(keysIn('Markers')).toEqual(['p']);
    // One error each from `list`, `describe` and `locate`. A failed view is skipped until its next
    // listing, so further frames add none.
    expect(log).toHaveBeenCalledTimes(3);
    log.mockRestore();
  });
});

it('draws twelve routes: the one in focus, then the most important, then the newest', () => {
  const routed = (key: string, route: object) =>
    party(key, 0, 0, { route: { points: [], startedAtMonth: 0, ...route } });
  const all = [
    ...Array.from({ length: 12 }, (_, month) => routed(`team${month}`, { startedAtMonth: month })),
    routed('war', { importance: 3 }),
    routed('journey', { startedAtMonth: 99, isOnlyShownInFocus: true }),
  ];
  const choose = (focus: string | null) => chooseRoutes(all, focus).map(({ key }) => key);
  // `war` and team11 to team1 fill the twelve places, and team0 is left out. With team0 in focus,
  // team1 gives way.
  expect(choose(null)).toEqual(['war', ...Array.from({ length: 11 }, (_, i) => `team${11 - i}`)]);
  expect(choose('team0')).toEqual(['team0', ...choose(null).slice(0, 11)]);
  expect(choose('journey')[0]).toBe('journey');
});

it('writes powers in short form', () => {
  // The unit is chosen before rounding: 99,999 becomes 10.0万, and 99,999,999 stays in 万 because it
  // is below 亿 (100,000,000). Negative powers show as 0.
  const powers = [-5, 9999, 10_000, 12_500, 17_500, 99_999, 99_999_999, 123_456_789];
  expect(powers.map(formatCombatMarkerNumber).join(' ')).toBe(
    '0 9999 1.0万 1.3万 1.8万 10.0万 10000.0万 1.2亿',
  );
});

it('draws travellers during the opening flight', async () => {
  await startGame({ pictures: false });
  map = await enterWorld(0);
  // `addFamily` plays only half a second, so the flight is still going on when the dots are read.
  await addFamily([party('army', 0)]);
  expect(map.opening.isActive).toBe(true);
  expect(keysIn('Dots')).toEqual(['army']);
});
