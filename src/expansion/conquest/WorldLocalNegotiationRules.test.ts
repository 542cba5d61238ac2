import { expect, test, vi } from 'vitest';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import * as stats from '../../members/stats/DiscipleEffectiveStats';
import { createTestMember } from '../../testing';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldLocalController } from '../../world/controllers/WorldLocalController';
import {
  getLocalControllerNegotiationBlockReason,
  getWorldLocalControllerCombatPower,
  getWorldLocalNegotiationChanceText,
  getWorldLocalNegotiationOfferLingShi,
  resolveWorldLocalNegotiationPreview,
  WORLD_LOCAL_NEGOTIATION_APPROACHES,
} from './WorldLocalNegotiationRules';

/**
 * This order, pacify, purchase, intimidate, is also the order of the expected values in the tables
 * below.
 */
const APPROACHES = WORLD_LOCAL_NEGOTIATION_APPROACHES.map(({ id }) => id);
/**
 * Can stay empty because the rules merely hand it on to `getResourcePreview`, which is faked here.
 */
const CELL = {} as WorldCell;
const RICH = { population: 30, aura: 50, herb: 2, ore: 1, danger: '中' };
const BARREN = { population: 0, aura: 0, herb: 0, ore: 0, danger: '低' };

const landOf = (resources: object) =>
  ({ getResourcePreview: () => resources }) as unknown as WorldMapCellData;

function createController(records: DiscipleRecord[], fields: Partial<WorldLocalController> = {}) {
  const members = records.map(disciple => ({ disciple }));
  return { kind: 'rogue_cultivators', members, ...fields } as WorldLocalController;
}

// At twice the power, pacify gets 30 + 60 * 0.52 + 15 for prestige + 12 * 0.85 + 6 for the kind -
// 6 for the danger = 86.4, so 86. Purchase would reach 97 and is cut to 95. At a hundredth, the
// power term stops at -60 and intimidate ends at the minimum of 5.
test.each([
  [2, [86, 95, 62], ['十拿九稳', '十拿九稳', '较有把握']],
  [1 / 4, [56, 64, 19], ['尚可一试', '较有把握', '几无可能']],
  [1 / 100, [25, 32, 5], ['希望渺茫', '希望渺茫', '几无可能']],
])('a sect with %f times the power has the chances %j', (ratio, chances, words) => {
  const member = createTestMember({ realm: 20 });
  const [land, controller] = [landOf(RICH), createController([member])];
  // Derived from the controller's own power, so the ratio holds whatever a member of this realm is
  // worth.
  const power = ratio * getWorldLocalControllerCombatPower(controller);
  vi.spyOn(stats, 'getEffectiveDiscipleSkill').mockReturnValue(60);
  const found = APPROACHES.map(
    id => resolveWorldLocalNegotiationPreview(land, CELL, controller, member, 999, power, id).successChance,
  );
  expect([found, found.map(getWorldLocalNegotiationChanceText)]).toEqual([chances, words]);
});

// The rich land is worth 96,000. A power of 400 to 100 is two doublings, so pacify costs 96,000 *
// 1.2 = 115,200, rounded up to 115,500. At 1e6 both multipliers are at their caps, and the barren
// land is raised from 15,000 to 20,000.
test.each([
  [RICH, 50, [58_000, 96_000, 0]],
  [RICH, 400, [115_500, 221_000, 0]],
  [RICH, 1e6, [178_000, 480_000, 0]],
  [BARREN, 100, [12_000, 20_000, 0]],
])('the offers for %j against a power of %i to 100 are %j', (resources, power, offers) => {
  const land = landOf(resources);
  expect(APPROACHES.map(id => getWorldLocalNegotiationOfferLingShi(land, CELL, id, 100, power))).toEqual(
    offers,
  );
});

test('only members who can fight count for the power of a controller', () => {
  const fit = createTestMember();
  const unfit = [{ status: 'injured' }, { status: 'fallen' }, { currentHp: 0 }] as const;
  const others = unfit.map(fields => createTestMember(fields));
  expect(getWorldLocalControllerCombatPower(createController(others))).toBe(1);
  expect(getWorldLocalControllerCombatPower(createController([fit, ...others]))).toBe(
    Math.floor(calculateDiscipleCombatPower(fit)),
  );
});

// The first row meets two reasons at once and shows that lost independence is named before the
// kind. It also shows that month 0 counts as a date. In the last row the cooldown ends in the
// current month, which is enough to talk again.
test.each<[fields: Partial<WorldLocalController>, reason: string | null]>([
  [{ kind: 'wild_beast', submittedAtMonth: 0 }, '当地掌控者已经不再独立控制此地'],
  [{ kind: 'wild_beast' }, '普通妖兽无法进行交涉'],
  [{ negotiationCooldownUntilMonth: 1236 }, '对方拒绝再次接洽，还需3年0月'],
  [{ negotiationCooldownUntilMonth: 1200 }, null],
])('in month 1200 a controller with %j answers %s', (fields, reason) => {
  const refusal = getLocalControllerNegotiationBlockReason(createController([], fields), 1200);
  expect(refusal?.reason ?? null).toBe(reason);
});
