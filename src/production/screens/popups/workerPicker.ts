/*
 * Opens the list of disciples who can work at a facility's slot and words their skills.
 * MemberPicker draws the list, while openWorkerPicker supplies a style for each row and the
 * actions behind it. Assigning and removing both go through facility.selectDisciple, with a
 * member's ID or null; a refusal leaves the list open with a tip, and success closes it. The two
 * exported helpers give skill figures in the same rounded form as the rows.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES, getRealmName, SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import { MemberPicker } from '../../../members/screens/MemberPicker';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { tip } from '../../../ui';
import type { Facility } from '../../facility/Facility';
import type { SlotView } from '../facility/SlotView';

const ACTION_WIDTH = 112;

/**
 * Rounded down so that the figure never promises too much: a skill of 59.9 shows as 59 and doesn't
 * seem to meet a requirement of 60.
 */
export function getShownSkill({ description }: Facility, member: DiscipleRecord): number {
  return Math.floor(getEffectiveDiscipleSkill(member, description.craft.skill));
}

function describeSkill(facility: Facility, member: DiscipleRecord): string {
  return `${DISCIPLE_SKILL_NAMES[facility.description.craft.skill]} ${getShownSkill(facility, member)}`;
}

/** The three values on which a batch's outcome depends. */
export function describeAttributes(facility: Facility, member: DiscipleRecord): string {
  const { divineSense, fortune } = member;
  return `${describeSkill(facility, member)}　神识 ${Math.floor(divineSense)}　气运 ${Math.floor(fortune)}`;
}

/** Lets the player put a member on the selected slot, or take its member off. */
export function openWorkerPicker(view: SlotView): void {
  const { facility, worker, recipe } = view;
  const { workers } = view.screen;
  const skillName = DISCIPLE_SKILL_NAMES[facility.description.craft.skill];
  const members = facility.listAssignableDisciples();

  // remove and assign use picker, which is declared further down. That works because they run on a
  // tap, after MemberPicker.open has returned.
  const remove = (anchor: GameNode) => {
    if (!facility.selectDisciple(null)) return tip(anchor, `当前无法卸下${workers.rowTitle}`);
    ToastCenter.show(`已卸下当前${workers.rowTitle}`, true);
    picker.close();
  };
  const assign = (anchor: GameNode, member: DiscipleRecord) => {
    // A row without an obstacle can still be refused here, so the result decides between the tip
    // and closing the list.
    if (!facility.selectDisciple(member.id)) return tip(anchor, workers.refusedText);
    if (workers.getChosenToast) ToastCenter.show(workers.getChosenToast(member), true);
    picker.close();
  };
  const describe = (member: DiscipleRecord): MemberRowStyle => {
    // Screens that list attributes get a title and a detail line with skill, divine sense and
    // fortune; the others get a single column with the skill.
    const figures = workers.listsAttributes
      ? {
          title: `${member.name}　${getRealmName(member.realm)}`,
          detail: describeAttributes(facility, member),
        }
      : { columns: [describeSkill(facility, member)] };
    // Compared by reference, so the row counts as chosen when the view's worker and the listed
    // record are the same object. Tapping that row takes the worker off, and no obstacle is looked
    // up for it.
    if (member === worker) {
      return {
        ...figures,
        isChosen: true,
        onTap: remove,
        action: { label: '卸下', kind: 'plain', width: ACTION_WIDTH, run: remove },
      };
    }
    // A screen without getObstacle blocks nobody. Otherwise the short mark goes on the row and the
    // full reason appears as a tip when the row refuses.
    const obstacle = workers.getObstacle?.(view, member);
    const run = (anchor: GameNode) => assign(anchor, member);
    return {
      ...figures,
      isChosen: false,
      reason: obstacle?.mark,
      onRefused: obstacle && (row => tip(row, obstacle.reason)),
      onTap: run,
      action: { label: '选择', width: ACTION_WIDTH, run },
    };
  };

  const picker: MemberPicker = MemberPicker.open({
    owner: view.panel,
    name: 'DisciplePicker',
    title: workers.pickerTitle,
    members,
    emptyText: workers.emptyListText,
    describe,
    header: () => [
      `仅显示${SECT_PEAK_NAMES[facility.description.staff.peak]}可用成员　·　共 ${members.length} 人`,
      ...(recipe ? [`${recipe.name}需要${skillName} ≥ ${recipe.requirement}`] : []),
    ],
    // Present whenever the slot has a worker, even if that worker isn't among the listed members.
    buttons: () => (worker ? [{ label: '卸下弟子', name: 'RemoveWorker', run: remove }] : []),
  });
}
