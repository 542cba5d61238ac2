/*
 * Turns chosen fields of a disciple record into accessors that work out their value from a growth
 * state and the current month, so nothing has to be updated as time passes. Reads go from the
 * shared accessors through a hidden symbol to the record's binding, which caches yearly values.
 * Writes change offsets or starting points in the state, so growth continues from what was
 * written. Binding and unbinding must keep their order, since the accessors fail without the
 * hidden binding.
 */
import { clamp } from '../../base/rounding';
import { TRIBULATION_PERFECTION_REALM } from '../cultivation/CultivationMath';
import { computeRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../DiscipleRecord';
import { CULTIVATION_CORE_KEYS, type DiscipleCoreStat, type DiscipleStatus } from '../DiscipleTypes';
import { capCultivationAttribute } from '../stats/DiscipleAttributeRules';
import { type AptitudeTier, NPC_REALM_CAPS } from './AptitudeTier';
import { type NpcGrowthState, npcCoreGain, npcGrowthYears, npcSkillAtYears } from './NpcGrowthRules';

/** Removes floating-point error from written values: 77.999… would be truncated to 77 for display. */
function capValue(value: number): number {
  return capCultivationAttribute(Math.round(value * 1e6) / 1e6);
}

/** Computes the values of a growing record, and translates writes to it into growth state. */
class NpcGrowthBinding {
  /**
   * Lifespan and status live here because the accessors take the place of the record's own fields.
   */
  private lifespanYears: number;
  private currentStatus: DiscipleStatus;
  /** The skill and core stats are cached per year of growth, uncapped because writes need the raw values. */
  private cachedYears = -1;
  private cachedSkill = 0;
  private readonly cachedCore = {} as Record<DiscipleCoreStat, number>;

  constructor(
    readonly record: DiscipleRecord,
    readonly skills: DiscipleRecord['skills'],
    readonly state: NpcGrowthState,
    private readonly tier: AptitudeTier,
    private readonly now: () => number,
    private readonly onChanged: () => void,
  ) {
    // Has to run before the accessors are installed; afterwards these reads would lead back to the
    // binding itself.
    this.lifespanYears = record.lifespan;
    this.currentStatus = record.status;
  }

  /** The month stops advancing at death. */
  private get month(): number {
    if (this.currentStatus !== 'fallen') return this.now();
    return this.record.fallenAtMonth ?? this.state.initializedAtMonth;
  }

  private refreshValues(): void {
    // Skill and core stats move in whole years, so reads within the same year use the cache.
    const years = Math.floor(npcGrowthYears(this.state, this.month));
    if (years === this.cachedYears) return;
    this.cachedYears = years;
    // `skillExtra` holds the sum of past writes as an offset from the curve.
    this.cachedSkill = npcSkillAtYears(this.state, years) + this.state.skillExtra;
    for (const key of CULTIVATION_CORE_KEYS) {
      const { coreBase, coreExtra } = this.state;
      this.cachedCore[key] = coreBase[key] + npcCoreGain(this.state, key, years) + (coreExtra[key] ?? 0);
    }
  }

  private dropValues(): void {
    // Forces the next read to recompute, which is needed whenever the state behind the cached
    // values changes.
    this.cachedYears = -1;
  }

  getCore(key: DiscipleCoreStat): number {
    this.refreshValues();
    return capValue(this.cachedCore[key]);
  }

  setCore(key: DiscipleCoreStat, value: number): void {
    this.refreshValues();
    const { coreExtra } = this.state;
    // Measures from the raw value, not the capped one. With a raw 510 that reads as 500, writing
    // 490 must add -20; adding -10 would leave it at 500.
    coreExtra[key] = (coreExtra[key] ?? 0) + capCultivationAttribute(value) - this.cachedCore[key];
    this.dropValues();
  }

  get skill(): number {
    this.refreshValues();
    return capValue(this.cachedSkill);
  }

  set skill(value: number) {
    this.refreshValues();
    // Works like `setCore`: the written value is reached by shifting the offset, and later growth
    // is added on top.
    this.state.skillExtra += capCultivationAttribute(value) - this.cachedSkill;
    this.dropValues();
  }

  get age(): number {
    const { fallenAge } = this.record;
    if (this.currentStatus === 'fallen' && fallenAge != null) return fallenAge;
    // Born in month 1008, a person is 16 in month 1200, as 192 months make 16 years.
    return Math.max(0, Math.floor((this.month - this.state.birthMonth) / 12));
  }

  set age(value: number) {
    if (!Number.isFinite(value)) return;
    // Moves the birth instead of storing an age, so the age goes on rising. Writing 40 in month
    // 1200 puts the birth at month 720.
    this.state.birthMonth = this.now() - 12 * Math.max(0, value);
    this.dropValues();
    this.onChanged();
  }

  get realmCeiling(): number {
    // The bone root is read through its accessor, so the ceiling can rise as that stat grows.
    const { realm, spiritRootId, boneRoot, spiritRootScoreBonus } = this.record;
    const cap = NPC_REALM_CAPS[this.tier];
    const ceiling =
      cap > TRIBULATION_PERFECTION_REALM
        ? cap
        : computeRealmCeiling(spiritRootId, boneRoot, spiritRootScoreBonus);
    // The present realm and the written floor both outrank the tier cap. With realm 20, cap 39, a
    // computed 35 and no floor, the result is 35.
    return Math.max(realm, this.state.realmCeilingFloor, Math.min(cap, ceiling));
  }

  set realmCeiling(value: number) {
    // A write sets a lower bound, so a small value doesn't push the ceiling below the computed
    // one. NaN counts as 0.
    this.state.realmCeilingFloor = Math.max(0, value || 0);
    this.onChanged();
  }

  get cultivation(): number {
    const { cultivationPercent, cultivationMonth, cultivationRate } = this.state;
    const months = Math.max(0, this.month - cultivationMonth);
    // Starting from 0 at a rate of 2 a month, ten months give 20.
    return clamp(cultivationPercent + months * cultivationRate, 0, 100);
  }

  set cultivation(value: number) {
    // Starts a new stretch from the written percentage and the current month; the rate stays as it
    // is.
    this.state.cultivationPercent = Number.isFinite(value) ? clamp(value, 0, 100) : 0;
    this.state.cultivationMonth = this.now();
  }

  get lifespan(): number {
    return this.lifespanYears;
  }

  set lifespan(value: number) {
    if (Number.isFinite(value)) this.lifespanYears = Math.max(1, value);
    this.onChanged();
  }

  get status(): DiscipleStatus {
    return this.currentStatus;
  }

  set status(value: DiscipleStatus) {
    if (value === this.currentStatus) return;
    const { record, state } = this;
    // Read while the old status still applies, because the age of a fallen member is computed
    // differently.
    const { age } = this;
    // Settles progress at the old rate before the rate can be zeroed. For a fallen member the
    // clock still stands at death, so the months spent dead add nothing on revival.
    state.cultivationPercent = this.cultivation;
    state.cultivationMonth = this.now();
    if (value === 'fallen') {
      // A death age or month that is already recorded is kept.
      record.fallenAge ??= age;
      record.fallenAtMonth ??= this.now();
    }
    this.currentStatus = value;
    // Leaving these states doesn't bring the rate back; it stays 0 until one is written to the
    // state.
    if (value === 'injured' || value === 'fallen') state.cultivationRate = 0;
    this.dropValues();
    this.onChanged();
  }
}

/** The key under which a record and its skills hold their binding, hidden from copies and saves. */
const BINDING = Symbol('npcGrowth');

interface Bound {
  [BINDING]?: NpcGrowthBinding;
}

type LiveField = 'age' | 'realmCeiling' | 'cultivation' | 'lifespan' | 'status';
const LIVE_FIELDS: readonly LiveField[] = ['age', 'realmCeiling', 'cultivation', 'lifespan', 'status'];

/** The accessors are shared by all records, to avoid separate closures for thousands of them. */
function describeAccessor(
  read: (binding: NpcGrowthBinding) => unknown,
  write: (binding: NpcGrowthBinding, value: never) => void,
): PropertyDescriptor {
  return {
    configurable: true,
    enumerable: true,
    // `this` is the record or its skills object, so these must be ordinary methods, not arrow
    // functions.
    get(this: Required<Bound>) {
      return read(this[BINDING]);
    },
    set(this: Required<Bound>, value: never) {
      write(this[BINDING], value);
    },
  };
}

const RECORD_ACCESSORS: Readonly<Record<string, PropertyDescriptor>> = Object.fromEntries([
  ...LIVE_FIELDS.map(field => [
    field,
    describeAccessor(
      binding => binding[field],
      (binding, value) => {
        binding[field] = value;
      },
    ),
  ]),
  ...CULTIVATION_CORE_KEYS.map(key => [
    key,
    describeAccessor(
      binding => binding.getCore(key),
      (binding, value) => binding.setCore(key, value),
    ),
  ]),
]);

const SKILL_ACCESSOR = describeAccessor(
  binding => binding.skill,
  (binding, value) => {
    binding.skill = value;
  },
);

function setHidden(target: Bound, binding: NpcGrowthBinding | undefined): void {
  // Properties defined this way aren't enumerable, which keeps the symbol out of spreads and JSON.
  // `configurable` allows it to be replaced later.
  Object.defineProperty(target, BINDING, { configurable: true, value: binding });
}

/** Replaces the accessors with plain fields that hold their current values, keeping the key order. */
function freezeFields(target: object, fields: readonly string[]): void {
  const values = fields.map(field => (target as Record<string, unknown>)[field]);
  fields.forEach((field, index) => {
    const value = values[index];
    // Redefining the property bypasses the setter, so the growth state isn't touched.
    Object.defineProperty(target, field, { configurable: true, enumerable: true, writable: true, value });
  });
}

/**
 * Makes the record's fields compute live values, which readers, copies and saves see as plain numbers. `onChanged` is
 * called for writes that affect when the person breaks through or dies.
 */
export function bindNpcGrowth(
  record: DiscipleRecord,
  state: NpcGrowthState,
  tier: AptitudeTier,
  now: () => number,
  onChanged: () => void,
): void {
  const bound = record as Bound;
  // With the same state the existing binding stays, and the tier, clock and callback passed now
  // are ignored.
  if (bound[BINDING]?.state === state) return;
  // Turns the old binding's values into plain fields, from which the new binding takes its
  // lifespan and status.
  unbindNpcGrowth(record);
  const { skills } = record;
  const binding = new NpcGrowthBinding(record, skills, state, tier, now, onChanged);
  setHidden(record as Bound, binding);
  setHidden(skills as Bound, binding);
  Object.defineProperties(record, RECORD_ACCESSORS);
  Object.defineProperty(skills, state.specialty, SKILL_ACCESSOR);
}

export function unbindNpcGrowth(record: DiscipleRecord): void {
  const bound = record as Bound;
  const binding = bound[BINDING];
  if (!binding) return;
  // Uses the skills object that was bound, even if the record has since been given another. The
  // hidden bindings go last, because freezing reads through the accessors.
  freezeFields(binding.skills, [binding.state.specialty]);
  freezeFields(record, Object.keys(RECORD_ACCESSORS));
  setHidden(record as Bound, undefined);
  setHidden(binding.skills as Bound, undefined);
}
