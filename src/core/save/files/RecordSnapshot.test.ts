/*
 * Checks that a record read over many frames comes out as the text of one single moment, although
 * the game changes it meanwhile. `readWhile` plays frames beside `takeRecordSnapshot` and collects
 * the text of the states that the record passes through; the result must equal one of them. The
 * last test plays no frames and triggers its change from a getter, at a known place in the second
 * pass.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { mulberry32 } from '../../../base/random';
import { Time } from '../../../engine/Time';
import { FrameSlices } from '../../time/FrameSlices';
import { takeRecordSnapshot } from './RecordSnapshot';
import { decodeText, serializeSaveText } from './SaveText';

type Person = { id: number; home: string; text: string };

function createRecord() {
  const persons = (force: number): Person[] =>
    Array.from({ length: 12 }, (_, i) => ({
      id: force * 12 + i,
      home: `force_${force}`,
      text: '修'.repeat(1500),
    }));
  const record = {
    slotId: 'slot_1',
    persistenceChecksum: 'left out',
    time: { totalMonths: 0 },
    economy: { lingShi: 100, ledger: {} as Record<string, number>, absent: undefined },
    world: {
      wars: 0,
      forceRosters: Object.fromEntries(
        Array.from({ length: 20 }, (_, force) => [`force_${force}`, persons(force)]),
      ),
      cells: { 30: 'a', 4: null, b: [] as unknown[], c: [undefined, () => 1, new Date(0), Number.NaN] },
    },
    empty: {},
    list: [{ x: 1 }, 2, '"é𠮷'],
    battle: { round: 1 } as { round: number } | null,
    persistenceRevision: 1,
  };
  // Real records have computed fields, and references that must not be serialized.
  const [first] = record.world.forceRosters.force_0;
  // `age` follows the month, so the rosters change with time although nothing else in `world`
  // does. Rosters read before the month moved must therefore be read again.
  Object.defineProperty(first, 'age', { enumerable: true, get: () => record.time.totalMonths });
  Object.defineProperty(first, 'owner', { enumerable: false, value: record });
  return record;
}

const asWritten = (record: object) => serializeSaveText({ ...record });

let stopReplacing = () => {};
beforeEach(() => {
  // Every clock read advances the time, so that the work is cut into many slices.
  let now = 0;
  stopReplacing = Time.replace({ now: () => (now += 0.1) });
});
afterEach(() => stopReplacing());

/** Takes a snapshot while `change` runs in every frame. Also returns every state that the record went through. */
async function readWhile(record: ReturnType<typeof createRecord>, change: (frame: number) => void) {
  const states = new Set([asWritten(record)]);
  let isRunning = true;
  let frames = 0;
  const note = () => states.add(asWritten(record));
  const play = async () => {
    while (isRunning) {
      Time.runFrame(0.016, () => change(frames++));
      note();
      await new Promise(resolve => setTimeout(resolve));
    }
  };
  const playing = play();
  const slices = new FrameSlices();
  // Time is held, except once between the first two passes.
  let month = 0;
  let waits = 0;
  const hold = {
    waitUntilQuiet: async () => {
      // Calls 1 and 2 move the month and return false, later ones return true. The rosters from
      // the first pass are thus discarded, and the third pass is the first that may reuse any.
      if (++waits <= 2) month = frames;
      return waits > 2;
    },
    release: () => {},
  };
  const stamp = () => {
    record.time = { totalMonths: month };
    // The snapshot copies the plain fields right after this, before a frame can run, so this state
    // has to be noted here.
    note();
  };
  const parts = await takeRecordSnapshot(record, slices, hold, stamp);
  isRunning = false;
  await playing;
  return { text: decodeText(parts), states, slices };
}

describe('takeRecordSnapshot', () => {
  it('writes exactly what the JSON writer would', async () => {
    const record = createRecord();
    const { text, slices } = await readWhile(record, () => {});
    // Without rests the record would have been read in one go, and the comparison would prove
    // little.
    expect(slices.restCount).toBeGreaterThan(5);
    expect(text).toBe(asWritten(record));
  });

  const random = mulberry32(7);
  /** The members of other forces change only together with something else in the world. */
  const movePerson = ({ world }: ReturnType<typeof createRecord>) => {
    const [from, to] = [0, 0].map(() => world.forceRosters[`force_${Math.floor(random() * 20)}`]);
    const person = from.pop();
    if (person) to.unshift(person);
    // This counter marks the move. Without it the rest of `world` would look unchanged, and the
    // members read earlier would be kept.
    world.wars++;
  };

  // The third case moves members at frames 0, 10 and so on up to 50, then keeps still. The last
  // one changes `world` in every frame, so passes that span frames keep differing until the ninth,
  // beyond `MAX_PASSES`, is read uninterrupted.
  it.each<[string, (record: ReturnType<typeof createRecord>, frame: number) => void]>([
    ['something small changes in every frame', ({ economy }, frame) => void (economy.lingShi = frame)],
    ['sections come and go', ({ economy }, frame) => void (economy.ledger[frame % 7] = frame)],
    [
      'large parts change now and then',
      (record, frame) => void (frame < 60 && frame % 10 === 0 && movePerson(record)),
    ],
    ['large parts never keep still', record => movePerson(record)],
  ])('is consistent while %s', async (_, change) => {
    const record = createRecord();
    const { text, states } = await readWhile(record, frame => change(record, frame));
    expect(states.has(text)).toBe(true);
  });

  it('takes plain fields from the same moment as the sections', async () => {
    const record = createRecord();
    let passes = 0;
    let expected = '';
    let onRead = () => {};
    const watched = { enumerable: true, get: () => void onRead() };
    Object.defineProperty(record.list[0], 'x', watched);
    // In the middle of the second pass a battle ends, and the page is hidden, which saves the game at once.
    const leave = () => {
      // `economy` comes before `list` and has been read by now. `battle` and the revision come
      // after it, and must still be written as they were at the stamp: round 1 and revision 1.
      record.economy.lingShi++;
      record.battle = null;
      record.persistenceRevision++;
    };
    const stamp = () => {
      // Serializing for `expected` reads `x` too, and must not set off `leave`.
      onRead = () => {};
      expected = asWritten(record);
      if (++passes === 2) onRead = leave;
    };
    const hold = { waitUntilQuiet: async () => passes > 0, release: () => {} };
    const text = await takeRecordSnapshot(record, new FrameSlices(), hold, stamp);
    expect(passes).toBe(2);
    expect(decodeText(text)).toBe(expected);
  });
});
