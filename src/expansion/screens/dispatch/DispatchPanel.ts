import type { ActionResult } from '../../../base/ActionResult';
import { compareNames } from '../../../base/collation';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Color, GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { MemberPicker } from '../../../members/screens/MemberPicker';
import type { MemberRowStyle } from '../../../members/screens/memberRow';
import type { DispatchRefusal } from '../../../tasks/dispatch/availability';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { type Build, type Item, palette, type RowButton, spacer, text } from '../../../ui';

/** One showing of a dispatch panel. Its methods are asked again on every refresh. */
export interface DispatchView {
  /** The node name of the popup's body, and the owner of its pause. */
  readonly name: string;
  readonly title: string;
  /** Where the party goes. */
  readonly target: string;
  /** What awaits it there. */
  readonly situation: { readonly text: string; readonly color?: Color };
  readonly rule?: string;
  /** Whether anybody is chosen so far. */
  hasChoice(): boolean;
  /** Asked when the panel opens and after a refused dispatch. */
  listMembers(): readonly DiscipleRecord[];
  /** The row of a member who can be sent. */
  describe(member: DiscipleRecord): MemberRowStyle;
  /** What the row of any other member says. */
  shorten(refusal: DispatchRefusal, member: DiscipleRecord): string;
  /** Above the list. */
  controls?(): readonly Item[];
  /** Shown in place of the members. */
  list?(): Build | null;
  /** Below the list. `body` is the owner for popups that open over this one. */
  summary?(body: GameNode): readonly Item[];
  /** The label of a disabled button says what is missing. */
  confirm(): Pick<RowButton, 'label' | 'enabled' | 'kind'>;
  /** Succeeds with the toast that announces the departure. */
  send(): ActionResult<string>;
}

export function isAvailable(member: DiscipleRecord): boolean {
  return TaskDispatchService.getDispatchUnavailableReason(member) === null;
}

/** The living members: available ones first, then those with the highest score. */
export function listMembersBy(getScore: (member: DiscipleRecord) => number): DiscipleRecord[] {
  return TaskDispatchService.listMembersForDispatch()
    .map(member => ({ member, isBusy: Number(!isAvailable(member)), score: getScore(member) }))
    .sort((a, b) => a.isBusy - b.isBusy || b.score - a.score || compareNames(a.member.name, b.member.name))
    .map(({ member }) => member);
}

function briefing({ target, situation, rule }: DispatchView): Item[] {
  return [
    slot => text(slot, target, { style: 'heading' }),
    slot => text(slot, situation.text, { style: 'detail', color: situation.color ?? palette.accent }),
    !!rule && (slot => text(slot, rule, { style: 'caption', wrap: true })),
  ];
}

function describeRow(view: DispatchView, member: DiscipleRecord): MemberRowStyle {
  const refusal = TaskDispatchService.checkAvailability(member);
  if (!refusal) return view.describe(member);
  const onRefused = () => ToastCenter.show(`${member.name}：${refusal.reason}`);
  return { reason: view.shorten(refusal, member), isChosen: false, onTap: onRefused, onRefused };
}

/**
 * The frame of the popups that send members to a place on the map. Time stands still while one is shown. It needs no
 * `destroy`, because it closes with its owner.
 */
export abstract class DispatchPanel {
  private picker: MemberPicker | null = null;

  constructor(private readonly owner: GameNode) {}

  hide(): void {
    this.picker?.close();
  }

  protected refresh(): void {
    this.picker?.refresh();
  }

  protected open(view: DispatchView): void {
    this.hide();
    let members = view.listMembers();
    const submit = () => {
      const { label, enabled } = view.confirm();
      if (!enabled) return ToastCenter.show(label);
      const result = view.send();
      ToastCenter.show(result.ok ? result.value : result.reason, !result.ok);
      if (result.ok) return this.hide();
      members = view.listMembers();
      this.refresh();
    };
    this.picker = MemberPicker.open({
      owner: this.owner,
      name: view.name,
      title: view.title,
      size: { height: 1760 },
      pause: () => GameTimeService.acquirePause(view.name),
      hasUnsavedChoices: () => view.hasChoice(),
      get members() {
        return members;
      },
      emptyText: '暂无可出行成员',
      header: () => [...briefing(view), view.controls && spacer(6), ...(view.controls?.() ?? [])],
      describe: member => describeRow(view, member),
      list: view.list,
      footer: view.summary && (({ popup }) => view.summary!(popup.body)),
      buttons: () => [{ ...view.confirm(), name: 'Confirm', isWide: true, run: submit }],
    });
  }
}
