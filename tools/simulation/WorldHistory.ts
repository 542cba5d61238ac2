/*
 * Takes a snapshot of the world's forces at the end of a century or of the run, and formats the
 * snapshots as a table. In other months closing does nothing. Wars and recruits come from counters
 * that keep growing, so the totals at the last row are remembered and subtracted.
 */
import type { GameSave } from '../../src/core/save/GameSave';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { ForceSettlementService } from '../../src/expansion/conquest/ForceSettlementService';
import { listForces } from '../../src/world/forces/ForceCatalog';
import { isLivingMember } from '../../src/world/rosters/ForceRosterMember';
import { formatTable } from './formatTable';

const MONTHS_PER_CENTURY = 100 * MONTHS_PER_YEAR;
const HEADER = [
  'Year',
  'forces alive',
  'wars begun',
  'living NPCs',
  'dead NPCs',
  'recruited',
  'highest realm',
];

/** The other forces at the end of each century. Wars and recruits are counted since the row before. */
export class WorldHistory {
  private readonly rows: number[][] = [];
  /**
   * Starting from zero, the first row also includes what a continued save had counted before the
   * run.
   */
  private totals = { wars: 0, recruits: 0 };

  closeMonth({ world }: GameSave, month: number, isLast: boolean): void {
    // A run of 250 years gives rows for the years 100, 200 and 250.
    if (month % MONTHS_PER_CENTURY !== 0 && !isLast) return;
    const members = Object.values(world.forceRosters ?? {}).flat();
    const living = members.filter(isLivingMember);
    const schedules = Object.values(world.forceEvolutionById ?? {});
    // With the sequence at 5 and 3 wars in the totals, the row shows 1.
    const wars = world.npcWarSequence - 1;
    const recruits = schedules.reduce((sum, { recruitSequence }) => sum + recruitSequence, 0);
    this.rows.push([
      Math.floor(month / MONTHS_PER_YEAR),
      listForces().filter(({ id }) => !ForceSettlementService.isDefeated(id)).length,
      wars - this.totals.wars,
      living.length,
      members.length - living.length,
      recruits - this.totals.recruits,
      living.reduce((highest, { disciple }) => Math.max(highest, disciple.realm), 0),
    ]);
    this.totals = { wars, recruits };
  }

  format(): string[] {
    return this.rows.length > 0 ? formatTable(HEADER, this.rows) : [];
  }
}
