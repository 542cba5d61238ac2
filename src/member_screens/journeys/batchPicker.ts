/*
 * Builds the popup in which members are picked for a batch journey, narrowed by peak, by realm
 * tier and by whether their ordinary growth is used up. The chosen ids and the filters live in the
 * selection that belongs to the screen, while direction and years travel in the form, so a trip to
 * a filter popup and back loses neither. Changing the choice in the picker redraws its contents,
 * and members who no longer fit are dropped before anything is drawn. Finishing and escaping both
 * lead back to the journey dialog with the same form.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { JourneyObstacle } from '../../growth/journeys/departure';
import type { TrainingDirection } from '../../growth/journeys/TrainingJourney';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  DISCIPLE_STATUS_NAMES,
  getRealmName,
  MAJOR_REALM_NAMES,
  SECT_PEAK_NAMES,
  type SectPeakId,
} from '../../members/DiscipleTypes';
import { memberList } from '../../members/screens/memberList';
import type { MemberRowStyle } from '../../members/screens/memberRow';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';
import {
  button,
  buttonRow,
  column,
  divider,
  grow,
  type Item,
  palette,
  rebuildChildren,
  row,
  text,
} from '../../ui';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import { formatMemberIdentity } from '../memberTexts';
import { getBatchSelection } from './BatchSelection';
import type { JourneyForm } from './JourneyForm';
import { openJourneyForm } from './journeyDialog';
import { valueGrid } from './journeyPieces';
import { formatRareChance } from './journeyTexts';

const FILTER_BUTTON = { size: 30 };

interface Filter<Value> {
  readonly title: string;
  /**
   * A null value means that nothing is filtered out. The current choice must be among the options,
   * because the filter button looks up its label here.
   */
  readonly options: readonly (readonly [value: Value | null, label: string])[];
}

const PEAK_FILTER: Filter<SectPeakId> = {
  title: '筛选山峰',
  options: [[null, '全部山峰'], ...(Object.entries(SECT_PEAK_NAMES) as [SectPeakId, string][])],
};
/**
 * The position in the array is the value: 0 is '炼气及以下' and the first of MAJOR_REALM_NAMES is 1.
 * Putting another label in front would shift every tier after it.
 */
const REALM_FILTER: Filter<number> = {
  title: '筛选境界',
  options: [[null, '全部境界'], ...['炼气及以下', ...MAJOR_REALM_NAMES].entries()],
};

/**
 * The Record type demands a label for each obstacle, so a new code doesn't compile until it has
 * one. They are functions because two of them depend on what the member is doing.
 */
const OBSTACLE_LABELS: Readonly<Record<JourneyObstacle, (member: DiscipleRecord) => string>> = {
  gone: () => '不在现役名册',
  tooYoung: () => '未满18岁',
  travelling: () => '历练中',
  queued: () => '等待派遣',
  injured: () => '伤势未愈',
  occupied: ({ status }) => DISCIPLE_STATUS_NAMES[status],
  working: ({ currentTask }) => (currentTask ? '执行任务中' : '生产占用中'),
  relearning: () => '内功转修中',
  noLand: () => '地图尚未就绪',
};

function getGrowthLabel(member: DiscipleRecord, direction: TrainingDirection): string {
  if (direction === 'cultivation') return '可外出修行';
  // Nothing remains either when the attribute is at its cap or when the ordinary quota is spent.
  // The cap is tested first, so a member to whom both apply is shown as '属性已达500'.
  const remaining = DiscipleTrainingService.getRemainingNormalGrowth(member, direction);
  if (remaining > 0) return `可成长${remaining}点`;
  const isCapped = DiscipleTrainingService.getAttribute(member, direction) >= DISCIPLE_ATTRIBUTE_CAP;
  return isCapped ? '属性已达500' : '普通额度已满';
}

function describeCandidate(member: DiscipleRecord, direction: TrainingDirection): MemberRowStyle {
  // A refusal takes the place of the growth label and turns it red. The row stays in the list, so
  // the player can see why somebody can't go.
  const refusal = DiscipleTrainingService.checkStart(member.id);
  const status = refusal ? OBSTACLE_LABELS[refusal.code](member) : getGrowthLabel(member, direction);
  const color = refusal ? palette.cinnabar : palette.jade;
  return {
    tag: formatMemberIdentity(member),
    detail: `${formatRareChance(member)}（条件满足时）`,
    reason: refusal?.reason,
    trailing: slot =>
      column(slot, { height: 0, gap: 8, align: 'end' }, [
        slot => text(slot, getRealmName(member.realm), { style: 'detail' }),
        slot => text(slot, status, { style: 'caption', bold: true, color }),
      ]),
  };
}

function filterButton<Value>(
  parent: GameNode,
  form: JourneyForm,
  { title, options }: Filter<Value>,
  chosen: Value | null,
  choose: (value: Value | null) => void,
): void {
  const back = () => openTrainingBatchPicker(form);
  // The value is stored in the selection before the picker opens again, since the picker reads its
  // filters from there.
  const chooseAndReturn = (value: Value | null) => {
    choose(value);
    back();
  };
  const items: Item[] = [
    slot => valueGrid(slot, 3, options, chosen, chooseAndReturn),
    divider(),
    slot => buttonRow(slot, [{ label: '返回名单', kind: 'plain', run: back }]),
  ];
  const open = () => openFittedPopup(form.screen, 'TrainingFilterPopup', title, items, { escape: back });
  // The assertion holds because `chosen` comes from these same options, or is the null that heads
  // them.
  button(parent, options.find(([value]) => value === chosen)![1], open, FILTER_BUTTON);
}

function quotaButton(parent: GameNode, direction: TrainingDirection, isOn: boolean, flip: () => void): void {
  const style = { ...FILTER_BUTTON, name: 'QuotaFilter', kind: 'plain' } as const;
  // Cultivation has no ordinary quota to filter by, so the button is disabled and `flip` isn't
  // attached.
  if (direction === 'cultivation') {
    const explain = () => ToastCenter.show('修行方向获得感悟，不受普通属性成长额度限制');
    button(parent, '修行方向无需筛除普通额度已满成员', explain, { ...style, enabled: false });
  } else if (isOn) button(parent, '已筛除普通历练已满成员 · 点击恢复', flip, { ...style, kind: 'primary' });
  else button(parent, '一键筛除普通历练已满成员', flip, style);
}

function buildPicker(host: GameNode, form: JourneyForm): void {
  const { screen, direction } = form;
  const selection = getBatchSelection(screen);
  // `chosenIds` is the selection's own collection and is changed in place. The three filters are
  // plain values read for this build, so new ones have to be written to `selection`.
  const { chosenIds, peak, realmTier, hidesFullGrowth } = selection;
  // This has to precede the rows and the counter, or they would still show members who were
  // dropped.
  selection.dropUnfit(direction);
  // Members chosen under another peak stay chosen though they aren't listed. With one chosen
  // earlier and one listed under the new peak, '全选筛选' gives 2 chosen out of 1 shown.
  const members = selection.listCandidates(direction);
  // Wraps a change into a tap handler. The marks on the rows and the counter are computed during
  // the build, so a change without the rebuild wouldn't be seen.
  const thenRebuild = (change: () => unknown) => () => {
    change();
    rebuildChildren(host, () => buildPicker(host, form));
  };
  const toggle = ({ id }: DiscipleRecord) => {
    // `delete` returns true if the member was chosen, so unchoosing ends here and needs no check.
    // Only a new choice has to pass the check below.
    if (chosenIds.delete(id)) return;
    const reason = DiscipleTrainingService.getStartBlockReason(id);
    if (reason) ToastCenter.show(reason);
    else chosenIds.add(id);
  };
  const describe = (member: DiscipleRecord): MemberRowStyle => ({
    ...describeCandidate(member, direction),
    isChosen: chosenIds.has(member.id),
    onTap: thenRebuild(() => toggle(member)),
  });
  // The rebuild unchooses those who can't leave.
  const chooseAll = thenRebuild(() => members.map(({ id }) => chosenIds.add(id)));
  // Turning the filter on also unchooses the members it hides, and turning it off again doesn't
  // bring their choice back.
  const flipQuotaFilter = thenRebuild(() => (selection.hidesFullGrowth = !hidesFullGrowth));
  column(host, { gap: 14 }, [
    slot =>
      row(slot, { gap: 14 }, [
        grow(slot => filterButton(slot, form, PEAK_FILTER, peak, value => (selection.peak = value))),
        grow(slot =>
          filterButton(slot, form, REALM_FILTER, realmTier, value => (selection.realmTier = value)),
        ),
      ]),
    slot => quotaButton(slot, direction, hidesFullGrowth, flipQuotaFilter),
    divider(),
    grow(slot =>
      memberList(slot, { members, describe, emptyText: '当前筛选下没有弟子', resetOn: [hidesFullGrowth] }),
    ),
    divider(),
    slot => text(slot, `已选 ${chosenIds.size} 人 / 筛选结果 ${members.length} 人`, { style: 'label' }),
    slot =>
      buttonRow(slot, [
        { label: '全选筛选', kind: 'plain', run: chooseAll },
        { label: '清空选择', kind: 'plain', run: thenRebuild(() => chosenIds.clear()) },
        { label: '完成选择', run: () => openJourneyForm(form) },
      ]),
  ]);
}

export function openTrainingBatchPicker(form: JourneyForm): void {
  const popup = form.screen.openPopup('TrainingBatchPicker', {
    title: '选择历练弟子',
    ground: 'page',
    height: 1660,
    // Leaving this way keeps the choice just as '完成选择' does, because the taps have already changed
    // the selection.
    escape: () => openJourneyForm(form),
  });
  buildPicker(popup.content, form);
}
