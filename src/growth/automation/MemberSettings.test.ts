/*
 * Covers the member settings from lookup to saving. The first group checks which row and
 * breakthrough group a member follows, the second how stored data of older or damaged shapes is
 * normalised, and the third what a save passes on to the other services. The saving tests start a
 * game, edit a draft and compare it with the running game, while spies record which services were
 * told.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberAutoCombatLoadoutService } from '../../members/loadout/automatic/MemberAutoCombatLoadoutService';
import { MemberAutoCombatPillService } from '../../members/loadout/automatic/MemberAutoCombatPillService';
import { MemberAutoTalismanService } from '../../members/loadout/automatic/MemberAutoTalismanService';
import {
  createInitialMemberSettings,
  type MemberSettingsState,
  normalizeMemberSettings,
} from '../../members/settings/MemberSettingsSection';
import { AUTO_TALISMAN_TYPES } from '../../members/settings/MemberSettingsTable';
import {
  getBreakthroughRuleGroup,
  getMemberBreakthroughGroupIndex,
  getMemberSettingsForDisciple,
} from '../../members/settings/memberRuleGroups';
import { currentSave, play, readToasts, startGame } from '../../testing';
import { MemberAutoBreakthroughService } from './MemberAutoBreakthroughService';
import { MemberSettingsService } from './MemberSettingsService';

type Office = Pick<DiscipleRecord, 'identity' | 'position' | 'peak' | 'starred'>;

/**
 * With no overrides this is an unstarred outer disciple of the main peak, who follows the last
 * main row, 8.
 */
const person = (office: Partial<Office>): Office => ({
  identity: 'outer_disciple',
  position: null,
  peak: 'main',
  starred: false,
  ...office,
});

/** Rows that can be told apart by a pill field, which holds their index. */
const numberedRows = (length: number) => Array.from({ length }, (_, index) => ({ jindanPill: `${index}` }));

afterEach(() => vi.restoreAllMocks());

describe('rule groups of members', () => {
  // Each case gives the office, the peak and row expected for the settings, and the breakthrough
  // group. The starred sect master in row 1 shows that this identity outranks the star, and the
  // padded position shows that surrounding spaces are ignored.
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
    // `toBe` demands the very row object, so a lookup that returned an equal copy would fail.
    expect(getMemberSettingsForDisciple(person(office), settings)).toBe(settings.peakGroups[peak][row]);
    expect(getMemberBreakthroughGroupIndex(person(office))).toBe(group);
  });

  it('takes the breakthroughs of a starred member from the office while the starred row has them off', () => {
    const settings = createInitialMemberSettings();
    const starred = person({ starred: true, peak: 'dan' });
    // Fresh settings have the starred row off, so this outer disciple falls back to the last of
    // the five rows of the dan peak. Switching on `main[0]` below moves the same member to the
    // starred row.
    expect(getBreakthroughRuleGroup(starred, settings)).toBe(settings.peakGroups.dan[4]);
    expect(getMemberBreakthroughGroupIndex(starred, true)).toBe(9);
    settings.peakGroups.main[0].autoBreakthrough = true;
    expect(getBreakthroughRuleGroup(starred, settings)).toBe(settings.peakGroups.main[0]);
  });

  it('has everything off without a game', () => {
    // No settings are passed and no game is running, so the lookup has to supply a row by itself.
    expect(getMemberSettingsForDisciple(person({}))).toMatchObject({ autoBreakthrough: false });
  });
});

describe('stored settings', () => {
  // Each digit is the index of the old row that a new row was filled from, and '-' marks a new row
  // without a pill. With 7 old rows, `main[1]` comes from old row 0 and `main[8]` from old row 6.
  it.each([
    [7, '- 0 1 3 - - 4 5 6', '2 - 4 5 6'],
    [9, '- 0 1 3 2 5 6 7 8', '4 5 6 7 8'],
    [10, '0 1 2 4 3 6 7 8 9', '5 6 7 8 9'],
  ])('spreads %d sect-wide rows over the peaks when a game is loaded', async (length, main, fu) => {
    await startGame({
      // Replaces the stored settings entirely, so only the old `groups` list is there when the
      // game loads.
      edit: save => Object.assign(save, { memberSettings: { groups: numberedRows(length) } }),
    });
    expect(getMemberSettingsForDisciple(person({})).jindanPill).toBe(`${length - 1}`);
    const { peakGroups } = currentSave().memberSettings;
    const origins = [peakGroups.main, peakGroups.fu].map(rows =>
      rows.map(row => row.jindanPill ?? '-').join(' '),
    );
    expect(origins).toEqual([main, fu]);
  });

  it.each([0, 1])(
    'gives the sect master the pills of the starred row only before version 1 (%d)',
    version => {
      const stored = {
        sectMasterRuleVersion: version,
        peakGroups: { main: [{ autoUseCultivationPills: true }] },
      };
      // The input has only a starred row. At version 0 its switch is copied to the sect master's
      // row, and at version 1 that row stays off.
      expect(normalizeMemberSettings(stored).peakGroups.main[1].autoUseCultivationPills).toBe(version === 0);
    },
  );

  it('repairs damaged values and keeps five talisman types', () => {
    const all = Object.fromEntries(AUTO_TALISMAN_TYPES.map(({ id }) => [id, true]));
    // Every kind of damage appears once: a wrongly spelled priority, a number instead of a list,
    // eight rows where five belong, all talismans on, and an unknown weapon mode. The other peaks
    // and `insufficient` are left out altogether.
    const settings = normalizeMemberSettings({
      gongfaPriority: 'OFF',
      peakGroups: {
        main: 3,
        dan: numberedRows(8),
        wu: [{ autoConfigureTalismans: all, autoWeaponMode: 'x' }],
      },
    });
    expect(settings).toMatchObject({ gongfaPriority: 'suitability', insufficient: 'bare' });
    // Nine rows for the main peak and five for each other peak, whatever the input held.
    expect(Object.values(settings.peakGroups).map(rows => rows.length)).toEqual([9, 5, 5, 5, 5, 5]);
    expect(settings.peakGroups.wu[0]).toMatchObject({
      autoWeaponMode: 'off',
      autoConfigureTalismans: { empower: true, formation_break: true, speed: false, explore: false },
    });
    // Normalising twice must change nothing, because creating a draft and saving it both
    // normalise.
    expect(normalizeMemberSettings(settings)).toEqual(settings);
  });
});

describe('saving the settings', () => {
  async function startWithSpies() {
    await startGame();
    // The medicine, combat pill and loadout spies still run the real code. The other two return
    // fixed numbers, 3 talismans and 2 members, which the toast test expects to read.
    const spies = {
      medicine: vi.spyOn(MemberAutoBreakthroughService, 'notifySettingsChanged'),
      talisman: vi.spyOn(MemberAutoTalismanService, 'applyCurrentSettings').mockReturnValue(3),
      combatPills: vi.spyOn(MemberAutoCombatPillService, 'applyCurrentSettings'),
      loadout: vi.spyOn(MemberAutoCombatLoadoutService, 'applyCurrentSettings'),
      gongfa: vi.spyOn(DiscipleRepository, 'refreshAllAutomaticGongfaAssignments').mockResolvedValue(2),
    };
    const listTold = () =>
      Object.entries(spies).flatMap(([area, spy]) => (spy.mock.calls.length > 0 ? area : []));
    return { spies, listTold, draft: MemberSettingsService.createDraft() };
  }

  // Each case changes one setting and names the one service that should hear of it.
  it.each<[string, (draft: MemberSettingsState) => unknown]>([
    ['medicine', draft => Object.assign(draft, { insufficient: 'wait' })],
    ['medicine', draft => Object.assign(draft.peakGroups.qi[2], { autoUseDetoxPills: true })],
    ['talisman', draft => Object.assign(draft.peakGroups.fu[0].autoConfigureTalismans, { seal: true })],
    ['combatPills', draft => Object.assign(draft.peakGroups.wu[1], { autoConfigureCombatPills: true })],
    ['loadout', draft => Object.assign(draft.peakGroups.main[8], { autoWeaponMode: 'optimize' })],
    ['gongfa', draft => Object.assign(draft, { gongfaPriority: 'grade' })],
  ])('tells only the %s service', async (area, change) => {
    const { listTold, draft } = await startWithSpies();
    change(draft);
    // Fails if the change equals the initial value, as the case would then prove nothing.
    expect(currentSave().memberSettings).not.toEqual(draft);
    // The topic is 'medicine' in every case, since it selects only the toast and not the services
    // to tell.
    expect((await MemberSettingsService.save(draft, 'medicine')).ok).toBe(true);
    expect(listTold()).toEqual([area]);
    expect(currentSave().memberSettings).toEqual(draft);
  });

  it('tells the other services when one throws, and ignores a second press', async () => {
    const { spies, draft } = await startWithSpies();
    const log = vi.spyOn(console, 'error').mockImplementation(() => {});
    spies.medicine.mockImplementation(() => {
      throw new Error('broken');
    });
    Object.assign(draft, { insufficient: 'wait', gongfaPriority: 'grade' });
    draft.peakGroups.main[8].autoConfigureTalismans.guard = true;
    // Both calls start before either is awaited. The first sets the saving flag before it first
    // waits, so the second is refused.
    const results = await Promise.all([1, 2].map(() => MemberSettingsService.save(draft, 'talisman')));
    // `save` does not wait for the technique refresh, whose toast may come after both results.
    await play();
    expect(results.map(({ ok }) => ok)).toEqual([true, false]);
    // Only the throwing service is logged; a refused second press is not an error.
    expect(log).toHaveBeenCalledOnce();
    expect(readToasts()).toEqual(['已自动装配3张符箓', '功法设置已保存，2名成员开始转修']);
  });

  it('reports a failure when the game does not take the change', async () => {
    const { listTold, draft } = await startWithSpies();
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // A null result makes the save throw before any service is told, so no toast appears either,
    // and the flag is still released.
    vi.spyOn(GameSaveService, 'updateCurrentSave').mockResolvedValue(null);
    draft.insufficient = 'wait';
    expect((await MemberSettingsService.save(draft, 'medicine')).ok).toBe(false);
    expect([listTold(), readToasts(), MemberSettingsService.isSaving()]).toEqual([[], [], false]);
  });

  it('stores the swipe hint without the rest of the draft', async () => {
    const { draft } = await startWithSpies();
    // Changed in the draft only; the hint is stored on top of the running settings, so 'bare' must
    // survive.
    draft.insufficient = 'wait';
    await MemberSettingsService.markSwipeGuideShown(draft);
    expect(currentSave().memberSettings).toMatchObject({
      medicineSwipeGuideShown: true,
      insufficient: 'bare',
    });
  });
});
