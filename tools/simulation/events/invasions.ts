/*
 * Reports wars against the player that count as engaged. The running list and the states share one
 * filter, so a state can hold only while its war is listed.
 */
import { isSiege } from '../../../src/diplomacy/wars/battles/sieges';
import { isEngaged, listActiveWars } from '../../../src/diplomacy/wars/warRecords';
import type { EventRow } from '../EventRow';

const listInvasions = () => listActiveWars().filter(war => war.targetKind === 'player' && isEngaged(war));

const hasInvasion = (status: string) => () => listInvasions().some(war => war.status === status);

export const INVASION_EVENTS: EventRow = {
  name: 'invasions of the sect',
  listRunning: () => listInvasions().map(({ id }) => id),
  states: {
    'invasion-marching': hasInvasion('marching'),
    'invasion-fighting': hasInvasion('fighting'),
    // Tested by rule instead of by status, so it may hold together with one of the states above.
    siege: () => listInvasions().some(isSiege),
  },
};
