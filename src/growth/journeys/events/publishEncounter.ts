import { RecordRepository } from '../../../core/log/RecordRepository';
import { deferToast } from '../../monthNotices';
import { type LogDetails, TrainingRepository } from '../TrainingRepository';
import type { Traveller } from '../travel/JourneyLand';

function getPlaceName({ land }: Traveller, cellId: string): string {
  const cell = land.cells.getCellById(cellId);
  return cell ? land.getName(cell) : '历练地点';
}

/** Dealings with a force concern the whole sect, so they also reach its event log and a toast. */
export function publishEncounter(
  traveller: Traveller,
  title: string,
  text: string,
  details: LogDetails,
): void {
  const { journey, member } = traveller;
  const place = getPlaceName(traveller, details.cellId ?? journey.cellId);
  TrainingRepository.log(journey, title, `${place}：${text}`, details);
  RecordRepository.addRecent('force', 'training_encounter', [member.name, place, title, text]);
  deferToast(`${member.name}历练·${title}：${text}`, true);
}
