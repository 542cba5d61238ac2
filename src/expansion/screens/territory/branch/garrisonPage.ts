/*
 * Builds the garrison page in one of three forms: a list of stationed members, a card about a team
 * on its way, or a card saying that nobody is there. Stationed members take precedence, so a team
 * still travelling is then just a count in the summary. A member with a current task counts as
 * away and can't be recalled from here, alone or with the rest. Recalls go through
 * `TaskDispatchService`, and the toast depends on whether the journey home takes time.
 */
import { succeededOrToast } from '../../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../../core/log/ToastCenter';
import type { DiscipleRecord } from '../../../../members/DiscipleRecord';
import { DISCIPLE_STATUS_NAMES, resolveDiscipleCurrentHp } from '../../../../members/DiscipleTypes';
import { memberList } from '../../../../members/screens/memberList';
import type { MemberRowStyle } from '../../../../members/screens/memberRow';
import { calculateDiscipleCombatPower } from '../../../../members/stats/CombatPowerService';
import { deriveFinalCombatStats } from '../../../../members/stats/FinalCombatStatsService';
import { TaskDispatchService } from '../../../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../../../tasks/TaskEntry';
import {
  BUTTON_HEIGHT,
  button,
  buttonRow,
  column,
  formatNumber,
  grow,
  type Item,
  palette,
  row,
  text,
} from '../../../../ui';
import { BRANCH_SECT_DEFINITION } from '../../../territory/WorldTerritoryBuildingCatalog';
import { centredLines, goodOrBad, line, messageCard, report, sitePicture } from '../territoryPieces';
import type { BranchScreen } from './BranchScreen';

/** As many names as leave room for the rest of the page. */
const MAX_NAMES = 30;
const NAMES_PER_LINE = 5;

/**
 * Rounds up and shows at least one month: 0.2 becomes 1 and 2.3 becomes 3.
 */
const countMonths = (months: number) => Math.max(1, Math.ceil(months));

function recallMember({ branch }: BranchScreen, { id, name }: DiscipleRecord): void {
  report(TaskDispatchService.recallBranchMember(branch.id, id), ({ returnedImmediately, returnMonths }) =>
    returnedImmediately
      ? `${name}已返回总驻地`
      : `${name}已从分舵启程，预计${countMonths(returnMonths)}个月返回总驻地`,
  );
}

/**
 * Recalls just the members passed in, which the caller has narrowed to those without a task. With
 * 5 stationed, 3 of them present and a longest journey of 1.4 months, the toast gives 2 months for
 * the journey and then mentions the 2 who are still busy.
 */
function recallAll({ branch, status }: BranchScreen, present: readonly DiscipleRecord[]): void {
  const memberIds = present.map(({ id }) => id);
  const result = TaskDispatchService.recallBranchMembers(branch.id, memberIds);
  if (!succeededOrToast(result, { highlight: true })) return;
  const { recalledCount, longestReturnMonths: months, reason } = result.value;
  const busyCount = status.stationedCount - present.length;
  const clauses = [
    months > 0
      ? `${recalledCount}名成员已从分舵启程返回总驻地，最迟约${countMonths(months)}个月抵达`
      : `${recalledCount}名成员已返回总驻地`,
    busyCount > 0 && `另有${busyCount}人行动中，暂未调回`,
    reason,
  ];
  // A successful recall can still carry a reason; it becomes the last clause and also sets the
  // toast's flag.
  ToastCenter.show(clauses.filter(Boolean).join('；'), !!reason);
}

/**
 * A current task outranks the member's status in the label and its colour, and takes away the
 * recall button. The colour of the combat power looks at injury alone.
 */
function describeMember(screen: BranchScreen, member: DiscipleRecord): MemberRowStyle {
  const { currentTask, status } = member;
  const isInjured = status === 'injured';
  // The maximum comes first because the current HP is resolved against it.
  const maxHp = deriveFinalCombatStats(member).hp;
  const hp = resolveDiscipleCurrentHp(member, maxHp);
  const power = formatNumber(calculateDiscipleCombatPower(member));
  const state = currentTask ? '外出行动中' : DISCIPLE_STATUS_NAMES[status];
  const stateColor = currentTask ? palette.accent : goodOrBad(!isInjured);
  return {
    trailing: slot =>
      column(slot, { width: 0, height: 0, align: 'end' }, [
        line(`状态  ${state}`, 'caption', stateColor),
        line(`战力  ${power}`, 'caption', isInjured ? palette.cinnabar : palette.ink),
        line(`气血  ${formatNumber(hp)}/${formatNumber(maxHp)}`, 'caption'),
      ]),
    action: currentTask
      ? undefined
      : { label: '调回', kind: 'plain', width: 120, run: () => recallMember(screen, member) },
  };
}

function stationedItems(screen: BranchScreen): Item[] {
  const { stationedMembers: members, stationedCount, availableMemberCount, incomingGarrison } = screen.status;
  const present = members.filter(({ currentTask }) => !currentTask);
  // With no incoming task, or one without attached members, the count is 0 and the summary leaves
  // the clause out.
  const incomingCount = incomingGarrison
    ? TaskDispatchService.listAttachedMembers(incomingGarrison).length
    : 0;
  const incoming = incomingCount > 0 ? ` · 另有 ${incomingCount} 人赴任中` : '';
  const summary = `归属 ${stationedCount} 人 · 可行动 ${availableMemberCount} 人${incoming}`;
  // When all members are out on tasks there is nobody to recall, so the button goes and the
  // summary is centred.
  const canRecall = present.length > 0;
  return [
    slot =>
      row(slot, { height: BUTTON_HEIGHT, gap: 20 }, [
        grow(slot => text(slot, summary, { style: 'detail', align: canRecall ? 'left' : 'center' })),
        canRecall &&
          (slot =>
            button(slot, '全部调回', () => recallAll(screen, present), {
              kind: 'plain',
              width: 190,
            })),
      ]),
    grow(slot =>
      memberList(slot, { members, emptyText: '', describe: member => describeMember(screen, member) }),
    ),
  ];
}

/** Breaks the lines itself, because wrapping would split a name. */
function joinNames(names: readonly string[]): string {
  // Breaks come before indexes 5, 10, 15 and so on, so 12 names make lines of 5, 5 and 2. The
  // separator is added afterwards and therefore ends the line above.
  const listed = names
    .slice(0, MAX_NAMES)
    .map((name, index) => (index > 0 && index % NAMES_PER_LINE === 0 ? `\n${name}` : name))
    .join('、');
  // The closing figure is the full total, not the remainder: 34 names list 30 and then say 34.
  return names.length > MAX_NAMES ? `${listed}\n等${names.length}人` : listed;
}

function incomingItems(screen: BranchScreen, task: ActiveTaskEntry): Item[] {
  // No names join to an empty string, which gives way to the loading text below.
  const names = TaskDispatchService.listAttachedMembers(task).map(({ name }) => name);
  const showTeam = () => {
    screen.close();
    screen.showTask(task.id);
  };
  return [
    line('赴任途中', 'heading', palette.accent),
    centredLines(joinNames(names) || '成员资料载入中', 'body'),
    centredLines(
      '成员抵达后会结束行程，转为空闲或修炼状态，\n并从大世界地图上消失。',
      'detail',
      palette.inkSoft,
    ),
    slot => buttonRow(slot, [{ label: '查看赴任队伍', run: showTeam }]),
  ];
}

export function garrisonPage(screen: BranchScreen): Item[] {
  const { stationedCount, incomingGarrison } = screen.status;
  if (stationedCount > 0) return stationedItems(screen);
  const items = incomingGarrison
    ? incomingItems(screen, incomingGarrison)
    : [
        line('当前没有驻守队伍', 'heading'),
        centredLines(
          '请在“分舵总览”中派遣成员；\n抵达后成员会归属本分舵，不再保持大世界驻守任务。',
          'detail',
          palette.inkSoft,
        ),
      ];
  return [messageCard([sitePicture(BRANCH_SECT_DEFINITION.markerTexturePath, 280), ...items])];
}
