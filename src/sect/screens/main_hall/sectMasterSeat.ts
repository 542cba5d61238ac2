/*
 * Shows the sect master's seat and leads through passing it on. The seat row opens the succession
 * view, which first lists the candidates and then, once one is selected, shows a confirmation. The
 * chosen heir's id lives in the hall's mode, so both steps are the same view with and without an
 * `heirId`. The transfer itself happens on the final confirmation, and a vacant seat goes through
 * the same steps with other wording.
 */
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { formatDiscipleIdentity, getRealmName } from '../../../members/DiscipleTypes';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { memberRow } from '../../../members/screens/memberRow';
import { column, tip } from '../../../ui';
import { chooserHeader, describeRealm, memberChooser } from '../offices/memberChooser';
import { answerRow, effectBox } from '../offices/officeConfirmation';
import { succeededOrTip } from '../offices/succeededOrTip';
import type { OfficeHall, Succession } from './HallSection';
import { officeHeader } from './officeHeader';

/** The time until the office can be passed on again; null when it can be now. */
function getCooldown(): string | null {
  // Zero months gives null, so callers can test the text itself.
  const months = SectMemberManagementService.getRemainingSectMasterCooldownMonths();
  return months > 0 ? SectMemberManagementService.formatCooldownDuration(months) : null;
}

export function sectMasterRow(parent: GameNode, hall: OfficeHall): void {
  const master = DiscipleRepository.getSectMaster();
  const name = 'Seat_sectMaster';
  const openSuccession = () => hall.show({ view: 'succession' });
  if (!master) {
    // The cooldown doesn't apply to a vacant seat.
    memberRow(parent, null, {
      name,
      tag: '宗主·虚位',
      detail: '宗主之位空缺 · 请推举继任者',
      action: { label: '任 命', kind: 'plain', run: openSuccession },
    });
    // Stops before the cooldown is read, so a vacant seat can be filled at once.
    return;
  }
  const cooldown = getCooldown();
  // During the cooldown the action is marked as not enabled but keeps a handler, which gives the
  // remaining time as a tip.
  memberRow(parent, master, {
    name,
    tag: '宗主',
    detail: cooldown ? `宗主更替冷却 · 还需${cooldown}` : '宗门决策 · 全宗门战略中枢',
    action: cooldown
      ? { label: '冷却中', enabled: false, run: anchor => tip(anchor, `宗主更替需间隔十年，还需${cooldown}`) }
      : { label: '传 位', run: openSuccession },
  });
}

function partyRow(parent: GameNode, member: DiscipleRecord, role: string): void {
  const identity = formatDiscipleIdentity(member);
  memberRow(parent, member, { tag: role, detail: `${identity} · ${getRealmName(member.realm)}` });
}

function confirmation(parent: GameNode, hall: OfficeHall, heir: DiscipleRecord): void {
  // Null for a vacant seat. The texts then speak of an appointment, and the row for the
  // predecessor is left out.
  const master = DiscipleRepository.getSectMaster();
  const takeover = `${heir.name}将归入主峰并接掌宗门`;
  const warning = master
    ? [`${master.name}将退居太上长老，${takeover}`, '确认后十年内不可再次传位']
    : [takeover, '确认后十年内不可再次更替宗主'];
  const answers = { cancelLabel: '重新选择', confirmLabel: master ? '确认传位' : '确认任命' };
  const transfer = (anchor: GameNode) => {
    const result = SectMemberManagementService.transferSectMaster(heir.id);
    // After a refusal the confirmation stays in place, so the player can go back and choose
    // someone else.
    if (succeededOrTip(result, anchor)) hall.show({ view: 'seats' });
  };
  // Cancelling shows the succession view without an `heirId`, which leads back to the candidates.
  column(parent, { name: 'Succession', gap: 16 }, [
    slot => chooserHeader(slot, officeHeader(hall, master ? '确认宗主传位' : '确认任命宗主')),
    master && (slot => partyRow(slot, master, '前 任')),
    slot => partyRow(slot, heir, master ? '继 任' : '宗 主'),
    slot => effectBox(slot, warning),
    slot => answerRow(slot, answers, () => hall.show({ view: 'succession' }), transfer),
  ]);
}

/** The candidates for sect master, or the confirmation once an heir is chosen. */
export function succession(parent: GameNode, hall: OfficeHall, state: Succession): void {
  const candidates = SectMemberManagementService.listSectMasterCandidates();
  // Looked up afresh on every build. Without an `heirId` nothing matches, and the list is shown.
  const heir = candidates.find(({ id }) => id === state.heirId);
  // An heir who is no longer a candidate must be chosen again.
  state.heirId = heir?.id;
  if (heir) {
    confirmation(parent, hall, heir);
    return;
  }
  memberChooser(parent, {
    ...officeHeader(hall, DiscipleRepository.getSectMaster() ? '推举继任宗主' : '推举宗主'),
    members: candidates,
    emptyText: '暂无可继任宗主的成员',
    describe: member => ({
      detail: `${describeRealm(member)} · 当前状态可继任`,
      action: {
        label: '选 定',
        kind: 'plain',
        // Selecting changes nothing in the sect yet; it reopens this view with an heir.
        run: () => hall.show({ view: 'succession', heirId: member.id }),
      },
    }),
  });
}
