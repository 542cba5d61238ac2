/*
 * Builds the items of the three tabs that present a realm: its details, the parties of the current
 * round, and the rounds so far. Each exported function takes a RealmScreen and hands its own items
 * to tabPage, which puts the same tabs and landscape above them and the same two buttons below.
 * What is shown is worked out anew from the screen on each call, and nothing is kept here between
 * calls. The game is changed or another page opened only from the callbacks of buttons, links and
 * portraits.
 */
import { MONTHS_PER_YEAR } from '../../../core/time/calendar';
import type { GameNode } from '../../../engine';
import { getRealmName } from '../../../members/DiscipleTypes';
import { isFallen } from '../../../members/membership';
import {
  buttonRow,
  column,
  factTable,
  grow,
  type Item,
  palette,
  pickerRowGround,
  type RowButton,
  row,
  scrollColumn,
  spacer,
  tag,
  windowedList,
} from '../../../ui';
import { describeLateArrival, findLateArrival } from '../arrival';
import type { SecretRealmOpening, SecretRealmParty } from '../SecretRealm';
import {
  getPlayerParty,
  isPlayerParty,
  listAppliedRewards,
  SECRET_REALM_MEMBER_LIMIT,
  SECRET_REALM_NOTICE_MONTHS,
  secretRealmDate,
} from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import type { RealmScreen } from './RealmScreen';
import {
  caption,
  detailTabs,
  dispatchButton,
  entryRulesCard,
  growthLandscape,
  heading,
  line,
  link,
  locateButton,
  rulesCard,
  tappablePortrait,
} from './realmPieces';
import {
  describePartyState,
  findNextOpening,
  formatTeamPower,
  formatWait,
  getOrderedParties,
  NO_PARTY,
  partyRankingText,
} from './realmTexts';

/**
 * windowedList is told one height for every row, so this has to hold all three lines of partyRow,
 * with the 76-wide portraits and two gaps of 8. Change it together with them.
 */
const PARTY_ROW_HEIGHT = 196;
const HISTORY_ROW_HEIGHT = 132;

/**
 * The order of the checks decides which action wins. A failed evaluation comes first, even if the
 * player has a party, and offers a retry. Without a party the button leads to dispatching, or is
 * disabled under the label given here when dispatching is refused.
 */
function getMainButton(screen: RealmScreen): RowButton {
  const { realm, opening, party, go } = screen;
  if (opening.evaluationError) return { label: '重试比武', run: () => Realms.retryEvaluation(realm.id) };
  if (!party) return dispatchButton(screen, '等待开启');
  // Only a party in the state 'choosing' has entrants to pick. In every other state the button
  // leads to the journey.
  return { label: '查看队伍', run: () => go(party.state === 'choosing' ? 'entry' : 'journey') };
}

function tabPage(screen: RealmScreen, items: readonly Item[]): Item[] {
  return [
    slot => detailTabs(slot, screen),
    slot => growthLandscape(slot, screen),
    ...items,
    slot => buttonRow(slot, [locateButton(screen), getMainButton(screen)]),
  ];
}

// Details

function describeCountdown(screen: RealmScreen): [status: string, title: string, countdown: string] {
  // The checks run from the most final state to the least: expired, open now, then waiting. With
  // now at 100 and opensAt at 90, an opening that isn't closed reads as open, while a closed one
  // falls through to the search for the first opening after 100.
  const { realm, opening, now } = screen;
  // Has to come before the test for an open round, or a realm past its end could still read as
  // open.
  if (now >= realm.expiresAt) return ['秘境消散', '此境机缘已尽', '尘缘已尽'];
  if (now >= opening.opensAt && !opening.closed) return ['灵门已启', '本轮秘境已开启', '静候仙缘'];
  const next = findNextOpening(screen);
  if (!next) return ['灵门已闭', '存续期内暂无后续开启', '尘缘已尽'];
  const wait = formatWait(screen, next.opensAt);
  // Openings count from 1, so index 1 is the realm's very first and gets its own wording.
  return next.index === 1 ? ['现世预告', '首次开启倒计时', wait] : ['开启预告', '下次开启倒计时', wait];
}

/**
 * Takes the three texts in the order describeCountdown returns them: tag, title, then the
 * countdown or its substitute.
 */
function countdownStrip(parent: GameNode, screen: RealmScreen): void {
  const [status, title, countdown] = describeCountdown(screen);
  row(parent, { height: 116, padding: { x: 36 }, gap: 20, background: 'section' }, [
    slot => tag(slot, status, palette.jade),
    grow(line(title)),
    line(countdown, { style: 'title', color: palette.cinnabar }),
  ]);
}

/**
 * Reads the first opening without a check, so a realm has to hold at least one. The lifespan is
 * the span between appearing and expiring in months, turned into years and rounded to the nearest
 * whole one.
 */
function realmFacts(parent: GameNode, { realm, ceiling }: RealmScreen): void {
  factTable(parent, [
    { name: '入境条件', value: `最高${getRealmName(ceiling)}` },
    { name: '首次开启', value: secretRealmDate(realm.openings[0].opensAt) },
    { name: '秘境存续', value: `${Math.round((realm.expiresAt - realm.appearedAt) / MONTHS_PER_YEAR)}年` },
    { name: '预计消散', value: secretRealmDate(realm.expiresAt) },
    { name: '开启间隔', value: '30～50年' },
    { name: '提前通知', value: `${SECRET_REALM_NOTICE_MONTHS}个月` },
  ]);
}

/**
 * Only an explicit false means out of range. While playerInRange is undefined the text goes on to
 * the party, or to the notice that none was sent.
 */
function describeAttendance({ opening, party }: RealmScreen): string {
  if (opening.playerInRange === false) return '本宗不在本轮赴会范围内';
  return party ? `${party.memberIds.length}人已派遣 · ${describePartyState(party)}` : NO_PARTY;
}

export function detailsPage(screen: RealmScreen): Item[] {
  // The opening's own level takes precedence. Until it has one, the sect's level when the realm
  // appeared stands in.
  const level = screen.opening.playerSectLevel ?? screen.realm.sectLevelAtAppearance;
  // Without a late arrival the last item below is a falsy value instead of a line, which the item
  // lists accept as nothing to draw.
  const lateArrival = findLateArrival(screen);
  const attendance = [
    '附近20格内的合格宗门',
    `本宗${level}阶 · 同级与低一级宗门参与`,
    '每轮有10%概率允许高一级宗门参与',
  ];
  // Only the cards scroll. The attendance and the late arrival warning stand outside the scroll
  // column, so they stay in view above the buttons.
  return tabPage(screen, [
    grow(slot =>
      scrollColumn(slot, { gap: 14 }, [
        slot => countdownStrip(slot, screen),
        slot => realmFacts(slot, screen),
        rulesCard('本轮赴会规则', attendance, index => `${index + 1}`),
        entryRulesCard(),
      ]),
    ),
    line(describeAttendance(screen), { style: 'label', color: palette.jade }),
    lateArrival && line(describeLateArrival(lateArrival), { style: 'label', color: palette.cinnabar }),
  ]);
}

// Parties

function listRow(parent: GameNode, isOwn: boolean, lines: readonly (readonly Item[])[]): void {
  column(
    parent,
    { padding: { x: 26 }, gap: 8, justify: 'center', background: pickerRowGround(isOwn, false) },
    lines.map(items => slot => row(slot, { gap: 12 }, items)),
  );
}

/**
 * The row has two forms, chosen by whether the party has slots. With slots it shows their number
 * and the ranking; without, or with 0, it shows the party's state and when it is expected to
 * arrive.
 */
function partyRow(parent: GameNode, screen: RealmScreen, party: SecretRealmParty): void {
  const { name, memberIds, slots, arrivesAt } = party;
  // Fallen members are left out of the total power only. They still count in the number beside the
  // name, which comes from memberIds, and can still appear among the portraits.
  const members = Realms.getMembers(party);
  listRow(parent, isPlayerParty(party), [
    [
      grow(line(`${name} · ${memberIds.length}人`, { style: 'label' })),
      slot =>
        tag(slot, slots ? `${slots}个名额` : describePartyState(party), slots ? palette.jade : undefined),
    ],
    [
      grow(caption(`总战力 ${formatTeamPower(members.filter(member => !isFallen(member)))}`)),
      caption(slots ? partyRankingText(party) : `预计抵达：${secretRealmDate(arrivesAt)}`),
    ],
    [
      ...members.slice(0, SECRET_REALM_MEMBER_LIMIT).map(member => tappablePortrait(screen, member, 76)),
      spacer(),
      link('查看队伍 ›', () => screen.showParty(party)),
    ],
  ]);
}

export function partiesPage(screen: RealmScreen): Item[] {
  // totalSlots defaults to 0 for an opening that has none yet. The caption names it only once a
  // rankingVersion is set.
  const { participantsReady, rankingVersion, totalSlots = 0 } = screen.opening;
  const parties = getOrderedParties(screen.opening);
  return tabPage(screen, [
    heading(`本轮赴会宗门 · 共${parties.length}宗`),
    grow(slot =>
      windowedList(slot, {
        count: parties.length,
        rowHeight: PARTY_ROW_HEIGHT,
        // Cells are drawn by index from the list ordered above, so count and lookup have to use
        // the same array.
        drawCell: (cell, index) => partyRow(cell, screen, parties[index]),
        emptyText:
          participantsReady === false ? '正在准备附近宗门的赴会名册……' : '预告后，符合条件的宗门将前来赴会。',
      }),
    ),
    caption(rankingVersion ? `真实比武排名 · 本轮共${totalSlots}个名额` : '只统计本轮实际派出的队伍'),
  ]);
}

// History

function describeOutcome({ attributeName }: RealmScreen, opening: SecretRealmOpening): string {
  // Works from the most telling fact down: no party, applied gains, the party's summary, then its
  // state. Two members with gains of 3 and 2 are joined into one line, as "name +3、name +2" after
  // the attribute.
  const party = getPlayerParty(opening);
  // Without a party, an evaluated round was missed, while one not yet evaluated is still being
  // prepared.
  if (!party) return opening.evaluated ? '本宗未参与' : '开启准备中';
  const gains = listAppliedRewards(party).map(({ memberName, gain }) => `${memberName} +${gain}`);
  if (gains.length > 0) return `${attributeName}提升：${gains.join('、')}`;
  // An empty summary also falls through to the state, which ?? would not do.
  return party.summary || describePartyState(party);
}

/**
 * Each row is about the player's own party, so the highlight for the own sect is turned off. The
 * link to the members appears only if there was a party.
 */
function historyRow(parent: GameNode, screen: RealmScreen, opening: SecretRealmOpening): void {
  const party = getPlayerParty(opening);
  listRow(parent, false, [
    [
      grow(line(`第${opening.index}轮 · ${secretRealmDate(opening.opensAt)}`, { style: 'label' })),
      party && link('成员资料 ›', () => screen.showParty(party)),
    ],
    [grow(line(describeOutcome(screen, opening), { style: 'detail', color: palette.inkSoft }))],
  ]);
}

export function historyPage(screen: RealmScreen): Item[] {
  // filter returns a new array, so reversing it leaves the realm's openings in their order, which
  // other code searches from the front. If rounds 1 and 2 have been announced and 3 has not, the
  // list shows 2, then 1.
  const openings = screen.realm.openings.filter(({ notified }) => notified).reverse();
  return tabPage(screen, [
    heading('秘境存续与本宗历程'),
    grow(slot =>
      windowedList(slot, {
        count: openings.length,
        rowHeight: HISTORY_ROW_HEIGHT,
        // The index refers to the reversed list, so row 0 is the last announced round.
        drawCell: (cell, index) => historyRow(cell, screen, openings[index]),
        emptyText: '尚无开启记录',
      }),
    ),
    caption(`固定机缘：${screen.attributeName} · 低值成员提升更多`),
  ]);
}
