/*
 * Moves the sect's diplomacy on to the present month: lapsed requests are withdrawn, expeditions
 * advance, trade agreements follow and a new envoy may set out. Each step changes the shared
 * section and tells whether it did, and a single commit follows if any of them did. An arriving
 * envoy turns its planned request into an open one, which waits until it is answered or lapses.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  type DiplomaticExpedition,
  type DiplomaticRequest,
  diplomaticAffairSection,
} from '../trade/DiplomaticAffairSection';
import { upgradeMerchantOfferRequest } from '../trade/merchantOffers';
import { advanceTradeAgreements } from '../trade/tradeAgreements';
import { settleTradeCollection } from '../trade/tradeCaravans';
import { getRequest, removeRequestAndReturn } from './answers';
import { hasTradeRelationship, isForceAvailable, startReturn } from './envoyTravel';
import { removeLegacyScriptureTrades } from './legacyTrades';
import { REPLY_MONTHS, sendEnvoyIfDue } from './sendEnvoy';

/**
 * Notified when the request is already in the list but the month's commit is still to come.
 */
export const requestAppeared = new ListenerSet<DiplomaticRequest>('DiplomaticAffairService');

/**
 * Committing leads back into `processCurrentMonth`, and this flag stops that inner call.
 */
let isProcessing = false;

/** The repairs of a loaded game that need other sections, and so can't be part of `normalize`. */
const upgradeLoadedGame = perSave(() => {
  removeLegacyScriptureTrades();
  const { requests, expeditions } = diplomaticAffairSection.state;
  const planned = expeditions.flatMap(({ plannedRequest }) => plannedRequest ?? []);
  // Planned requests are included because `present` later copies them into the open list as they
  // are.
  for (const request of [...requests, ...planned]) upgradeMerchantOfferRequest(request);
});

function withdrawLapsedRequests(): boolean {
  const lapsed = diplomaticAffairSection.state.requests.filter(
    ({ forceId, expiresAtMonth }) =>
      GameTimeService.totalMonths > expiresAtMonth || !isForceAvailable(forceId),
  );
  lapsed.forEach(removeRequestAndReturn);
  return lapsed.length > 0;
}

function present(expedition: DiplomaticExpedition, planned: DiplomaticRequest): void {
  const now = GameTimeService.totalMonths;
  // A copy, so that changes to the open request don't reach the plan. The time to reply runs from
  // the arrival, not from the departure.
  const request = {
    ...structuredClone(planned),
    createdAtMonth: now,
    expiresAtMonth: now + REPLY_MONTHS,
    appearanceNoticeAcknowledged: false,
  };
  diplomaticAffairSection.state.requests.push(request);
  expedition.requestId = request.id;
  expedition.status = 'waiting';
  requestAppeared.notify(request);
}

function arrive(expedition: DiplomaticExpedition): void {
  const { forceId, purpose, plannedRequest } = expedition;
  if (purpose === 'trade_collection') {
    // A caravan whose trade relationship has ended on the way turns back without settling.
    if (hasTradeRelationship(forceId)) settleTradeCollection(expedition);
    startReturn(expedition);
  } else if (plannedRequest && isForceAvailable(forceId) && !getRequest(plannedRequest.id)) {
    present(expedition, plannedRequest);
  } else {
    startReturn(expedition);
  }
}

function advanceExpeditions(): boolean {
  const { state } = diplomaticAffairSection;
  const now = GameTimeService.totalMonths;
  let hasChanged = false;
  for (const expedition of state.expeditions) {
    // A returning expedition without an arrival date takes the present month and so counts as home
    // at once.
    const { status, arrivalAtMonth, returnArrivalAtMonth = now, requestId = '' } = expedition;
    // The branches test the status read at the start, so an expedition takes at most one step per
    // run: one that arrives now isn't also checked as waiting.
    if (status === 'returning' && now >= returnArrivalAtMonth) expedition.status = 'returned';
    else if (status === 'travelling' && now >= arrivalAtMonth) arrive(expedition);
    else if (status === 'waiting' && !getRequest(requestId)) startReturn(expedition);
    hasChanged ||= expedition.status !== status;
  }
  state.expeditions = state.expeditions.filter(({ status }) => status !== 'returned');
  return hasChanged;
}

/** Also runs after every change of a diplomatic state. The changes that it makes itself don't start it again. */
export function processCurrentMonth(): void {
  const save = getCurrentSave();
  if (isProcessing || !save) return;
  isProcessing = true;
  try {
    upgradeLoadedGame();
    // The array makes all four steps run, in this order. Joining them with `||` would skip the
    // rest after the first change.
    const changes = [
      withdrawLapsedRequests(),
      advanceExpeditions(),
      advanceTradeAgreements(),
      sendEnvoyIfDue(save),
    ];
    if (changes.includes(true)) diplomaticAffairSection.commit();
  } finally {
    // In `finally`, since an error that left the flag set would block all later runs.
    isProcessing = false;
  }
}
