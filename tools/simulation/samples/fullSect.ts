// The most that a month can cost: the large sect in year 500, with all workshops, 300 cells and the autonomy at work.
import { MONTHS_PER_YEAR } from '../../../src/core/time/calendar';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { bootHeadless, startServices } from '../../../src/testing/headless';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { visitWorldMap } from '../Simulation';
import { passUnattendedMonths } from '../unattended';
import { equipWorkshops, setUpSources, takeLand } from './busySect';
import { fillOffices, MEMBERS, recruitMembers, startLargeSect, writeSample } from './largeSect';

const YEARS = 500;
/** The sect's size through the centuries, which leaves it with several hundred dead. */
const EARLIER_MEMBERS = 80;
const WORKERS = 50;

async function liveThroughCenturies(): Promise<void> {
  for (let year = 0; year < YEARS; year += 10) {
    recruitMembers(EARLIER_MEMBERS);
    await passUnattendedMonths(10 * MONTHS_PER_YEAR);
  }
}

bootHeadless();
await startLargeSect(EARLIER_MEMBERS, 0);
await startServices({ land: true });
const cells = WorldMapCellData.shared!;
visitWorldMap(cells);
await liveThroughCenturies();
recruitMembers(MEMBERS - WORKERS);
fillOffices();
setUpSources(takeLand(cells));
equipWorkshops();
recruitMembers(MEMBERS);
for (const member of DiscipleRepository.listLiving()) member.lifespan = 5000;
visitWorldMap(cells);
await passUnattendedMonths(1);
writeSample();
