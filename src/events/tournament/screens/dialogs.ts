/*
 * Opens the popups that belong to the seats and the departure: a picker for one seat, the details
 * of one member, and the sheet confirming that the team leaves. None of them changes the
 * invitation. The picker and the sheet close themselves and report through a callback, and the
 * panel then stores the list or starts the journey. Eligibility reasons, obstacles and the travel
 * plan are read on opening, and the picker checks a member again when one is tapped.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { formatDiscipleIdentity, getRealmName } from '../../../members/DiscipleTypes';
import { isDeparted } from '../../../members/membership';
import { MemberPicker } from '../../../members/screens/MemberPicker';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { buttonRow, divider, formatNumber, openColumnPopup, palette, text } from '../../../ui';
import type { KunlunCandidate } from '../candidates';
import { getKunlunTaskId, type KunlunInvitation } from '../KunlunRules';
import { KUNLUN_BRACKET_SIZE, KUNLUN_MAX_REPRESENTATIVES, KUNLUN_THEMES } from '../KunlunTable';
import { KunlunTournamentService } from '../KunlunTournamentService';
import { getEligibilityReason, listObstacles } from '../representatives';

const SHEET_WIDTH = 860;

/**
 * `seats` holds roster indices, while `seat` is a zero-based position in that list. A position at
 * or past its length means an empty seat.
 */
interface SeatChoice {
  readonly state: KunlunInvitation;
  readonly ranked: readonly KunlunCandidate[];
  readonly seats: readonly number[];
  readonly seat: number;
  /** Gets the new list, which never has gaps. */
  onChosen(seats: readonly number[]): void;
}

export function openSeatPicker(owner: GameNode, { state, ranked, seats, seat, onChosen }: SeatChoice): void {
  const { skillLabel } = KUNLUN_THEMES[state.kind];
  // True for a member who holds another seat. With seats 4,7 and position 0, member 7 is taken,
  // but 4 is not, being the occupant of this seat.
  const isTaken = ({ rosterIndex }: KunlunCandidate) =>
    seats.includes(rosterIndex) && seats[seat] !== rosterIndex;
  // Gives 0 for selectable, 1 for taken and 2 for ineligible, with ineligible winning over taken.
  // The number sorts the rows and also indexes their button labels, so both uses must keep the
  // same order.
  const getGroup = (candidate: KunlunCandidate) => (candidate.reason ? 2 : Number(isTaken(candidate)));
  // Sorts a copy, as the ranking is read-only. The sort is stable, so the incoming order by rank
  // survives within each group.
  const sorted = [...ranked].sort((a, b) => getGroup(a) - getGroup(b));
  // A Map keeps insertion order, so its keys serve as the sorted member list for the picker.
  const byMember = new Map(sorted.map(candidate => [candidate.member, candidate]));
  // Puts the occupant in this seat, or with no argument removes the seat. From 4,7,9 and position
  // 1, `fillSeat(5)` gives 4,5,9 and `fillSeat()` gives 4,9. From 4 alone and position 2,
  // `fillSeat(5)` gives 4,5: the slice ends early, so the newcomer moves up and no gap arises.
  const fillSeat = (...occupant: number[]) => {
    picker.close();
    onChosen([...seats.slice(0, seat), ...occupant, ...seats.slice(seat + 1)]);
  };
  const choose = (candidate: KunlunCandidate) => {
    // Asked afresh on the tap, because `candidate.reason` dates from the ranking and the member
    // may have changed since.
    const refusal = isDeparted(candidate.member) ? '成员已离宗' : getEligibilityReason(candidate.member);
    if (refusal) ToastCenter.show(refusal);
    else if (!isTaken(candidate)) fillSeat(candidate.rosterIndex);
  };
  const describe = (member: DiscipleRecord): MemberRowStyle => {
    // Cannot be missing, as the picker's members are exactly the keys of this map.
    const candidate = byMember.get(member)!;
    const group = getGroup(candidate);
    const realm = getRealmName(member.realm);
    return {
      detail: `${realm} · ${skillLabel} ${formatNumber(candidate.score)}`,
      reason: candidate.reason,
      isMarked: seats[seat] === candidate.rosterIndex,
      action: {
        label: ['选择', '已选', '不可选'][group],
        enabled: group === 0,
        run: () => choose(candidate),
      },
      onPortraitTap: () => ToastCenter.show(`${member.name} · ${formatDiscipleIdentity(member)} · ${realm}`),
    };
  };
  const picker = MemberPicker.open({
    owner,
    title: '选择出战代表',
    members: [...byMember.keys()],
    emptyText: '暂无在宗成员',
    describe,
    header: () => ['参赛须满16岁 · 不限境界', `可选优先 · 按${skillLabel}从高到低 · 已选及不可参赛者靠后`],
    closeLabel: '返回',
    // Disabled for a seat past the end of the list, where clearing would only return the same
    // list.
    buttons: () => [
      { name: 'ClearSeat', label: '清空本席', enabled: seat < seats.length, run: () => fillSeat() },
    ],
  });
}

export function openRepresentativeDetails(
  owner: GameNode,
  state: KunlunInvitation,
  member: DiscipleRecord,
): void {
  const reason = getEligibilityReason(member);
  // A representative of this tournament may be ineligible merely for having its task. Such a
  // reason is still shown, but in the favourable colour.
  const isBlocked = reason !== null && member.currentTask !== getKunlunTaskId(state);
  // Loyalty is rounded down, so 62.9 reads 62. Null becomes a dash, whereas zero is shown as 0.
  const facts = [
    `境界：${getRealmName(member.realm)}`,
    `年龄：${member.age}岁`,
    `归属感：${member.loyalty === null ? '--' : Math.floor(member.loyalty)}`,
  ];
  const popup = openColumnPopup(
    { owner, name: 'RepresentativeDetails', title: '代表资料', width: SHEET_WIDTH },
    [
      slot => memberPortrait(slot, member, 260),
      slot => text(slot, member.name, { style: 'title' }),
      slot => text(slot, formatDiscipleIdentity(member), { color: palette.accent }),
      divider(),
      ...facts.map(fact => (slot: GameNode) => text(slot, fact)),
      slot => text(slot, reason ?? '当前可报名参赛', { color: isBlocked ? palette.cinnabar : palette.jade }),
      slot => buttonRow(slot, [{ name: 'Cancel', label: '返回', kind: 'plain', run: () => popup.close() }]),
    ],
  );
}

/** The contests of an empty seat are lost, and the qualifying round, if there are enough sects for one, adds up scores. */
function warnOfEmptySeats({ kind, divisionLevel, rosterIndices }: KunlunInvitation): string[] {
  const count = rosterIndices.length;
  // A full team needs no warning, and the sect count isn't looked up.
  if (count === KUNLUN_MAX_REPRESENTATIVES) return [];
  // Exactly as many sects as the bracket holds means no qualifying round; it takes one more.
  const hasQualifying = KunlunTournamentService.getEligibleSectCount(divisionLevel) > KUNLUN_BRACKET_SIZE;
  const consequence = hasQualifying
    ? `预选比全队${KUNLUN_THEMES[kind].skillLabel}之和，较难出线`
    : '空席的场次直接判负';
  return [`只派${count}人，${consequence}`];
}

/** What speaks against leaving now with the registered team. */
function listConcerns(state: KunlunInvitation): string[] {
  // The advice to wait or replace someone follows only if there are obstacles. Concerns are shown
  // as warnings and don't disable the confirm button.
  const obstacles = listObstacles(state);
  const advice = obstacles.length > 0 ? ['须待代表空闲，或改派他人后启程'] : [];
  return [...obstacles, ...advice, ...warnOfEmptySeats(state)];
}

export function openDepartureSheet(owner: GameNode, state: KunlunInvitation, onConfirmed: () => void): void {
  // Decides the forecast, its colour and whether confirming is possible. A plan that fails shows
  // its reason and leaves only the way back.
  const plan = KunlunTournamentService.getTravelPlan();
  const forecast = plan.ok ? `赴会约需${plan.value.months}个月，抵达后通知入场` : plan.reason;
  const terms = [
    '确认后代表启程赶路，出战名单锁定。',
    '赴会期间不能参与宗门生产与修炼。',
    '开幕后会期一个月，结束后自动返宗。',
  ];
  // The sheet closes before the callback runs, because the callback may close the panel that owns
  // it.
  const confirm = () => {
    popup.close();
    onConfirmed();
  };
  const popup = openColumnPopup(
    { owner, name: 'DepartureSheet', title: '前往昆仑会场', width: SHEET_WIDTH, gap: 26 },
    [
      slot =>
        text(slot, `距开幕还有${KunlunTournamentService.getMonthsToOpening(state)}个月`, { style: 'title' }),
      slot => text(slot, forecast, { style: 'label', color: plan.ok ? palette.jade : palette.cinnabar }),
      ...listConcerns(state).map(
        concern => (slot: GameNode) => text(slot, concern, { color: palette.cinnabar, wrap: true }),
      ),
      divider(),
      slot => text(slot, terms.join('\n'), { wrap: true, lineHeight: 54 }),
      slot =>
        buttonRow(slot, [
          { name: 'Cancel', label: '暂不出发', kind: 'plain', run: () => popup.close() },
          { name: 'Confirm', label: '确认前往', enabled: plan.ok, run: confirm },
        ]),
    ],
  );
}
