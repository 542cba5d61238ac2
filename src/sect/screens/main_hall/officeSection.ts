/*
 * Shows the offices card, whose content depends on the hall's mode: the list of seats, or a
 * chooser for one of them. The rows and choosers come from the seat modules, which change the view
 * by calling `hall.show` with another mode.
 */
import type { GameNode } from '../../../engine';
import { PROFESSIONAL_PEAK_IDS } from '../../../members/peaks';
import { column, section } from '../../../ui';
import type { OfficeHall } from './HallSection';
import { peakMasterChooser, peakMasterRow } from './peakMasterSeats';
import { sectMasterRow, succession } from './sectMasterSeat';
import { supremeElderChooser, supremeElderRows, supremeElderSummary } from './supremeElderSeats';

function seatList(parent: GameNode, hall: OfficeHall): void {
  column(parent, { name: 'Seats', gap: 10, align: 'start' }, [
    supremeElderSummary,
    slot => sectMasterRow(slot, hall),
    ...supremeElderRows(hall),
    ...PROFESSIONAL_PEAK_IDS.map(peak => (slot: GameNode) => peakMasterRow(slot, hall, peak)),
  ]);
}

/**
 * Any view without a branch of its own, such as `seats`, ends in the list. `succession` gets the
 * mode object itself and not a copy, because it writes the chosen heir back into it.
 */
function officeCard(parent: GameNode, hall: OfficeHall): void {
  const { mode } = hall;
  if (mode.view === 'peakMaster') peakMasterChooser(parent, hall, mode.peak);
  else if (mode.view === 'supremeElder') supremeElderChooser(parent, hall);
  else if (mode.view === 'succession') succession(parent, hall, mode);
  else seatList(parent, hall);
}

/** The sect master, the supreme elders and the peak masters, or the candidates for one of these seats. */
export function officeSection(parent: GameNode, hall: OfficeHall): GameNode {
  return section(parent, '宗门职司', { name: 'Offices', padding: 30 }, [slot => officeCard(slot, hall)]);
}
