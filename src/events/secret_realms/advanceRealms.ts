/*
 * Brings the stored realms up to the current month, however much time has gone by since the last
 * call. A pass first places a new realm if one is due, then takes the rounds one by one through
 * notice, preparation, gathering, ranking, closing and clean-up. The stage is read from flags on
 * the opening and from the state of its parties, so a pass picks up wherever the last one stopped.
 * Preparation and ranking are only started from here, and a later pass acts on their outcome.
 */
import { callGuarded } from '../../base/guard';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater } from '../../core/time/timePoints';
import { TaskRepository } from '../../tasks/TaskRepository';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { isNoticeDue, notifyOpening, tryAppearance } from './calendar';
import { releaseDecision, requireDecision } from './entry';
import { queuePreparation } from './npcParties';
import { beginReturn, bringNpcPartyHome, followTask, isTaskUnderWay } from './parties';
import { isRanking, startRanking } from './RankingJob';
import { listRounds } from './realmState';
import type { SecretRealmOpening, SecretRealmParty, SecretRealmRound } from './SecretRealm';
import { settleTraining } from './training';
import {
  getCurrentOpening,
  getOpeningEnd,
  hasLeft,
  hasUnseenResult,
  isOpeningFinished,
  isPlayerParty,
} from './WorldSecretRealmRules';

/** One pass that brings the realms, their openings and their parties up to the present. */
class RealmPass {
  hasChanged = false;
  private readonly now = GameTimeService.getExactMonth();

  constructor(
    private readonly save: GameSave,
    private readonly cells: WorldMapCellData,
  ) {}

  run(): void {
    if (this.now >= this.save.world.secretRealms!.nextAppearanceAt) {
      // With a fraction, every opening would fall due after the pass of its month.
      tryAppearance(this.save, this.cells, Math.floor(this.now));
      this.hasChanged = true;
    }
    for (const round of listRounds())
      callGuarded('WorldSecretRealm', () => this.advanceOpening(round), undefined);
  }

  private advanceOpening(round: SecretRealmRound): void {
    const { opening } = round;
    if (isNoticeDue(round, this.now)) {
      // Leaves participantsReady at false, so the same pass can go on to queue the preparation
      // below.
      notifyOpening(this.save, round);
      this.hasChanged = true;
    }
    if (!opening.notified || isRanking(opening)) return;
    if (isOpeningFinished(opening)) this.forgetOtherSects(round);
    else if (opening.participantsReady === false) queuePreparation(round, this.cells);
    else this.advanceGathering(round);
  }

  private advanceGathering(round: SecretRealmRound): void {
    const { opening } = round;
    for (const party of opening.parties) this.travel(opening, party);
    if (!opening.evaluated && !opening.evaluationError) {
      // The pass stops here for this opening even when its end has gone by as well, so closing is
      // left to a later pass.
      if (isNotLater(opening.opensAt, this.now)) startRanking(round);
      return;
    }
    if (!opening.closed && isNotLater(getOpeningEnd(round), this.now)) this.close(round);
    // Looked up after closing on purpose. close() passes over a choosing party, and
    // requireDecision sends it home once the time to choose is over.
    const choosing = opening.parties.find(({ state }) => state === 'choosing');
    if (choosing && requireDecision(round, choosing)) this.hasChanged = true;
  }

  private travel(opening: SecretRealmOpening, party: SecretRealmParty): void {
    const { state, returnStartedAt = 0 } = party;
    if (state === 'returned') return;
    const task = isPlayerParty(party) ? TaskRepository.getActiveById(party.taskId) : undefined;
    if (task !== undefined && !isTaskUnderWay(task)) {
      followTask(party, task);
      // A pause held for the party's choice would otherwise outlast the commission it belongs to.
      releaseDecision(opening);
    } else if (state === 'travelling' && isNotLater(party.arrivesAt, this.now)) {
      party.state = 'waiting';
    } else if (state === 'returning' && !task && this.now >= returnStartedAt + party.travelMonths) {
      // A party that turned back in month 103 and needs 2.5 months is home from month 105.5 on.
      bringNpcPartyHome(party);
    }
    this.hasChanged ||= party.state !== state;
  }

  /** Also ends an opening whose ranking failed and was never retried. */
  private close(round: SecretRealmRound): void {
    const { opening } = round;
    for (const party of opening.parties) {
      if (party.state === 'training') settleTraining(round, party);
      else if (party.state !== 'choosing' && !hasLeft(party)) {
        // Dated to the opening's end and not to this pass, so a late pass doesn't delay the
        // return.
        beginReturn(party, getOpeningEnd(round), '本轮秘境闭合，队伍返宗');
      }
    }
    // Needed for a failed ranking too. With the error deleted below and this flag unset, the next
    // pass would start the ranking again.
    opening.evaluated = true;
    opening.closed = true;
    delete opening.tournament;
    delete opening.evaluationError;
    this.hasChanged = true;
  }

  /** Other sects' parties are listed only for a realm's current opening, and only while its panel can be opened. */
  private forgetOtherSects({ realm, opening }: SecretRealmRound): void {
    if (opening.parties.every(isPlayerParty)) return;
    const canBeOpened = this.now < realm.expiresAt || hasUnseenResult(opening);
    if (canBeOpened && opening === getCurrentOpening(realm)) return;
    // The player's own party stays in the opening as its record.
    opening.parties = opening.parties.filter(isPlayerParty);
    delete opening.rankedPartyIds;
  }
}

/** Returns whether anything has changed that listeners would want to know. */
export function advanceRealms(save: GameSave, cells: WorldMapCellData): boolean {
  const pass = new RealmPass(save, cells);
  pass.run();
  return pass.hasChanged;
}
