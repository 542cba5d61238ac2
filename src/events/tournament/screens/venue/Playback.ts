import type {
  KunlunCompetition,
  KunlunMatch,
  KunlunPlaybackCursor,
  KunlunRound,
  KunlunTeam,
} from '../../KunlunEdition';
import { KUNLUN_BRACKET_SIZE, KUNLUN_PLAYER_ID } from '../../KunlunTable';

export type Side = KunlunRound['winner'];

/** The sect always stands on the left of its matches. */
export const SIDES = ['left', 'right'] as const;

export const SEATS = [0, 1, 2] as const;

/** Reads and moves a competition's cursor. A cursor past the end of a list counts as its last element. */
export class Playback {
  constructor(readonly competition: KunlunCompetition) {}

  get cursor(): KunlunPlaybackCursor {
    return this.competition.cursor;
  }

  get sectMatches(): KunlunMatch[] {
    const { playerMatchIds, matches } = this.competition;
    return matches.filter(({ id }) => playerMatchIds.includes(id));
  }

  get match(): KunlunMatch | undefined {
    const { sectMatches } = this;
    return sectMatches[this.cursor.match] ?? sectMatches.at(-1);
  }

  /** Undefined for a bye. */
  get round(): KunlunRound | undefined {
    const rounds = this.match?.rounds;
    return rounds?.[this.cursor.round] ?? rounds?.at(-1);
  }

  get isRoundDone(): boolean {
    return this.cursor.finished || this.cursor.line >= (this.round?.lines.length ?? 0);
  }

  get isLastRound(): boolean {
    return this.round === this.match?.rounds.at(-1);
  }

  get isMatchDone(): boolean {
    return this.isLastRound && this.isRoundDone;
  }

  get isLastMatch(): boolean {
    return this.cursor.match >= this.competition.playerMatchIds.length - 1;
  }

  /** The rounds of the current match that have been shown to their end. */
  get revealedRounds(): KunlunRound[] {
    const { round } = this;
    if (!round) return [];
    const { rounds } = this.match!;
    return rounds.slice(0, rounds.indexOf(round) + (this.isRoundDone ? 1 : 0));
  }

  get hadQualifying(): boolean {
    return this.competition.teams.length > KUNLUN_BRACKET_SIZE;
  }

  /** The sect's place in the qualifying, from 1. */
  get qualifyingRank(): number {
    return this.competition.qualifyingOrder.indexOf(KUNLUN_PLAYER_ID) + 1;
  }

  getTeam(id: string | null | undefined): KunlunTeam | undefined {
    return this.competition.teams.find(team => team.id === id);
  }

  /** The teams of a stage are named once the sect's playback has reached it. */
  showsTeamsOf(stage: number): boolean {
    return this.cursor.finished || stage >= (this.match?.stage ?? KUNLUN_BRACKET_SIZE);
  }

  /** All results of a stage appear when the sect's own match of that stage has been shown in full. */
  showsResultsOf(stage: number): boolean {
    const { match } = this;
    if (this.cursor.finished) return true;
    return match !== undefined && (stage > match.stage || (stage === match.stage && this.isMatchDone));
  }

  showNextLine(): void {
    this.cursor.line++;
  }

  showWholeRound(): void {
    this.cursor.line = this.round?.lines.length ?? 0;
  }

  /** Goes on to the next round, or to the sect's next match. False when there is neither. */
  startNextRound(): boolean {
    const { cursor } = this;
    if (!this.isLastRound) Object.assign(cursor, { round: cursor.round + 1, line: 0 });
    else if (!this.isLastMatch) Object.assign(cursor, { match: cursor.match + 1, round: 0, line: 0 });
    else return false;
    return true;
  }
}
