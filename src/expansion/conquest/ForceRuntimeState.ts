import { readRecord, type Unchecked } from '../../base/fields';
import { dropUnsoundFields, each, numbers, oneOf, shape, texts } from '../../base/shapes';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { WorldFields } from '../../world/WorldFields';
import type { WorldState } from '../../world/WorldState';

/** What became of a force that is no longer independent. */
export interface ForceRuntimeState {
  status: 'pending_settlement' | 'vassal' | 'defeated';
  headquartersCellId: string;
  settledAtMonth?: number;
  /** Set only for a vassal. */
  monthlyTribute?: number;
  /** Set only when another force, not the player, destroyed it. */
  defeatedByForceId?: string;
}

/** A force whose headquarters the player has captured and whose fate the player has yet to choose. */
export interface PendingForceSettlement {
  forceId: string;
  headquartersCellId: string;
  conquestTaskId: string;
  capturedAtMonth: number;
}

declare module '../../world/WorldState' {
  interface WorldState {
    /** A force without an entry is independent. */
    forceRuntimeById: Record<string, ForceRuntimeState>;
    pendingForceSettlement?: PendingForceSettlement;
    /** Headquarters that were captured while a settlement was pending, the oldest first. */
    queuedForceSettlements?: PendingForceSettlement[];
  }
}

const isUsableState = shape<ForceRuntimeState>(
  each(oneOf('pending_settlement', 'vassal', 'defeated'), 'status'),
  texts('headquartersCellId'),
);

const isUsableSettlement = shape<PendingForceSettlement>(
  each(id => getForceDefinition(id as string) !== null, 'forceId'),
  texts('headquartersCellId', 'conquestTaskId'),
  numbers('capturedAtMonth'),
);

/** The pending settlement comes first: only a decision on it opens the next, so the queue moves up if it is damaged. */
function readSettlements(world: Unchecked<WorldState>): PendingForceSettlement[] {
  const { pendingForceSettlement: pending, queuedForceSettlements: queue } = world;
  return [pending, ...(Array.isArray(queue) ? queue : [])].filter(isUsableSettlement);
}

/** The pending settlement and the runtime entries must agree. */
function readRuntimeStates(stored: unknown, world: Unchecked<WorldState>): Record<string, ForceRuntimeState> {
  const [pending] = readSettlements(world);
  const states = readRecord(stored, (state, forceId) => {
    if (!isUsableState(state)) return null;
    if (state.status === 'pending_settlement' && forceId !== pending?.forceId) return null;
    return dropUnsoundFields({ ...state }, numbers('settledAtMonth', 'monthlyTribute'));
  });
  if (pending && states[pending.forceId]?.status !== 'pending_settlement') {
    const { forceId, headquartersCellId } = pending;
    states[forceId] = { status: 'pending_settlement', headquartersCellId };
  }
  return states;
}

export const forceRuntimeFields = {
  forceRuntimeById: { start: {}, read: (stored, { world }) => readRuntimeStates(stored, world) },
  pendingForceSettlement: { read: (_, { world }) => readSettlements(world)[0] },
  queuedForceSettlements: {
    read: (_, { world }) => {
      const queue = readSettlements(world).slice(1);
      return queue.length > 0 ? queue : undefined;
    },
  },
} satisfies Partial<WorldFields>;
