import { Component, Input } from '../../../../engine';
import { PopupSlot, rebuildChildren } from '../../../../ui';
import type { KunlunInvitation } from '../../KunlunRules';
import { KunlunTournamentService } from '../../KunlunTournamentService';
import type { KunlunVenueHost } from './KunlunVenueHost';
import type { Playback } from './Playback';
import { type PlaybackControls, PlaybackPage } from './PlaybackPage';
import { resultsPage } from './resultsPage';
import { getPlayback, type Venue } from './Venue';

const LINE_SECONDS = 2.2;
const ROUND_END_SECONDS = 2;
const FASTEST_SPEED = 4;

class FrameListener extends Component {
  onFrame: ((seconds: number) => void) | null = null;

  protected override update(seconds: number): void {
    this.onFrame?.(seconds);
  }
}

/**
 * Fills the panel from the representatives' arrival on: it plays the sect's matches back from the stored competition and
 * then shows the results. It decides nothing itself, and lives as long as `host.parent`.
 */
export class KunlunTournamentVenue implements PlaybackControls {
  speed = 1;
  private readonly venue: Venue;
  /** Playback time since the last step, in seconds. */
  private elapsed = 0;
  /** Null unless a match is on the screen. */
  private running: { playback: Playback; page: PlaybackPage } | null = null;

  constructor(
    private readonly host: KunlunVenueHost,
    edition: KunlunInvitation,
  ) {
    this.venue = { edition, theme: edition.kind, dialogs: new PopupSlot(host.parent) };
    host.parent.addComponent(FrameListener).onFrame = seconds => this.update(seconds);
    this.draw();
  }

  /** Called at most once a frame after the tournament, a member or the month has changed. A running match goes on. */
  syncState(): void {
    // A failed write of the draw is reported late, when the first match may be on the screen already.
    const playback = getPlayback(this.venue.edition);
    if (!this.running || !playback || playback.cursor.finished) this.draw();
  }

  stepSpeed(): void {
    this.speed = this.speed < FASTEST_SPEED ? this.speed * 2 : 1;
  }

  skip(): void {
    const { running } = this;
    if (!running || running.playback.isRoundDone) return;
    this.elapsed = 0;
    running.playback.showWholeRound();
    running.page.refresh();
  }

  advance(): void {
    const playback = this.running?.playback;
    if (!playback || playback.cursor.finished) return;
    this.elapsed = 0;
    if (!playback.isRoundDone) this.skip();
    else if (playback.startNextRound()) this.draw();
    else KunlunTournamentService.finishPlayback();
  }

  private update(seconds: number): void {
    const { running } = this;
    if (!running?.playback.round || this.venue.dialogs.current) return;
    const { playback, page } = running;
    this.elapsed += seconds * this.speed;
    if (!playback.isRoundDone) {
      if (this.elapsed < LINE_SECONDS) return;
      this.elapsed = 0;
      playback.showNextLine();
      page.refresh();
      return;
    }
    const waitsForPlayer = playback.isLastRound && !playback.isLastMatch;
    // The next round is a new page, which would swallow a tap that has begun on this one.
    const isPressed = Input.pressesOn(this.host.parent).length > 0;
    if (this.elapsed >= ROUND_END_SECONDS && !waitsForPlayer && !isPressed) this.advance();
  }

  private draw(): void {
    const { host, venue } = this;
    const playback = getPlayback(venue.edition);
    this.running = null;
    rebuildChildren(host.parent, () => {
      if (playback?.cursor.finished) {
        resultsPage(host.parent, venue, playback, host);
        KunlunTournamentService.markResultsViewed(venue.edition.edition);
        return;
      }
      const page = new PlaybackPage(host.parent, venue, this);
      if (playback) this.running = { playback, page };
    });
  }
}
