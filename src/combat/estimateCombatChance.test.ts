/*
 * Checks the forecast of estimateCombatChance against battles fought by the real engine. Each case
 * loads a bare sect and adds fighters by realm. Two of them then compare the verdict with the
 * number of victories that `fight` counts, and the last checks that forecasting uses up no pills.
 */
import { expect, it } from 'vitest';
import { ARRAY_PLATE_CATALOG } from '../catalogs/recipes/ArrayPlateCatalog';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { COMBAT_PILLS } from '../members/loadout/CombatPillTable';
import { sumPower } from '../members/stats/CombatPowerService';
import { deriveFinalCombatStats } from '../members/stats/FinalCombatStatsService';
import { addCultivator, loadBareSect } from '../testing';
import { estimateCombatChance } from './estimateCombatChance';
import { type CombatEnemyGroup, IndividualCombatEngine } from './IndividualCombatEngine';

const TRIALS = 5;

const gather = (...realms: number[]) => realms.map(realm => addCultivator({ realm }));
const repeat = (count: number, realm: number) => Array.from({ length: count }, () => realm);

function fight(
  team: readonly DiscipleRecord[],
  enemies: readonly DiscipleRecord[],
  plateId?: string,
): number {
  let wins = 0;
  for (let trial = 0; trial < TRIALS; trial++) {
    const group = { id: 'group', members: enemies.map(disciple => ({ disciple })) } as CombatEnemyGroup;
    // The engine seeds itself from the task id, start month and group id. Without a different id
    // per trial, the same battle would be fought five times. Month 1 and the group id also keep
    // these seeds apart from the estimator's.
    const task = {
      id: `trial${trial}`,
      startMonth: 1,
      outboundMonths: 1,
      locationId: 'cell',
      teamFormationTemplateId: plateId,
    };
    const engine = new IndividualCombatEngine(task, team, group);
    while (!engine.getSnapshot().finished) engine.tick();
    if (engine.getSnapshot().outcome === 'victory') wins++;
  }
  return wins;
}

function wound(members: readonly DiscipleRecord[]): DiscipleRecord[] {
  // A share of 0.3 is below the 0.8 under which the estimator names wounds, before it looks at
  // realm or power.
  return members.map(member => ({ ...member, currentHp: 0.3 * deriveFinalCombatStats(member).hp }));
}

it('says what the battles show', () => {
  loadBareSect();
  const masters = gather(17, 17, 17);
  // The one fighter of realm 15 keeps the crowd from failing the realm check, as three of realm 9
  // do below. Its total power is higher too, so only single strength is left to blame.
  const crowd = gather(15, ...repeat(18, 9));
  const elite = gather(...repeat(5, 17));
  const equals = gather(17, 17, 17);
  const plate = ARRAY_PLATE_CATALOG.find(
    ({ formationClass, formationType, grade }) =>
      formationClass === 'team' && formationType === 'empower' && grade === 'immortal',
  )!;
  expect(sumPower(crowd)).toBeGreaterThan(1.5 * sumPower(masters));
  expect(sumPower(crowd)).toBeGreaterThan(sumPower(elite));
  const judge = (team: readonly DiscipleRecord[], enemies: readonly DiscipleRecord[], plateId?: string) => {
    const place = { locationId: 'cell', teamFormationTemplateId: plateId };
    return [estimateCombatChance(team, enemies, place).text, fight(team, enemies, plateId)];
  };
  expect(judge(crowd, masters)).toEqual(['单人战力不及敌方，胜算不足', 0]);
  expect(judge(elite, masters)).toEqual(['稳操胜券', TRIALS]);
  // Only the text is checked, because the victories in an even match depend on the seeds.
  expect(judge(equals, masters)[0]).toBe('战力相近，胜负难料');
  expect(judge(equals, masters, plate.productId)).toEqual(['稳操胜券', TRIALS]);
  expect(judge(wound(equals), masters)).toEqual(['队伍带伤，胜算不足', 0]);
  expect(judge(gather(9, 9, 9), masters)).toEqual(['境界不及敌方，胜算不足', 0]);
});

it.each([
  { team: repeat(12, 7), enemies: repeat(8, 9), chance: 'poor' },
  { team: repeat(3, 7), enemies: repeat(2, 9), chance: 'poor' },
  { team: repeat(5, 8), enemies: [13], chance: 'good' },
  { team: repeat(3, 10), enemies: repeat(5, 9), chance: 'good' },
  { team: [20], enemies: repeat(3, 17), chance: 'good' },
])('sees through numbers and single strength: $team against $enemies', ({ team, enemies, chance }) => {
  loadBareSect();
  const [members, defenders] = [gather(...team), gather(...enemies)];
  expect(estimateCombatChance(members, defenders, { locationId: 'cell' }).chance).toBe(chance);
  // Stricter than the estimator, which still calls one victory in five poor.
  expect(fight(members, defenders)).toBe(chance === 'good' ? TRIALS : 0);
});

it('leaves the pills and talismans of the fighters alone', () => {
  loadBareSect();
  const [member, enemy] = gather(17, 17);
  member.equippedPillProductIds = [COMBAT_PILLS[0].productId];
  estimateCombatChance([member], [enemy], { locationId: 'cell' });
  // Compared with a new array, since a pill removed in place would also vanish from the one
  // assigned above.
  expect(member.equippedPillProductIds).toEqual([COMBAT_PILLS[0].productId]);
});
