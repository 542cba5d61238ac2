/*
 * Compares the speed and ceiling breakdowns shown for a member with the values computed by the
 * game's rules. Each check parses the numbers or realm names out of the displayed rows, adds them
 * up and yields a violation where they disagree. The tests call the checks directly, while the
 * invariant at the end runs them over the whole roster.
 */
import { CultivationService } from '../../src/growth/cultivation/CultivationService';
import { getCeilingBreakdown } from '../../src/member_screens/breakdowns/ceilingBreakdown';
import { getSpeedBreakdown } from '../../src/member_screens/breakdowns/speedBreakdown';
import type { DiscipleRecord } from '../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { REALM_NAMES } from '../../src/members/DiscipleTypes';
import { getEffectiveRealmCeiling } from '../../src/members/stats/DiscipleEffectiveStats';
import { type Invariant, requireAll, type Violation } from './Invariant';

// Both checks add up the texts, as a player would.

export function checkSpeedBreakdown(member: DiscipleRecord): Iterable<Violation> {
  const { rows, total } = getSpeedBreakdown(member);
  const speed = Math.round(CultivationService.computeSpeedPercent(member));
  // `parseInt` takes the leading number, so "-40%" counts as -40. A row without one makes the sum
  // NaN, which equals nothing and is therefore reported.
  const sum = rows.reduce((sum, { value }) => sum + Number.parseInt(value, 10), 0);
  return requireAll(
    { name: member.name, speed, rows, total },
    {
      'the rows add up to the speed': sum === speed,
      'the total is the speed': Number.parseInt(total.value, 10) === speed,
    },
  );
}

/**
 * Returns 3 for "上浮 3 个小境界", -3 for "下沉 3 个小境界" and 0 for a text with neither. The spaces matter:
 * "理论可上浮5级" doesn't match, so a theoretical gain isn't counted.
 */
function readSteps(line: string): number {
  const [, direction, steps = 0] = /(上浮|下沉) (\d+) 个小境界/.exec(line) ?? [];
  return direction === '下沉' ? -steps : +steps;
}

export function checkCeilingBreakdown(member: DiscipleRecord): Iterable<Violation> {
  const { rows, total } = getCeilingBreakdown(member);
  // Turns a realm's name into its index, which makes realms comparable. A missing row throws, and
  // an unknown name gives -1.
  const readRealm = (rowName: string) => REALM_NAMES.indexOf(rows.find(row => row.name === rowName)!.value);
  // The first row must be the one whose detail names the base realm, between "基础：" and the next
  // comma.
  const base = REALM_NAMES.indexOf(/基础：(.+?)，/.exec(rows[0].detail!)![1]);
  // Starts at the base and moves by the steps of the rows. A row counts once at most, even if both
  // its value and its detail name steps.
  const aptitude = rows.reduce((sum, { value, detail }) => sum + readSteps(`${value}${detail}`), base);
  const ceiling = getEffectiveRealmCeiling(member);
  return requireAll(
    { name: member.name, ceiling, rows, total },
    {
      'base and corrections add up to the aptitude': aptitude === readRealm('人物资质上限'),
      'the lower limit is the ceiling': Math.min(aptitude, readRealm('当前内功上限')) === ceiling,
      'the total is the ceiling': total.value === REALM_NAMES[ceiling],
    },
  );
}

export const BREAKDOWN_INVARIANTS: readonly Invariant[] = [
  {
    name: 'speed and ceiling breakdowns',
    isSlow: true,
    *check() {
      for (const member of DiscipleRepository.listAll()) {
        yield* checkSpeedBreakdown(member);
        yield* checkCeilingBreakdown(member);
      }
    },
  },
];
