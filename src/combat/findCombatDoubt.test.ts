/*
 * Compares the verdict of findCombatDoubt with battles fought to the end by the individual engine.
 * Both tests load a bare sect before gather creates fighters from realm numbers; the first also
 * passes its teams to wins, while the second checks the order of the verdicts alone.
 */
import { expect, it } from 'vitest';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { sumPower } from '../members/stats/CombatPowerService';
import { addCultivator, loadBareSect } from '../testing';
import { findCombatDoubt } from './findCombatDoubt';
import { type CombatEnemyGroup, IndividualCombatEngine } from './IndividualCombatEngine';

const gather = (...realms: number[]) => realms.map(realm => addCultivator({ realm }));

function wins(team: readonly DiscipleRecord[], enemies: readonly DiscipleRecord[]): boolean {
  const group = { id: 'group', name: '妖修众', members: enemies.map(disciple => ({ disciple })) };
  const task = { id: 'task', startMonth: 1, outboundMonths: 1, locationId: 'cell' };
  const engine = new IndividualCombatEngine(
    task as ConstructorParameters<typeof IndividualCombatEngine>[0],
    team,
    group as CombatEnemyGroup,
    null,
    { evaluationOnly: true },
  );
  // The snapshot is read again after each tick, so the loop relies on the engine finishing at some
  // point. Any outcome but a victory counts as not won.
  while (!engine.getSnapshot().finished) engine.tick();
  return engine.getSnapshot().outcome === 'victory';
}

it('trusts no crowd whose single fighters are too weak, as the battle shows', () => {
  loadBareSect();
  const enemies = gather(17, 17, 17);
  const crowd = gather(15, ...Array.from({ length: 18 }, () => 9));
  expect(sumPower(crowd)).toBeGreaterThan(1.5 * sumPower(enemies));
  expect([findCombatDoubt(crowd, enemies), wins(crowd, enemies)]).toEqual(['single', false]);
  // Five against three equal fighters give a strength ratio of √(5/3), about 1.29, which passes
  // the 1.2 lead although this team's sum is below the crowd's.
  const elite = gather(17, 17, 17, 17, 17);
  expect(sumPower(elite)).toBeLessThan(sumPower(crowd));
  expect([findCombatDoubt(elite, enemies), wins(elite, enemies)]).toEqual([null, true]);
});

it('names a missing realm first, and counts a team formation', () => {
  loadBareSect();
  const enemies = gather(15, 15);
  expect(findCombatDoubt(gather(14, 14), enemies)).toBe('realm');
  const equals = gather(15, 15);
  // Equal teams have ratio 1, below both 1.2 and 1.5, hence 'total'. A boost of 1.3 lifts the
  // ratio over 1.2.
  expect([findCombatDoubt(equals, enemies), findCombatDoubt(equals, enemies, 1.3)]).toEqual(['total', null]);
});
