/*
 * Opens a picker in which several members, from one peak or more, can be chosen and then seated
 * together. The member list and the number of free seats are taken once at opening, while the rows
 * and the header ask the repository about availability each time they are drawn. Confirming tries
 * to seat each chosen member, and the repository has the last word on every one.
 */
import { compareNames } from '../../../base/collation';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import { MemberPicker } from '../../../members/screens/MemberPicker';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { palette, tag } from '../../../ui';
import { TrainingGroundRepository } from '../../ground/TrainingGroundRepository';
import { TRAINING_PEAKS } from '../../ground/TrainingGroundSection';

/**
 * Null means the member can be seated; anything else is the reason shown in the row.
 */
const isAvailable = (member: DiscipleRecord) =>
  TrainingGroundRepository.getUnavailableReason(member) === null;

function listMembers(): DiscipleRecord[] {
  const living = DiscipleRepository.listLiving().sort(
    (a, b) => b.skills.wudao - a.skills.wudao || compareNames(a.name, b.name),
  );
  // Filtering keeps the order, so both groups stay sorted by skill and then name, with those who
  // can't be seated at the end.
  return [...living.filter(isAvailable), ...living.filter(member => !isAvailable(member))];
}

function describe(member: DiscipleRecord, { chosen }: MemberPicker): MemberRowStyle {
  const reason = TrainingGroundRepository.getUnavailableReason(member);
  const isChosen = chosen.includes(member);
  return {
    name: `PickerMember_${member.id}`,
    columns: [`武道 ${Math.floor(member.skills.wudao)}`],
    reason,
    trailing:
      !reason && (slot => (isChosen ? tag(slot, '已选择', palette.jade) : tag(slot, '可安排', palette.gold))),
  };
}

function seatChosen(picker: MemberPicker): void {
  // Returns before closing, so the player can go on choosing.
  if (picker.chosen.length === 0) {
    ToastCenter.show('请先选择演武成员');
    return;
  }
  // Each member is tried separately, and a refusal doesn't undo or stop the others. With three
  // chosen and one refused, the toast reports two seated.
  const results = picker.chosen.map(({ id }) => TrainingGroundRepository.startTraining(id));
  const refusals = results.filter(result => !result.ok);
  const seated = results.length - refusals.length;
  picker.close();
  // A refusal is mentioned only when nobody was seated. At least one member was chosen, so zero
  // seated means that refusals has an entry and at(-1) finds one.
  ToastCenter.show(seated > 0 ? `已安排${seated}名成员进入演武堂` : refusals.at(-1)!.reason);
}

/** Lets the player choose members from any peak for the free seats. */
export function openTraineePicker(owner: GameNode): void {
  const members = listMembers();
  // Serves as both the selection limit and the number in the header, so the two agree while the
  // picker is open.
  const freeSeats = TrainingGroundRepository.getFreeSeatCount();
  MemberPicker.open({
    owner,
    name: 'TrainingMemberPickerPage',
    title: '选择演武成员',
    members,
    peaks: TRAINING_PEAKS,
    emptyText: ({ peak }) => `${SECT_PEAK_NAMES[peak]}暂无可展示成员`,
    describe,
    selection: { limit: freeSeats, limitText: `最多还能安排${freeSeats}名成员` },
    header: ({ peak }) => {
      const available = members.filter(member => member.peak === peak && isAvailable(member)).length;
      return [`${SECT_PEAK_NAMES[peak]}可安排 ${available} 人　·　尚余 ${freeSeats} 个席位　·　可多选`];
    },
    // The quest guide looks for this bracketed count to tell whether anyone has been chosen.
    buttons: picker => [
      { name: 'Confirm', label: `开始演武（${picker.chosen.length}）`, run: () => seatChosen(picker) },
    ],
  });
}
