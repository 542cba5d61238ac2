/*
 * Tests that the rows shown for a member's cultivation speed and realm ceiling add up to the
 * values that the game computes. The first test plays one long game with the scripted player and
 * applies both checks from `breakdowns.ts` to the whole roster once a year. The others build a
 * single member, arrange the fields behind a particular row, and compare both the sums and the
 * wording. Because the checks parse the displayed Chinese text, a change of wording can break them
 * as well as a change of numbers.
 */
import { describe, expect, it, vi } from 'vitest';
import { UNIVERSAL_FAN_GONGFA } from '../../src/catalogs/gongfa/GongfaCatalog';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { WorldFixedFormationService } from '../../src/expansion/formations/WorldFixedFormationService';
import { offspringSection } from '../../src/growth/kinship/OffspringSection';
import { getCeilingBreakdown } from '../../src/member_screens/breakdowns/ceilingBreakdown';
import { getSpeedBreakdown } from '../../src/member_screens/breakdowns/speedBreakdown';
import { refreshDiscipleRealmCeiling } from '../../src/members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { DISCIPLE_STATUS_NAMES, type DiscipleStatus } from '../../src/members/DiscipleTypes';
import { addCultivator, currentSave, passMonths, runUntilDone, startGame } from '../../src/testing';
import { runFrame } from '../../src/testing/headless';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { ScriptedPlayer } from '../player/ScriptedPlayer';
import { EVENTS } from '../simulation/eventTable';
import { visitWorldMap } from '../simulation/Simulation';
import { checkCeilingBreakdown, checkSpeedBreakdown } from './breakdowns';

const YEARS = 300;
const OLD_SECT_TIMEOUT_MS = 600_000;

/**
 * Comparing the collected violations with an empty list makes a failure print the member's name,
 * rows and total.
 */
function expectSums(member: DiscipleRecord): void {
  expect([...checkSpeedBreakdown(member), ...checkCeilingBreakdown(member)]).toEqual([]);
}

/**
 * The pregnancy refers to the mother by her roster index, so she must have been added to the
 * roster before. The cast is needed because no other field is filled in.
 */
function makePregnant(member: DiscipleRecord): void {
  const mother = { rosterIndex: DiscipleRepository.getStableIndexOf(member) };
  offspringSection.state.pregnancies.push({ mother } as never);
}

it(
  'adds up for every member in every year of a sect of 300 years',
  async () => {
    await startGame({ land: true });
    visitWorldMap(WorldMapCellData.shared!);
    const player = new ScriptedPlayer(1);
    const rowNames = new Set<string>();
    for (let month = 1; month <= YEARS * MONTHS_PER_YEAR; month++) {
      await runUntilDone(player.playMonth());
      await passMonths(1, async () => {
        await runFrame();
        // An event that asks for a pause is answered with 1. The whole table is gone through,
        // since the pause doesn't tell which event asked.
        if (GameTimeService.isPauseRequested()) for (const event of EVENTS) event.answer?.(1);
      });
      // The sums are checked in the last month of a year, when the remainder is 0.
      if (month % MONTHS_PER_YEAR > 0) continue;
      for (const member of DiscipleRepository.listAll()) {
        expectSums(member);
        // Cutting at the bracket drops changing details, so 转修内功（剩余 4 月） is collected as 转修内功.
        for (const { name } of getSpeedBreakdown(member).rows) rowNames.add(name.split('（')[0]);
      }
    }
    // Without this, a sect that had nearly died out would pass with hardly any sums to check.
    expect(DiscipleRepository.listLiving().length).toBeGreaterThan(10);
    // These rows depend on circumstances, so finding them proves that the long game has brought
    // those circumstances about. Other rows may occur too.
    expect([...rowNames]).toEqual(
      expect.arrayContaining(['外出修行', '转修内功', '瓶颈衰减', '宗门道韵加成']),
    );
  },
  OLD_SECT_TIMEOUT_MS,
);

describe('the speed breakdown', () => {
  // Returns a function because the member doesn't exist yet when the table of cases is built; the
  // test calls it as `arrange`.
  const change = (fields: Partial<DiscipleRecord>) => (member: DiscipleRecord) =>
    Object.assign(member, fields);
  const { id: universalId } = UNIVERSAL_FAN_GONGFA;

  // Pairs the full name of a row with what makes it appear. The first case arranges nothing, since
  // the test itself sets up the headquarters and the formation for all cases.
  it.each<[string, (member: DiscipleRecord) => unknown]>([
    ['固定聚灵阵（宗门所在地）', () => {}],
    ['孕期调养（整体速度×50%）', makePregnant],
    [
      '修炼丹加成',
      change({
        cultivationPillProductId: 'pill_juqi',
        cultivationPillSpeedBonus: 15,
        cultivationPillUntilMonth: 9,
      }),
    ],
    ['转修内功（剩余 4 月）', change({ pendingGongfaId: universalId, gongfaSwitchMonthsLeft: 4 })],
    ['瓶颈衰减（已达上限，修为封顶）', change({ realm: 45 })],
    ['速度保底（不低于10%）', change({ spiritRootId: 'five_element_mixed', insight: 1, realm: 44 })],
  ])('adds up in every status with the row %s', async (rowName, arrange) => {
    await startGame();
    currentSave().world.playerHeadquartersCellId = 'qorvin_cell_1';
    // With a percentage that isn't whole, the whole numbers in the rows add up only if their
    // rounding agrees with that of the total.
    vi.spyOn(WorldFixedFormationService, 'getSpiritGatherPercent').mockReturnValue(12.5);
    const member = addCultivator({ gender: 'female', insight: 61 });
    arrange(member);
    for (const status of Object.keys(DISCIPLE_STATUS_NAMES) as DiscipleStatus[]) {
      member.status = status;
      expect([...checkSpeedBreakdown(member)]).toEqual([]);
    }
    // The loop leaves the member in the last status of the table, so the status is set again
    // before the row is looked for.
    member.status = 'cultivating';
    expect(getSpeedBreakdown(member).rows.map(({ name }) => name)).toContain(rowName);
  });

  it.each([
    ['alchemy', '炼丹'],
    ['crafting', '炼器'],
  ] as const)('names the work and the pregnancy of a member in status %s', async (status, work) => {
    await startGame();
    const member = addCultivator({ gender: 'female', status });
    makePregnant(member);
    const { rows, total, note } = getSpeedBreakdown(member);
    // The order matters: the row of the work comes right before that of the pregnancy, which is
    // the last.
    expect(rows.slice(-2).map(({ name }) => name)).toEqual([
      `${work}修行（${work}期间）`,
      '孕期调养（整体速度×50%）',
    ]);
    // Anchored at both ends, so the total must be a whole, unsigned percentage followed by both
    // reasons and a monthly gain below one point.
    expect(total.value).toMatch(new RegExp(`^\\d+%（${work}中；怀孕中；每月约 0\\.\\d 修为点）$`));
    expect(note).toBe(`${work}期间修炼速度降低40%。怀孕期间再对最终总速度降低50%。`);
  });
});

describe('the ceiling breakdown', () => {
  // Each case pairs the member's fields with a piece of text expected somewhere in the rows. In
  // the first, aptitude would allow five steps up but the hard limit leaves four, and the sum has
  // to use the four.
  it.each<[Partial<DiscipleRecord>, string]>([
    [
      { spiritRootId: 'five_element_mixed', boneRoot: 100 },
      '实际上浮 4 个小境界；理论可上浮5级，受炼气九层硬上限限制\n',
    ],
    [{ boneRoot: 25 }, '下沉 3 个小境界'],
    [{ realm: 49 }, '渡劫关口，可继续修炼至100%'],
    [{ realm: 51 }, '上浮 9 个小境界'],
    [{ currentGongfaId: null }, '尚未主修正式内功，无法进入炼气期。'],
  ])('explains %o', async (fields, expected) => {
    await startGame();
    const member = addCultivator(fields);
    // Brings the member's ceiling in line with the fields of the case before the breakdown is
    // compared with it.
    refreshDiscipleRealmCeiling(member);
    expectSums(member);
    const { rows } = getCeilingBreakdown(member);
    // The search covers values and details together, and a row without a detail adds an empty
    // string. The line break at the end of the first expected text makes sure that nothing follows
    // it on that line.
    expect(rows.flatMap(({ value, detail }) => [value, detail]).join()).toContain(expected);
  });
});
