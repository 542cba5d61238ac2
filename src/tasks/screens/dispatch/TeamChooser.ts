import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { MemberPicker, type MemberPickerOptions } from '../../../members/screens/MemberPicker';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import type { DeploymentPresetView } from '../../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import { button, formatNumber, type Item, palette, type RowButton, resultTip, tag } from '../../../ui';
import { TaskDispatchService } from '../../TaskDispatchService';
import { BUSY, type BusyMarks, getBusyMark } from './busyMarks';
import { openPresetPicker } from './presetPicker';

const OWN_MARKS: BusyMarks = { talisman: BUSY, formation: BUSY, injured: '静养中' };

/** The callbacks are asked again whenever the team changes. */
export interface TeamChooserOptions extends Pick<MemberPickerOptions, 'owner' | 'pause' | 'title' | 'name'> {
  /** The largest team. */
  readonly limit: number;
  /** What the team is for, above the list. */
  header(chooser: TeamChooser): readonly Item[];
  /** How the chosen team measures up, below the list. */
  summary(chooser: TeamChooser): readonly Item[];
  /** The button that sends the team. */
  action(chooser: TeamChooser): RowButton;
  /** The figure at the end of an available member's row; the combat power by default. */
  figure?(member: DiscipleRecord): string;
}

const describePower = (member: DiscipleRecord) =>
  `战力 ${formatNumber(calculateDiscipleCombatPower(member))}`;

/** The popup in which the player puts a team together, member by member or from a deployment preset. */
export class TeamChooser {
  /** In the order of picking, so the first is the leader. */
  members: readonly DiscipleRecord[] = [];
  private readonly picker: MemberPicker;

  static open(options: TeamChooserOptions): TeamChooser {
    return new TeamChooser(options);
  }

  private constructor(private readonly options: TeamChooserOptions) {
    const { owner, pause, title, name, header, summary, action } = options;
    this.picker = MemberPicker.open({
      owner,
      pause,
      title,
      name,
      members: TaskDispatchService.listMembersForDispatch(),
      emptyText: '暂无可出行成员',
      hasUnsavedChoices: () => this.members.length > 0,
      header: () => header(this),
      describe: member => this.describe(member),
      footer: () => summary(this),
      buttons: () => [action(this)],
    });
  }

  get memberIds(): string[] {
    return this.members.map(({ id }) => id);
  }

  /** The owner for popups that open over this one. */
  get node(): GameNode {
    return this.picker.popup.body;
  }

  showTip(message: string): void {
    resultTip(this.node, message);
  }

  close(): void {
    this.picker.close();
  }

  /** The button that loads a preset, for a place in the header. */
  presetButton(parent: GameNode): void {
    const open = () => {
      const presets = DianjiangPlatformRepository.listPresets();
      if (presets.length === 0) this.showTip('点将台尚未建立任何出征编队');
      else openPresetPicker(this.node, presets, preset => this.loadPreset(preset));
    };
    button(parent, '调用点将台编队', open, {
      name: 'LoadPreset',
      kind: 'plain',
      width: 260,
      size: 27,
    });
  }

  private choose(members: readonly DiscipleRecord[]): void {
    this.members = members;
    this.picker.refresh();
  }

  private describe(member: DiscipleRecord): MemberRowStyle {
    const { figure = describePower } = this.options;
    const refusal = TaskDispatchService.checkAvailability(member);
    const toggle = () => this.toggle(member);
    return {
      reason: refusal?.reason,
      isChosen: this.members.includes(member),
      columns: refusal ? [] : [figure(member)],
      trailing: !!refusal && (slot => tag(slot, getBusyMark(refusal, OWN_MARKS), palette.inkSoft)),
      onTap: toggle,
      onRefused: toggle,
    };
  }

  /** Asks for the member's availability again, because it may have changed since the row was drawn. */
  private toggle(member: DiscipleRecord): void {
    const { limit } = this.options;
    const reason = TaskDispatchService.getDispatchUnavailableReason(member);
    if (reason) this.showTip(`${member.name}${reason}，当前不可派遣`);
    if (reason || this.members.includes(member)) this.choose(this.members.filter(each => each !== member));
    else if (this.members.length < limit) this.choose([...this.members, member]);
    else this.showTip(`最多派遣 ${limit} 人`);
  }

  private loadPreset(preset: DeploymentPresetView): void {
    const available = DianjiangPlatformRepository.getMembers(preset).filter(
      member => TaskDispatchService.getDispatchUnavailableReason(member) === null,
    );
    this.choose(available.slice(0, this.options.limit));
    const loaded = this.members.length;
    const [unavailable, surplus] = [preset.memberIds.length - available.length, available.length - loaded];
    const notes = [
      unavailable > 0 && `${unavailable}人当前不可出征`,
      surplus > 0 && `${surplus}人超出任务人数上限`,
    ]
      .filter(Boolean)
      .join('，');
    if (loaded === 0) this.showTip(`“${preset.name}”当前没有可用于此任务的成员`);
    else this.showTip(`已调用“${preset.name}”，载入${loaded}人${notes && `；${notes}`}`);
  }
}
