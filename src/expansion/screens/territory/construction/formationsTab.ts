/*
 * Lays out one card for each formation slot of the cell, from two sources: the formations that
 * stand there and the running tasks that carry a plate. A standing formation takes precedence over
 * a task, and a slot with neither gets an empty card that leads to the plate choice. The same two
 * sources give the totals under the cards and the short usage count that is exported.
 */
import { clamp } from '../../../../base/rounding';
import { GameTimeService } from '../../../../core/time/GameTimeService';
import { isKind } from '../../../../tasks/kinds/isKind';
import { type ActiveTaskEntry, isTaskRecalled } from '../../../../tasks/TaskEntry';
import { TaskRepository } from '../../../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../../tasks/WorldRealtimeCombatService';
import { type Build, buttonRow, formatNumber, type Item, palette, spacer } from '../../../../ui';
import type { FixedFormationRecord } from '../../../formations/FixedFormationRecord';
import { WORLD_FIXED_FORMATION_SLOT_COUNT as SLOT_COUNT } from '../../../formations/FixedFormationRules';
import { WorldFixedFormationService } from '../../../formations/WorldFixedFormationService';
import { backButton, line, report } from '../territoryPieces';
import type { ConstructionScreen } from './ConstructionScreen';
import {
  describeEffect,
  emptySocket,
  findDiagram,
  formationCard,
  formationIcon,
  formationTitle,
  getFormationStatus,
  getStrength,
  isDamaged,
} from './formationPieces';

const CARD_HEIGHT = 254;
const ICON_SIZE = 124;

/** The commissions that carry a plate to the cell, or back from it. */
function listDeployments(cellId: string): ActiveTaskEntry[] {
  // A task drops out once its completion month is set or it can be claimed, so that it is not
  // counted beside the formation it has laid.
  return TaskRepository.getActiveRuntimeView().filter(
    task =>
      isKind(task, 'fixed_formation') &&
      task.locationId === cellId &&
      task.fixedFormationCompletedAtMonth === undefined &&
      task.status !== 'claimable',
  );
}

export function describeSlotUse(cellId: string): string {
  // The sum can exceed the slots, because a returning task still counts while another heads for
  // the same slot. With one slot open, one task returning and one on its way there, the sum is one
  // too high, and the cap hides that.
  const used = WorldFixedFormationService.listByCell(cellId).length + listDeployments(cellId).length;
  return `固定阵法 ${Math.min(SLOT_COUNT, used)}/${SLOT_COUNT}`;
}

const isReturning = (task: ActiveTaskEntry) => isTaskRecalled(task) || task.status === 'returning';

function describeDeployment(task: ActiveTaskEntry): string {
  const { status, startMonth, outboundMonths, workMonths } = task;
  // Tested before the status, so a recalled task reads as returning even if its status still says
  // travelling.
  if (isReturning(task)) return '返程中';
  if (status === 'travelling') return '前往中';
  // Work begins after the outward journey. Started in month 100 with 2 months out and 6 of work,
  // month 105.5 gives 3.5, shown as 3/6. The clamp keeps the figure from going below zero or past
  // the work time.
  const done = clamp(GameTimeService.totalMonths - startMonth - outboundMonths, 0, workMonths);
  return `布阵中 ${Math.floor(done)}/${workMonths}月`;
}

function standingCard(screen: ConstructionScreen, formation: FixedFormationRecord): Build | null {
  const diagram = findDiagram(formation.arrayPlateTemplateId);
  // Without a diagram there is nothing to show, and the null goes into the item list in place of a
  // card.
  if (!diagram) return null;
  const { id: formationId, currentDurability, maxDurability } = formation;
  // Rounded down so that a worn formation never reads as 100%: 199 of 200 gives 99%.
  const percent = Math.floor((100 * currentDurability) / maxDurability);
  const lines = [
    formationTitle(diagram, getFormationStatus(formation)),
    line(describeEffect(diagram, getStrength(formation)), 'detail'),
    line(
      `耐久 ${currentDurability}/${maxDurability}（${percent}%）`,
      'caption',
      isDamaged(formation) ? palette.cinnabar : undefined,
    ),
  ];
  return formationCard(CARD_HEIGHT, formationIcon(diagram, ICON_SIZE), lines, {
    label: '管理',
    run: () => screen.go({ kind: 'formation', formationId }),
  });
}

function deploymentCard(task: ActiveTaskEntry): Build | null {
  const diagram = findDiagram(task.fixedFormationTemplateId);
  if (!diagram) return null;
  // The effect is described at full strength, since the plate is not laid yet and has no
  // durability to scale by.
  const lines = [
    formationTitle(diagram, { word: describeDeployment(task), color: palette.accent }),
    line(describeEffect(diagram), 'detail'),
    line('阵师携带阵盘 · 完成现场布阵后消耗', 'caption'),
  ];
  return formationCard(CARD_HEIGHT, formationIcon(diagram, ICON_SIZE), lines, {
    label: isReturning(task) ? '返程中' : '召回',
    kind: 'plain',
    enabled: !isReturning(task),
    // The recall goes by task id and its result is reported. The button is disabled once the task
    // is on its way back.
    run: () => report(WorldRealtimeCombatService.recallTask(task.id), '阵师已经开始返宗，阵盘返宗后回到库房'),
  });
}

function emptyCard(screen: ConstructionScreen, slotIndex: number): Build {
  const lines = [
    line(`阵位 ${slotIndex + 1}`, 'label'),
    line('空阵位 · 可布置一种固定阵法', 'detail', palette.inkSoft),
  ];
  return formationCard(CARD_HEIGHT, emptySocket(ICON_SIZE), lines, {
    label: '选择阵盘',
    // The slot number serves the label only; the plate page is opened without it.
    run: () => screen.go({ kind: 'plates' }),
  });
}

function describeTotals(formations: readonly FixedFormationRecord[], deploymentCount: number): string {
  // Stopped formations cost nothing here: with 30 and 50 active and 40 stopped, the sum is 80. A
  // formation whose diagram is not found adds zero.
  const upkeep = formations
    .filter(({ active }) => active)
    .reduce((sum, each) => sum + (findDiagram(each.arrayPlateTemplateId)?.monthlyUpkeepSpiritStones ?? 0), 0);
  const underWay = deploymentCount > 0 ? ` · 布阵中 ${deploymentCount}` : '';
  return `已布置 ${formations.length}/${SLOT_COUNT}${underWay} · 每月维护 ${formatNumber(upkeep)} 灵石`;
}

/** The cell's formation slots. */
export function formationsTab(screen: ConstructionScreen): Item[] {
  const formations = WorldFixedFormationService.listByCell(screen.cell.id);
  const deployments = listDeployments(screen.cell.id);
  // Slots are numbered from zero in the records and from one on the empty cards.
  const cards = Array.from({ length: SLOT_COUNT }, (_, index) => {
    const formation = formations.find(({ slotIndex }) => slotIndex === index);
    if (formation) return standingCard(screen, formation);
    // A recalled plate no longer reserves its slot, so another may be on its way there.
    const tasks = deployments.filter(task => task.fixedFormationTargetSlotIndex === index);
    // Prefers a task that is still heading for or working at the slot, and shows a returning one
    // only when there is no other.
    const task = tasks.find(each => !isReturning(each)) ?? tasks[0];
    return task ? deploymentCard(task) : emptyCard(screen, index);
  });
  return [
    ...cards,
    spacer(),
    line(describeTotals(formations, deployments.length), 'detail'),
    slot => buttonRow(slot, [backButton('返回', screen.close)]),
  ];
}
