import { getCurrentSave } from '../../src/core/save/currentSave';
import { GameTimeService } from '../../src/core/time/GameTimeService';

/** Reading the rosters costs more than an act of the player. */
const ACTS_PER_CHECK = 40;
/** Each check reads one in so many forces, and the next check the next ones. */
const SHARES = 10;

/** Enforces the rule on which a save relies: see `ROSTERS` in `RecordSnapshot.ts`. */
export class RosterWatch {
  private acts = 0;

  /** Carries out the act. Throws when it breaks the rule. */
  async watch<Outcome>(name: string, act: () => Promise<Outcome>): Promise<Outcome> {
    const check = this.acts++ / ACTS_PER_CHECK;
    if (!Number.isInteger(check)) return act();
    const before = readWorld(check % SHARES);
    const outcome = await act();
    const after = readWorld(check % SHARES);
    if (before.month === after.month && before.others === after.others && before.rosters !== after.rosters) {
      throw new Error(
        `"${name}" has changed members of other forces and nothing else in \`save.world\`. ` +
          'A save that is being written reads them again only if the rest of that section has changed, ' +
          'and would otherwise store their old state. ' +
          'So store in `save.world` what the change belongs to, such as its month or battle, ' +
          'or make the change in a settlement (`runStepsInSettlement`).',
      );
    }
    return outcome;
  }
}

function readWorld(share: number): { month: number; rosters: string; others: string } {
  const { forceRosters = {}, ...others } = getCurrentSave()?.world ?? {};
  const rosters = Object.values(forceRosters).filter((_, index) => index % SHARES === share);
  return {
    month: GameTimeService.getExactMonth(),
    rosters: JSON.stringify(rosters),
    others: JSON.stringify(others),
  };
}
