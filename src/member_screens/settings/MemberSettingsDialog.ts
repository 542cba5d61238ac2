import type { GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { SETTINGS_PEAKS } from '../../members/settings/MemberSettingsTable';
import { getMemberSettingsForDisciple } from '../../members/settings/memberRuleGroups';
import { findGuideNode, type GuideTarget } from '../../ui';
import { MEDICINE_COLUMNS } from './medicinePage';
import { ROWS_PER_PAGE } from './ruleGrid';
import { SettingsSession } from './SettingsSession';
import { listGroups } from './settingsPieces';

/** Turns the medicine page to the member's group where necessary, so that the switch to point at exists. */
function getGuideTarget(session: SettingsSession, member: DiscipleRecord, isPillStep: boolean): GuideTarget {
  const { draft, pageId } = session;
  const pointAt = (name: string, hint: string) => ({ node: findGuideNode(session.content, name), hint });
  const rules = getMemberSettingsForDisciple(member, draft);
  const peak = SETTINGS_PEAKS.find(each => draft.peakGroups[each].includes(rules)) ?? member.peak;

  if (pageId === 'chooser') return pointAt('MedicineEntry', '点击“丹药设置”');
  if (pageId === 'peakChooser') {
    return session.topic === 'medicine'
      ? pointAt(`Peak_${peak}`, '选择目标弟子实际使用规则的山峰')
      : pointAt('Back', '返回设置首页，再进入“丹药设置”');
  }
  if (pageId !== 'medicine') {
    return pointAt(pageId === 'talismanBulk' ? 'CancelTalismanBulk' : 'Back', '返回后进入“丹药设置”');
  }

  if (session.peak !== peak) session.showPeak(peak);
  const group = listGroups(session).find(each => each.rules === rules);
  if (!group) return { node: null, hint: '成员分组已变化，请返回后重新进入丹药设置', free: true };
  const key = isPillStep ? 'autoUseCultivationPills' : 'autoBreakthrough';
  if (rules[key]) return pointAt('Save', '点击“保存设置”，让刚才开启的规则正式生效');
  session.showRowPage(Math.floor(group.index / ROWS_PER_PAGE));
  const { name, head } = MEDICINE_COLUMNS[key];
  return pointAt(`${name}_${group.index}`, `为“${group.label}”开启${head}，随后保存设置`);
}

/** The dialog in which the player sets the members' automation rules. Nothing takes effect before a save button. */
export class MemberSettingsDialog {
  private session: SettingsSession | null = null;

  /** The dialog closes when `owner` is hidden or destroyed. */
  constructor(private readonly owner: GameNode) {}

  /** Starts from the saved settings; unsaved edits of an earlier opening are dropped. */
  open(): void {
    this.session?.close();
    this.session = new SettingsSession(this.owner);
  }

  /** Null while the dialog is closed. */
  getMainQuestGuideTarget(member: DiscipleRecord, isPillStep: boolean): GuideTarget | null {
    return this.session?.content ? getGuideTarget(this.session, member, isPillStep) : null;
  }
}
