import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { type ForceRosterMember, isLivingMember, shortenRecord } from '../../world/rosters/ForceRosterMember';
import type { NpcLives } from './NpcLives';

export const DEAD_RECORDS_PER_FORCE = 64;
const VALUES_PER_STEP = 64;
const SCAN_LIFETIME_MONTHS = 120;

const getFallenMonth = ({ disciple }: ForceRosterMember) => disciple.fallenAtMonth ?? 0;

/** Members who mean something to the player are kept whole for ever. */
function isExpendable({ origin, disciple }: ForceRosterMember): boolean {
  return origin !== 'player_defector' && !disciple.starred;
}

function isLongDeadAndWhole(member: ForceRosterMember): boolean {
  return !member.isShortened && GameTimeService.totalMonths - getFallenMonth(member) > SCAN_LIFETIME_MONTHS;
}

/** Keeps the rosters of one game from filling up with the dead. */
export class DeadMemberPruning {
  private referencedIds = new Set<string>();
  private scanMonth = -Infinity;

  constructor(
    private readonly save: GameSave,
    private readonly lives: NpcLives,
  ) {}

  /** Removes the force's oldest dead and shortens the long dead, except those that something else in the save refers to. */
  *prune(forceId: string): Steps<void> {
    const getRoster = () => this.save.world.forceRosters?.[forceId] ?? [];
    const dead = getRoster()
      .filter(member => !isLivingMember(member))
      .sort((a, b) => getFallenMonth(b) - getFallenMonth(a));
    const surplus = dead.slice(DEAD_RECORDS_PER_FORCE).filter(isExpendable);
    const longDead = dead.slice(0, DEAD_RECORDS_PER_FORCE).filter(isExpendable).filter(isLongDeadAndWhole);
    // Shortened members were unreferenced already, and stay so.
    const unchecked = [...surplus.filter(member => !member.isShortened), ...longDead];
    if (unchecked.length > 0 && !this.isScanValidFor(unchecked)) yield* this.scanReferences();

    const isForgotten = ({ disciple }: ForceRosterMember) =>
      !disciple.starred && !this.referencedIds.has(disciple.id);
    longDead.filter(isForgotten).forEach(shortenRecord);
    const roster = getRoster();
    for (const member of surplus.filter(isForgotten)) {
      const index = roster.indexOf(member);
      if (index < 0) continue;
      roster.splice(index, 1);
      this.lives.detach(member);
    }
  }

  /**
   * In an old world some force has dead to remove every month, and a scan is too slow for that. Nothing starts to refer
   * to a member who is already dead, so a scan holds for all who died before it. It expires because references end.
   */
  private isScanValidFor(candidates: readonly ForceRosterMember[]): boolean {
    const age = GameTimeService.totalMonths - this.scanMonth;
    if (age === 0) return true;
    return age < SCAN_LIFETIME_MONTHS && candidates.every(member => getFallenMonth(member) < this.scanMonth);
  }

  /** Finds the member ids among the values of the whole save, outside the rosters. */
  private *scanReferences(): Steps<void> {
    const { forceRosters } = this.save.world;
    const found = new Set<string>();
    const holders: object[] = [this.save];
    let valueCount = 0;
    for (let holder = holders.pop(); holder; holder = holders.pop()) {
      for (const value of Object.values(holder)) {
        if (typeof value === 'string' && this.lives.membersById.has(value)) found.add(value);
        else if (typeof value === 'object' && value && value !== forceRosters) holders.push(value);
        if (++valueCount % VALUES_PER_STEP === 0) yield;
      }
    }
    this.referencedIds = found;
    this.scanMonth = GameTimeService.totalMonths;
  }
}
