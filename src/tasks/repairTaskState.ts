/*
 * Turns task data read from a save into entries the rest of the game can use, or rejects an entry
 * that can't be mended. Each of the three exported functions first tests the raw value for the
 * fields an entry can't do without, then runs a table of rules over it, one small function per
 * field. Offers and active tasks get a last pass that brings their combat fields in line with how
 * their kind of fight is settled now. The order matters: the rules mend or remove single fields,
 * so they can't make up for a missing id or month.
 */
import {
  isIndex,
  isNumber,
  isNumberFrom,
  isOneOf,
  isText,
  readFields,
  readList,
  readObject,
  readOneOf,
  readText,
  type Unchecked,
} from '../base/fields';
import { clamp, toWholeNumber } from '../base/rounding';
import { getArrayPlateDefinition } from '../catalogs/recipes/ArrayPlateCatalog';
import { readTaskCombatResult } from '../combat/task/TaskCombatResult';
import { isKind } from './kinds/isKind';
import type { ActiveTaskEntry, BoardTaskEntry, TaskRoutineEncounter, TaskStatus } from './TaskEntry';
import type { DetachedRetreatEntry } from './TaskSection';

/** Gives the repaired value of a field, or undefined to remove it. */
type Rule = (value: unknown) => unknown;
/**
 * Keys are tied to the entry's own fields, so renaming a field there breaks the table at compile
 * time. A field may lack a rule, and such a field depends on the soundness checks alone.
 */
type Rules<Entry> = { readonly [Field in keyof Entry]?: Rule };
/**
 * Both entry types at once, so that hasIdentity can serve offers and tasks alike.
 */
type Stored = Unchecked<BoardTaskEntry & ActiveTaskEntry>;

const isPositive = (value: unknown) => isNumber(value) && value > 0;
/**
 * Absent means undefined. A stored null goes on to the test like any other value.
 */
const isAbsentOr = (test: (value: unknown) => boolean) => (value: unknown) =>
  value === undefined || test(value);

/**
 * Keeps a value exactly as stored or removes it; nothing is converted.
 */
const keptIf =
  (test: (value: unknown) => boolean): Rule =>
  value =>
    test(value) ? value : undefined;
/**
 * The repair function sees numbers alone. Anything else is removed rather than replaced by a
 * default, so readers of the field meet undefined instead of an invented zero.
 */
const number =
  (repair: (value: number) => number): Rule =>
  value =>
    isNumber(value) ? repair(value) : undefined;
const choice =
  (...choices: readonly string[]): Rule =>
  value =>
    readOneOf(value, choices, undefined);
const text = keptIf(isText);
const nonEmptyText: Rule = value => readText(value, undefined);
const point = keptIf(isNumber);
const count = number(value => toWholeNumber(value));
const atLeastOne = number(value => toWholeNumber(value, 1));
/**
 * Clamps without rounding: 0.35 stays, 1.4 becomes 1 and -0.2 becomes 0.
 */
const fraction = number(value => clamp(value, 0, 1));
/**
 * Rounds down before clamping, so 67.9 becomes 67 and 130 becomes 100.
 */
const percent = number(value => clamp(Math.floor(value), 0, 100));
/**
 * Ends at 99 where a percentage ends at 100, which leaves a hundred possible values from 0 to 99.
 */
const roll = number(value => clamp(Math.floor(value), 0, 99));

/**
 * Looks the id up in the catalog and keeps it if the plate has the wanted class. An id without a
 * definition yields undefined, which equals no class, so it is removed too.
 */
const plateOfClass = (formationClass: string) =>
  keptIf(id => getArrayPlateDefinition(readText(id, null))?.formationClass === formationClass);

/**
 * The two kinds of goods lines differ in the name of their price field, which is therefore a
 * parameter and is read and written through a computed key.
 */
function goodsList(priceField: 'unitValue' | 'unitPrice'): Rule {
  return value => {
    const lines = readList(value, line => {
      const { itemId, itemName, quantity, [priceField]: price } = readFields(line);
      // A faulty line is dropped by itself and the others stay. A quantity of 0 fails here, so the
      // rounding below isn't left to turn it into 1 and conjure up goods.
      if (![itemId, itemName].every(isText) || ![quantity, price].every(isPositive)) return null;
      // Builds a new line from these four fields, so anything else stored on it is lost.
      return { itemId, itemName, quantity: atLeastOne(quantity), [priceField]: atLeastOne(price) };
    });
    // A list with no line left is removed altogether, so a stored list that survives has at least
    // one line.
    return lines.length > 0 ? lines : undefined;
  };
}

/**
 * The casts promise more than the rules can check: the result is a true Entry only if the caller
 * has already tested the required fields. Call this after the soundness check.
 */
function repair<Entry>(stored: unknown, rules: Rules<Entry>): Entry {
  return readObject<Record<string, unknown>>(stored, rules as Record<string, Rule>) as Entry;
}

function encounter(value: unknown): TaskRoutineEncounter | undefined {
  const { startedAtMonth, resumeElapsedMonths, mapProgress, enemyPower } = readFields(value);
  // All four figures must be numbers, or the whole encounter goes. The result isn't among them,
  // since an encounter may not have been fought yet.
  if (![startedAtMonth, resumeElapsedMonths, mapProgress, enemyPower].every(isNumber)) return undefined;
  return repair<TaskRoutineEncounter>(value, {
    startedAtMonth: count,
    resumeElapsedMonths: count,
    mapProgress: fraction,
    enemyPower: atLeastOne,
    result: readTaskCombatResult,
  });
}

const OBJECTIVE_KINDS = ['escort', 'search', 'guard'];
const ITEM_KINDS = ['pill', 'equipment', 'talisman'];
const ITEM_GRADES = ['common', 'refined', 'spirit', 'treasure'];
/**
 * Also holds awaiting_combat, which TaskStatus lacks. It has to pass isSoundTask so that
 * repairActiveTask can translate it; a status outside this list costs the whole task.
 */
const STORED_STATUSES = ['travelling', 'working', 'fighting', 'returning', 'claimable', 'awaiting_combat'];

/**
 * Some of these fields are tested by isSoundOffer as well, where a bad value rejects the offer.
 * isSoundTask doesn't test them, so for a team already under way a bad reward name, say, costs
 * that field and not the task.
 */
const SHARED_RULES: Rules<BoardTaskEntry | ActiveTaskEntry> = {
  publisherSourceId: text,
  destinationId: text,
  destinationName: text,
  rewardLingShi: count,
  rewardPrestige: count,
  fullRewardLingShi: count,
  fullRewardPrestige: count,
  recipeRewardScriptureId: text,
  recipeRewardName: text,
  itemRewardProductId: text,
  itemRewardName: text,
  itemRewardKind: choice(...ITEM_KINDS),
  itemRewardGrade: choice(...ITEM_GRADES),
  itemRewardQuantity: number(() => 1),
  explorationScoreSnapshot: percent,
  diplomacyAction: choice('visit', 'gift', 'trade', 'spot_trade'),
  diplomacyForceId: text,
  diplomacyGiftTier: choice('small', 'medium', 'large'),
  diplomacyVisitGain: count,
  diplomacyPlannedRelationGain: count,
  diplomacyTradeProductKind: choice(...ITEM_KINDS, 'array_plate', 'scripture'),
  diplomacyTradeItemId: text,
  diplomacyTradeItemName: text,
  diplomacyTradeQuantityMin: count,
  diplomacyTradeQuantityMax: count,
  diplomacyTradeIntervalMonths: count,
  diplomacyTradeUnitPrice: count,
  diplomacyTradeSuccessChance: percent,
  diplomacyTradeSuccessRoll: roll,
  diplomacyGiftLingShi: count,
  diplomacyGiftValue: count,
  diplomacyGiftItems: goodsList('unitValue'),
  merchantSpotTradeDirection: choice('buy', 'sell'),
  merchantSpotTradeLines: goodsList('unitPrice'),
  merchantSpotTradeTotal: count,
  merchantSpotTradeRestockYear: count,
  localNegotiationApproach: choice('pacify', 'purchase', 'intimidate'),
  localNegotiationControllerId: text,
  localNegotiationOfferLingShi: count,
  localNegotiationSuccessChance: percent,
  localNegotiationSuccessRoll: roll,
};

/**
 * The two dates are rounded down without a lower bound, unlike the counts. isSoundOffer has
 * already made sure that they are numbers in the right order.
 */
const BOARD_RULES: Rules<BoardTaskEntry> = {
  ...SHARED_RULES,
  recommendedPower: count,
  workMonthsOverride: atLeastOne,
  appearsAtMonth: number(Math.floor),
  expiresAtMonth: number(Math.floor),
  requiredQuantity: atLeastOne,
};

const ACTIVE_RULES: Rules<ActiveTaskEntry> = {
  ...SHARED_RULES,
  targetId: value => readText(value, ''),
  // Bad indices are filtered out one by one here, whereas a single bad one in
  // discipleRosterIndices makes isSoundTask reject the task.
  departedRosterIndices: value => (Array.isArray(value) ? value.filter(isIndex) : undefined),
  teamLostAtMonth: count,
  teamFormationTemplateId: plateOfClass('team'),
  startMonthProgress: fraction,
  outboundMonths: count,
  workMonths: count,
  returnMonths: count,
  durationMonths: count,
  travelOriginMapX: point,
  travelOriginMapY: point,
  headquartersOriginMapX: point,
  headquartersOriginMapY: point,
  combatEnemyPower: atLeastOne,
  combatResult: readTaskCombatResult,
  individualCombatRuntime: keptIf(value => readFields(value).version === 1),
  // A party leaves a secret realm in the middle of a month.
  returnStartedAtMonth: number(value => Math.max(0, value)),
  resultRecordedAtMonth: count,
  routineEncounterAtWorkMonth: count,
  routineEncounterEnemyPower: atLeastOne,
  routineEncounter: encounter,
  recalledAtMonth: count,
  recallStartedAtMonthProgress: fraction,
  recallOriginMapX: point,
  recallOriginMapY: point,
  recallReturnMonths: number(value => Math.max(0, value)),
  recalledFromStatus: choice('travelling', 'working', 'fighting'),
  diplomacyAppliedRelationGain: count,
  diplomacyResolvedAtMonth: count,
  diplomacyGiftDeliveredAtMonth: count,
  diplomacySucceeded: keptIf(value => typeof value === 'boolean'),
  merchantSpotTradeDeliveredAtMonth: count,
  localNegotiationOfferDeliveredAtMonth: count,
  worldExplorationCompletedAtMonth: count,
  fixedFormationTemplateId: plateOfClass('fixed'),
  fixedFormationPlateInstanceId: text,
  fixedFormationDeployerRosterIndex: keptIf(isIndex),
  fixedFormationTargetSlotIndex: keptIf(value => isOneOf(value, [0, 1, 2, 3])),
  fixedFormationCompletedAtMonth: count,
  fixedFormationFailedReason: text,
  branchSectBuildingId: nonEmptyText,
  branchReturnCellId: nonEmptyText,
  branchReturnName: nonEmptyText,
  branchDefenseWarId: nonEmptyText,
  headquartersPresetId: nonEmptyText,
};

/**
 * The part that offers and tasks have in common. The objective kind may be absent, but an unknown
 * one fails.
 */
function hasIdentity(entry: Stored): boolean {
  return (
    [entry.id, entry.prototypeId, entry.locationId, entry.locationName, entry.targetName].every(isText) &&
    isOneOf(entry.objectiveKind, [undefined, ...OBJECTIVE_KINDS])
  );
}

/**
 * Strict even about optional fields: if present, they must have the right type, or the whole offer
 * is refused. The last test refuses an offer that would expire before it appears.
 */
function isSoundOffer(entry: Stored): boolean {
  const optionalTexts = [
    entry.publisherMemberId,
    entry.requiredProductId,
    entry.requiredProductName,
    entry.recipeRewardScriptureId,
    entry.recipeRewardName,
    entry.itemRewardProductId,
    entry.itemRewardName,
  ];
  return (
    hasIdentity(entry) &&
    [entry.sourceType, entry.publisherSourceId, entry.publisherName, entry.targetId].every(isText) &&
    optionalTexts.every(isAbsentOr(isText)) &&
    [entry.recommendedPower, entry.explorationScoreSnapshot].every(isAbsentOr(isNumber)) &&
    [entry.workMonthsOverride, entry.requiredQuantity, entry.itemRewardQuantity].every(
      isAbsentOr(isPositive),
    ) &&
    isOneOf(entry.itemRewardKind, [undefined, ...ITEM_KINDS]) &&
    isOneOf(entry.itemRewardGrade, [undefined, ...ITEM_GRADES]) &&
    isNumber(entry.appearsAtMonth) &&
    isNumberFrom(entry.appearsAtMonth, entry.expiresAtMonth)
  );
}

/**
 * Asks for less than isSoundOffer, and leaves the remaining fields to ACTIVE_RULES. Fractions pass
 * here as months, since rules round them later.
 */
function isSoundTask(entry: Stored): boolean {
  const months = [
    entry.startMonth,
    entry.durationMonths,
    entry.outboundMonths,
    entry.workMonths,
    entry.returnMonths,
  ];
  return (
    hasIdentity(entry) &&
    isText(entry.title) &&
    months.every(isNumber) &&
    Array.isArray(entry.discipleIds) &&
    isAbsentOr(list => Array.isArray(list) && list.every(isIndex))(entry.discipleRosterIndices) &&
    isOneOf(entry.status, STORED_STATUSES)
  );
}

/** Older versions fought board commissions day by day and conquests with one roll; now it is the other way round. */
function classifyFight(task: BoardTaskEntry | ActiveTaskEntry) {
  if (isKind(task, 'conquest', 'beast_tide')) return 'realtime';
  // Goes by the start of the prototype id: general_combat_ and wu_combat_ match, general_escort_
  // doesn't. Null means that the task's combat fields need no conversion.
  return /^(general|wu)_combat_/.test(task.prototypeId) ? 'one_roll' : null;
}

function repairOffer(stored: unknown): BoardTaskEntry | null {
  if (!isSoundOffer(readFields(stored))) return null;
  const offer = repair(stored, BOARD_RULES);
  const fight = classifyFight(offer);
  // A conquest or beast tide with a target is set to day-by-day combat. Otherwise the mode is
  // removed from one-roll commissions and from a beast tide without a target, while a conquest
  // without a target keeps what it had.
  if (fight === 'realtime' && offer.targetId) offer.combatMode = 'realtime_individual';
  else if (fight && !isKind(offer, 'conquest')) delete offer.combatMode;
  return offer;
}

export function repairBoard(stored: unknown): BoardTaskEntry[] {
  const offers = readList(stored, repairOffer);
  // Of several offers with one id the first stays. Unsound offers are gone by now, so a broken one
  // can't push out a sound one with the same id.
  return offers.filter((offer, index) => offers.findIndex(({ id }) => id === offer.id) === index);
}

export function repairActiveTask(stored: unknown): ActiveTaskEntry | null {
  const fields: Stored = readFields(stored);
  if (!isSoundTask(fields)) return null;
  const task = repair(stored, ACTIVE_RULES);
  const fight = classifyFight(task);
  // Read from the stored fields, not the repaired task: a fight with any stored result counts as
  // decided, even if readTaskCombatResult changes that result.
  const isUndecided = fields.combatResult === undefined;
  // Must come before the steps below, which look for working. A conquest with a target and no
  // result thus goes from awaiting_combat through working to fighting, while a one-roll commission
  // stays at working.
  if ((task.status as TaskStatus | 'awaiting_combat') === 'awaiting_combat') task.status = 'working';
  if (fight) {
    task.workMonths = 1;
    // Keeps the total equal to its parts after the work has become one month: 2 months out and 3
    // back give 2 + 1 + 3 = 6.
    task.durationMonths = task.outboundMonths + 1 + task.returnMonths;
  }
  if (fight === 'one_roll') {
    delete task.combatMode;
    delete task.individualCombatRuntime;
    // A one-roll fight still without a result goes back to working, as it has no day-by-day fight
    // to resume. With a result the status stays.
    if (isUndecided && task.status === 'fighting') task.status = 'working';
  } else if (fight && task.targetId && isUndecided) {
    task.combatMode = 'realtime_individual';
    if (task.status === 'working') task.status = 'fighting';
  }
  if (task.beastTideDefense !== true || !isKind(task, 'beast_tide')) delete task.beastTideDefense;
  // Runs after plateOfClass has judged the template, so an instance id doesn't outlive a template
  // that was just removed.
  if (!task.fixedFormationTemplateId) delete task.fixedFormationPlateInstanceId;
  return task;
}

/**
 * Checks the route, dates and lengths, then rounds what is left. A recalled member may need no
 * recovery, so 0 passes; for others the minimum is 1 month.
 */
export function repairRetreat(stored: unknown): DetachedRetreatEntry | null {
  const entry = readFields<DetachedRetreatEntry>(stored);
  const route = [entry.originMapX, entry.originMapY, entry.destinationMapX, entry.destinationMapY];
  const isSound =
    [entry.id, entry.sourceTaskId, entry.memberName].every(isText) &&
    isIndex(entry.rosterIndex) &&
    [...route, entry.startedAtMonth, entry.startedAtMonthProgress].every(isNumber) &&
    isNumberFrom(0, entry.returnMonths) &&
    isNumberFrom(entry.kind === 'recalled' ? 0 : 1, entry.recoveryMonths);
  if (!isSound) return null;
  return repair<DetachedRetreatEntry>(stored, {
    kind: choice('recalled', 'defeated'),
    // Ends up as a plain boolean: anything other than true becomes false.
    fromCombat: value => value === true,
    startedAtMonth: count,
    startedAtMonthProgress: fraction,
    recoveryMonths: count,
  });
}
