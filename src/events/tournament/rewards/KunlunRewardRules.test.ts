import { describe, expect, it } from 'vitest';
import { listScriptureCatalog } from '../../../catalogs/scriptures/ScriptureCatalog';
import { KUNLUN_THEME_ROTATION } from '../KunlunTable';
import { decideKunlunRewards, type KunlunOutcome } from './KunlunRewardRules';

const member = { id: 'm', name: '甲', score: 1, portrait: null, identity: '', realm: '', age: 20 };

function decide(outcome: Partial<KunlunOutcome>) {
  const defaults = { seed: 7, edition: 1, divisionLevel: 5, placement: 1, ownsScripture: () => false };
  return decideKunlunRewards({ ...defaults, theme: 'dan', team: [member], ...outcome });
}

describe('tournament rewards', () => {
  it('give a champion nine pills and a recipe one grade up that the library lacks', () => {
    const { grants, members } = decide({});
    expect(grants).toMatchObject([
      { kind: 'item', grade: 'spirit', count: 9 },
      { kind: 'scripture', grade: 'treasure', count: 1 },
    ]);
    expect([10, 11, 12]).toContain(members[0].rolledGain);
    expect(decide({ ownsScripture: id => id === grants[1].id }).grants[1].id).not.toBe(grants[1].id);
    expect(decide({ ownsScripture: () => true }).grants[1].grade).toBe('treasure');
  });

  it('give a semi-finalist four sets of materials and a weapon, and no goods below the bracket', () => {
    const { grants } = decide({ theme: 'qi', placement: 4 });
    const weapon = grants.at(-1)!;
    const { materials } = listScriptureCatalog().find(({ productId }) => productId === weapon.id)!;
    expect(weapon).toMatchObject({ kind: 'equipment', count: 1 });
    expect(grants.slice(0, -1)).toMatchObject(
      materials.map(({ itemId, count }) => ({ id: itemId, count: count * 4 })),
    );
    expect(decide({ placement: 12 }).grants).toEqual([]);
  });

  it.each(KUNLUN_THEME_ROTATION)('exist for a %s champion of every division', theme => {
    for (let divisionLevel = 1; divisionLevel <= 10; divisionLevel++) {
      expect(decide({ theme, divisionLevel }).grants).toHaveLength(2);
    }
  });
});
