/*
 * Checks what a new game contains and how several sections start, normalize damaged data and
 * answer questions about the world. Most tests build a whole save from founding choices with
 * `createSave` and look at the section that those choices should have shaped. The others call a
 * section's function directly with small records, including broken ones. Draws depend on the seed
 * in the setup, so the expected values can be fixed or checked over a range of seeds.
 */
import { describe, expect, it } from 'vitest';
import { fnv1a32 } from '../../base/random';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { normalizeScriptureSaveState } from '../../catalogs/scriptures/ScriptureSection';
import { getActiveShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import { getPlayerVassalage } from '../../diplomacy/ForceRelationRecord';
import { createInitialDiplomaticAffairState } from '../../events/trade/DiplomaticAffairSection';
import { createInitialWanderingCultivatorState } from '../../events/visitors/WanderingCultivatorSection';
import { createInitialDaoPartnerState } from '../../growth/kinship/DaoPartnerSection';
import { createStarterScriptures } from '../../sect/StarterContent';
import { createTestSetup } from '../../testing/createTestSetup';
import { getPlayerHeadquartersCellId, getPlayerHeadquartersMapPoint } from '../../world/WorldState';
import { createInitialGameSave } from './newGame/createInitialGameSave';

const createSave = (choices = {}) => createInitialGameSave(createTestSetup(choices), 'slot_1');

describe('a new game', () => {
  it('is the same for the same choices and shares nothing with another', () => {
    const [first, second] = [createSave(), createSave()];
    // The wall clock may move between the two creations, so the time stamps are levelled before
    // the texts are compared.
    first.createdAt = first.updatedAt = second.createdAt = second.updatedAt = 0;
    expect(JSON.stringify(first)).toBe(JSON.stringify(second));
    // Changing one game would show up in the other if both held the same default objects. The
    // groups are also compared within one game, in case a single object fills several places of
    // the list.
    first.alchemyRoom.furnaces[0].level = 9;
    first.memberSettings.groups[0].autoBreakthrough = true;
    expect(second.alchemyRoom.furnaces[0].level).toBe(1);
    expect(first.memberSettings.groups[1].autoBreakthrough).toBe(false);
  });

  // Origin and identity both count: the two rows of `fallen_legacy` differ by 8100, which the
  // identity alone explains.
  it.each([
    ['ore_sect', 'wealthy_merchant', 8200],
    ['fallen_legacy', 'mortal_seeker', 5100],
    ['hidden_sect', 'mortal_seeker', 900],
    ['fallen_legacy', 'wealthy_merchant', 13200],
  ])('of %s and %s starts with its money', (origin, rulerIdentity, lingShi) => {
    expect(createSave({ origin, rulerIdentity }).economy).toEqual({ lingShi, shengWang: 0 });
  });

  it('arms frontier and war: the weapon of the origin first', () => {
    const { equipmentInstances } = createSave({ origin: 'frontier', rulerIdentity: 'war_returnee' });
    const weapons = Object.values(equipmentInstances.instances);
    expect(weapons.map(({ instanceId, grade }) => [instanceId, grade])).toEqual([
      ['weapon_instance_1', 'refined'],
      ['weapon_instance_2', 'refined'],
    ]);
    // Serials 1 and 2 are taken by the two weapons. A counter that lagged behind would give the
    // next item an id already in use.
    expect(equipmentInstances.nextSerial).toBe(3);
  });

  it('gives the heir of a fallen sect a shentong that suits the weapon', () => {
    // Weapon and shentong depend on the seed, and a single seed could match by chance, so thirty
    // are tried.
    for (let seed = 1; seed <= 30; seed++) {
      const save = createSave({ rulerIdentity: 'fallen_heir', seed });
      const weapon = getWeaponQipuByProductId(save.equipmentInstances.instances.weapon_instance_1.templateId);
      // The list mixes kinds of scriptures, and the lookup finds nothing for those that are no
      // shentong, so the first hit is the one given to the heir.
      const shentong = save.scriptures.collectedIds.map(getActiveShentongDefinition).find(Boolean);
      expect(shentong).toMatchObject({
        grade: 'common',
        weaponType: weapon!.weaponType,
        affinityKind: 'universal',
      });
    }
  });

  it('draws a gongfa that the founder can practise and that serves the path', () => {
    const save = createSave({
      rulerIdentity: 'hidden_disciple',
      pursuit: 'recruitment',
      talent: 'medicine',
      spiritualRoot: 'fire',
    });
    // The drawn gongfa is expected at the end of the list, after the other starting scriptures.
    // Its attribute has to equal the founder's spiritual root, here fire.
    const gongfa = getScriptureDefinition(save.scriptures.collectedIds.at(-1)!);
    expect(gongfa).toMatchObject({ grade: 'refined', gongfaAttribute: 'fire', gongfaFocus: 'alchemy' });
  });
});

describe('starter scriptures', () => {
  it('are fixed for alchemy, drawn for crafting and listed once', () => {
    // `juqi_danfang` is among the fixed ones and also passed as an extra: it keeps its fixed place
    // and a count of 1, while the new `x` goes to the end. With the second argument true all of
    // them are unseen; the call below passes false and expects none.
    expect(createStarterScriptures('alchemy', true, ['juqi_danfang', 'x'])).toEqual({
      collectedIds: ['buxue_danfang', 'juqi_danfang', 'guyuan_danfang', 'gongfa_fan_universal', 'x'],
      unseenIds: ['buxue_danfang', 'juqi_danfang', 'guyuan_danfang', 'gongfa_fan_universal', 'x'],
      copyCounts: {
        buxue_danfang: 1,
        juqi_danfang: 1,
        guyuan_danfang: 1,
        gongfa_fan_universal: 1,
        x: 1,
      },
    });
    const { collectedIds, unseenIds } = createStarterScriptures('crafting', false, [], 77);
    // Four different ids prove that the three drawn qipu do not repeat each other or the fourth
    // entry.
    expect(new Set(collectedIds).size).toBe(4);
    expect(collectedIds.slice(0, 3).map(id => getScriptureDefinition(id))).toEqual(
      Array(3).fill(expect.objectContaining({ kind: 'qipu', grade: 'common' })),
    );
    expect(unseenIds).toEqual([]);
  });

  it('are drawn by the standard hash with the seed in place of its offset', () => {
    // 2166136261 is the standard offset of 32-bit FNV-1a, so the result must be the published hash
    // of `abc`. A change to the hash would alter what existing seeds draw.
    expect(fnv1a32('abc', 2166136261)).toBe(440920331);
  });
});

describe('sections', () => {
  it('start their schedules from the current month', () => {
    // A fraction of a month is cut off, so 30.9 counts as 30 and gives 30 + 11 = 41. A month that
    // is not a number counts as 0 and gives 11.
    expect(createInitialDaoPartnerState(30.9).nextCheckAtMonth).toBe(41);
    expect(createInitialDaoPartnerState(Number.NaN).nextCheckAtMonth).toBe(11);
    expect(createInitialDiplomaticAffairState(30).nextRequestAtMonth).toBe(42);
    expect(createInitialWanderingCultivatorState(30).nextCheckAtMonth).toBe(42);
  });

  it('normalizes damaged scriptures', () => {
    const stored = {
      collectedIds: ['A', '', 'A', 5, 'B'],
      unseenIds: ['B', 'C', 'B'],
      copyCounts: { A: '3.7', C: 2 },
    };
    // The repeated `A`, the empty id and the number are dropped. `C` was never collected, so it
    // goes from the unseen ids and the counts. The text `3.7` becomes 3, and `B`, which has no
    // count, gets 1.
    expect(normalizeScriptureSaveState(stored)).toEqual({
      collectedIds: ['A', 'B'],
      unseenIds: ['B'],
      copyCounts: { A: 3, B: 1 },
    });
    expect(normalizeScriptureSaveState(null).collectedIds).toEqual([]);
  });

  it('locates the headquarters at its relocation target, else where it was founded', () => {
    // A relocation target of blanks counts as none, and the founding cell is trimmed before it is
    // returned.
    const world = { playerHeadquartersCellId: '  ', playerStartCellId: ' cell ' };
    expect(getPlayerHeadquartersCellId(world)).toBe('cell');
    expect(getPlayerHeadquartersCellId(null)).toBeNull();
    const playerStartMapPoint = { x: 1, y: 2 };
    expect(getPlayerHeadquartersMapPoint({ playerStartMapPoint })).toEqual(playerStartMapPoint);
    // A target that is present but unusable gives null, although the founding point is valid:
    // falling back would place the headquarters where it no longer stands.
    const playerHeadquartersMapPoint = { x: Number.NaN, y: 2 };
    expect(getPlayerHeadquartersMapPoint({ playerHeadquartersMapPoint, playerStartMapPoint })).toBeNull();
  });

  it('knows vassalage only in the challenge mode and while the overlord stands', () => {
    const vassalage = { overlordForceId: 'force', startedAtMonth: 3 };
    const save = createSave({ mode: 'challenge' });
    save.world.playerVassalage = vassalage;
    expect(getPlayerVassalage(save)).toBe(vassalage);
    save.world.forceRuntimeById.force = { status: 'defeated', headquartersCellId: 'cell' };
    expect(getPlayerVassalage(save)).toBeNull();
    // Emptying the record removes the defeat, so the last null can come only from the changed
    // mode.
    save.world.forceRuntimeById = {};
    save.setup.mode = 'relaxed';
    expect(getPlayerVassalage(save)).toBeNull();
  });
});
