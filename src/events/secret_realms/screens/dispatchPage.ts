/*
 * Builds the page on which the player picks a team and sends it to a realm. Every build derives a
 * plan from the selected ids, namely the members and their arrival, and the strip, the seats, the
 * refusal and the confirm button all read that one plan. Tapping a candidate changes the selection
 * through the screen. Confirming either shows the refusal or hands the ids to the dispatch
 * service, then moves on to the journey.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import { memberList } from '../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import {
  type Build,
  buttonRow,
  column,
  divider,
  grow,
  type Item,
  palette,
  portrait,
  row,
  summaryStrip,
} from '../../../ui';
import { type Arrival, describeLateArrival, findLateArrival, planArrival } from '../arrival';
import {
  canEnterSecretRealm,
  SECRET_REALM_MEMBER_LIMIT as LIMIT,
  secretRealmCeilingName,
  secretRealmGrowth,
} from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import type { RealmScreen } from './RealmScreen';
import { caption, growthLandscape, line, remark, tappablePortrait, toggleMember } from './realmPieces';
import { formatTeamPower, formatWait } from './realmTexts';

const SEAT_SIZE = 92;

/**
 * Made once per build and shared, so that the trip shown and the reason for refusing can't
 * disagree.
 */
interface Plan {
  /**
   * In the order of the member list, not in the order of choosing.
   */
  readonly team: readonly DiscipleRecord[];
  /** While nobody is chosen, that of the quickest team if even it comes too late. */
  readonly arrival: Arrival | null;
}

/**
 * Returns the first obstacle, or null if the team may leave. The order goes from what no choice
 * can mend, the realm refusing dispatch, to what depends on the team: empty, nobody able to enter,
 * too late.
 */
function findRefusal({ realm, ceiling }: RealmScreen, { team, arrival }: Plan): string | null {
  const reason = Realms.dispatchReason(realm);
  if (reason) return reason;
  // With nobody chosen, an arrival means that even the quickest team is late, so that is said
  // instead of asking for a choice that can't help.
  if (team.length === 0) return arrival ? describeLateArrival(arrival) : '请先选择赴会成员';
  // One member who can enter is enough. The others may go along as guards.
  if (!team.some(member => canEnterSecretRealm(member, ceiling))) return '至少需要一位符合境界限制的入境成员';
  // A missing arrival counts as too late here, since only a plan known to be on time passes.
  return arrival?.isOnTime ? null : '队伍无法在本轮开启前抵达';
}

function dispatch({ realm, selectedIds, go }: RealmScreen): void {
  // On failure the page stays as it is, with the selection kept and no message of departure.
  if (!succeededOrToast(TaskDispatchService.dispatchWorldSecretRealmExpedition(realm.id, selectedIds)))
    return;
  ToastCenter.show('队伍已出发，抵达后等待秘境开启');
  go('journey');
}

/**
 * Shows the wait, the journey and the verdict side by side. Without an arrival, which happens when
 * nobody is chosen and a team could still be on time, the last two ask for a choice.
 */
function tripStrip(parent: GameNode, screen: RealmScreen, { team, arrival }: Plan): void {
  const figure = (name: string, value: string, color: number = palette.ink) =>
    grow(slot => column(slot, { height: 0 }, [caption(name), line(value, { style: 'label', color })]));
  // Example: at 8 with an opening at 10.5 the wait is 2.5 months and reads as 3. A journey of 3
  // months is late, yet both figures would say 3, so the wait gets the prefix for "less than".
  const { now, opening } = screen;
  const isLate = arrival?.isOnTime === false;
  // The wait is rounded up, so it may read as long as a journey that takes longer.
  const isJustLate = isLate && arrival.months === Math.ceil(opening.opensAt - now);
  const status = isLate ? '无法及时抵达' : arrival ? '可按时抵达' : '请先选择成员';
  // Stays null without an arrival, which lets the strip fall back to its placeholder. The prefix
  // for "quickest" marks a figure that belongs to no chosen team.
  const months = arrival && `${team.length > 0 ? '' : '最快'}${arrival.months}个月`;
  row(parent, { height: 116, padding: { x: 22, y: 20 }, background: 'section' }, [
    figure('开启倒计时', `${isJustLate ? '不足' : ''}${formatWait(screen, opening.opensAt)}`),
    divider(),
    figure('预计行程', months ?? '待选队伍'),
    divider(),
    figure(`${secretRealmCeilingName(screen.ceiling)}可入`, status, isLate ? palette.cinnabar : palette.jade),
  ]);
}

/**
 * Draws LIMIT seats whatever the team's size, so the row keeps its shape: a team of 2 fills the
 * first two, and the rest show a plus.
 */
function seats(parent: GameNode, screen: RealmScreen, { team }: Plan): void {
  const emptySeat: Build = slot => portrait(slot, { name: '＋', path: null }, SEAT_SIZE);
  row(parent, { gap: 26, padding: { x: 20 } }, [
    grow(slot =>
      column(slot, { align: 'start' }, [
        line('已选成员', { style: 'label', color: palette.accent }),
        line(`${team.length} / ${LIMIT}`, { style: 'label' }),
      ]),
    ),
    ...Array.from({ length: LIMIT }, (_, seat) =>
      team[seat] ? tappablePortrait(screen, team[seat], SEAT_SIZE) : emptySeat,
    ),
  ]);
}

/**
 * The remark at the row's end names the first thing that applies: can't be sent, would come too
 * late, can only guard, or can enter with an expected gain.
 */
function describeCandidate(
  screen: RealmScreen,
  team: readonly DiscipleRecord[],
  member: DiscipleRecord,
): MemberRowStyle {
  const { realm, ceiling, attributeName } = screen;
  const reason = TaskDispatchService.getDispatchUnavailableReason(member);
  const value = member[realm.attribute];
  const getRemark = () => {
    if (reason) return remark('不可派遣', palette.cinnabar, '点击查看');
    // The arrival is planned for the team with this member added. The set keeps someone already
    // chosen from counting twice, which would also turn "alone" into "together".
    const party = [...new Set([...team, member])];
    const arrival = planArrival(screen, party);
    if (arrival && !arrival.isOnTime) {
      const company = party.length > 1 ? '同行' : '独行';
      return remark('来不及', palette.cinnabar, `${company}需${arrival.months}个月`);
    }
    // Failing this test is no bar to being chosen; such a member can still go as a guard.
    if (!canEnterSecretRealm(member, ceiling)) return remark('仅护道', palette.inkSoft, '点击查看');
    return remark('可入境', palette.jade, `预计 +${secretRealmGrowth(value, ceiling)}`);
  };
  return {
    reason,
    isChosen: screen.selectedIds.includes(member.id),
    detail: `${getRealmName(member.realm)} · 战力${formatTeamPower([member])} · ${attributeName} ${value}`,
    trailing: getRemark(),
    onPortraitTap: () => screen.showMember(member),
    onTap: () => toggleMember(screen, member, LIMIT, `每宗最多派遣${LIMIT}人`),
  };
}

export function dispatchPage(screen: RealmScreen): Item[] {
  const members = TaskDispatchService.listMembersForDispatch();
  // Rebuilt from the ids on each call, as the screen holds only ids.
  const team = members.filter(({ id }) => screen.selectedIds.includes(id));
  // Ascending, in a copy, so the team keeps its order. The strongest is last, and slice(-1) gives
  // an empty list for an empty team where an index would give undefined.
  const strongest = team.toSorted(
    (a, b) => calculateDiscipleCombatPower(a) - calculateDiscipleCombatPower(b),
  );
  const powers = [`队伍总战力 ${formatTeamPower(team)}`, `最强成员 ${formatTeamPower(strongest.slice(-1))}`];
  // A chosen team gets its own arrival. An empty one gets a value only if no team could be on
  // time.
  const plan = { team, arrival: team.length > 0 ? planArrival(screen, team) : findLateArrival(screen) };
  const refusal = findRefusal(screen, plan);
  // Tests the refusal itself as well as disabling the button, so a plan with an obstacle leads to
  // a toast and never to a dispatch.
  const confirm = () => (refusal ? ToastCenter.show(refusal) : dispatch(screen));
  return [
    slot => growthLandscape(slot, screen),
    slot => tripStrip(slot, screen, plan),
    slot => seats(slot, screen, plan),
    grow(slot =>
      memberList(slot, {
        members,
        emptyText: '暂无可列出的成员',
        describe: member => describeCandidate(screen, team, member),
      }),
    ),
    slot => summaryStrip(slot, powers),
    slot =>
      column(slot, {}, [
        caption('真实比武定排名：第1名3个，第2、3名各2个，其余各1个'),
        caption('至少一人可入境，其余成员可在洞外护道'),
      ]),
    slot =>
      buttonRow(slot, [
        { label: '取消', kind: 'plain', run: () => screen.go('details') },
        { label: '确认派遣', enabled: !refusal, run: confirm },
      ]),
  ];
}
