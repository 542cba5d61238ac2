/*
 * Defines how beast tides are kept in the save and how a stored record is read back. A state holds
 * at most one active tide, whose groups carry their route, march and battle, along with the months
 * in which the next tides are due. On loading, `readBeastTide` reads the fields one by one and
 * passes the active tide to `readTide`, which checks it against the shapes and fills in what may
 * be absent. `beastTideFields` offers both the starting state and this reader to the world's
 * fields.
 */
import { isIndex, isText, readFields, readObject, readWhole } from '../../base/fields';
import { each, listOf, numbers, oneOf, shape, texts } from '../../base/shapes';
import { readSequence, type WorldFields } from '../../world/WorldFields';

const SCHEDULE_RULE_VERSION = 3;

export interface BeastTideGroup {
  id: string;
  seed: number;
  speciesName: string;
  leaderId: string;
  leaderRealm: number;
  /**
   * One id for each minion. The beasts are generated from these ids, so changing one changes the
   * beast.
   */
  minionIds: string[];
  /**
   * An estimate made when the group is created, from sample beasts and not from the sum of the
   * real ones.
   */
  combatPower: number;
  routeCellIds: string[];
  /**
   * The place of `currentCellId` within `routeCellIds`; the two have to move together.
   */
  routeIndex: number;
  currentCellId: string;
  moveStartedAtMonth: number;
  nextMoveAtMonth: number;
  status: 'omen' | 'marching' | 'engaged' | 'defeated' | 'escaped';
  /**
   * The task that fights this group. A battle's result is accepted only if its task id equals this
   * one.
   */
  engagedTaskId?: string;
  engagementKind?: 'defense' | 'intercept';
  rewardGranted: boolean;
}

export interface BeastTideEvent {
  id: string;
  seed: number;
  scale: 'small' | 'large';
  noticeAcknowledged?: boolean;
  /** Mirrors `noticeAcknowledged` for a large tide; older saves have only this flag. */
  largeNoticeAcknowledged?: boolean;
  /**
   * The sect's level when the tide was made. The minions' realms are derived from it, so using the
   * present level instead would turn the same ids into other beasts.
   */
  sectLevelSnapshot: number;
  createdAtMonth: number;
  beginsAtMonth: number;
  status: 'omen' | 'active';
  groups: BeastTideGroup[];
}

export interface WorldBeastTideState {
  activeEvent: BeastTideEvent | null;
  scheduleRuleVersion: number;
  /** 0 while none is scheduled, like `nextLargeEventAtMonth`. */
  nextSmallEventAtMonth: number;
  nextLargeEventAtMonth: number;
  /** A tide fell due while the territory was too small to attack. */
  waitingForTerritory: boolean;
  sequence: number;
}

export function createInitialWorldBeastTideState(): WorldBeastTideState {
  return {
    activeEvent: null,
    scheduleRuleVersion: SCHEDULE_RULE_VERSION,
    nextSmallEventAtMonth: 0,
    nextLargeEventAtMonth: 0,
    waitingForTerritory: false,
    sequence: 1,
  };
}

/**
 * Adds the field to the world's type from here, by declaration merging. It has no effect at run
 * time; the value comes from `beastTideFields`.
 */
declare module '../../world/WorldState' {
  interface WorldState {
    beastTide: WorldBeastTideState;
  }
}

const areIds = listOf(isText);

/**
 * `rewardGranted` and the two engagement fields are not checked here, so a group without them
 * still passes, and `readTide` settles the first.
 */
const isUsableGroup = shape<BeastTideGroup>(
  texts('id', 'speciesName', 'leaderId', 'currentCellId'),
  each(oneOf('omen', 'marching', 'engaged', 'defeated', 'escaped'), 'status'),
  each(areIds, 'minionIds', 'routeCellIds'),
  each(isIndex, 'routeIndex', 'leaderRealm'),
  numbers('seed', 'combatPower', 'moveStartedAtMonth', 'nextMoveAtMonth'),
);

const isUsableTide = shape<BeastTideEvent>(
  texts('id'),
  each(oneOf('small', 'large'), 'scale'),
  each(oneOf('omen', 'active'), 'status'),
  numbers('seed', 'sectLevelSnapshot', 'createdAtMonth', 'beginsAtMonth'),
  each(listOf(isUsableGroup), 'groups'),
);

function readTide(stored: unknown): BeastTideEvent | null {
  // A single unusable group makes the whole tide unusable. It is then dropped, and the game goes
  // on with no active tide.
  if (!isUsableTide(stored)) return null;
  // Without the flag, a defeated group counts as paid and a marching one as unpaid, so no victory
  // is paid twice. Where the flag is present, anything other than `true` counts as unpaid.
  const groups = stored.groups.map(group => ({
    ...group,
    // In older records the reward was granted with the defeat itself.
    rewardGranted:
      group.rewardGranted === undefined ? group.status === 'defeated' : group.rewardGranted === true,
  }));
  return { ...stored, groups };
}

/** Records before this version hold a schedule of older rules, which starts again. */
const SCHEDULE_SCHEMA_VERSION = 90;

function readBeastTide(stored: unknown, version: number): WorldBeastTideState {
  const { nextEventAtMonth: _, ...tide } = readFields<Record<string, unknown>>(stored);
  // `version` is that of the save, not `scheduleRuleVersion`. At version 89 a due month becomes 0,
  // which means unscheduled; from 90 on the stored number is kept, with 0 as the fallback.
  const readDueMonth = (month: unknown) => (version < SCHEDULE_SCHEMA_VERSION ? 0 : readWhole(month, 0));
  return readObject<WorldBeastTideState>(tide, {
    activeEvent: readTide,
    // Ignores the stored value: whatever was read has been brought to the present rules by the
    // readers beside it.
    scheduleRuleVersion: () => SCHEDULE_RULE_VERSION,
    nextSmallEventAtMonth: readDueMonth,
    nextLargeEventAtMonth: readDueMonth,
    waitingForTerritory: isWaiting => isWaiting === true && version >= SCHEDULE_SCHEMA_VERSION,
    sequence: readSequence,
  });
}

export const beastTideFields = {
  beastTide: {
    start: createInitialWorldBeastTideState(),
    read: (stored, { version }) => readBeastTide(stored, version),
  },
} satisfies Partial<WorldFields>;
