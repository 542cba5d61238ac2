/*
 * Edits a member's rank, peak and management mode in a popup. The dialog keeps the pending
 * assignment in one object; a choice button passes its change to a redraw, which replaces that
 * object and rebuilds the content from it. Nothing is written to the member until the confirm
 * button has run the checks and called the repository. The tap handler decides beforehand whether
 * the member may be adjusted here, so the dialog itself assumes an eligible one.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { getPositionCultivationSpeedBonus } from '../../members/cultivation/CultivationRationTable';
import type { AssignmentMode, DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  type DiscipleIdentity,
  formatDiscipleIdentity,
  HOLY_SON_POSITION,
  SECT_PEAK_NAMES,
  type SectPeakId,
} from '../../members/DiscipleTypes';
import { DiscipleIdentityAssignmentService } from '../../members/offices/DiscipleIdentityAssignmentService';
import { holdsHolySonPosition } from '../../members/offices/SectOffices';
import { PEAK_IDS } from '../../members/peaks';
import { describeSwitchAtNewPost } from '../../members/screens/describeSwitchAtNewPost';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import {
  type Build,
  column,
  type Item,
  type Popup,
  palette,
  rebuildChildren,
  text,
  wash,
  watchChoices,
} from '../../ui';
import { cancelAndConfirm, choiceButton, choiceGrid, choiceHeading } from '../frame/choices';
import type { MemberScreen } from '../MemberScreen';
import { formatMemberIdentity } from '../memberTexts';

/**
 * The first two entries share one identity and are told apart by the flag, so both fields must be
 * compared to find the chosen rank.
 */
const RANKS = [
  { label: HOLY_SON_POSITION, identity: 'true_disciple', isHolySon: true },
  { label: '真传弟子', identity: 'true_disciple', isHolySon: false },
  { label: '内门弟子', identity: 'inner_disciple', isHolySon: false },
  { label: '外门弟子', identity: 'outer_disciple', isHolySon: false },
] as const;

const MODES = {
  auto: { name: '自动', hint: '每十年按本峰排名统一升降，恢复自动后等待下次评定' },
  manual: { name: '手动', hint: '手动身份不参与排名、不占自动名额，也不会自动升降' },
};

const RULES = [
  '本峰自动前30%为内门及真传，前5%且归属≥80为真传',
  '每峰限1名圣子，手动优先；自动榜首达真传要求可任',
  '册封圣子替换旧任；自动每120个月评定，两档保底1人',
];

/** With one row of peaks. */
const BASE_HEIGHT = 1200;
const PEAKS_PER_ROW = 3;
const PEAK_ROW_HEIGHT = 92;

interface Assignment {
  readonly mode: AssignmentMode;
  readonly identity: DiscipleIdentity;
  readonly isHolySon: boolean;
  readonly peak: SectPeakId;
}

/**
 * Collects the present values in a new object, so a snapshot taken before a change still holds the
 * old ones afterwards.
 */
function getAssignment(member: DiscipleRecord): Assignment {
  const { identity, peak } = member;
  const mode = DiscipleRepository.getIdentityAssignmentMode(member);
  return { mode, identity, peak, isHolySon: holdsHolySonPosition(member) };
}

/** Sets the rank and the peak of a member without an office, or leaves the rank to the ten-yearly review. */
class IdentityDialog {
  private readonly popup: Popup;
  private readonly peaks = PEAK_IDS.filter(peak => PeakUnlockService.isUnlocked(peak));
  private choice: Assignment;

  constructor(
    private readonly screen: MemberScreen,
    private readonly member: DiscipleRecord,
  ) {
    // Has to be set before the popup opens, since the watcher handed over there reads this field.
    this.choice = getAssignment(member);
    // Up to three peaks keep the height at 1200; a fourth starts a second row and makes it 1292.
    const height = BASE_HEIGHT + (this.peaks.length > PEAKS_PER_ROW ? PEAK_ROW_HEIGHT : 0);
    this.popup = screen.openPopup('DiscipleIdentityPopup', {
      height,
      ground: 'page',
      title: '调整身份与所属峰',
      hasUnsavedChoices: watchChoices(() => this.choice),
    });
  }

  /**
   * Called without a change for the first drawing. A button sends just the fields it alters and
   * the spread keeps the rest, so picking a peak leaves the pending rank and mode alone.
   */
  show(change: Partial<Assignment> = {}): void {
    const { content } = this.popup;
    this.choice = { ...this.choice, ...change };
    rebuildChildren(content, () =>
      column(content, { justify: 'between', padding: { y: 14 } }, this.listItems()),
    );
  }

  private listItems(): Item[] {
    const { member, choice } = this;
    // Taken from the member and not from the pending choice: the heading shows the present state,
    // and the automatic button puts the present rank back, dropping one picked by hand before.
    const { mode, identity, isHolySon } = getAssignment(member);
    const title = formatDiscipleIdentity(member);
    return [
      slot => text(slot, `${member.name}　${title}〔${MODES[mode].name}〕`, { style: 'heading' }),
      choiceHeading('弟子身份'),
      choiceGrid(2, [
        choiceButton('自动管理', choice.mode === 'auto', () =>
          this.show({ mode: 'auto', identity, isHolySon }),
        ),
        choiceButton('手动管理', choice.mode === 'manual', () => this.show({ mode: 'manual' })),
      ]),
      choiceGrid(
        RANKS.length,
        RANKS.map(rank => this.rankButton(rank)),
      ),
      choiceHeading('所属峰（已开通）'),
      choiceGrid(
        PEAKS_PER_ROW,
        this.peaks.map(peak =>
          choiceButton(SECT_PEAK_NAMES[peak], peak === choice.peak, () => this.show({ peak })),
        ),
      ),
      slot => text(slot, '各身份月俸相同，可只调整身份或所属峰', { style: 'caption' }),
      this.preview(),
      slot => text(slot, RULES.join('\n'), { style: 'caption', wrap: true, lineHeight: 36 }),
      cancelAndConfirm(this.screen, '确认调整', () => this.apply()),
    ];
  }

  /**
   * Splits off the label so that the rest holds just the identity and the flag, which can be
   * spread into the pending choice. Picking a rank also switches to manual mode.
   */
  private rankButton({ label, ...rank }: (typeof RANKS)[number]): Build {
    const { mode, identity, isHolySon } = this.choice;
    // In automatic mode no rank is highlighted, although the choice still carries one.
    const isChosen = mode === 'manual' && identity === rank.identity && isHolySon === rank.isHolySon;
    const note = `修炼 +${getPositionCultivationSpeedBonus(rank.identity, label)}%`;
    return choiceButton(label, isChosen, () => this.show({ ...rank, mode: 'manual' }), { note, height: 104 });
  }

  private preview(): Build {
    const { member } = this;
    const { mode, identity, isHolySon, peak } = this.choice;
    // A reason that blocks the change takes precedence over the note about moving to another peak.
    // With neither, this is null and the hint for the mode takes its place.
    const warning =
      DiscipleRepository.getRegularDiscipleAdjustmentBlockReason(member.id, identity, peak) ??
      (peak === member.peak ? null : describeSwitchAtNewPost(member, peak));
    const title = formatDiscipleIdentity({ identity, peak, position: isHolySon ? HOLY_SON_POSITION : null });
    // Automatic mode announces the next assessment instead of a new rank, because the rank is left
    // to that assessment.
    const outcome =
      mode === 'manual'
        ? `${formatMemberIdentity(member)} → ${title}〔手动〕`
        : `参加下次${SECT_PEAK_NAMES[peak]}${DiscipleIdentityAssignmentService.getRankingBasis(peak)}身份评定`;
    return parent =>
      column(parent, { padding: 18, gap: 8, background: wash(palette.gold) }, [
        slot => text(slot, outcome, { style: 'label', color: palette.accent }),
        slot =>
          text(slot, warning ?? MODES[mode].hint, {
            style: 'detail',
            color: warning ? palette.cinnabar : palette.inkSoft,
          }),
      ]);
  }

  private apply(): void {
    const { member, choice } = this;
    // Must be read before the repository call, because the closing message compares the choice
    // with the old mode and peak.
    const current = getAssignment(member);
    const { mode, peak } = choice;
    // Under automatic management the repository is handed the present rank, so a move to another
    // peak doesn't change the rank by itself.
    const { identity, isHolySon } = mode === 'auto' ? current : choice;
    const reason = DiscipleRepository.getRegularDiscipleAdjustmentBlockReason(member.id, identity, peak);
    const isUnchanged =
      mode === current.mode &&
      peak === current.peak &&
      identity === current.identity &&
      isHolySon === current.isHolySon;
    // Either case leaves the popup open, so the player can choose again. A blocking reason is
    // shown even if nothing has changed.
    if (reason || isUnchanged) {
      ToastCenter.show(reason ?? '身份、管理方式与所属峰没有变化');
      return;
    }
    // A false result also leaves the popup open and skips the refresh.
    if (!DiscipleRepository.setRegularDiscipleIdentity(member.id, identity, peak, mode, isHolySon)) {
      ToastCenter.show('身份调整失败，请重新打开成员详情');
      return;
    }
    this.popup.close();
    this.screen.refresh();
    // In automatic mode at least one entry is text: rank and flag equal the current ones there, so
    // with the same mode and peak too the method would have returned above. Going from manual to
    // automatic and to another peak gives both texts, joined by 并.
    const changes = [
      peak !== current.peak && `调往${SECT_PEAK_NAMES[peak]}`,
      mode !== current.mode && '切换自动管理',
    ];
    ToastCenter.show(
      mode === 'manual'
        ? `${member.name}已设为${formatDiscipleIdentity(member)}〔手动〕`
        : `${member.name}已${changes.filter(Boolean).join('并')}，参加下次十年身份评定`,
    );
  }
}

/**
 * Members whom the offspring service counts as children are refused before the repository is
 * asked.
 */
export function canAdjustRegularDiscipleIdentity(member: DiscipleRecord): boolean {
  return (
    !SectOffspringService.isChild(member.id) && DiscipleRepository.canAssignRegularDiscipleIdentity(member)
  );
}

/**
 * Looks the member up by id at the moment of the tap, so an id that no longer leads to a member
 * ends in a message instead of a dialog.
 */
export function handleDiscipleIdentityTap(screen: MemberScreen, memberId: string): void {
  const member = DiscipleRepository.getById(memberId);
  if (!member) ToastCenter.show('该成员不能在此调整身份');
  else if (canAdjustRegularDiscipleIdentity(member)) new IdentityDialog(screen, member).show();
  else ToastCenter.show('高层职司请前往对应主殿任免');
}
