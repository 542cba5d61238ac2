import { RecordRepository } from '../../core/log/RecordRepository';
import type { RecordEntry } from '../../core/log/RecordSection';
import { listForces } from '../../world/forces/ForceCatalog';
import type { ConquestResult } from './WorldConquestCenter';

const isFromNoForce = ({ code, args: [cellName, holderName] }: RecordEntry) =>
  code === 'territory_gained' && !!cellName && !listForces().some(({ name }) => name === holderName);

/** Enters a new cell in the event log. A year's cells that no force held share one entry, or they would fill the log. */
export function logLandGain(
  cellName: string,
  holderName: string,
  mode: ConquestResult['acquisitionMode'],
): void {
  RecordRepository.addMajor('force', 'territory_gained', [cellName, holderName, mode]);
  RecordRepository.gatherMajorByYear(isFromNoForce, ([earlier], [later]) => [
    `${earlier}、${later}`,
    '',
    'year',
  ]);
}
