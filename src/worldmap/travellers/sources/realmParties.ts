/*
 * Puts the parties of the current secret-realm rounds on the world map as travellers. `list`
 * passes each party to `toTraveller`, which drops those with nobody to show and gets position and
 * route from `followParty`. A party's active task, if there is one, takes precedence over the
 * dates and state kept in the party itself. Status, headcount and panel are worked out when asked
 * for, from the same party object, so they can change between two listings.
 */
import { type MapPoint, toMapPoint } from '../../../base/MapPoint';
import { isWithParty, listPresentMembers } from '../../../events/secret_realms/parties';
import { listRounds } from '../../../events/secret_realms/realmState';
import type { SecretRealm, SecretRealmParty } from '../../../events/secret_realms/SecretRealm';
import { isPlayerParty } from '../../../events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService } from '../../../events/secret_realms/WorldSecretRealmService';
import { getTaskMapProgress } from '../../../tasks/dispatch/mapPosition';
import { type ActiveTaskEntry, isTaskRecalled } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { resolveWorldTimelineProgress } from '../../../world/terrain/WorldTravelRules';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { during, march, type Progress } from '../motion';
import { PRIORITY, type Traveller, type TravellerSource } from '../Traveller';
import { getArrivalSlot } from './places';

const DOT_COLOR = 0x7addcb;

/**
 * The type demands a text for each state, so a new party state won't compile until it has one
 * here.
 */
const STATUS_NAMES: Readonly<Record<SecretRealmParty['state'], string>> = {
  travelling: '赴会中',
  waiting: '候场中',
  choosing: '待入境',
  training: '洞外护道',
  returning: '返宗中',
  returned: '已返宗',
};

/**
 * Marker and member panel both take their key from here, so that they refer to a party by the same
 * string.
 */
const getRealmPartyKey = ({ id }: SecretRealmParty) => `secret:team:${id}`;

function getStatusText(party: SecretRealmParty): string {
  // The task is looked up afresh on each call, so a recall shows up without a new listing.
  const task = TaskRepository.getActiveById(party.taskId);
  return task && isTaskRecalled(task) ? '召回中' : STATUS_NAMES[party.state];
}

/** From 0 at home to 1 at the realm, as a share of the travel time. */
function getProgress(party: SecretRealmParty, task: ActiveTaskEntry | null): Progress {
  if (task) return month => getTaskMapProgress(task, month);
  if (party.state === 'travelling') return during(party.departedAt, party.arrivesAt);
  // Whoever is neither under way nor going home stands at the realm, so the month doesn't matter.
  if (party.state !== 'returning') return () => 1;
  const { returnStartedAt = party.arrivesAt } = party;
  // The way home takes as long as the way out: a return begun in month 10 with 4 travel months
  // ends in month 14, while progress falls from 1 back to 0.
  const homeward = during(returnStartedAt, returnStartedAt + party.travelMonths);
  return month => 1 - homeward(month);
}

function followParty(
  party: SecretRealmParty,
  task: ActiveTaskEntry | null,
  slot: MapPoint,
): Pick<Traveller, 'locate' | 'route'> {
  const home = { x: party.originX, y: party.originY };
  const progress = getProgress(party, task);
  const turn = task && isTaskRecalled(task) ? toMapPoint(task.recallOriginMapX, task.recallOriginMapY) : null;
  // A recalled party walks from its turning point to its home, so here progress 0 is the turn and
  // 1 is home. Otherwise 0 is home and 1 the slot, and the party's timeline adjusts the share
  // first.
  const locate = turn
    ? march(turn, home, progress)
    : march(home, slot, month => resolveWorldTimelineProgress(party.timeline, progress(month)));
  // Waiting, choosing or training gives a position without a route, as does any task status other
  // than the two below.
  const status = task?.status ?? party.state;
  if (status === 'travelling')
    return { locate, route: { points: [home, slot], startedAtMonth: party.departedAt } };
  if (status !== 'returning') return { locate };
  const startedAtMonth = party.returnStartedAt ?? party.departedAt;
  return { locate, route: { points: [turn ?? slot, home], startedAtMonth } };
}

/** Unlike the marker, the panel also lists those who are inside the realm. */
function openParty(map: WorldMapTilePreview, realm: SecretRealm, party: SecretRealmParty): void {
  // Members are read again on opening, so a party that has emptied since it was listed opens no
  // panel.
  const members = listPresentMembers(party);
  if (members.length === 0) return;
  const context = {
    title: `${party.name} · 秘境队伍`,
    subtitle: `${realm.name} · ${members.length}人`,
    status: getStatusText(party),
    summary: `本轮入境名额：${party.slots ?? '尚未评定'}`,
  };
  map.panels.openWorldMembers(members, context, getRealmPartyKey(party));
}

function toTraveller(
  map: WorldMapTilePreview,
  realm: SecretRealm,
  party: SecretRealmParty,
  index: number,
): Traveller | null {
  if (party.state === 'returned') return null;
  const isOwn = isPlayerParty(party);
  const task = TaskRepository.getActiveById(party.taskId);
  // The player's party is shown just while its task is active and not yet claimable. Parties of
  // other sects pass without a task.
  if (isOwn && (!task || task.status === 'claimable')) return null;
  // Entrants count as inside during training alone. With five present and three of them entrants,
  // two stay outside and are drawn; if all five went in, there is no marker.
  const insideIds = party.state === 'training' ? party.entrantIds : [];
  const outside = listPresentMembers(party).filter(({ id }) => !insideIds?.includes(id));
  if (outside.length === 0) return null;
  return {
    key: getRealmPartyKey(party),
    camp: isOwn ? 'player_side' : 'third_party',
    priority: isOwn ? PRIORITY.urgent : PRIORITY.normal,
    dotColor: DOT_COLOR,
    ...followParty(party, task, getArrivalSlot(realm, index)),
    describe() {
      // `outside` is fixed at listing, but membership is checked again here, so the count can fall
      // to 0 and the person to null.
      const members = outside.filter(member => isWithParty(party, member));
      return { person: members[0] ?? null, headline: `${members.length}人`, status: getStatusText(party) };
    },
    open: () => openParty(map, realm, party),
  };
}

/** The parties of all sects, the player's included, on their way to a secret realm, at its entrance or going home. */
export const realmParties: TravellerSource = {
  name: 'RealmParties',
  limit: 24,
  // Both signals are needed: the party's state comes from the realm service, while the task
  // decides whether and where the player's party appears.
  watch: relist => [WorldSecretRealmService.onChanged(relist), TaskRepository.onBoardChanged(relist)],
  // The sect's party is the last of its opening, and should be drawn on top.
  list: map =>
    listRounds()
      .flatMap(({ realm, opening }) =>
        opening.parties.flatMap((party, index) => toTraveller(map, realm, party, index) ?? []),
      )
      .reverse(),
};
