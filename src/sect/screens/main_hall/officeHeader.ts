import type { ChooserHeader } from '../offices/memberChooser';
import type { OfficeHall } from './HallSection';

/** A header whose back button leads to the list of seats. */
export function officeHeader(hall: OfficeHall, title: string): ChooserHeader {
  return { title, backLabel: '返回', onBack: () => hall.show({ view: 'seats' }) };
}
