/*
 * Keeps a one-line account of the sect for the simulation's report. Each closed month rewrites the
 * standing and compares the level with that of the month before. The year comes from the global
 * game clock, so a month has to be closed before the clock moves on.
 */
import type { GameSave } from '../../src/core/save/GameSave';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { SectAdvancementService } from '../../src/sect/SectAdvancementService';

const formatCount = (count: number) => count.toLocaleString('en-US');
const getYear = () => Math.floor(GameTimeService.totalMonths / MONTHS_PER_YEAR);

/** How far the player's sect has come, and when it advanced. */
export class SectHistory {
  /** The sect at the end of the last month, with what the next level asks for. */
  standing = '';
  private readonly advancements: string[] = [];
  private level: number | null = null;

  closeMonth({ sect, world }: GameSave): void {
    // In the first month the level is compared with itself, so the starting level is not listed. A
    // rise from 2 to 4 within a month gives one entry, for 4.
    if (sect.level > (this.level ?? sect.level)) this.advancements.push(`${sect.level} in ${getYear()}`);
    this.level = sect.level;
    const { prestige, combatPower, requirement } = SectAdvancementService.getSnapshot();
    // Without a next requirement, or with one of 0, only the present figure is shown.
    const outOf = (needed?: number) => (needed ? ` of ${formatCount(needed)}` : '');
    this.standing = [
      `year ${getYear()}`,
      `level ${sect.level}`,
      `prestige ${formatCount(prestige)}${outOf(requirement?.requiredPrestige)}`,
      `power ${formatCount(combatPower)}${outOf(requirement?.requiredCombatPower)}`,
      `${DiscipleRepository.listLiving().length} members`,
      `${world.playerTerritoryCellIds.length} cells`,
    ].join('; ');
  }

  format(): string {
    return `${this.standing}; levels reached: ${this.advancements.join(', ') || 'none'}`;
  }
}
