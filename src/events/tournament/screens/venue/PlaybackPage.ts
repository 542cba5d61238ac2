/*
 * Builds the screen on which a match is watched, and keeps it in step with the cursor. The
 * constructor lays out the parts from top to bottom, and those that change within a round leave a
 * function in a shared list. A refresh runs that list and then has the arena act out the current
 * line. Taps go back through the controls, whose owner moves the cursor and either refreshes this
 * page or replaces it. Anything read while building, such as names, heading and lit seat,
 * therefore stays fixed until the next page.
 */
import { type Color, type GameNode, type Label, tween } from '../../../../engine';
import {
  type Build,
  type Button,
  button,
  column,
  divider,
  fixed,
  grow,
  onTap,
  palette,
  picture,
  row,
  spacer,
  text,
  tip,
  wash,
} from '../../../../ui';
import { kunlunStageName } from '../../competition/bracket';
import type { KunlunMemberSnapshot } from '../../KunlunEdition';
import { KUNLUN_PLAYER_ID } from '../../KunlunTable';
import { KunlunTournamentService } from '../../KunlunTournamentService';
import { KUNLUN_THEME_ART } from '../KunlunThemeArt';
import { Arena } from './arena/Arena';
import { getQuality, hasSucceeded } from './arena/choreography';
import { getBanner, listCommentary } from './commentary';
import { commentaryLog } from './commentaryLog';
import { showPerson, snapshotPortrait } from './dialogs/personCard';
import { showSchedule } from './dialogs/schedule';
import { type Playback, SEATS, SIDES, type Side } from './Playback';
import { getPlayback, KUNLUN_PLAYER_CREST_ART, listRepresentatives, type Venue } from './Venue';

/**
 * What the page asks of its owner. The page itself never moves the cursor: the owner does so and
 * then calls `refresh` or draws a new page.
 */
export interface PlaybackControls {
  readonly speed: number;
  stepSpeed(): void;
  skip(): void;
  advance(): void;
}

const CREST = { width: 76, height: 76 };
/** By the number of sects that are left. */
const KNOCKOUT_STAGES = [8, 4, 2];
const SIDE_COLORS = { left: palette.jade, right: palette.inkSoft };
/**
 * Mirrors the places below, which are given for the right side: the portrait's x of 342 becomes
 * -342 on the left.
 */
const SIDE_SIGNS = { left: -1, right: 1 };
/** Places on the arena's painting, from its centre. */
const PLACES = {
  heading: { y: 212 },
  team: { x: 284, y: 212 },
  portrait: { x: 342, y: -192 },
  outcome: { x: 194, y: -174 },
  name: { x: 194, y: -219 },
};

/** The page for one round, or for the wait before the first. `refresh` follows the cursor within the round. */
export class PlaybackPage {
  /**
   * Looked up once, and null while the draw is being prepared, has failed or has not taken place.
   * The cursor behind it is shared with the venue, so steps made there show up here.
   */
  private readonly playback: Playback | null;
  /**
   * Filled while the parts are being built and run in that order by `refresh`.
   */
  private readonly refreshers: (() => void)[] = [];
  /**
   * Set by `stage` during the layout, so it exists by the time the constructor calls `refresh`.
   */
  private arena!: Arena;

  constructor(
    parent: GameNode,
    private readonly venue: Venue,
    private readonly controls: PlaybackControls,
  ) {
    // Has to come before the layout, because the builders read it.
    this.playback = getPlayback(venue.edition);
    column(parent, { name: 'Playback', gap: 12 }, [
      slot => this.versus(slot),
      slot => column(slot, {}, [slot => this.stage(slot), slot => this.ribbon(slot)]),
      grow(slot => this.commentary(slot)),
      slot => this.roster(slot),
      slot => this.course(slot),
      slot =>
        row(slot, { gap: 24 }, [
          grow(slot => button(slot, '查看对阵图', () => showSchedule(venue), { kind: 'plain' })),
          grow(slot => this.mainButton(slot)),
        ]),
    ]);
    // The labels that follow the cursor are created empty and get their first words here. It also
    // puts the contestants in the right position when the page opens in the middle of a round.
    this.refresh();
  }

  /** Shows the cursor's line: rewrites the texts and lets the contestants act. */
  refresh(): void {
    for (const refresh of this.refreshers) refresh();
    const { playback } = this;
    // During the wait and in a bye there is nothing to act out, but the texts above have been
    // brought up to date.
    if (!playback?.round) return;
    this.arena.play(playback.round, playback.cursor.line, this.controls.speed);
    // Reached when the last round of a match has been shown in full. A page built anew on such a
    // match celebrates again.
    if (playback.isMatchDone && playback.match?.winnerId === KUNLUN_PLAYER_ID) this.arena.celebrate();
  }

  /**
   * Ties a label to a reader that runs at each refresh. A reader that returns words alone leaves
   * the label's colour as it is.
   */
  private follow(label: Label, read: () => readonly [string, Color?]): void {
    this.refreshers.push(() => {
      const [words, color = label.color] = read();
      label.text = words;
      label.color = color;
    });
  }

  /**
   * Undefined before the draw, and on the right also in a bye, so callers supply their own words.
   */
  private getTeamName(side: Side): string | undefined {
    return this.playback?.getTeam(side === 'left' ? KUNLUN_PLAYER_ID : this.playback.match?.rightId)?.name;
  }

  /**
   * Picks the member whose place in the team matches the round's slot: in a round with slot 2, the
   * third member of either team. Without a round it takes the first. The result is undefined for
   * an empty place or a missing opponent.
   */
  private getContestant(side: Side): KunlunMemberSnapshot | undefined {
    const { playback } = this;
    const members =
      side === 'left'
        ? listRepresentatives(this.venue.edition)
        : playback?.getTeam(playback.match?.rightId)?.members;
    return members?.[playback?.round?.slot ?? 0];
  }

  private versus(parent: GameNode): void {
    // Used when the right side has no team: a match without one is a bye, an opened edition
    // without a match shows its results, and otherwise the draw is still to come.
    const noOpponent = this.playback?.match
      ? '本轮轮空'
      : this.venue.edition.opened
        ? '本届成绩'
        : '等待抽签';
    row(parent, { name: 'Versus', height: 112, padding: { x: 22 }, gap: 12, background: 'section' }, [
      slot => picture(slot, KUNLUN_PLAYER_CREST_ART, CREST),
      grow(slot =>
        column(slot, { height: 0, align: 'start' }, [
          slot => text(slot, this.getTeamName('left') ?? '本宗代表队', { style: 'label' }),
          slot => text(slot, '本宗', { style: 'caption', color: palette.jade }),
        ]),
      ),
      fixed(170, slot => {
        const style = {
          style: 'title',
          size: 58,
          color: palette.jade,
          align: 'center',
          name: 'Score',
        } as const;
        const score = text(slot, this.describeScore(), style);
        this.refreshers.push(() => {
          const words = this.describeScore();
          // The label already holds the score when the page opens, so it pulses only when a round
          // has been decided and not at each line.
          if (words === score.text) return;
          score.text = words;
          const { node } = score;
          tween(node)
            .to(0.15, { scaleX: 1.4, scaleY: 1.4 }, 'quadOut')
            .to(0.3, { scaleX: 1, scaleY: 1 })
            .start();
        });
      }),
      grow(slot => text(slot, this.getTeamName('right') ?? noOpponent, { style: 'label', align: 'right' })),
      slot => picture(slot, KUNLUN_THEME_ART[this.venue.theme].icon, CREST),
    ]);
  }

  /** The stages of an edition, with the present one lit. */
  private course(parent: GameNode): void {
    const stage = this.playback?.match && kunlunStageName(this.playback.match.stage);
    const names = ['预选', ...KNOCKOUT_STAGES.map(kunlunStageName)];
    // Puts an arrow before each name but the first, so the four stages become seven pieces in the
    // row.
    const steps = names.flatMap((name, index): Build[] => {
      const emphasis = name === stage ? { bold: true, color: palette.jade } : {};
      const step: Build = slot => text(slot, name, { style: 'caption', ...emphasis });
      return index === 0 ? [step] : [slot => text(slot, '→', { style: 'caption' }), step];
    });
    row(parent, { name: 'Course', height: 0, gap: 20, justify: 'center' }, steps);
  }

  /**
   * Counts the rounds shown to their end, so the score does not give away the one still running.
   * If left and right have each won a round and a third is in progress, it reads "1 : 1".
   */
  private describeScore(): string {
    const { playback } = this;
    if (!playback?.match) return '候场';
    if (!playback.match.rightId) return '轮空';
    return SIDES.map(side => playback.revealedRounds.filter(({ winner }) => winner === side).length).join(
      ' : ',
    );
  }

  private stage(parent: GameNode): void {
    const { playback } = this;
    const heading = playback?.match
      ? `${kunlunStageName(playback.match.stage)} · 第${(playback.round?.slot ?? 0) + 1}场`
      : `昆仑会场 · ${this.venue.edition.opened ? '本届进程' : '抵达候场'}`;
    // An undefined name makes the arena leave that side empty.
    const names = { left: this.getContestant('left')?.name, right: this.getContestant('right')?.name };
    this.arena = new Arena(parent, this.venue.theme, names);
    const place = { ...PLACES.heading, width: 330, height: 54, padding: { x: 24 } };
    row(this.arena.node, { ...place, background: 'dark' }, [
      grow(slot => text(slot, heading, { style: 'label', align: 'center', color: palette.parchment })),
    ]);
    // The labels are attached to the arena's node and placed in its coordinates, so the arena has
    // to exist first.
    for (const side of SIDES) this.sideLabels(side);
  }

  private sideLabels(side: Side): void {
    const chip = ({ x, y }: { x: number; y: number }, color: Color, build: Build) =>
      row(
        this.arena.node,
        {
          x: x * SIDE_SIGNS[side],
          y,
          width: 200,
          height: 42,
          padding: { x: 14 },
          background: wash(color, 0.88, 21),
        },
        [grow(build)],
      );
    const style = { style: 'detail', align: 'center', bold: true } as const;
    const team = this.getTeamName(side) ?? (side === 'left' ? '本宗' : '参赛宗门');
    chip(PLACES.team, palette.paper, slot => text(slot, team, { ...style, size: 25 }));
    chip(PLACES.outcome, palette.white, slot =>
      this.follow(text(slot, '', style), () => this.describeOutcome(side)),
    );
    const member = this.getContestant(side);
    // An empty place during a match reads differently from one where no match is known yet.
    const name = member?.name ?? (this.playback?.match ? '本席空缺' : '等待开幕');
    const namePlate = chip(PLACES.name, side === 'left' ? palette.jadeDeep : palette.bark, slot =>
      text(slot, name, { ...style, color: palette.paper }),
    );
    // Without a member the plate keeps its words, but there is no portrait and nothing to tap.
    if (!member) return;
    const face = snapshotPortrait(this.arena.node, member, 92);
    face.setPosition(PLACES.portrait.x * SIDE_SIGNS[side], PLACES.portrait.y);
    for (const node of [namePlate, face]) onTap(node, () => showPerson(this.venue, member));
  }

  /**
   * Holds the result back until the round's last line is out. The "wu" theme then names a winner
   * and a loser, while the other themes give the quality of each side's own work.
   */
  private describeOutcome(side: Side): [string, Color] {
    const { playback } = this;
    const isDuel = this.venue.theme === 'wu';
    if (!playback?.round) return ['候场', SIDE_COLORS[side]];
    if (!playback.isRoundDone) return [isDuel ? '交锋中' : '比试中', SIDE_COLORS[side]];
    const { round } = playback;
    const verdict = isDuel ? (round.winner === side ? '本场胜出' : '本场落败') : getQuality(round, side);
    return [verdict, hasSucceeded(round, side) ? SIDE_COLORS[side] : palette.cinnabar];
  }

  private ribbon(parent: GameNode): void {
    const style = { style: 'label', align: 'center', color: palette.parchment, name: 'Banner' } as const;
    row(parent, { height: 56, padding: { x: 24 }, background: wash(palette.jadeDeep, 1, 0) }, [
      grow(slot => this.follow(text(slot, '', style), () => [getBanner(this.venue.edition)])),
    ]);
  }

  private commentary(parent: GameNode): void {
    const { controls, playback } = this;
    const { edition } = this.venue;
    const small = { kind: 'plain', width: 180, size: 30 } as const;
    // Assigned while the row below is built, and read only when the button is tapped.
    let speedButton: Button;
    const stepSpeed = () => {
      controls.stepSpeed();
      // Changing the speed does not refresh the page, so the label is rewritten here. The clock
      // takes the new speed at the next frame, the arena with the next line.
      speedButton.setLabel(`倍速 ×${controls.speed}`);
    };
    // Without a round there is nothing to skip, so a tip is shown and the controls are left alone.
    const skip = (anchor: GameNode) =>
      playback?.round ? controls.skip() : tip(anchor, '当前没有正在进行的比试');
    column(
      parent,
      { name: 'Commentary', background: 'card', padding: { x: 30, top: 16, bottom: 18 }, gap: 8 },
      [
        slot =>
          row(slot, { gap: 14 }, [
            grow(slot => text(slot, '现场解说', { style: 'label', color: palette.accent })),
            slot => (speedButton = button(slot, `倍速 ×${controls.speed}`, stepSpeed, small)),
            slot => button(slot, '跳过演出', () => skip(slot), { ...small, enabled: !!playback?.round }),
          ]),
        divider(),
        grow(slot => {
          // The log gets the whole list at each refresh, not just the line that is new.
          const showLines = commentaryLog(slot, listCommentary(edition));
          this.refreshers.push(() => showLines(listCommentary(edition)));
        }),
      ],
    );
  }

  /**
   * Lays out three seats whatever the number of members, so a shorter list ends in empty seats.
   */
  private roster(parent: GameNode): void {
    const members = listRepresentatives(this.venue.edition);
    column(parent, { name: 'Roster', background: 'section', padding: { x: 22, y: 12 }, gap: 4 }, [
      slot => text(slot, '本宗出战代表', { style: 'caption', bold: true, color: palette.accent }),
      slot =>
        row(
          slot,
          { gap: 12, height: 80 },
          SEATS.map(seat => grow(slot => this.seat(slot, seat, members[seat]))),
        ),
    ]);
  }

  private seat(parent: GameNode, seat: number, member: KunlunMemberSnapshot | undefined): void {
    // Need not follow the cursor, because the next round comes with a new page.
    const isOnStage = seat === this.playback?.round?.slot;
    const background = isOnStage ? wash(palette.jade, 0.2) : wash(palette.gold, 0.1);
    const node = row(parent, { name: `Seat_${seat}`, gap: 8, padding: { x: 8 }, background }, [
      member ? slot => snapshotPortrait(slot, member, 68) : spacer(8),
      grow(slot =>
        text(slot, member?.name ?? '空席', {
          style: 'detail',
          color: member ? palette.ink : palette.inkSoft,
        }),
      ),
      fixed(36, slot =>
        this.follow(text(slot, '', { style: 'label', align: 'center' }), () => this.describeSeat(seat)),
      ),
    ]);
    if (member) onTap(node, () => showPerson(this.venue, member));
  }

  /**
   * Looks for a finished round first. Once the current round is done its seat is among the
   * revealed ones, and must show the result instead of the sign for fighting.
   */
  private describeSeat(seat: number): [string, Color] {
    const played = this.playback?.revealedRounds.find(({ slot }) => slot === seat);
    if (played) return played.winner === 'left' ? ['胜', palette.jade] : ['负', palette.cinnabar];
    return [seat === this.playback?.round?.slot ? '战' : '—', palette.inkSoft];
  }

  /**
   * Chosen once for the page, so it changes when the venue draws again. In an opened edition a
   * missing playback means that preparation is running or has to be tried again. A playback
   * without a match counts as being at its last one, so its button leads to the results.
   */
  private mainButton(parent: GameNode): void {
    const { playback } = this;
    const waiting = (caption: string) =>
      button(parent, caption, () => tip(parent, getBanner(this.venue.edition)), { enabled: false });
    if (!this.venue.edition.opened) waiting('等待开幕');
    else if (playback)
      button(parent, playback.isLastMatch ? '继续 · 查看结果' : '继续观赛', () => this.controls.advance());
    else if (KunlunTournamentService.isPreparing()) waiting('正在准备…');
    else button(parent, '重试准备', () => void KunlunTournamentService.prepareCompetition());
  }
}
