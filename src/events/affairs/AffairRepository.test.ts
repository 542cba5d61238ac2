/*
 * Checks how stored affairs are repaired on load and how the repository keeps one entry for each
 * source. The second test works on the current save and its steps build on one another, so the ids
 * and the listener's counts hold only in this order.
 */
import { expect, it, vi } from 'vitest';
import { currentSave, loadNewSave } from '../../testing';
import { AffairRepository } from './AffairRepository';
import { affairSection } from './AffairSection';
import type { OpenAffair } from './AffairSource';

const OPEN: OpenAffair = {
  sourceId: 'a',
  category: 'guest',
  priority: 'normal',
  status: 'active',
  createdAtMonth: 5,
};
const STORED = { id: 'affair_1', sourceType: 'world_cave', ...OPEN } as const;

it('drops stored entries that are invalid or repeated, and repairs the rest', () => {
  // Only the second entry survives: the first has an unknown status, the third repeats its id, the
  // fourth its source, and the last is no record. The text '9' is no number, so the expiry goes.
  const entries = [
    { ...STORED, status: 'done' },
    { ...STORED, createdAtMonth: -5, expiresAtMonth: '9', taskId: '' },
    { ...STORED, sourceId: 'b' },
    { ...STORED, id: 'affair_2' },
    null,
  ];
  expect(affairSection.normalize!({ entries, sequence: 3.7 }, null)).toStrictEqual({
    entries: [{ ...STORED, createdAtMonth: 0 }],
    sequence: 3,
  });
});

it('keeps one entry for each source, under an unused id, and tells of real changes only', async () => {
  await loadNewSave();
  currentSave().affairs = { entries: [{ ...STORED, expiresAtMonth: 9 }], sequence: 1 };
  const listener = vi.fn();
  AffairRepository.onChanged(listener);
  // The first call drops the stored expiry, which the open matter lacks; the second finds equal
  // fields and commits nothing.
  expect([OPEN, OPEN].map(open => AffairRepository.upsertSource('world_cave', open))).toEqual([true, false]);
  expect(AffairRepository.list()).toStrictEqual([STORED]);
  expect(AffairRepository.hasReminder()).toBe(false);

  // `affair_1` is in use, so `takeId` moves on to 2. Urgency outranks the earlier month 5.
  AffairRepository.upsertSource('kunlun_tournament', { ...OPEN, priority: 'urgent', createdAtMonth: 7 });
  expect(AffairRepository.list().map(({ id }) => id)).toEqual(['affair_2', 'affair_1']);
  expect(AffairRepository.hasReminder()).toBe(true);
  AffairRepository.removeSourcesExcept('kunlun_tournament', new Set());
  expect(AffairRepository.list()).toEqual([STORED]);
  expect(listener).toHaveBeenCalledTimes(3);

  expect(AffairRepository.removeBySource('world_auction', 'a')).toBe(false);
  expect(AffairRepository.removeBySource('world_cave', 'a')).toBe(true);
  expect(AffairRepository.getBySource('world_cave', 'a')).toBeNull();
  expect(listener).toHaveBeenCalledTimes(4);
});
