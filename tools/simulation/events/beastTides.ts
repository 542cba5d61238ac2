/*
 * Reports the running beast tide and its stages, without an answer of its own. The running list
 * follows the active event, while the states look for a visible group with the given status.
 */
import { WorldBeastTideService as Tides } from '../../../src/events/beast_tides/WorldBeastTideService';
import type { EventRow } from '../EventRow';

const hasGroup = (status: string) => () => Tides.listVisibleGroups().some(group => group.status === status);

export const BEAST_TIDE_EVENTS: EventRow = {
  name: 'beast tides',
  // Without an active event the inner empty list is flattened away, leaving no ids.
  listRunning: () => [Tides.getActiveEvent()?.id ?? []].flat(),
  states: {
    'tide-omen': hasGroup('omen'),
    'tide-marching': hasGroup('marching'),
    'tide-engaged': hasGroup('engaged'),
  },
};
