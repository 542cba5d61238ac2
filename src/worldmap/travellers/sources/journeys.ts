/*
 * Shows members on training journeys, with their position, activity and short-lived news. The
 * training service supplies the journeys and computes positions, while the member repository
 * decides who is still alive to be shown. A tap gathers everyone who stands close on the screen
 * into one panel, so that overlapping markers stay reachable. Notice timing is kept at module
 * level and thus survives new listings.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Time } from '../../../engine';
import { TRAINING_DIRECTION_NAMES } from '../../../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../../growth/journeys/DiscipleTrainingService';
import { isMoving, type TrainingJourney } from '../../../growth/journeys/TrainingJourney';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { isFallen } from '../../../members/membership';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import type { Traveller, TravellerSource } from '../Traveller';

const NOTICE_MS = 4000;
/** Members within this many screen units of the tapped one are listed with them. */
const NEARBY = 24;
const DOT_COLOR = 0x47c5a4;

/**
 * Keyed by the notice object, so that describing the same notice again does not restart its time,
 * and the entry can be collected along with the notice.
 */
const noticeEnds = new WeakMap<NonNullable<TrainingJourney['mapNotice']>, number>();

const getKey = (memberId: string) => `training:${memberId}`;

function findLivingMember({ memberId }: TrainingJourney) {
  const member = DiscipleRepository.getById(memberId);
  return member && !isFallen(member) ? member : null;
}

/** The journey's latest news, for a few seconds from when it is first seen. Stale news is never shown. */
function readFreshNotice({ mapNotice }: TrainingJourney): string | undefined {
  if (!mapNotice) return undefined;
  if (!noticeEnds.has(mapNotice)) {
    // News from this month or the one before is fresh: in month 15, a notice from 14 is shown and
    // one from 13 is not. Stale news gets an end of 0, which has always passed.
    const isFresh = mapNotice.month >= GameTimeService.totalMonths - 1;
    noticeEnds.set(mapNotice, isFresh ? Time.now() + NOTICE_MS : 0);
  }
  return Time.now() < noticeEnds.get(mapNotice)! ? mapNotice.title : undefined;
}

function openTrainingMembers(map: WorldMapTilePreview, memberId: string): void {
  const journey = DiscipleTrainingService.getJourney(memberId);
  const member = DiscipleRepository.getById(memberId);
  if (!journey || !member) {
    ToastCenter.show('该成员已经结束历练');
    return;
  }
  const month = GameTimeService.getVisualTotalMonths();
  // All positions are taken for this same month, so that distances compare members at one moment.
  const here = DiscipleTrainingService.position(journey, month);
  const isNearby = (other: TrainingJourney) => {
    const { x, y } = DiscipleTrainingService.position(other, month);
    // Multiplying by the camera scale turns map distance into screen distance, so zooming out
    // gathers more members: 40 map units are 20 on screen at scale 0.5 and count as near, but at
    // scale 1 they do not.
    return other !== journey && Math.hypot(x - here.x, y - here.y) * map.camera.scale < NEARBY;
  };
  const others = DiscipleTrainingService.listActive()
    .filter(isNearby)
    .flatMap(other => findLivingMember(other) ?? []);
  const context = {
    title: others.length > 0 ? `附近历练成员 · ${others.length + 1}人` : `${member.name} · 历练中`,
    subtitle: `${member.name} · ${TRAINING_DIRECTION_NAMES[journey.direction]}`,
    status: journey.currentActivity,
    summary: journey.logs
      .slice(-3)
      .map(({ title, text }) => `${title}：${text}`)
      .join('\n'),
  };
  // The tapped member comes first, and the key passed along is that of their own marker, even when
  // others are listed.
  map.panels.openWorldMembers([member, ...others], context, getKey(memberId));
}

function toTraveller(journey: TrainingJourney, map: WorldMapTilePreview): Traveller | null {
  const person = findLivingMember(journey);
  if (!person) return null;
  const { memberId, origin, destination, departureMonth } = journey;
  return {
    key: getKey(memberId),
    camp: 'player_side',
    dotColor: DOT_COLOR,
    // The position is asked of the service for each month given, the same source that the nearby
    // search uses, so marker and search agree.
    locate: month => DiscipleTrainingService.position(journey, month),
    route: isMoving(journey)
      ? { points: [origin, destination], startedAtMonth: departureMonth, isOnlyShownInFocus: true }
      : null,
    describe: () => {
      // Read before the event title is considered, so the display time starts to run even while an
      // event title takes the notice's place.
      const notice = readFreshNotice(journey);
      return {
        person,
        name: person.name,
        status: DiscipleTrainingService.getMapStatus(journey),
        notice: DiscipleTrainingService.getMapEventTitle(journey) || notice,
      };
    },
    open: () => openTrainingMembers(map, memberId),
  };
}

/** Members on a journey of their own. */
export const journeys: TravellerSource = {
  name: 'Journeys',
  limit: 4,
  watch: relist => [DiscipleTrainingService.onChanged(relist)],
  list: map => DiscipleTrainingService.listActive().flatMap(journey => toTraveller(journey, map) ?? []),
};
