/*
 * Decides whether a local controller will talk, what an offer costs and how likely it is to
 * succeed. `getLocalControllerNegotiationBlockReason` covers the refusals, and
 * `resolveWorldLocalNegotiationPreview` brings offer and chance together. The preview doesn't
 * check for refusals itself, so a caller has to ask for them separately. Both powers are kept at 1
 * or more, because they are divided and put through logarithms.
 */
import { type Refusal, refuse } from '../../base/ActionResult';
import { clamp, toWholeNumber } from '../../base/rounding';
import { formatYearsAndMonths } from '../../core/time/calendar';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import type { LocalNegotiationApproach } from '../../tasks/TaskEntry';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type {
  WorldLocalController,
  WorldLocalControllerKind,
} from '../../world/controllers/WorldLocalController';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { DANGER_LEVELS } from '../../world/terrain/DangerLevel';

/**
 * Narrowed to the one method used here, so that a plain object can take the place of the whole
 * map.
 */
type CellResources = Pick<WorldMapCellData, 'getResourcePreview'>;

export interface WorldLocalNegotiationPreview {
  readonly approach: LocalNegotiationApproach;
  readonly offerLingShi: number;
  /** In percent, from 5 to 95. */
  readonly successChance: number;
  readonly envoyWaiwu: number;
  readonly controllerPower: number;
  readonly sectPower: number;
}

/** How long a controller refuses to talk after a failed negotiation. */
export const WORLD_LOCAL_NEGOTIATION_COOLDOWN_MONTHS = 36;

/**
 * The names contain a space for display; `getWorldLocalNegotiationApproachName` removes it for use
 * in running text.
 */
export const WORLD_LOCAL_NEGOTIATION_APPROACHES = Object.freeze([
  { id: 'pacify', name: '招 抚', summary: '以声望和诚意劝其归附，需支付安置灵石' },
  { id: 'purchase', name: '赎 买', summary: '按地块价值补偿对方，花费较高但更稳妥' },
  { id: 'intimidate', name: '威 慑', summary: '以宗门实力迫其退让，不花灵石但容易失败' },
] as const);

/**
 * `base` is in percentage points, `envoy` is multiplied by the envoy's skill and `power` by the
 * power term. Intimidation leans most on power and least on the envoy.
 */
const CHANCE_WEIGHTS = {
  pacify: { base: 30, envoy: 0.52, power: 0.85 },
  purchase: { base: 48, envoy: 0.38, power: 0.9 },
  intimidate: { base: 22, envoy: 0.18, power: 1.2 },
};

/**
 * Percentage points added to the chance.
 */
const KIND_MODIFIERS: Readonly<Record<WorldLocalControllerKind, number>> = {
  wild_beast: -100,
  yaoxiu: -8,
  rogue_cultivators: 6,
  evil_cultivators: -18,
  cultivation_family: -4,
  cultivator_union: -7,
};

/** One text for every 20 percent. */
const CHANCE_TEXTS = ['几无可能', '希望渺茫', '尚可一试', '较有把握', '十拿九稳'];
const OFFER_STEP = 500;

/**
 * Compared with undefined because month 0 is a valid date.
 */
export function isLocalControllerIndependent(controller: WorldLocalController): boolean {
  return controller.defeatedAtMonth === undefined && controller.submittedAtMonth === undefined;
}

export function getLocalControllerNegotiationBlockReason(
  controller: WorldLocalController,
  month: number,
): Refusal<'beasts' | 'unwilling'> | null {
  // The order matters when several reasons apply: a controller that has fallen or submitted is
  // reported as such, whatever its kind or cooldown.
  if (!isLocalControllerIndependent(controller)) return refuse('当地掌控者已经不再独立控制此地');
  if (controller.kind === 'wild_beast') return refuse('普通妖兽无法进行交涉', 'beasts');
  const remaining = toWholeNumber(controller.negotiationCooldownUntilMonth) - month;
  // The stored month is the first in which talks are possible again: 1236 blocks for 36 months in
  // month 1200 and no longer in month 1236.
  if (remaining <= 0) return null;
  return refuse(`对方拒绝再次接洽，还需${formatYearsAndMonths(remaining)}`, 'unwilling');
}

export function getWorldLocalControllerCombatPower({ members }: WorldLocalController): number {
  const ready = members.filter(WorldNpcGenerator.isLocalControllerMemberCombatReady);
  return toWholeNumber(WorldNpcGenerator.getGroupCombatPower({ members: ready }), 1);
}

export function getWorldLocalNegotiationApproachName(approach: string | undefined): string {
  return (
    WORLD_LOCAL_NEGOTIATION_APPROACHES.find(({ id }) => id === approach)?.name.replace(' ', '') ?? '交涉'
  );
}

export function getWorldLocalNegotiationChanceText(chance: number): string {
  // The clamp keeps 100, which gives index 5, within the five texts. A chance of 56 gives index 2.
  return CHANCE_TEXTS[clamp(Math.floor(chance / 20), 0, CHANCE_TEXTS.length - 1)];
}

export function getWorldLocalNegotiationOfferLingShi(
  cells: CellResources,
  cell: WorldCell,
  approach: LocalNegotiationApproach,
  sectPower: number,
  controllerPower: number,
): number {
  if (approach === 'intimidate') return 0;
  const { population, aura, herb, ore, danger } = cells.getResourcePreview(cell);
  const worth =
    15_000 + 1200 * population + 300 * aura + 8000 * (herb + ore) + 3000 * DANGER_LEVELS.indexOf(danger);
  // How many times the sect's power must double to match the controller's; 0 if the sect is at
  // least as strong, so superiority earns no discount.
  const doublings = Math.max(0, Math.log2(toWholeNumber(controllerPower, 1) / toWholeNumber(sectPower, 1)));
  // The caps hold the multiplier to 5 for a purchase and 1.85 for pacifying.
  const multiplier =
    approach === 'purchase' ? 1 + Math.min(4, 0.65 * doublings) : 0.6 + Math.min(1.25, 0.3 * doublings);
  // The minimum of 20,000 applies before the multiplier, so pacifying can cost as little as
  // 12,000. Rounding up to the step comes last.
  return OFFER_STEP * Math.ceil((Math.max(20_000, Math.round(worth)) * multiplier) / OFFER_STEP);
}

export function resolveWorldLocalNegotiationPreview(
  cells: CellResources,
  cell: WorldCell,
  controller: WorldLocalController,
  envoy: DiscipleRecord,
  prestige: number,
  totalSectPower: number,
  approach: LocalNegotiationApproach,
): WorldLocalNegotiationPreview {
  const envoyWaiwu = Math.max(0, getEffectiveDiscipleSkill(envoy, 'waiwu'));
  const controllerPower = getWorldLocalControllerCombatPower(controller);
  const sectPower = toWholeNumber(totalSectPower, 1);
  // Each doubling of the ratio is worth 12 points: four times the power gives 24, a quarter gives
  // -24. The lower limit is reached at 1/32, the upper at about 11 times.
  const powerTerm = clamp(Math.round(12 * Math.log2(sectPower / controllerPower)), -60, 42);
  // Grows by 5 points for each tenfold prestige: 999 gives 15, and 9999 reaches the limit of 20.
  // The inner maximum keeps the logarithm defined for zero or negative prestige.
  const prestigeTerm = Math.min(20, Math.floor(5 * Math.log10(Math.max(1, prestige) + 1)));
  const dangerPenalty = 3 * DANGER_LEVELS.indexOf(cells.getResourcePreview(cell).danger);
  const { base, envoy: envoyWeight, power: powerWeight } = CHANCE_WEIGHTS[approach];
  const chance =
    base +
    envoyWaiwu * envoyWeight +
    prestigeTerm +
    powerTerm * powerWeight +
    KIND_MODIFIERS[controller.kind] -
    dangerPenalty;
  return {
    approach,
    offerLingShi: getWorldLocalNegotiationOfferLingShi(cells, cell, approach, sectPower, controllerPower),
    successChance: clamp(Math.round(chance), 5, 95),
    envoyWaiwu,
    controllerPower,
    sectPower,
  };
}
