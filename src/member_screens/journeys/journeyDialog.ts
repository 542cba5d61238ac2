/*
 * Lets the player set the direction and length of a journey, then sends one member out or leads on
 * to the steps of a batch. A request passes through openJourneyForm, which looks up the member and
 * opens either his report or the popup that buildForm fills. The choices travel in a JourneyForm
 * that is copied rather than changed: a new choice redraws the same popup, while other popups
 * carry the form along and return through openJourneyForm. For a batch, the chosen members and the
 * plan are kept in the screen's selection, so they outlive the popup.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import {
  TRAINING_DIRECTION_NAMES,
  TRAINING_DIRECTIONS,
  TRAINING_YEARS,
} from '../../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { TRAINING_NORMAL_GROWTH_RANGES } from '../../growth/journeys/events/journeyGrowth';
import type { TrainingDirection } from '../../growth/journeys/TrainingJourney';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import { findPerson } from '../../members/findPerson';
import { isFallen } from '../../members/membership';
import {
  button,
  buttonRow,
  column,
  divider,
  fixed,
  type Item,
  onTap,
  palette,
  rebuildChildren,
  releaseWith,
  spacer,
  tabs,
  text,
} from '../../ui';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import type { MemberScreen } from '../MemberScreen';
import { memberHeading } from '../memberHeading';
import { getBatchSelection } from './BatchSelection';
import { confirmTrainingBatch, openTrainingBatchQueue } from './batchDispatch';
import { openTrainingBatchPicker } from './batchPicker';
import type { JourneyForm } from './JourneyForm';
import { dispatchLine, NOTE_ICONS, type NoteLine, noteBox, rareChanceBox, valueGrid } from './journeyPieces';
import { openTrainingReport } from './journeyReport';
import { describeGrowth, describeGrowthLimit, INSIGHT_PROMISE } from './journeyTexts';

/**
 * Both tabs give their heading this height, so the grids below don't move when the player switches
 * between them.
 */
const HEADING_HEIGHT = 96;
const MODES = [
  { id: 'single', label: '单人历练' },
  { id: 'batch', label: '批量历练' },
];

function depart({ screen, memberId, direction, years }: JourneyForm): void {
  // The start can still be refused here. The open popup then stays as it is, and neither the
  // refresh nor the report follows.
  if (!succeededOrToast(DiscipleTrainingService.start(memberId, direction, years))) return;
  screen.refresh();
  openTrainingReport(screen, memberId);
}

function requestTrainingStart(form: JourneyForm, member: DiscipleRecord): void {
  const { screen, direction } = form;
  // The reason is asked for again at the tap, because the state of the button dates from the last
  // build and may be out of date.
  const reason = DiscipleTrainingService.getStartBlockReason(member.id);
  if (reason) ToastCenter.show(reason);
  else if (
    direction === 'cultivation' ||
    DiscipleTrainingService.getRemainingNormalGrowth(member, direction) > 0
  ) {
    // There is ordinary growth left, or the direction has no ordinary quota at all, so there is
    // nothing to ask.
    depart(form);
  } else {
    // A journey without ordinary growth is allowed, but only after a question. With boneRoot at
    // 500 the popup opens first, and '仍要历练' then departs with the same form; going back keeps the
    // direction and years.
    const back = () => openJourneyForm(form);
    const items: Item[] = [
      slot => noteBox(slot, describeGrowthLimit(member, direction)),
      slot => text(slot, '是否仍要外出历练？', { style: 'label' }),
      slot =>
        buttonRow(slot, [
          { label: '返回调整', kind: 'plain', run: back },
          { label: '仍要历练', run: () => depart(form) },
        ]),
    ];
    openFittedPopup(screen, 'TrainingLimitPopup', '历练上限提示', items, { escape: back });
  }
}

function tappableDispatchLine(parent: GameNode, form: JourneyForm): void {
  // The label that dispatchLine returns has no tap of its own; it is added here for both tabs.
  onTap(dispatchLine(parent).node, () => openTrainingBatchQueue(form));
}

function listSingleItems(form: JourneyForm, member: DiscipleRecord): Item[] {
  const { screen, direction, years } = form;
  const [standing, quotas, expectation] = describeGrowth(member, direction, years);
  const growth: NoteLine[] = [
    [standing, { style: 'label' }],
    quotas,
    [expectation, { bold: true, color: palette.jade }],
    [DiscipleTrainingService.getNormalGrowthLimitHint(member), { style: 'caption' }],
  ];
  // One reading serves two places: it replaces the general risk line with the refusal in red, and
  // it disables '出发'. The player thus sees the cause beside the dead button.
  const reason = DiscipleTrainingService.getStartBlockReason(member.id);
  const level = DiscipleTrainingService.getMaximumTrainingForceLevel();
  const risks: NoteLine[] = [
    reason
      ? [reason, { style: 'label', color: palette.cinnabar }]
      : '同级更易冲突；魔教风险更高，交战可能陨落',
    [`最高${level}级宗门／无主地；提前召回仅保留奇遇`, { style: 'caption' }],
  ];
  return [
    slot => noteBox(slot, growth, { icon: NOTE_ICONS.growth }),
    slot => rareChanceBox(slot, member),
    slot => noteBox(slot, risks, { color: palette.ember, icon: NOTE_ICONS.risk }),
    spacer(),
    slot => tappableDispatchLine(slot, form),
    divider(),
    slot =>
      buttonRow(slot, [
        { label: '返回', kind: 'plain', run: () => screen.closePopup() },
        { label: '上次记录', kind: 'plain', run: () => openTrainingReport(screen, member.id) },
        { label: '出发', enabled: !reason, run: () => requestTrainingStart(form, member) },
      ]),
  ];
}

function listBatchItems(form: JourneyForm): Item[] {
  const { screen, direction, years } = form;
  // The range depends on the years alone. Five years promise 15～25 even if a chosen member has
  // only 7 points left, which is why the line mentions the personal quota.
  const [low, high] = TRAINING_NORMAL_GROWTH_RANGES[years];
  const promise =
    direction === 'cultivation' ? INSIGHT_PROMISE : `${years}年普通成长${low}～${high}点，受个人剩余额度限制`;
  // The count is taken at build time, so a change to the selection must come before the redraw, as
  // in chooseDirection.
  const { size } = getBatchSelection(screen).chosenIds;
  return [
    slot =>
      noteBox(
        slot,
        [
          [promise, { bold: true, color: palette.jade }],
          '境界越高额度越高：炼气10，逐境+5，封顶50',
          ['普通额度已满仍可历练，奇遇另计', { color: palette.accent }],
        ],
        { icon: NOTE_ICONS.growth },
      ),
    slot => rareChanceBox(slot),
    spacer(),
    slot =>
      column(slot, { gap: 8 }, [
        slot => button(slot, '选择弟子', () => openTrainingBatchPicker(form), { width: 400 }),
        slot => text(slot, `已选 ${size} 人 · 奇遇加成另算独立额度`, { style: 'detail' }),
      ]),
    spacer(),
    slot => tappableDispatchLine(slot, form),
    divider(),
    slot =>
      buttonRow(slot, [
        { label: '返回', kind: 'plain', run: () => screen.closePopup() },
        { label: '派遣安排', kind: 'plain', run: () => openTrainingBatchQueue(form) },
        { label: '批量出发', run: () => confirmTrainingBatch(form) },
      ]),
  ];
}

/** A traveller or a fallen member can't be sent alone, so the dialog gives way to the report. */
function showsReport({ isBatch }: JourneyForm, member: DiscipleRecord): boolean {
  // A batch is exempt because its form doesn't deal with this member; he is merely the one on whom
  // the dialog was opened.
  return !isBatch && (isFallen(member) || DiscipleTrainingService.getJourney(member.id) !== null);
}

/** A batch in which somebody is chosen goes on with its own direction and duration. */
function resumeBatch(form: JourneyForm): JourneyForm {
  const { chosenIds, plan } = getBatchSelection(form.screen);
  // The plan is spread after the form and so wins over it. If members are chosen for dandao and 5
  // years, a form asking for cultivation comes back with dandao and 5 years. With nobody chosen,
  // the form keeps its own values.
  return { ...form, ...(chosenIds.size > 0 && plan), isBatch: true };
}

function buildForm(host: GameNode, form: JourneyForm, member: DiscipleRecord): void {
  const { screen, isBatch, direction, years } = form;
  // Stored at each build, so the plan matches what is on show even if the player leaves by a tap
  // beside the popup.
  if (isBatch) getBatchSelection(screen).plan = { direction, years };
  const change = (choice: Partial<JourneyForm>) => {
    const next = { ...form, ...choice };
    const isReport = showsReport(next, member);
    // If the new choice calls for the report, the dialog is redrawn with its old form. Tapping
    // '单人历练' in a traveller's batch dialog opens his report, and the dialog itself stays on the
    // batch tab.
    if (isReport) openTrainingReport(screen, member.id);
    rebuildChildren(host, () => buildForm(host, isReport ? form : next, member));
  };
  const chooseDirection = (direction: TrainingDirection) => {
    // The members were chosen by their quota in the old direction, so a different one empties the
    // choice. Tapping the current direction again keeps it, and so does a change of years.
    // Clearing comes before the redraw, which then counts 0.
    if (isBatch && direction !== form.direction) getBatchSelection(screen).chosenIds.clear();
    change({ direction });
  };
  const directions = TRAINING_DIRECTIONS.map(each => [each, TRAINING_DIRECTION_NAMES[each]] as const);
  const durations = TRAINING_YEARS.map(each => [each, `${each}年`] as const);
  const level = DiscipleTrainingService.getMaximumTrainingForceLevel();
  const content = column(host, { gap: 16 }, [
    slot =>
      tabs(slot, MODES, isBatch ? 'batch' : 'single', mode =>
        change(mode === 'batch' ? resumeBatch(form) : { isBatch: false }),
      ),
    fixed(HEADING_HEIGHT, slot =>
      isBatch
        ? text(slot, `统一选择方向和年限，历练宗门最高${level}级`, { style: 'label' })
        : memberHeading(slot, member, `${getRealmName(member.realm)} · ${member.age}岁`),
    ),
    slot => valueGrid(slot, 5, directions, form.direction, chooseDirection),
    divider(),
    slot => valueGrid(slot, durations.length, durations, form.years, years => change({ years })),
    ...(isBatch ? listBatchItems(form) : listSingleItems(form, member)),
  ]);
  // A refusal may lift while the dialog is open, as when the land arrives.
  if (!isBatch && DiscipleTrainingService.getStartBlockReason(member.id)) {
    // `change({})` redraws with the same choices and so reads the reason afresh. Each blocked
    // build adds its own listener, which is tied to the content of that build; otherwise listeners
    // would pile up with every redraw.
    releaseWith(
      content,
      DiscipleTrainingService.onChanged(() => change({})),
    );
  }
}

export function openJourneyForm(form: JourneyForm): void {
  const { screen, memberId } = form;
  // This comes before the lookups because the report check and the form both read the state of the
  // service.
  DiscipleTrainingService.ensureStarted();
  const member = findPerson(memberId);
  // An id that matches nobody opens nothing and leaves the screen as it was.
  if (!member) return;
  // The same test guards every way into the dialog, including the way back from the picker, since
  // the member may have left in the meantime.
  if (showsReport(form, member)) {
    openTrainingReport(screen, memberId);
    return;
  }
  const popup = screen.openPopup('TrainingDispatchPopup', {
    title: '外出历练',
    ground: 'page',
    height: 1680,
  });
  buildForm(popup.content, form, member);
}

/** The dialog that sends one member, or many, on a journey. */
export function openTrainingPanel(
  screen: MemberScreen,
  memberId: string,
  { direction = 'cultivation', isBatch = false }: Partial<Pick<JourneyForm, 'direction' | 'isBatch'>> = {},
): void {
  const form = { screen, memberId, direction, years: TRAINING_YEARS[0], isBatch };
  // Only a batch picks up an earlier plan. A single journey starts from the first of the listed
  // durations each time.
  openJourneyForm(isBatch ? resumeBatch(form) : form);
}
