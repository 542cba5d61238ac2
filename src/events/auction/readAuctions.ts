/*
 * Turns the stored auction fields of a world into records that the auction code can work with.
 * Each event passes through `repairEvent`, which gives up on a record without its essentials and
 * otherwise mends it in place, from its own fields down to lots, bid logs, participants and trips.
 * Broken lots and entries are left out, while broken numbers mostly get a default.
 */
import {
  isNumber,
  isPlainObject,
  readFields,
  readIds,
  readList,
  readNumber,
  readRecord,
  readText,
  readWhole,
} from '../../base/fields';
import { isGrade } from '../../base/Grade';
import { dropUnsoundFields, each, numbers, oneOf, optional, shape, texts } from '../../base/shapes';
import { ifMap, ifSound, type WorldFields } from '../../world/WorldFields';
import { AUCTION_STATUSES, type AuctionEvent, type AuctionLot, type AuctionTrip } from './AuctionEvent';

/**
 * Declaration merging adds these fields to the shared world type from here. They are optional
 * because a world need not have had an auction yet.
 */
declare module '../../world/WorldState' {
  interface WorldState {
    auctionEvents?: Record<string, AuctionEvent>;
    nextAuctionAtMonth?: number;
    auctionScheduleRuleVersion?: number;
  }
}

/** A trip without valid times counts as over, so that it can't keep the auction open. */
function repairTrip(trip: AuctionTrip): void {
  trip.startedAtMonth = readNumber(trip.startedAtMonth, 0);
  trip.arrivalAtMonth = readNumber(trip.arrivalAtMonth, 0);
  trip.travelMonths = readWhole(trip.travelMonths, 0);
  // The return times are optional, so an invalid one is removed. A default of 0 would look like a
  // real month.
  dropUnsoundFields(trip, numbers('returnStartedAtMonth', 'returnArrivalAtMonth'));
}

function keepRecords<Entry>(list: Entry[], key: keyof Entry): Entry[] {
  // Only the text under `key` decides whether an entry stays, and an empty text counts as missing.
  // Its other fields are not checked here.
  return readList(list, entry => (readText(readFields<Entry>(entry)[key], null) ? (entry as Entry) : null));
}

/**
 * A lot is accepted or left out as a whole, since a made-up price or item would change what is
 * being sold. `soldPrice` may be absent but must be a number if present.
 */
const isLot = shape<AuctionLot>(
  texts('id', 'kind', 'itemId', 'itemName', 'status'),
  numbers('startPrice', 'minimumIncrement', 'buyoutPrice', 'currentBid'),
  each(isGrade, 'grade'),
  optional(numbers('soldPrice')),
);

const canContinue = shape<AuctionEvent>(
  each(oneOf(...AUCTION_STATUSES), 'status'),
  numbers('appearedAtMonth', 'opensAtMonth'),
  texts('hostName', 'venueName'),
);

/** Repairs in place. Null for a record that can't be continued. */
function repairEvent(event: unknown, id: string): AuctionEvent | null {
  // The status, the times and the names have no usable default, so a record that lacks one of them
  // is given up.
  if (!canContinue(event)) return null;
  const { appearedAtMonth } = event;
  // This has to come before the `??=` below, which fills in only a missing expedition. One that is
  // present but not an object would otherwise be kept and passed to `repairTrip`.
  dropUnsoundFields(
    event,
    each(isPlainObject, 'invitationExpedition', 'playerExpedition'),
    numbers('resolvedAtMonth'),
    texts('summary'),
  );
  if (!isGrade(event.maxGrade)) event.maxGrade = 'common';
  // The key in the map decides the id, so a lookup by key and the id in the record agree.
  event.id = id;
  event.ruleVersion = readWhole(event.ruleVersion, 0);
  event.hostSelectionRuleVersion = readWhole(event.hostSelectionRuleVersion, 0);
  event.activeLotIndex = readWhole(event.activeLotIndex, 0);
  event.lots = readList(event.lots, lot => (isLot(lot) ? lot : null));
  event.bidLogs = keepRecords(event.bidLogs, 'text');
  event.participants = keepRecords(event.participants, 'forceId');
  // The oldest records have no envoy.
  event.invitationExpedition ??= {
    envoyMemberId: '',
    envoyName: '',
    startedAtMonth: appearedAtMonth,
    arrivalAtMonth: appearedAtMonth,
    travelMonths: 0,
    status: 'returned',
  };
  repairTrip(event.invitationExpedition);
  event.invitationExpedition.envoyName = readText(event.invitationExpedition.envoyName, '');
  for (const participant of event.participants) {
    repairTrip(participant);
    participant.budgetRemaining = readNumber(participant.budgetRemaining, 0);
    participant.maxBidByLotId = readRecord(participant.maxBidByLotId, limit => readWhole(limit, null));
  }
  const trip = event.playerExpedition;
  if (trip) {
    repairTrip(trip);
    // Without a length of its own the way back takes as long as the way out. `repairTrip` must
    // have run first, because it makes `travelMonths` a whole number.
    trip.returnTravelMonths = readWhole(trip.returnTravelMonths, trip.travelMonths);
    trip.totalSpent = readWhole(trip.totalSpent, 0);
    trip.wonLotIds = readIds(trip.wonLotIds);
  }
  return event;
}

export const auctionFields = {
  auctionEvents: { read: ifMap(events => readRecord(events, repairEvent)) },
  nextAuctionAtMonth: { read: ifSound(isNumber) },
  auctionScheduleRuleVersion: { read: ifSound(isNumber) },
} satisfies Partial<WorldFields>;
