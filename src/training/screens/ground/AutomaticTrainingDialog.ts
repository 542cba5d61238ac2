/*
 * Lets the player choose which peaks and members automatic training may draw on, and in what
 * order. Opening loads the settings into a draft; each edit changes the draft and rebuilds the
 * page on show from it, so captions, ticks and counts follow without separate updates. Both pages
 * share one popup, and editedList decides which of them is drawn and where Escape leads. Saving
 * hands the draft to the repository once it names at least one peak, while cancelling closes the
 * popup and leaves the repository alone.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { getRealmName, SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import type { PeakId } from '../../../members/peaks';
import { getMemberListHeight } from '../../../members/screens/memberList';
import { memberRow } from '../../../members/screens/memberRow';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import {
  type Build,
  button,
  buttonRow,
  column,
  fixed,
  grid,
  type Item,
  Popup,
  pager,
  palette,
  rebuildChildren,
  ruledHeading,
  spacer,
  text,
  wash,
  watchChoices,
} from '../../../ui';
import { TrainingGroundRepository } from '../../ground/TrainingGroundRepository';
import { TRAINING_PEAKS, type TrainingGroundAutomaticSettings } from '../../ground/TrainingGroundSection';

const FILTER_TITLE = '自动演武筛选';
const MEMBERS_PER_PAGE = 4;
const RULES = [
  '优先名单仍受山峰筛选限制，排除名单优先',
  '演武仅玩家可手动打断；空闲先炼制后演武',
  '修满自动换人；手动离场后暂停自动入场',
  '筛选只影响后续补位，不替换场内成员',
];

/**
 * Each list names its opposite in `other`, which is how memberChoice knows where to remove a
 * member that has just been chosen here. `name` becomes a node name, while `word` goes into titles
 * and captions.
 */
const MEMBER_LISTS = {
  priorityRosterIndices: { name: 'Priority', word: '优先', other: 'excludedRosterIndices' },
  excludedRosterIndices: { name: 'Excluded', word: '排除', other: 'priorityRosterIndices' },
} as const;

type ListKey = keyof typeof MEMBER_LISTS;

/**
 * The skill is worked out once per member, so the ranking and the row's caption rest on the same
 * number.
 */
interface RankedMember {
  readonly member: DiscipleRecord;
  /** The stable roster index. */
  readonly index: number;
  readonly skill: number;
}

/**
 * Returns a new array and leaves the given one untouched. An entry that is put back goes to the
 * end: taking 1 out of [1, 3] gives [3], and toggling 1 again gives [3, 1].
 */
function toggled<Entry>(list: readonly Entry[], entry: Entry): Entry[] {
  return list.includes(entry) ? list.filter(each => each !== entry) : [...list, entry];
}

function choice(name: string, caption: string, run: () => void, isOn = false): Build {
  return slot => button(slot, caption, run, { name, size: 30, isChosen: isOn });
}

/** The best first, whatever their current work. */
function listMembersOf(peak: PeakId): RankedMember[] {
  // Equal skills fall back to the roster index, so rows keep their places when the page is rebuilt
  // after a tap. The unrounded skill decides: 12.7 ranks above 12.3, although both rows show 12.
  return DiscipleRepository.listLiving()
    .filter(member => member.peak === peak)
    .map(member => ({
      member,
      index: DiscipleRepository.getStableIndexOf(member)!,
      skill: getEffectiveDiscipleSkill(member, 'wudao'),
    }))
    .sort((a, b) => b.skill - a.skill || a.index - b.index);
}

/** Edits a copy of the automatic settings on a filter page and a member page. Only the save button stores them. */
export class AutomaticTrainingDialog {
  /**
   * The popup and the draft are set by open(), and the page methods rely on that having run.
   */
  private popup!: Popup;
  private draft!: TrainingGroundAutomaticSettings;
  /** The list on the member page; null while the filter page is shown. */
  private editedList: ListKey | null = null;
  /** Kept from one opening to the next. */
  private memberPeak: PeakId = 'wu';
  /**
   * The page asked for, counted from 0. It may lie past the end, so listMemberPageItems limits it
   * before use.
   */
  private memberPage = 0;

  constructor(private readonly owner: GameNode) {}

  open(): void {
    const { owner } = this;
    this.draft = TrainingGroundRepository.getAutomaticSettings();
    this.popup = new Popup({
      owner,
      title: FILTER_TITLE,
      ground: 'page',
      width: 900,
      height: 1150,
      closesOutside: false,
      // On a member page Escape goes back to the filter page and keeps the draft; on the filter
      // page it leaves the popup.
      escape: () => (this.editedList ? this.showPage(null) : this.popup.leave()),
      hasUnsavedChoices: watchChoices(() => this.draft),
    });
    this.popup.body.name = 'TrainingAutomaticPage';
    // The dialog object outlives its popups, so this also clears an editedList left over from an
    // earlier opening. It has to follow the draft and the popup, since it reads both.
    this.showPage(null);
    this.popup.open();
  }

  /**
   * Leaving out memberPage starts at the first page, as when a list is entered or the peak
   * changes. edit() passes the current page so that a tap doesn't throw the player back to the
   * start.
   */
  private showPage(list: ListKey | null, memberPage = 0): void {
    this.editedList = list;
    this.memberPage = memberPage;
    this.popup.setTitle(list ? `${MEMBER_LISTS[list].word}演武成员` : FILTER_TITLE);
    const { content } = this.popup;
    rebuildChildren(content, () =>
      column(content, { gap: 18 }, list ? this.listMemberPageItems(list) : this.listFilterPageItems()),
    );
  }

  /**
   * Changes the draft object in place, then redraws the same page. The redraw is needed for more
   * than looks: the tap handlers hold values read while building, and would work from old ones if
   * the page stayed.
   */
  private edit(change: Partial<TrainingGroundAutomaticSettings>): void {
    Object.assign(this.draft, change);
    this.showPage(this.editedList, this.memberPage);
  }

  private listFilterPageItems(): Item[] {
    const { peaks, order } = this.draft;
    // Comparing lengths is enough as long as no peak is listed twice, and toggled never adds an
    // entry that is already there.
    const hasAllPeaks = peaks.length === TRAINING_PEAKS.length;
    const isHighFirst = order === 'wudao_high';
    const peakChoice = (peak: PeakId) => {
      const isOn = peaks.includes(peak);
      const caption = `${isOn ? '✓ ' : ''}${SECT_PEAK_NAMES[peak]}`;
      return choice(`Peak_${peak}`, caption, () => this.edit({ peaks: toggled(peaks, peak) }), isOn);
    };
    const listEntry = (list: ListKey) => {
      const { name, word } = MEMBER_LISTS[list];
      return choice(name, `${word}成员（${this.draft[list].length}）`, () => this.showPage(list));
    };
    // The two caption styles differ: AllPeaks tells what the next tap will do, while Order tells
    // which order the draft holds now.
    return [
      slot => ruledHeading(slot, '参与山峰（可多选）'),
      slot => grid(slot, { columns: 3, gap: 18 }, TRAINING_PEAKS.map(peakChoice)),
      choice('AllPeaks', hasAllPeaks ? '仅选武峰' : '选择全宗', () =>
        this.edit({ peaks: hasAllPeaks ? ['wu'] : [...TRAINING_PEAKS] }),
      ),
      slot => ruledHeading(slot, '培养顺序'),
      choice('Order', isHighFirst ? '武道高者优先' : '武道低者优先', () =>
        this.edit({ order: isHighFirst ? 'wudao_low' : 'wudao_high' }),
      ),
      slot =>
        grid(slot, { columns: 2, gap: 18 }, [
          listEntry('priorityRosterIndices'),
          listEntry('excludedRosterIndices'),
        ]),
      slot =>
        column(
          slot,
          { padding: 16, gap: 4, background: wash(palette.gold) },
          RULES.map(rule => slot => text(slot, rule, { style: 'caption' })),
        ),
      spacer(),
      slot =>
        buttonRow(slot, [
          { name: 'Cancel', label: '取 消', kind: 'plain', run: () => this.popup.close() },
          { name: 'Save', label: '保存筛选', run: () => this.save() },
        ]),
    ];
  }

  private listMemberPageItems(list: ListKey): Item[] {
    const members = listMembersOf(this.memberPeak);
    // An empty peak still counts as one page, which keeps the page number below from becoming -1.
    // Nine members make ceil(9 / 4) = 3 pages, and page 2 takes slice(8, 12), which is the ninth
    // member alone.
    const pageCount = Math.max(1, Math.ceil(members.length / MEMBERS_PER_PAGE));
    const page = Math.min(this.memberPage, pageCount - 1);
    const rows = members
      .slice(page * MEMBERS_PER_PAGE, (page + 1) * MEMBERS_PER_PAGE)
      .map(entry => this.memberChoice(list, entry));
    // The remainder leads from the last peak back to the first. The peak must change before
    // showPage, because the rebuild reads it.
    const showNextPeak = () => {
      this.memberPeak = TRAINING_PEAKS[(TRAINING_PEAKS.indexOf(this.memberPeak) + 1) % TRAINING_PEAKS.length];
      this.showPage(list);
    };
    // The member count covers the peak on show, but the chosen count and the Clear button cover
    // the whole list, other peaks included. The fixed height leaves room for four rows, so the
    // pager stays put on a short page.
    return [
      choice('MemberPeak', `${SECT_PEAK_NAMES[this.memberPeak]} · 切换山峰`, showNextPeak),
      slot =>
        text(slot, `本峰 ${members.length} 人 · 已选择 ${this.draft[list].length} 人`, { style: 'detail' }),
      fixed(getMemberListHeight(MEMBERS_PER_PAGE), slot =>
        rows.length > 0
          ? column(slot, { gap: 10 }, rows)
          : text(slot, '该峰暂无成员', { color: palette.inkSoft }),
      ),
      slot => pager(slot, page, pageCount, next => this.showPage(list, next)),
      spacer(),
      slot =>
        buttonRow(slot, [
          { name: 'Clear', label: '清空选择', kind: 'plain', run: () => this.edit({ [list]: [] }) },
          { name: 'Done', label: '完 成', run: () => this.showPage(null) },
        ]),
    ];
  }

  /** A member is never on both lists. */
  private memberChoice(list: ListKey, { member, index, skill }: RankedMember): Build {
    const { other } = MEMBER_LISTS[list];
    const isChosen = this.draft[list].includes(index);
    // Both lists change in a single edit, so no redraw shows a member on both. If 7 is excluded
    // and gets tapped on the priority page, it joins the priority list and leaves the excluded
    // one; when the other list lacks it, the filter changes nothing there.
    const run = () =>
      this.edit({
        [list]: toggled(this.draft[list], index),
        [other]: this.draft[other].filter(each => each !== index),
      });
    return slot =>
      memberRow(slot, member, {
        detail: `${getRealmName(member.realm)} · 武道${Math.floor(skill)}`,
        isChosen,
        onTap: run,
        action: {
          name: `Select_${index}`,
          label: isChosen ? '已选择' : '选 择',
          isChosen,
          run,
        },
      });
  }

  private save(): void {
    // Without a peak the popup stays open and the draft is kept, so the player can correct the
    // choice.
    if (this.draft.peaks.length === 0) {
      ToastCenter.show('请至少选择一个参与山峰');
      return;
    }
    // The whole draft is stored, including `enabled`, which this dialog doesn't edit and passes on
    // as it was at opening.
    TrainingGroundRepository.setAutomaticSettings(this.draft);
    this.popup.close();
    ToastCenter.show('自动演武筛选已保存');
  }
}
