/*
 * Each frame, the card compares the service's running ranking with the one it is showing, and
 * opens, redraws or closes itself to match. Until the opening is evaluated, the bar follows the
 * checkpoint; after that, the result stays up for a computed time. `isHeld` on the ranking is set
 * until that time has passed and cleared when the card closes.
 */
import type { RunningRanking } from '../../events/secret_realms/RankingJob';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import type { BlockingWorkHandle } from '../../shell/transition/BlockingWork';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import { HudPart } from '../HudPart';

/** A ranking may be done in a few frames; the card stays long enough to be read. */
const MIN_SECONDS = 2.4;
const MIN_RESULT_SECONDS = 0.24;
const REDRAW_SECONDS = 0.1;

type Stage = [status: string, detail: string, progress: number];

function describeStage({ round: { realm, opening }, checkpoint }: RunningRanking): Stage {
  const { phase, partyCursor, teams, completedMatches } = checkpoint;
  if (phase === 'prepare') {
    const count = opening.parties.length;
    const detail = `${realm.name} · 已核对 ${partyCursor} / ${count} 支队伍`;
    // Preparation fills the first tenth of the bar: 5 of 20 parties give 0.025. The `max` avoids 0
    // / 0 when no party has come.
    return ['整理赴会队伍', detail, (0.1 * partyCursor) / Math.max(1, count)];
  }
  if (phase === 'rank') return ['正在确定各宗名次', realm.name, 0.85];
  if (phase === 'commit') return ['正在分配入境名额', realm.name, 0.95];
  // Fewer than two teams make no pairs, so `matches` below would be zero and the division
  // meaningless.
  if (teams.length < 2) return ['正在确定入境名额', realm.name, 0.85];
  // Each pair meets once: 8 teams make 28 matches, and 14 completed put the bar at 0.1 + 0.375 =
  // 0.475.
  const matches = (teams.length * (teams.length - 1)) / 2;
  const detail = `${realm.name} · 已完成 ${completedMatches} / ${matches} 场`;
  return ['各宗比武进行中', detail, 0.1 + (0.75 * completedMatches) / matches];
}

interface Card {
  readonly ranking: RunningRanking;
  readonly work: BlockingWorkHandle;
  seconds: number;
  redrawAt: number;
  /** Set once the result is shown. */
  closeAt?: number;
}

/** Covers the screen with a progress card while the parties at a secret realm are being ranked. */
export class SecretRealmRankingCard extends HudPart {
  private card: Card | null = null;

  override update(deltaSeconds: number): void {
    const ranking = WorldSecretRealmService.getRunningRanking();
    // Compared by identity, so another ranking gets a new card with its timer at zero. Without
    // closing first, `??=` below would keep the old card.
    if (this.card?.ranking !== ranking) this.close();
    if (!ranking) return;
    const card = (this.card ??= {
      ranking,
      work: TransitionManager.beginBlockingWork('正在评定秘境名额'),
      seconds: 0,
      redrawAt: 0,
    });
    card.seconds += deltaSeconds;
    // `??=` lets `showResult` run only once; later frames keep the first closing time.
    if (ranking.round.opening.evaluated) card.closeAt ??= this.showResult(card);
    else if (card.seconds >= card.redrawAt) {
      card.work.update(...describeStage(ranking));
      card.redrawAt = card.seconds + REDRAW_SECONDS;
    }
    ranking.isHeld = card.closeAt === undefined || card.seconds < card.closeAt;
  }

  override destroy(): void {
    this.close();
    super.destroy();
  }

  /** Fills the bar over the time that is left, and returns when that ends. */
  private showResult({ ranking, work, seconds }: Card): number {
    // A result that comes after 1 second stays for 1.4 more; one that comes after 5 seconds still
    // gets 0.24.
    const secondsLeft = Math.max(MIN_SECONDS - seconds, MIN_RESULT_SECONDS);
    const detail = `${ranking.round.realm.name} · 已完成 ${ranking.checkpoint.completedMatches} 场比武`;
    work.update('各宗比武结束，正在确认名额', detail, 1, secondsLeft);
    return seconds + secondsLeft;
  }

  private close(): void {
    if (!this.card) return;
    // Also reached from `destroy`, so a ranking does not stay held by a card that is gone.
    this.card.ranking.isHeld = false;
    this.card.work();
    this.card = null;
  }
}
