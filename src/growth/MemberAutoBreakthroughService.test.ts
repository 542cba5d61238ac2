/*
 * Checks which rule row a member follows, in the per-peak table and in the older sect-wide list.
 * Partial offices are completed by a helper, looked up in fresh settings and compared by identity,
 * so a copied row would fail. The last two cases cover the sect master's inherited pills and the
 * fallback to default rules.
 */
import { describe, expect, it } from 'vitest';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import {
  getMemberBreakthroughGroupIndex,
  getMemberSettingsForDisciple,
} from './MemberAutoBreakthroughService';
import { createInitialMemberSettings } from './MemberSettingsSection';

type Office = Pick<DiscipleRecord, 'identity' | 'position' | 'peak' | 'starred'>;

const person = (office: Partial<Office>): Office => ({
  identity: 'outer_disciple',
  position: null,
  peak: 'main',
  starred: false,
  ...office,
});

describe('rule groups of members', () => {
  // The columns are office, peak table, row in it and index in `groups`. An elder of `fu` gets row
  // 0 there but group 5, while a supreme elder shares the main peak's elder row 2 and still has
  // group 2.
  it.each<[Partial<Office>, Office['peak'], number, number]>([
    [{ identity: 'sect_master', starred: true }, 'main', 1, 1],
    [{ starred: true, peak: 'dan' }, 'main', 0, 0],
    [{ identity: 'true_disciple', position: '圣子', peak: 'wu' }, 'main', 4, 3],
    [{ identity: 'supreme_elder', peak: 'fu' }, 'main', 2, 2],
    [{ identity: 'elder' }, 'main', 2, 5],
    [{ identity: 'elder', peak: 'fu' }, 'fu', 0, 5],
    [{ identity: 'peak_master', peak: 'qi' }, 'main', 3, 4],
    [{ position: ' 执事 ' }, 'main', 5, 6],
    [{ position: '执事', peak: 'zhen' }, 'zhen', 1, 6],
    [{ identity: 'inner_disciple', peak: 'dan' }, 'dan', 3, 8],
    [{}, 'main', 8, 9],
  ])('%j follows row %s %d, group %d', (office, peak, row, group) => {
    const settings = createInitialMemberSettings();
    expect(getMemberSettingsForDisciple(person(office), settings)).toBe(settings.peakGroups[peak][row]);
    expect(getMemberBreakthroughGroupIndex(person(office))).toBe(group);
    // Without `peakGroups` the lookup falls back to `groups`, where the group number is the index.
    const { peakGroups: _, ...older } = settings;
    expect(getMemberSettingsForDisciple(person(office), older as typeof settings)).toBe(
      settings.groups[group],
    );
  });

  it('gives the sect master of an old game the pills of the starred row', () => {
    // Version 0 differs from the current 1, which switches the inheritance on. The result is a
    // changed copy, so row 1 itself must stay false.
    const settings = { ...createInitialMemberSettings(), sectMasterRuleVersion: 0 };
    settings.peakGroups.main[0].autoUseCultivationPills = true;
    const master = person({ identity: 'sect_master' });
    expect(getMemberSettingsForDisciple(master, settings).autoUseCultivationPills).toBe(true);
    expect(settings.peakGroups.main[1].autoUseCultivationPills).toBe(false);
  });

  it('turns everything off for missing rows', () => {
    const settings = createInitialMemberSettings();
    // Rows 0 to 2 remain, so the outer disciple's row 8 is missing and the defaults step in.
    settings.peakGroups.main.length = 3;
    expect(getMemberSettingsForDisciple(person({}), settings)).toMatchObject({ autoWeaponMode: 'off' });
    expect(getMemberSettingsForDisciple(person({}))).toMatchObject({ autoBreakthrough: false });
  });
});
