/*
 * Checks the advancement rules with a combat power set by hand, and the threshold table against
 * the real power formula. The first two tests go through `loadSect`, which replaces
 * `getTotalCombatPower` by a spy; the last one computes a member's power itself. Spies and
 * listeners are removed as each test finishes, since they hang on static classes and would leak
 * into the next test.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { GRADES } from '../base/Grade';
import { GONGFA_REALM_CAP_BY_GRADE } from '../catalogs/gongfa/GongfaRules';
import { RecordRepository } from '../core/log/RecordRepository';
import { calculateDiscipleCombatPower } from '../members/stats/CombatPowerService';
import { createTestMember, loadNewSave } from '../testing';
import { getBuildingLevelConfig } from './buildings/BuildingCatalog';
import { BuildingRepository } from './buildings/BuildingRepository';
import { SectAdvancementService } from './SectAdvancementService';
import { SECT_ADVANCEMENT_REQUIREMENTS, SECT_LEVEL_BUILDING_IDS } from './SectAdvancementTable';
import { getProfessionalBuildingLevelCap } from './SectLevelConfig';

function loadSect(sectLevel: number, prestige: number, combatPower: number) {
  const power = vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(combatPower);
  onTestFinished(() => power.mockRestore());
  const save = loadNewSave({ sectLevel });
  save.economy.shengWang = prestige;
  return save;
}

// Level 2 needs 100 prestige and 5,000 power, so the first three rows miss one or both by exactly
// one. The last row shows that the highest level is reported before any threshold.
it.each([
  [1, 100, 4999, '宗门总战力尚未达到升阶要求'],
  [1, 99, 5000, '宗门声望尚未达到升阶要求'],
  [1, 99, 4999, '声望与宗门总战力均未达标'],
  [12, 0, 0, '宗门已臻十二阶圆满'],
])('refuses level %i with %i prestige and %i power', (level, prestige, power, reason) => {
  const save = loadSect(level, prestige, power);
  expect(SectAdvancementService.getSnapshot().canAdvance).toBe(false);
  expect(SectAdvancementService.tryAdvance()).toEqual({ ok: false, reason });
  expect(save.sect.level).toBe(level);
});

it('advances at the exact thresholds, raises twelve buildings before it notifies, and costs nothing', () => {
  const save = loadSect(1, 100, 5000);
  const events: unknown[] = [];
  onTestFinished(BuildingRepository.onLevelChanged(({ id }) => events.push(id)));
  onTestFinished(SectAdvancementService.onAdvanced(level => events.push(level)));
  expect(SectAdvancementService.tryAdvance()).toEqual({ ok: true, value: { previousLevel: 1, level: 2 } });
  // Both listeners write to the same array, so this also proves the order: the building ids as the
  // table lists them, then the new sect level.
  expect(events).toEqual([...SECT_LEVEL_BUILDING_IDS, 2]);
  expect(save.economy.shengWang).toBe(100);
  expect(RecordRepository.list('major')[0]).toMatchObject({ text: '本宗晋升二阶 · 小有声名' });
  // `jusuo` follows the sect's level, while `alchemyRoom` isn't in the list and stays at 1.
  expect(save.buildings).toMatchObject({ levels: { jusuo: 2, alchemyRoom: 1 }, plots: { lingtian: 4 } });
});

it.each(SECT_ADVANCEMENT_REQUIREMENTS)(
  'a full sect whose members master the techniques of its elders has the power for level $targetLevel',
  ({ targetLevel, requiredCombatPower }) => {
    loadNewSave();
    const sectLevel = targetLevel - 1;
    const members = getBuildingLevelConfig('jusuo', sectLevel)!.discipleCapacity!;
    // For target level 2 the sect is at level 1, whose workshop cap of 1 picks `GRADES[0]`. A
    // member at the realm cap of that grade, times the full capacity, must then exceed 5,000.
    const techniqueGrade = GRADES[getProfessionalBuildingLevelCap(sectLevel) - 1];
    const member = createTestMember({ realm: GONGFA_REALM_CAP_BY_GRADE[techniqueGrade] });
    expect(members * calculateDiscipleCombatPower(member)).toBeGreaterThan(requiredCombatPower);
  },
);
