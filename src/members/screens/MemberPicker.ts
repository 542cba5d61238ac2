import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import {
  type Build,
  buttonRow,
  column,
  divider,
  grow,
  type Item,
  Popup,
  type PopupStyle,
  type RowButton,
  rebuildChildren,
  text,
  watchChoices,
} from '../../ui';
import type { DiscipleRecord } from '../DiscipleRecord';
import type { SectPeakId } from '../DiscipleTypes';
import { memberList } from './memberList';
import type { MemberRowStyle } from './memberRow';

const SIZE = { width: 920, height: 1500 };

/** The callbacks are asked again on every refresh, so their answers can follow `picker.chosen` and `picker.peak`. */
export interface MemberPickerOptions
  extends Pick<PopupStyle, 'owner' | 'pause' | 'onClosed' | 'hasUnsavedChoices'> {
  readonly title: string;
  /** The node name of the popup's body. */
  readonly name?: string;
  readonly size?: Pick<PopupStyle, 'width' | 'height'>;
  readonly members: readonly DiscipleRecord[];
  readonly emptyText: string | ((picker: MemberPicker) => string);
  /** For a choice that acts at once, give the rows an `action` or `onTap` and leave `selection` out. */
  describe?(member: DiscipleRecord, picker: MemberPicker): MemberRowStyle;
  /** Another list that takes the place of the members, unless it is null. */
  list?(): Build | null;
  /** Adds a tab for each of these peaks; the first is shown. */
  readonly peaks?: readonly SectPeakId[];
  /** Taps mark rows. A tap beyond the limit shows `limitText`; with a limit of 1 and no text it moves the mark. */
  readonly selection?: { limit: number; limitText?: string; initial?: readonly DiscipleRecord[] };
  /** Above and below the list. A string is a centred hint. */
  header?(picker: MemberPicker): readonly (Item | string)[];
  footer?(picker: MemberPicker): readonly (Item | string)[];
  /** To the right of the button that closes the picker. */
  buttons?(picker: MemberPicker): readonly RowButton[];
  /** Defaults to "返 回". */
  readonly closeLabel?: string;
}

function toItems(lines: readonly (Item | string)[] = []): Item[] {
  return lines.map(line =>
    typeof line === 'string' ? slot => text(slot, line, { style: 'caption' }) : line,
  );
}

/** The popup in which the player picks one member or several. To pick inside a panel, use `memberList`. */
export class MemberPicker {
  readonly popup: Popup;
  private marked: readonly DiscipleRecord[];
  private shownPeak: SectPeakId;

  static open(options: MemberPickerOptions): MemberPicker {
    const picker = new MemberPicker(options);
    picker.refresh();
    picker.popup.open();
    return picker;
  }

  private constructor(private readonly options: MemberPickerOptions) {
    const { title, owner, pause, onClosed, name = 'MemberPicker', size = SIZE } = options;
    this.marked = options.selection?.initial ?? [];
    const { hasUnsavedChoices = watchChoices(() => this.marked.map(({ id }) => id)) } = options;
    this.popup = new Popup({ ...size, ground: 'page', title, owner, pause, onClosed, hasUnsavedChoices });
    this.popup.body.name = name;
    this.shownPeak = options.peaks?.[0] ?? 'main';
  }

  /** The marked members, in the order in which they were picked. */
  get chosen(): readonly DiscipleRecord[] {
    return this.marked;
  }

  /** The peak whose tab is shown. */
  get peak(): SectPeakId {
    return this.shownPeak;
  }

  /** Replaces the selection. */
  choose(members: readonly DiscipleRecord[]): void {
    this.marked = members;
    this.refresh();
  }

  refresh(): void {
    const { content } = this.popup;
    if (content.isValid) rebuildChildren(content, () => this.build(content));
  }

  close(): void {
    this.popup.close();
  }

  private build(content: GameNode): void {
    const { members, emptyText, peaks, header, footer, list } = this.options;
    const showPeak = (peak: SectPeakId) => {
      this.shownPeak = peak;
      this.refresh();
    };
    const otherList = list?.();
    // Header and footer are columns of their own, so the list keeps its scroll position when their lines change.
    column(content, { gap: 16 }, [
      header && (slot => column(slot, { gap: 6 }, toItems(header(this)))),
      header && divider(),
      otherList && grow(otherList),
      !otherList &&
        grow(slot =>
          memberList(slot, {
            members,
            emptyText: typeof emptyText === 'string' ? emptyText : emptyText(this),
            describe: member => this.describe(member),
            peakTabs: peaks && { peaks, chosen: this.shownPeak, choose: showPeak },
          }),
        ),
      divider(),
      footer && (slot => column(slot, { gap: 6 }, toItems(footer(this)))),
      slot => this.buildButtons(slot),
    ]);
  }

  private buildButtons(parent: GameNode): void {
    const { closeLabel = '返 回', buttons } = this.options;
    buttonRow(parent, [
      { label: closeLabel, name: 'Cancel', kind: 'plain', run: () => this.close() },
      ...(buttons?.(this) ?? []),
    ]);
  }

  private describe(member: DiscipleRecord): MemberRowStyle {
    const style = this.options.describe?.(member, this) ?? {};
    if (!this.options.selection) return style;
    const isChosen = this.marked.includes(member);
    // A member who became unavailable after being marked can still be unmarked.
    return { ...style, isChosen, reason: isChosen ? null : style.reason, onTap: () => this.toggle(member) };
  }

  private toggle(member: DiscipleRecord): void {
    const { limit, limitText = `最多选择 ${limit} 人` } = this.options.selection!;
    const reason = this.options.describe?.(member, this).reason;
    if (this.marked.includes(member)) this.choose(this.marked.filter(each => each !== member));
    else if (reason) this.refresh();
    else if (this.marked.length < limit) this.choose([...this.marked, member]);
    else if (limit === 1 && !this.options.selection!.limitText) this.choose([member]);
    else ToastCenter.show(limitText);
  }
}
