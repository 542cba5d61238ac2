/*
 * Shows the training ground's level, limits and seats, and leads to the popups that change them.
 * The panel is drawn from the training and building repositories, and a change in either asks for
 * a refresh, so the actions here needn't update the screen themselves. The roster page is the one
 * piece of view state it keeps, and each build fits that page to the current number of members and
 * seats. Seating goes through the trainee picker, automatic filling through the filter dialog and
 * the toggle.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { Assets, type GameNode } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { openBuildingUpgradePopup } from '../../../sect/screens/buildingUpgradePopup';
import {
  button,
  buttonRow,
  column,
  divider,
  type GuideTarget,
  getPlatePath,
  grow,
  PanelView,
  page,
  pager,
  palette,
  row,
  sectionHeading,
  spacer,
  text,
} from '../../../ui';
import { getTrainingLimits, TRAINING_GROUND_ID } from '../../ground/seats';
import { TrainingGroundRepository } from '../../ground/TrainingGroundRepository';
import { AutomaticTrainingDialog } from './AutomaticTrainingDialog';
import { getTrainingGuideTarget } from './guideTarget';
import { emptySeatCard, memberSeatCard } from './seatCards';
import { openTraineePicker } from './traineePicker';

const SEATS_PER_PAGE = 3;
const RULES = ['累计演武十二个月，武道永久提升1点', '演武不影响正常修炼，仅玩家手动安排可打断'];

/**
 * Only null means that no upgrade is running; a progress of 0 still counts as upgrading.
 */
const isUpgrading = () => BuildingRepository.getUpgradeProgress(TRAINING_GROUND_ID) !== null;

function toggleAutomaticTraining(): void {
  const settings = TrainingGroundRepository.getAutomaticSettings();
  const enabled = !settings.enabled;
  // Just switching on needs a peak. Switching off goes through even when no peak is chosen.
  if (enabled && settings.peaks.length === 0) {
    ToastCenter.show('请先在筛选中选择参与山峰');
    return;
  }
  // Spreading the settings keeps the peaks, the order and both member lists as they were.
  TrainingGroundRepository.setAutomaticSettings({ ...settings, enabled });
  ToastCenter.show(enabled ? '已开启自动演武，空位将按筛选补充' : '已关闭自动补位，场内成员继续演武');
}

/** The training ground: its seats, three to a page, and the controls that fill them. */
export class TrainingGroundPanelView extends PanelView {
  private readonly view = this.viewState({ rosterPage: 0 });
  /**
   * One dialog serves the panel for its whole life, which is what lets it remember the last member
   * peak between openings.
   */
  private readonly filter = new AutomaticTrainingDialog(this.node);

  getMainQuestGuideTarget(): GuideTarget {
    return getTrainingGuideTarget(this.node);
  }

  protected override async load(): Promise<void> {
    // These are the backgrounds named by the header here and by the seat cards. A new plate used
    // in the build belongs in this list too.
    await Promise.all((['workshopStrip', 'card'] as const).map(name => Assets.loadFrame(getPlatePath(name))));
  }

  protected override subscribe(): void {
    this.watch(
      TrainingGroundRepository.onChanged(this.requestRefresh),
      BuildingRepository.onChanged(this.requestRefresh),
    );
  }

  /** A breakthrough or a new office may have changed a seated member meanwhile. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  protected override build(): void {
    page(this.node, { gap: 16 }, [
      slot => this.buildHeader(slot),
      slot => sectionHeading(slot, '演 武 名 册'),
      grow(slot => this.buildRoster(slot)),
      divider(),
      slot =>
        column(
          slot,
          { gap: 4 },
          RULES.map(rule => slot => text(slot, rule, { style: 'caption' })),
        ),
      slot => this.buildButtons(slot),
    ]);
  }

  private buildHeader(parent: GameNode): void {
    const { capacity, gainCap } = getTrainingLimits();
    const level = BuildingRepository.getLevel(TRAINING_GROUND_ID);
    const count = `演武人数  ${TrainingGroundRepository.getActiveCount()}/${capacity}`;
    // The caption changes during an upgrade but the button opens the same popup, which then shows
    // the time left.
    const upgradeCaption = isUpgrading() ? '升级中' : '升级演武堂';
    row(parent, { name: 'TrainingSummary', background: 'workshopStrip', padding: { x: 36, y: 24 } }, [
      grow(slot =>
        column(slot, { gap: 4, align: 'start' }, [
          slot => text(slot, `演武堂  Lv.${level}`, { name: 'Level', style: 'heading' }),
          slot =>
            row(slot, { gap: 36 }, [
              slot => text(slot, count, { name: 'Count', style: 'detail' }),
              slot =>
                text(slot, `本级上限  +${gainCap}`, { name: 'Cap', style: 'detail', color: palette.jade }),
            ]),
        ]),
      ),
      slot =>
        button(slot, upgradeCaption, () => this.openUpgrade(), {
          name: 'Upgrade',
          width: 220,
          size: 32,
        }),
    ]);
  }

  /** The pages end with the first free seat. */
  private buildRoster(parent: GameNode): void {
    const members = TrainingGroundRepository.listActiveMembers();
    const freeSeats = TrainingGroundRepository.getFreeSeatCount();
    // All free seats together count as one, so a large ground doesn't add pages of empty cards.
    // Three members and two free seats give ceil((3 + 1) / 3) = 2 pages; five members and no free
    // seat give ceil(5 / 3) = 2.
    const pageCount = Math.ceil((members.length + Math.min(1, freeSeats)) / SEATS_PER_PAGE);
    // The last page can vanish when a member leaves: on page 1 with pageCount down to 1, this
    // moves the view back to page 0. It must come before rosterPage is read for the seats.
    this.view.set({ rosterPage: Math.min(this.view.rosterPage, pageCount - 1) });
    const { rosterPage } = this.view;
    // Always yields three places, so cards keep their height on a page that isn't full. With four
    // members and one free seat, page 1 covers seats 3, 4 and 5: a member, an empty card and a
    // spacer.
    const seats = Array.from({ length: SEATS_PER_PAGE }, (_, position) => {
      const seat = rosterPage * SEATS_PER_PAGE + position;
      if (seat < members.length) return grow(slot => memberSeatCard(slot, members[seat]));
      // Past the ground's capacity there is no seat to offer, only space to fill.
      if (seat >= members.length + freeSeats) return spacer();
      return grow(slot => emptySeatCard(slot, position, () => this.arrangeMembers()));
    });
    const showPage = (rosterPage: number) => this.view.set({ rosterPage });
    column(parent, { name: 'TrainingRoster', gap: 16 }, [
      ...seats,
      pageCount > 1 && (slot => pager(slot, rosterPage, pageCount, showPage, ['〈', '〉'])),
    ]);
  }

  private buildButtons(parent: GameNode): void {
    const hasFreeSeat = TrainingGroundRepository.getFreeSeatCount() > 0;
    const { enabled } = TrainingGroundRepository.getAutomaticSettings();
    buttonRow(parent, [
      {
        name: 'ArrangeMembers',
        label: hasFreeSeat ? '安排成员' : '席位已满',
        size: 32,
        enabled: hasFreeSeat,
        run: () => this.arrangeMembers(),
      },
      { name: 'AutomaticFilter', label: '筛 选', size: 32, kind: 'plain', run: () => this.filter.open() },
      {
        name: 'AutomaticToggle',
        label: `自动演武：${enabled ? '开' : '关'}`,
        size: 30,
        isChosen: enabled,
        run: toggleAutomaticTraining,
      },
    ]);
  }

  /**
   * Checks for a free seat itself, because a tap on the dimmed button for a full ground arrives
   * here too and should be answered with the reason. The empty cards use the same way in.
   */
  private arrangeMembers(): void {
    if (TrainingGroundRepository.getFreeSeatCount() > 0) openTraineePicker(this.node);
    else ToastCenter.show('演武席位已满，请先让一名成员离场');
  }

  private openUpgrade(): void {
    // The facts are functions of the level, so the popup can set the present value beside the next
    // one, such as 3 seats against 5.
    openBuildingUpgradePopup(this.node, {
      buildingId: TRAINING_GROUND_ID,
      verb: '升级',
      facts: [
        ['演武席位', level => `${getTrainingLimits(level).capacity}个`],
        ['武道提升上限', level => `+${getTrainingLimits(level).gainCap}`],
      ],
      durationName: '扩建耗时',
      note: '扩建完成后增加演武席位，并提高每名成员的武道提升上限。',
      noteAtTop: '演武堂已达最高等级。',
      startedText: '演武堂开始升级',
      start: () => BuildingRepository.startUpgrade(TRAINING_GROUND_ID),
    });
  }
}
