/*
 * Passes stored task data with damaged parts through the section's `normalize` and compares the
 * state that comes back. The first test checks which entries are dropped and which numbers are
 * forced into range, the second takes one active entry through a table of repairs. Both lay small
 * changes over the same valid samples.
 */
import { expect, test } from 'vitest';
import { taskSection } from './TaskSection';

const SITE = { locationId: 'c1', locationName: '青石岭', targetId: 't', targetName: '山匪' };
const OFFER = {
  ...SITE,
  id: 'a',
  prototypeId: 'general_guard_common',
  sourceType: 'sect',
  publisherSourceId: 'f',
  publisherName: '青云门',
  appearsAtMonth: 3,
  expiresAtMonth: 9,
};
/**
 * The three legs add up to the duration: 2 + 12 + 3 = 17.
 */
const TASK = {
  ...SITE,
  id: 'a',
  prototypeId: 'general_guard_common',
  sourceType: 'sect',
  title: '守护',
  discipleIds: ['x'],
  status: 'working',
  startMonth: 1,
  outboundMonths: 2,
  workMonths: 12,
  returnMonths: 3,
  durationMonths: 17,
};
const RETREAT = {
  id: 'r',
  sourceTaskId: 'a',
  rosterIndex: 1,
  memberName: '陆青',
  fromCombat: false,
  originMapX: 0,
  originMapY: 0,
  destinationMapX: 1,
  destinationMapY: 1,
  startedAtMonth: 1,
  startedAtMonthProgress: 0,
  returnMonths: 0.5,
  recoveryMonths: 0,
};

const load = (stored: object) => taskSection.normalize!(stored, null);

test('drops damaged entries, and the second of two offers with one id', () => {
  // One offer expires in month 2 but appears in month 3, so it is dropped. The intact offer stands
  // before its double, which shows that the first of the two is kept.
  const state = load({
    board: [
      null,
      { ...OFFER, workMonthsOverride: 0 },
      { ...OFFER, expiresAtMonth: 2 },
      OFFER,
      { ...OFFER, targetId: 'later' },
    ],
    active: [
      7,
      { ...TASK, discipleRosterIndices: [1.5] },
      { ...TASK, status: 'lost' },
      { ...TASK, unknown: 1 },
    ],
    detachedRetreats: [RETREAT, { ...RETREAT, kind: 'recalled' }],
    scripturePityProgress: 12,
    sequence: 0,
    lastRefreshYear: -5,
  });
  // 12 is cut to 10 and 0 is raised to 1, while the negative year stays. The version is absent
  // from the input and reads as 0.
  expect(state).toMatchObject({
    scripturePityProgress: 10,
    sequence: 1,
    lastRefreshYear: -5,
    objectiveGenerationVersion: 0,
  });
  expect(state.board).toEqual([OFFER]);
  expect(state.active).toEqual([{ ...TASK, unknown: 1 }]);
  expect(state.detachedRetreats).toEqual([{ ...RETREAT, kind: 'recalled' }]);
});

/**
 * The legs of `TASK` with one month of work: 2 + 1 + 3 = 6.
 */
const ONE_MONTH = { workMonths: 1, durationMonths: 6 };
const TIDE = { prototypeId: 'general_combat_common', sourceType: 'beast_tide' };

// Both objects of a row are laid over `TASK`, so an empty second one means that the repair gives
// back plain `TASK`.
test.each<[stored: object, repaired: object]>([
  [{ status: 'awaiting_combat' }, {}],
  [{ fixedFormationTargetSlotIndex: 4, fixedFormationPlateInstanceId: 'p', beastTideDefense: true }, {}],
  [
    {
      combatResult: { outcome: 'victory' },
      routineEncounter: { startedAtMonth: 1 },
      diplomacyGiftItems: [{}],
    },
    {},
  ],
  [
    {
      prototypeId: 'wu_combat_dao',
      status: 'fighting',
      combatMode: 'realtime_individual',
      individualCombatRuntime: { version: 1 },
    },
    { prototypeId: 'wu_combat_dao', ...ONE_MONTH },
  ],
  [TIDE, { ...TIDE, ...ONE_MONTH, status: 'fighting', combatMode: 'realtime_individual' }],
  [
    { ...TIDE, targetId: null },
    { ...TIDE, ...ONE_MONTH, targetId: '' },
  ],
])('repairs an active entry with %o', (stored, repaired) => {
  expect(load({ active: [{ ...TASK, ...stored }] }).active).toEqual([{ ...TASK, ...repaired }]);
});
