import { type ActionResult, refuse } from '../../base/ActionResult';
import { once } from '../../base/once';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { advanceRealms } from './advanceRealms';
import { createRealmState } from './calendar';
import { chooseEntrants, listPossibleEntrants, listRequiredDecisions, releaseDecision } from './entry';
import { createPlayerParty, followTask, listPartyMembers } from './parties';
import {
  finishedRankings,
  getRunningRanking,
  isRanking,
  type RunningRanking,
  startRanking,
} from './RankingJob';
import {
  findRealm,
  getCurrentRound,
  getRealmState,
  listCurrentRounds,
  listRealms,
  listRounds,
  realmChanges,
} from './realmState';
import type {
  SecretRealm,
  SecretRealmNotice,
  SecretRealmOpening,
  SecretRealmParty,
  SecretRealmRound,
} from './SecretRealm';
import {
  getCurrentOpening,
  getPlayerParty,
  hasUnseenResult,
  isEntryDecisionOpen,
  isRealmVisible,
} from './WorldSecretRealmRules';

const ACKNOWLEDGED_FLAGS = {
  opening: 'noticeAcknowledged',
  decision: 'decisionAcknowledged',
  result: 'resultAcknowledged',
} as const;

const getDriver = perSave(() => ({ cells: null as WorldMapCellData | null, isUpdating: false }));

function findNoticeKind(round: SecretRealmRound): SecretRealmNotice['kind'] | null {
  const { opening } = round;
  const now = GameTimeService.getExactMonth();
  if (opening.tournament || opening.evaluationError) return null;
  if (getPlayerParty(opening)?.state === 'choosing' && isEntryDecisionOpen(round, now)) return 'decision';
  if (hasUnseenResult(opening)) return 'result';
  const isAnnounced = opening.notified && !opening.evaluated && now < opening.opensAt;
  return isAnnounced && !opening.noticeAcknowledged ? 'opening' : null;
}

/**
 * Secret realms appear near the headquarters and open every few decades. The sects in reach send parties, which fight
 * for entry slots; those who enter train one attribute for three months.
 */
export class WorldSecretRealmService {
  private static readonly listen = once(() => {
    const update = () => WorldSecretRealmService.update();
    GameTimeService.onMonthPassed(update, 'WorldSecretRealmService');
    GameTimeService.onDayPassed(update);
  });

  /** Called again whenever the land is loaded. */
  static ensureStarted(cells: WorldMapCellData): void {
    const save = getCurrentSave();
    if (!save) return;
    getDriver().cells = cells;
    save.world.secretRealms =
      getRealmState() ?? createRealmState(save.setup?.seed ?? 1, GameTimeService.totalMonths);
    WorldSecretRealmService.listen();
    WorldSecretRealmService.update();
  }

  static update(): void {
    const driver = getDriver();
    if (!driver.cells || driver.isUpdating) return;
    driver.isUpdating = true;
    try {
      if (advanceRealms(getCurrentSave()!, driver.cells)) realmChanges.notify();
    } finally {
      driver.isUpdating = false;
    }
  }

  static onChanged(listener: () => void): () => void {
    return realmChanges.add(listener);
  }

  // Realms and openings

  /** In order of appearance, including those that have expired. */
  static list(): SecretRealm[] {
    return listRealms();
  }

  static get(id: string): SecretRealm | null {
    return findRealm(id);
  }

  /** The latest opening that has been announced, otherwise the first. */
  static currentOpening(realm: SecretRealm): SecretRealmOpening | null {
    return getCurrentOpening(realm);
  }

  static isVisibleOnMap(realm: SecretRealm, time: number): boolean {
    return isRealmVisible(realm, time);
  }

  // Parties

  static playerParty(opening: SecretRealmOpening): SecretRealmParty | null {
    return getPlayerParty(opening);
  }

  /** Everybody who set out and still has a record, the fallen included. */
  static getMembers(party: SecretRealmParty): DiscipleRecord[] {
    return listPartyMembers(party);
  }

  /** Why the sect can't send a team to this opening. */
  static dispatchReason(realm: SecretRealm, opening = getCurrentOpening(realm)): string | null {
    const now = GameTimeService.getExactMonth();
    if (!opening?.notified || opening.evaluated || now >= opening.opensAt)
      return '本轮入口已关闭，请等待下次预告';
    if (opening.participantsReady === false) return '正在准备附近宗门的赴会名册';
    if (opening.playerInRange === false) return '本轮预告时，本宗驻地不在秘境半径20格内';
    if (getPlayerParty(opening)) return '本宗本轮已经派出队伍';
    return now >= realm.expiresAt ? '这座秘境已经消散' : null;
  }

  /** Adds the sect's party, once its commission has been dispatched. */
  static attachPlayerTask(realm: SecretRealm, opening: SecretRealmOpening, taskId: string): void {
    const task = TaskRepository.getActiveById(taskId);
    if (!task || getPlayerParty(opening)) return;
    opening.parties.push(createPlayerParty({ realm, opening }, task));
    realmChanges.notify();
  }

  /** Reports that the party's commission was recalled, or has ended because nobody is left on it. */
  static syncRecalledTask(task: ActiveTaskEntry, isHome: boolean): void {
    for (const { opening } of listRounds()) {
      const party = getPlayerParty(opening);
      if (party?.taskId !== task.id) continue;
      followTask(party, task, isHome);
      releaseDecision(opening);
      realmChanges.notify();
    }
  }

  // Ranking and entry

  static getRunningRanking(): RunningRanking | null {
    return getRunningRanking();
  }

  /** Called after a ranking that leaves the player with the choice of entrants. */
  static onRankingFinished(listener: (realm: SecretRealm, opening: SecretRealmOpening) => void): () => void {
    return finishedRankings.add(({ realm, opening }) => listener(realm, opening));
  }

  /** Resumes a ranking that has failed. */
  static retryEvaluation(realmId: string): void {
    const round = getCurrentRound(findRealm(realmId));
    if (!round?.opening.evaluationError) return;
    delete round.opening.evaluationError;
    startRanking(round);
  }

  /** The first of the choices for which the clock is standing. */
  static requiredEntryDecision(): SecretRealmNotice | null {
    return listRequiredDecisions()[0] ?? null;
  }

  static requiresEntrySelection(realmId: string): boolean {
    return listRequiredDecisions().some(({ realm }) => realm.id === realmId);
  }

  /** The members of the sect's party whom `selectEntrants` accepts. */
  static listPossibleEntrants(realm: SecretRealm, opening: SecretRealmOpening): DiscipleRecord[] {
    const party = getPlayerParty(opening);
    return party ? listPossibleEntrants({ realm, opening }, party) : [];
  }

  /** Lets these members of the sect's party enter. If no choice is possible any more, the party is sent home. */
  static selectEntrants(realmId: string, memberIds: readonly string[]): ActionResult {
    const round = getCurrentRound(findRealm(realmId));
    const party = round && getPlayerParty(round.opening);
    if (!round || party?.state !== 'choosing' || isRanking(round.opening)) {
      return refuse('当前没有待选择的入境名额');
    }
    return chooseEntrants(round, party, memberIds);
  }

  // Notices

  static pendingNotice(): SecretRealmNotice | null {
    const required = WorldSecretRealmService.requiredEntryDecision();
    if (required) return required;
    for (const round of listCurrentRounds()) {
      const kind = findNoticeKind(round);
      if (kind) return { ...round, kind };
    }
    return null;
  }

  static acknowledge({ opening, kind }: SecretRealmNotice): void {
    if (opening[ACKNOWLEDGED_FLAGS[kind]]) return;
    opening[ACKNOWLEDGED_FLAGS[kind]] = true;
    if (kind !== 'decision') realmChanges.notify();
  }

  static acknowledgeResult(realm: SecretRealm, opening: SecretRealmOpening): void {
    WorldSecretRealmService.acknowledge({ realm, opening, kind: 'result' });
  }
}
