import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { isIndex } from '../../base/fields';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_STATUS_NAMES, formatDiscipleIdentity, getRealmName } from '../../members/DiscipleTypes';
import { getLastingDiscipleId } from '../../members/generation/DiscipleGenerator';
import { getPortraitPath } from '../../members/generation/DisciplePortraits';
import { isLiving, isUnoccupied } from '../../members/membership';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { getTripKind } from '../../members/whereabouts';
import { checkAvailability } from '../../tasks/dispatch/availability';
import type { KunlunEdition, KunlunMemberSnapshot, KunlunTheme } from './KunlunEdition';
import {
  getKunlunTaskId,
  hasDeparted,
  isInvitation,
  isRegisteredList,
  type KunlunInvitation,
} from './KunlunRules';
import { KUNLUN_MAX_REPRESENTATIVES, KUNLUN_MINIMUM_AGE, KUNLUN_THEMES } from './KunlunTable';
import { tournamentChanges } from './session';

export function getScore(member: DiscipleRecord, theme: KunlunTheme): number {
  const score =
    theme === 'wu'
      ? calculateDiscipleCombatPower(member)
      : getEffectiveDiscipleSkill(member, KUNLUN_THEMES[theme].skill);
  return Number.isFinite(score) ? Math.max(0, Math.floor(score)) : 0;
}

export function snapshotKunlunMember(member: DiscipleRecord, score: number): KunlunMemberSnapshot {
  return {
    id: getLastingDiscipleId(member.id),
    name: member.name,
    score,
    portrait: getPortraitPath(member),
    identity: formatDiscipleIdentity(member),
    realm: getRealmName(member.realm),
    age: member.age,
  };
}

export function snapshotTeam(members: readonly DiscipleRecord[], theme: KunlunTheme): KunlunMemberSnapshot[] {
  return members.map(member => snapshotKunlunMember(member, getScore(member, theme)));
}

/** In seat order, without those who have left the sect. */
export function listRegistered({ rosterIndices }: KunlunEdition): DiscipleRecord[] {
  return rosterIndices.flatMap(index => DiscipleRepository.getByRosterIndex(index) ?? []);
}

/** The representatives who are on the road or at the venue. */
export function listTravellers(state: KunlunEdition): DiscipleRecord[] {
  const taskId = getKunlunTaskId(state);
  return listRegistered(state).filter(member => isLiving(member) && member.currentTask === taskId);
}

/** The member behind a snapshot. Founders get new ids on every load, so `getById` would lose them. */
export function findRepresentative(state: KunlunEdition, snapshotId: string): DiscipleRecord | null {
  return listRegistered(state).find(({ id }) => getLastingDiscipleId(id) === snapshotId) ?? null;
}

export function getEligibilityReason(member: DiscipleRecord): string | null {
  if (!isLiving(member)) return '已不在宗门现役名册';
  if (member.age < KUNLUN_MINIMUM_AGE) return `${member.age}岁 · 未满${KUNLUN_MINIMUM_AGE}岁`;
  if (getTripKind(member) === 'tournament') return '正在参加昆仑论道';
  if (member.currentTask || member.status === 'out') return '外出中，返宗后可报名';
  if (isUnoccupied(member)) return null;
  return `${DISCIPLE_STATUS_NAMES[member.status].replace(/中$/, '')}中，请先结束当前活动`;
}

/** Whom of the registered members the departure would refuse. An injury can't be ended, so its remaining months are told. */
export function listObstacles(state: KunlunEdition): string[] {
  const members = listRegistered(state);
  const hasGap = members.length > 0 && members.length < state.rosterIndices.length;
  const obstacles = members.flatMap(member => {
    const reason = getEligibilityReason(member);
    const refusal = checkAvailability(member);
    return reason ? `${member.name}：${refusal?.code === 'injured' ? refusal.reason : reason}` : [];
  });
  return hasGap ? ['有代表已离宗，请重新选择', ...obstacles] : obstacles;
}

/** Refuses with the first member who can't go. */
export function findEligibleMembers(rosterIndices: readonly number[]): ActionResult<DiscipleRecord[]> {
  const members: DiscipleRecord[] = [];
  for (const index of rosterIndices) {
    if (!isIndex(index)) return refuse('出战名单已失效，请重新选择');
    const member = DiscipleRepository.getByRosterIndex(index);
    if (!member) return refuse('有代表已离宗，请重新选择');
    const reason = getEligibilityReason(member);
    if (reason) return refuse(`${member.name}：${reason}`);
    members.push(member);
  }
  return succeed(members);
}

export function canRegister(state: KunlunEdition | null): state is KunlunInvitation {
  if (!isInvitation(state) || hasDeparted(state) || state.opened) return false;
  return GameTimeService.totalMonths < state.heldAtMonth;
}

export function register(state: KunlunEdition | null, rosterIndices: readonly number[]): ActionResult {
  if (!canRegister(state)) return refuse('本届尚未开放报名或报名已经截止');
  const count = rosterIndices.length;
  if (count < 1 || count > KUNLUN_MAX_REPRESENTATIVES || new Set(rosterIndices).size < count) {
    return refuse('请选择1至3名不同的出战代表');
  }
  const members = findEligibleMembers(rosterIndices);
  if (!members.ok) return members;
  if (isRegisteredList(state, rosterIndices)) return refuse('出战名单没有变化');
  state.rosterIndices = [...rosterIndices];
  state.registeredAtMonth = GameTimeService.totalMonths;
  state.noticeRead = true;
  const names = members.value.map(({ name }) => name).join('、');
  RecordRepository.addMajor('force', 'kunlun_tournament_registered', [
    state.edition,
    KUNLUN_THEMES[state.kind].name,
    names,
  ]);
  tournamentChanges.notify();
  return succeed();
}
