/*
 * Builds the page shown when the sect's tournament is over: placement, key facts, representatives
 * with their gains, rewards, and the state of the journey home. Most of it is read from the
 * playback's competition and the edition at build time, and the helpers only format these values.
 * Taps lead on to the person, reward and schedule dialogs. Two actions change the game: retrying
 * failed rewards and setting off for home, both through the tournament service.
 */
import { succeededOrToast } from '../../../../core/log/succeededOrToast';
import { GameNode } from '../../../../engine';
import {
  type Build,
  button,
  column,
  divider,
  grow,
  onTap,
  palette,
  picture,
  row,
  ruledHeading,
  tag,
  text,
} from '../../../../ui';
import { kunlunPlacementName } from '../../competition/bracket';
import type { KunlunEdition, KunlunMemberSnapshot } from '../../KunlunEdition';
import { areRewardsSettled, isHome, isReturning } from '../../KunlunRules';
import { KUNLUN_BRACKET_SIZE, KUNLUN_PLAYER_ID } from '../../KunlunTable';
import { KunlunTournamentService } from '../../KunlunTournamentService';
import { kunlunRewardSkillName } from '../../rewards/KunlunRewardRules';
import { SKILL_CAP_REASON } from '../../rewards/settlement';
import { summit } from './arena/Arena';
import { ArenaEffects } from './arena/effects';
import { showPerson, snapshotPortrait } from './dialogs/personCard';
import { showRewardDetails } from './dialogs/rewardDetails';
import { showSchedule } from './dialogs/schedule';
import type { KunlunVenueHost } from './KunlunVenueHost';
import { type Playback, SEATS } from './Playback';
import { KUNLUN_PLAYER_CREST_ART, listRepresentatives, type Venue } from './Venue';

/**
 * The plate previews this many grants. The remainder is only counted in the hint and listed in the
 * reward dialog.
 */
const GRANTS_SHOWN = 2;

/**
 * One card is built for each entry of `SEATS`, not for each member, so a short team leaves
 * `members[index]` undefined and the row keeps its full set of columns.
 */
export function resultsPage(parent: GameNode, venue: Venue, playback: Playback, host: KunlunVenueHost): void {
  const { edition } = venue;
  const { placement } = playback.competition;
  const members = listRepresentatives(edition);
  const [status, detail] = describeReturn(edition);
  column(parent, { name: 'Results', gap: 12 }, [
    grow(slot => placing(slot, playback)),
    slot => facts(slot, playback),
    slot => ruledHeading(slot, '本宗出战代表'),
    slot =>
      row(
        slot,
        { gap: 14, height: 250 },
        SEATS.map(index => grow(slot => seat(slot, venue, placement, members[index]))),
      ),
    slot => rewards(slot, venue, placement),
    slot =>
      column(slot, {}, [
        slot => text(slot, status, { style: 'label', color: palette.jade }),
        slot => text(slot, detail, { style: 'caption' }),
      ]),
    slot =>
      row(slot, { gap: 24 }, [
        grow(slot => button(slot, '本届对阵图', () => showSchedule(venue), { kind: 'plain' })),
        grow(slot => returnButton(slot, edition, host)),
      ]),
  ]);
}

/** The placement on a plaque before the summit, in a rain of petals for the champion. */
function placing(parent: GameNode, playback: Playback): void {
  const { placement } = playback.competition;
  // Placement carries three meanings: 0 is absence, a value above the bracket size is elimination
  // in the qualifying, and the rest are places reached in the bracket.
  const note =
    placement > KUNLUN_BRACKET_SIZE
      ? '预选未晋级 · 本宗比赛已结束'
      : placement === 0
        ? '本宗缺席本届大会'
        : '本宗赛程已完成';
  const color = placement === 1 ? palette.accent : palette.jade;
  // The plaque is laid out inside the node that `summit` returns, at the bottom of the scene, and
  // the petals are attached to the same node.
  const ground = summit(parent, parent.width, parent.height);
  column(ground, { justify: 'end', padding: { x: 120, bottom: 26 } }, [
    slot =>
      row(slot, { background: 'card', padding: { x: 30, y: 20 }, gap: 16 }, [
        slot =>
          column(slot, { width: 170, gap: 4 }, [
            slot => picture(slot, KUNLUN_PLAYER_CREST_ART, { width: 110, height: 110 }),
            slot =>
              text(slot, playback.getTeam(KUNLUN_PLAYER_ID)?.name ?? '本宗', { style: 'detail', bold: true }),
          ]),
        divider(),
        grow(slot =>
          column(slot, {}, [
            slot => text(slot, '本宗成绩', { style: 'caption', bold: true, color: palette.accent }),
            slot => text(slot, kunlunPlacementName(placement), { style: 'title', size: 68, color }),
            slot => text(slot, note, { style: 'caption' }),
          ]),
        ),
      ]),
  ]);
  if (placement === 1) new ArenaEffects(ground.addChild(new GameNode('Petals'))).petals(parent);
}

/**
 * The middle fact depends on the format. A qualifying rank exists only if there was a qualifying
 * round, so otherwise the number of bracket wins takes its place.
 */
function facts(parent: GameNode, playback: Playback): void {
  const { teams, championId } = playback.competition;
  // `sectMatches` also holds lost matches, so the winner has to be compared. Two wins and one loss
  // give 2.
  const wins = playback.sectMatches.filter(({ winnerId }) => winnerId === KUNLUN_PLAYER_ID).length;
  const fact = (name: string, value: string) =>
    grow(slot =>
      column(slot, {}, [
        slot => text(slot, name, { style: 'caption' }),
        slot => text(slot, value, { style: 'heading', color: palette.jade }),
      ]),
    );
  row(parent, { name: 'Facts', background: 'section', padding: 14, gap: 10 }, [
    fact('参赛宗门', `${teams.length}宗`),
    divider(),
    playback.hadQualifying
      ? fact('预选名次', `第${playback.qualifyingRank}名`)
      : fact('淘汰赛胜场', `${wins}场`),
    divider(),
    fact('本届冠军', playback.getTeam(championId)?.name ?? '暂无'),
  ]);
}

/**
 * A seat without a member gets a plain label and no tap handlers, since there is no person or
 * reward to open.
 */
function seat(
  parent: GameNode,
  venue: Venue,
  placement: number,
  member: KunlunMemberSnapshot | undefined,
): void {
  const items: Build[] = member
    ? [
        slot => onTap(snapshotPortrait(slot, member, 132), () => showPerson(venue, member)),
        slot => text(slot, member.name, { style: 'label' }),
        slot =>
          onTap(tag(slot, describeGain(venue.edition, placement, member), palette.jade), () =>
            showRewardDetails(venue),
          ),
      ]
    : [slot => text(slot, '空席', { color: palette.inkSoft })];
  column(parent, { name: 'Seat', background: 'card', justify: 'center', padding: { x: 14 }, gap: 4 }, items);
}

/**
 * The states are told apart in order: not granted yet, granted without any gain, and a real gain.
 * Only the middle one looks at the reason, so a gain that the cap cut down to 2 still reads ＋2.
 */
function describeGain(edition: KunlunEdition, placement: number, { id }: KunlunMemberSnapshot): string {
  // Rewards are matched by member id, because their order need not follow the seats.
  const reward = edition.rewards?.members.find(({ memberId }) => memberId === id);
  if (!reward?.granted) return placement === 0 ? '未出赛' : '奖励待结算';
  if (reward.reason && reward.actualGain === 0)
    return reward.reason === SKILL_CAP_REASON ? '专长已达上限' : '未发放';
  return `${kunlunRewardSkillName(edition)}＋${reward.actualGain}`;
}

/**
 * The plate has two modes. With a reward error, the status turns red and a tap retries the
 * granting. Without one, a tap opens the details.
 */
function rewards(parent: GameNode, venue: Venue, placement: number): void {
  const { grants = [], settledAtMonth } = venue.edition.rewards ?? {};
  const error = KunlunTournamentService.getRewardError();
  const progress = settledAtMonth === undefined ? '奖励正在结算' : '专长奖励已发放 · 各代表提升见上方';
  // The error comes first, so a failure is visible whatever the placement. An absent sect is told
  // that it has no rewards instead of that they are being settled.
  const status = error || (placement === 0 ? '本宗未出赛，无参赛奖励' : progress);
  // The fallback needs `||`, because joining an empty list gives an empty string, which `??` would
  // keep. The numbers are `grantedCount`, what has been handed out so far, so an outstanding grant
  // shows ×0.
  const goods =
    grants
      .slice(0, GRANTS_SHOWN)
      .map(({ name, grantedCount = 0 }) => `${name}×${grantedCount}`)
      .join(' · ') || (placement > KUNLUN_BRACKET_SIZE ? '本届未晋级八强，无物品奖励' : '暂无物品奖励');
  // With 3 grants, two are named above and this line gives the total of 3, not the remaining 1.
  const hint =
    grants.length > GRANTS_SHOWN
      ? `共${grants.length}项物品 / 典籍 · 点击查看全部`
      : '点击查看奖励明细与规则';
  const plate = column(parent, { name: 'Rewards', background: 'card', padding: { x: 30, y: 18 }, gap: 4 }, [
    slot => ruledHeading(slot, '本届奖励'),
    slot => text(slot, status, { style: 'detail', color: error ? palette.cinnabar : palette.jade }),
    slot => text(slot, goods, { style: 'label' }),
    slot => text(slot, error ? '点击重试奖励发放' : hint, { style: 'caption', color: palette.accent }),
  ]);
  // Uses the `error` read when the plate was built, so the tap does what the hint on the plate
  // says.
  onTap(plate, () => (error ? KunlunTournamentService.retryRewards() : showRewardDetails(venue)));
}

/**
 * Being home is tested before returning, in the same order as in `returnButton`, so that text and
 * button describe the same phase. Arrival alone does not end the affair: while rewards are
 * unsettled, the detail says that it is kept.
 */
function describeReturn(edition: KunlunEdition): [status: string, detail: string] {
  if (isHome(edition)) {
    return [
      edition.isPartyLost ? '代表队无人返宗' : '代表队已抵达宗门',
      areRewardsSettled(edition)
        ? '赛果已查看、奖励已结算 · 本届事务已结束'
        : '奖励尚未结算 · 本届事务暂时保留',
    ];
  }
  if (isReturning(edition)) {
    const months = KunlunTournamentService.getRemainingTravelMonths(edition);
    return ['代表队正在返宗途中', `预计${months}个月后抵达 · 途中保持外出状态`];
  }
  return ['赛事已毕 · 代表队待返宗', '启程后沿赴会路线返宗，抵达后恢复宗门活动'];
}

function returnButton(parent: GameNode, edition: KunlunEdition, host: KunlunVenueHost): void {
  // The `&&` closes the host only after a successful departure. After a refusal the page stays
  // open, so the player can try again.
  const setOff = () => succeededOrToast(KunlunTournamentService.returnHome()) && host.close();
  if (isHome(edition)) button(parent, '返回', () => host.close());
  else if (isReturning(edition)) button(parent, '查看归途', () => host.viewJourney());
  else button(parent, '启程返宗', setOff);
}
