/*
 * Builds the pages for a party that is training in the realm and for one that has finished. Both
 * go through journeyPage, which supplies the tabs, the landscape, the scrolling middle and the
 * buttons, and both list rewards with rewardRow. The training page reads the rewards stored on the
 * party as a forecast, while the result page takes only those already applied. Nothing is changed
 * here; the buttons and links only lead to other pages, cards or the map.
 */
import { clamp } from '../../../base/rounding';
import { DAYS_PER_MONTH } from '../../../core/time/calendar';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { type MemberRowStyle, memberRow } from '../../../members/screens/memberRow';
import {
  buttonRow,
  card,
  factRow,
  grow,
  type Item,
  onTap,
  palette,
  progressBar,
  type RowButton,
  row,
  scrollColumn,
  tabs,
  tag,
} from '../../../ui';
import type { SecretRealmTrainingReward } from '../SecretRealm';
import {
  listAppliedRewards,
  SECRET_REALM_NOTICE_MONTHS,
  SECRET_REALM_TRAINING_MONTHS,
  secretRealmDate,
} from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import type { PartyScreen } from './RealmScreen';
import {
  caption,
  cornerNote,
  heading,
  inscribedTitle,
  inscription,
  landscape,
  line,
  lineUp,
  link,
  locateButton,
  remark,
} from './realmPieces';
import { describePartyState, findNextOpening, formatTeamPower } from './realmTexts';

/**
 * The ids are page names passed straight to the screen's go, so they have to match its pages.
 */
const JOURNEY_TABS = [
  { id: 'journey', label: '本轮历程' },
  { id: 'history', label: '历史记录' },
] as const;

/**
 * The vertical mottos at the left and right edge of the landscape, in that order.
 */
const COUPLET = ['灵泉淬体', '仙缘自生'];

/**
 * The tab is fixed to 'journey' because both callers are phases of that one page. Only the items
 * scroll, so the buttons stay in reach.
 */
function journeyPage(
  screen: PartyScreen,
  inscriptions: readonly Item[],
  items: readonly Item[],
  buttons: readonly RowButton[],
): Item[] {
  const place = `${screen.realm.name} · ${screen.attributeName}洗练`;
  return [
    slot => tabs(slot, JOURNEY_TABS, 'journey', screen.go),
    slot => onTap(cornerNote(landscape(slot, screen, inscriptions, COUPLET), place, 'right'), screen.locate),
    grow(slot => scrollColumn(slot, { gap: 10 }, items)),
    slot => buttonRow(slot, buttons),
  ];
}

/** A reward keeps its name and figures when its member's record is gone. */
function rewardRow(
  parent: GameNode,
  screen: PartyScreen,
  { memberId, memberName }: SecretRealmTrainingReward,
  whenMissing: string,
  style: MemberRowStyle,
): void {
  // Looked up by id among the party's members. If the record is gone the row is drawn with null,
  // shows the given text in place of the realm and can't be tapped.
  const member = Realms.getMembers(screen.party).find(({ id }) => id === memberId) ?? null;
  memberRow(parent, member, {
    ...style,
    title: memberName,
    detail: `${member ? getRealmName(member.realm) : whenMissing} · ${style.detail}`,
    onTap: member ? () => screen.showMember(member) : undefined,
  });
}

/**
 * Before entrants are chosen entrantIds is undefined, and everyone counts as a guard.
 */
function isEntrant({ party }: PartyScreen, { id }: DiscipleRecord): boolean {
  return party.entrantIds?.includes(id) ?? false;
}

// Training

function listGuards(screen: PartyScreen): Item[] {
  const { realm, party, attributeName } = screen;
  // Everyone in the party who isn't an entrant. If all went in, the card shows a sentence instead
  // of an empty row of portraits.
  const guards = Realms.getMembers(party).filter(member => !isEntrant(screen, member));
  const figures = lineUp(screen, guards, member => [
    caption(getRealmName(member.realm)),
    caption(`战力${formatTeamPower([member])}`),
    caption(`${attributeName}${member[realm.attribute]}`),
  ]);
  return [
    heading(
      `入口等候 · ${guards.length}人`,
      link('查看队伍 ›', () => screen.showParty(party)),
    ),
    slot => card(slot, { align: 'center' }, [guards.length > 0 ? figures : line('本轮赴会成员均已入境')]),
    caption('未入境成员留守入口，待同门出境'),
  ];
}

export function trainingPage(screen: PartyScreen): Item[] {
  const { opening, party, attributeName, now } = screen;
  // Without an end of training, now stands in for it, which makes the progress below 1 and not
  // NaN.
  const { rewards = [], trainingEndsAt: end = now } = party;
  // The share of the training that has passed, worked back from its end. If 2 months were left of
  // 8, it would be 1 - 2 / 8 = 0.75. The clamp covers times before the start and after the end.
  const progress = clamp(1 - (end - now) / SECRET_REALM_TRAINING_MONTHS, 0, 1);
  // The length in days, used only for the count on the landscape. It is multiplied by the progress
  // and rounded down, so the full number appears only when training is over.
  const days = SECRET_REALM_TRAINING_MONTHS * DAYS_PER_MONTH;
  // The start isn't stored but worked back from the end. It is never put before the opening, as
  // nobody can enter earlier.
  const enteredAt = Math.max(opening.opensAt, end - SECRET_REALM_TRAINING_MONTHS);
  // While training lasts, only the value before is shown as fact and the gain as expected.
  const entrantRow = (reward: SecretRealmTrainingReward) => (slot: GameNode) =>
    rewardRow(slot, screen, reward, '成员资料暂不可用', {
      detail: `${attributeName} ${reward.before}`,
      tag: null,
      columns: [`预计提升 ${reward.gain} 点${attributeName}`],
      trailing: remark('灵泉洗练', palette.jade, '当前修炼状态'),
    });
  // Three steps in order of time: arrival, entry and the expected return. The last is in a softer
  // colour, being still to come.
  const log = [
    line(`${secretRealmDate(party.arrivesAt)} · 队伍抵达秘境`, { style: 'detail' }),
    line(`${secretRealmDate(enteredAt)} · ${rewards.length}位成员入境修炼`, { style: 'detail' }),
    line(`预计${secretRealmDate(end)} · 洗练完成，全队返宗`, { style: 'detail', color: palette.inkSoft }),
  ];
  return journeyPage(
    screen,
    [
      inscribedTitle(`${attributeName}洗练`),
      inscription(`境内修炼中 · ${Math.floor(days * progress)} / ${days}天`),
      slot => progressBar(slot, progress, { color: palette.goldBright }),
      inscription(`预计${secretRealmDate(end)}出境`),
    ],
    [
      heading(`入境成员 · ${rewards.length}人`),
      ...rewards.map(entrantRow),
      heading('境内历程'),
      slot => card(slot, { gap: 6 }, log),
      ...listGuards(screen),
    ],
    [locateButton(screen), { label: '查看队伍', run: () => screen.showParty(party) }],
  );
}

// Result

function describeReturn({ party }: PartyScreen): string {
  // Falls from the settled to the vague: back home, on the way with a date, or just the name of
  // the state.
  const { state, returnStartedAt, travelMonths } = party;
  if (state === 'returned') return '本轮秘境历程已经结束';
  // Compared with undefined because 0 is a valid time.
  if (returnStartedAt === undefined) return describePartyState(party);
  // The travel time is added to the start of the return, so a party leaving at 120 with 4 months
  // to go is expected at 124.
  return `预计${secretRealmDate(returnStartedAt + travelMonths)}抵达宗门`;
}

/**
 * The count of trained members is passed in, so that it agrees with the rewards listed above it on
 * the page.
 */
function listHomecoming(screen: PartyScreen, trainedCount: number): Item[] {
  const members = Realms.getMembers(screen.party);
  const { state, isLost } = screen.party;
  const isHome = state === 'returned';
  // Being lost outranks being home, so a lost party never reads as returned even when its state
  // says so.
  const fate = isLost ? '陨落' : isHome ? '已返宗' : '结伴返宗';
  const describeRole = (member: DiscipleRecord) =>
    isEntrant(screen, member)
      ? line('入境洗练', { style: 'caption', color: palette.jade })
      : caption('洞外护道');
  return [
    heading(isHome ? `队伍${fate}` : '返宗队伍', caption(describeReturn(screen))),
    slot =>
      card(slot, { align: 'center' }, [
        line(`${members.length}人${fate} · ${trainedCount}人完成洗练`),
        lineUp(screen, members, member => [describeRole(member)]),
      ]),
  ];
}

/**
 * Looks ahead for the realm, not for the party: the next opening and its notice if there is one,
 * otherwise when the realm vanishes or vanished.
 */
function listOutlook(screen: PartyScreen): Item[] {
  const { expiresAt } = screen.realm;
  const next = findNextOpening(screen);
  // Matters only when no opening follows. It then tells a realm already gone from one that remains
  // without opening again.
  const hasExpired = screen.now >= expiresAt;
  const date = (name: string, time: number) => (slot: GameNode) =>
    factRow(slot, { name, value: secretRealmDate(time) });
  const status = next ? '秘境暂时隐没' : hasExpired ? '秘境已消散' : '存续期内暂无后续开启';
  // The notice date is worked back from the opening by the notice period.
  const dates = next
    ? [date('再次开启', next.opensAt), date('提前通知', next.opensAt - SECRET_REALM_NOTICE_MONTHS)]
    : [date(hasExpired ? '消散时间' : '预计消散', expiresAt)];
  return [
    heading(
      '下次开启预告',
      link('详情 ›', () => screen.go('details')),
    ),
    slot => card(slot, { gap: 0, align: 'center' }, [line(status, { style: 'label' }), ...dates]),
  ];
}

export function resultPage(screen: PartyScreen): Item[] {
  const { party, attributeName } = screen;
  // Only rewards that have taken effect count, so the heading, the rows, the total and the number
  // trained all rest on the same list.
  const rewards = listAppliedRewards(party);
  // Starts from 0, so a party without applied rewards shows +0 and doesn't fail on an empty list.
  const total = rewards.reduce((sum, { gain }) => sum + gain, 0);
  // Uses the stored values before and after, not the member's present attribute, which may have
  // changed since.
  const gainRow = (reward: SecretRealmTrainingReward) => (slot: GameNode) =>
    rewardRow(slot, screen, reward, '洗练已完成', {
      detail: `${attributeName}洗练`,
      trailing: slot =>
        row(slot, { gap: 30 }, [
          line(`${reward.before} → ${reward.after}`, { style: 'heading' }),
          slot => tag(slot, `永久 +${reward.gain}`, palette.jade),
        ]),
    });
  return journeyPage(
    screen,
    [inscribedTitle('洗炼完成'), inscription(`${rewards.length}位成员已获永久${attributeName}提升`)],
    [
      heading(
        '本轮洗练收获',
        line(`${attributeName}累计 +${total}`, { style: 'label', color: palette.jade }),
      ),
      ...rewards.map(gainRow),
      ...listHomecoming(screen, rewards.length),
      ...listOutlook(screen),
    ],
    [
      { label: '修炼记事', kind: 'plain', run: () => screen.go('history') },
      { label: '队伍详情', run: () => screen.showParty(party) },
    ],
  );
}
