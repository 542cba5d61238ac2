/*
 * Checks how array plates are created, read from a save, assigned to places and worn down. The
 * repository works on the current save held by GameSaveService, so every test first installs a new
 * one and then calls the repository without passing it. Plates of the sect template carry
 * durability and an activation flag; the two other templates serve as counterexamples.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { ArrayPlateInstanceRepository as Plates } from './ArrayPlateInstanceRepository';

const SECT = 'shanhe_array_plate';
const FIXED = 'tiebi_array_plate';
const TEAM = 'lianfeng_array_plate';

let save: GameSave | null;

/**
 * Builds only the sections these tests need, hence the cast. The object stays in the save variable
 * so that a test can look at what the repository wrote into it.
 */
function load(arrayPlateInstances: unknown): void {
  save = { warehouse: { items: {} }, arrayPlateInstances } as unknown as GameSave;
  GameSaveService.replaceCurrentSave(save);
}

beforeEach(() => {
  load({ nextSerial: 1, instances: {} });
});

describe('array plates of the sect', () => {
  it('starts sect plates at full durability; others have none', () => {
    // A missing value means full durability; others are held between 0 and 10000 and lose their
    // fraction, so 2500.7 becomes 2500.
    const durabilities = [undefined, 12000, -5, 2500.7].map(
      currentDurability => Plates.create(SECT, { currentDurability })?.currentDurability,
    );
    expect(durabilities).toEqual([10000, 10000, 0, 2500]);
    expect(Plates.create(FIXED, { currentDurability: 50, activatedOnce: true })).toMatchObject({
      currentDurability: null,
      activatedOnce: false,
    });
    expect(Plates.create('luanren_zhentu')).toBeNull();
  });

  it('reads a stored section, storing plates whose place makes no sense', () => {
    // The section has no nextSerial on purpose. Plate 3 has an empty place id and plate b a kind
    // of place that does not hold for it, so both are kept but count as stored, while d is dropped
    // for its unknown template.
    load({
      instances: {
        array_plate_instance_3: {
          templateId: TEAM,
          currentDurability: 9,
          assignmentKind: 'team',
          assignmentId: '',
        },
        b: { templateId: SECT, assignmentKind: 'garrison', assignmentId: 'x', activatedOnce: 1 },
        c: { templateId: SECT, currentDurability: 7.9, assignmentKind: 'sect', assignmentId: 'slot' },
        d: { templateId: 'nothing' },
      },
    });
    const read = Plates.listAll().map(plate => [
      plate.currentDurability,
      plate.activatedOnce,
      plate.assignmentKind,
      plate.assignmentId,
    ]);
    expect(read).toEqual([
      [null, false, null, null],
      [10000, true, null, null],
      [7, false, 'sect', 'slot'],
    ]);
    // The highest serial found in the instance ids is 3, so the next plate must get 4 or it could
    // take over an existing id.
    expect(save?.arrayPlateInstances.nextSerial).toBe(4);
  });

  it('puts one plate in each place', () => {
    const [a, b] = [Plates.create(SECT)!.instanceId, Plates.create(SECT)!.instanceId];
    // Kind and id of a place must be given together; half an assignment is refused.
    expect(Plates.assign(a, 'sect', '')).toBe(false);
    expect(Plates.assign(a, 'sect', null)).toBe(false);
    expect(Plates.assign(a, null, 'slot')).toBe(false);
    expect(Plates.assign(a, 'sect', 'slot')).toBe(true);
    // Repeating a plate's own assignment succeeds, while another plate is refused the occupied
    // place.
    expect(Plates.assign(a, 'sect', 'slot')).toBe(true);
    expect(Plates.assign(b, 'sect', 'slot')).toBe(false);
    // Only b is in store, and asking for two takes nothing at all: the next call still finds b.
    expect(Plates.takeStoredByTemplateId(SECT, 2)).toEqual([]);
    expect(Plates.takeStoredByTemplateId(SECT, 1)[0].instanceId).toBe(b);
    expect(Plates.takeStoredByTemplateId(SECT, 1)).toEqual([]);
    expect(Plates.assign(a, null, null)).toBe(true);
    // A plate that has been placed once is no longer new when it returns to the store.
    expect(Plates.listStored()).toMatchObject([{ instanceId: a, isNew: false, assignmentId: null }]);
    Plates.assign(a, 'sect', 'slot');
    expect(Plates.remove(a)).toMatchObject({ assignmentId: 'slot' });
    expect(Plates.remove(a)).toBeNull();
  });

  it('wears and activates sect plates only', () => {
    const sect = Plates.create(SECT)!.instanceId;
    const team = Plates.create(TEAM)!.instanceId;
    expect(Plates.setSectDurability(team, 5)).toBe(false);
    expect(Plates.setActivatedOnce(team)).toBe(false);
    // NaN is refused rather than clamped, unlike 1e9 below, which is cut to 10000.
    expect(Plates.setSectDurability(sect, Number.NaN)).toBe(false);
    expect(Plates.setSectDurability(sect, 12.9)).toBe(true);
    expect(Plates.get(sect)?.currentDurability).toBe(12);
    expect(Plates.setSectDurability(sect, 1e9)).toBe(true);
    expect(Plates.setActivatedOnce(sect)).toBe(true);
    expect(Plates.get(sect)).toMatchObject({ currentDurability: 10000, activatedOnce: true });
  });
});
