/*
 * Lets the player pick how a crafting peak chooses its recipes, and turns automatic crafting on or
 * off. The dialog holds the pick in a local variable and redraws its whole content after each tap,
 * so marks, description and button handlers agree. Pressing a final button closes the popup first,
 * then stores the setting through PeakAutoCraftService, toasts the outcome and refreshes the hall
 * behind it.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { CraftingPeakId } from '../../../members/peaks';
import { PeakAutoCraftService } from '../../../production/PeakAutoCraftService';
import {
  button,
  column,
  grow,
  onTap,
  Popup,
  palette,
  rebuildChildren,
  row,
  selectionMark,
  text,
  wash,
} from '../../../ui';
import type { PeakAutoCraftPriority } from '../../SectSection';
import type { PeakHall } from './PeakHall';

const WORDS: Readonly<Record<CraftingPeakId, { verb: string; facility: string; product: string }>> = {
  dan: { verb: '炼丹', facility: '丹炉', product: '丹药' },
  qi: { verb: '炼器', facility: '熔炉', product: '武器' },
  fu: { verb: '制符', facility: '符案', product: '符箓' },
  zhen: { verb: '制阵', facility: '阵案', product: '阵盘' },
};

interface Priority {
  readonly id: PeakAutoCraftPriority;
  readonly name: string;
  readonly description: string;
}

/**
 * The dialog looks up the stored priority here and asserts that it is found, so each
 * PeakAutoCraftPriority value needs an entry. Entries are compared by identity, so they must not
 * be copied.
 */
const PRIORITIES: readonly Priority[] = [
  { id: 'random', name: '随机炼制', description: '从当前可开工的配方中随机选择。' },
  { id: 'high_grade', name: '高品级优先', description: '从当前可开工的配方中优先选最高品级。' },
  { id: 'low_stock', name: '库存少优先', description: '优先补充库房成品与在制数量合计最少的品种。' },
];

/** A null priority switches automatic crafting off and keeps the stored one. */
function apply(hall: PeakHall, peak: CraftingPeakId, priority: Priority | null): void {
  const { peakName } = hall;
  const { verb } = WORDS[peak];
  // Has to be read before setEnabled changes it; it decides whether the toast says that crafting
  // was switched on or that its settings were saved.
  const wasOn = PeakAutoCraftService.isEnabled(peak);
  if (!PeakAutoCraftService.setEnabled(peak, priority !== null, priority?.id)) {
    ToastCenter.show('当前没有可用存档，无法保存自动炼制设置', true);
  } else if (priority)
    ToastCenter.show(`${peakName}自动${verb}${wasOn ? '设置已保存' : '已开启'}：${priority.name}`);
  else ToastCenter.show(`${peakName}已关闭自动${verb}`);
  // Runs after a failed save too, so the switch is redrawn from what the service holds.
  hall.refresh();
}

function priorityRow(parent: GameNode, { name }: Priority, isChosen: boolean): GameNode {
  const background = wash(isChosen ? palette.jade : palette.gold, isChosen ? 0.2 : 0.1);
  return row(parent, { name: 'Priority', height: 88, padding: { x: 28 }, gap: 20, background }, [
    slot => selectionMark(slot, isChosen),
    grow(slot => text(slot, name, { style: 'label' })),
    isChosen && (slot => text(slot, '已选', { style: 'detail', color: palette.jade })),
  ]);
}

/** Switches automatic crafting on or off and chooses its priority. Nothing is stored before a button is pressed. */
export function openAutoCraftDialog(hall: PeakHall, peak: CraftingPeakId): void {
  const { facility, product } = WORDS[peak];
  const purpose = `空闲${facility}按所选方式炼制${product}，自动安排成员并消耗材料。`;
  const isOn = PeakAutoCraftService.isEnabled(peak);
  // The stored priority is preselected even while crafting is off, so confirming without a tap
  // switches it on with that one.
  const stored = PRIORITIES.find(({ id }) => id === PeakAutoCraftService.getPriority(peak))!;
  let chosen = stored;
  const popup = new Popup({
    owner: hall.panel,
    title: '自 动 炼 制',
    width: 900,
    height: 880,
    // Compares with the priority found at opening, so picking another and then going back to the
    // first counts as no change.
    hasUnsavedChoices: () => chosen !== stored,
  });
  // Builds a button handler for a fixed priority: null switches crafting off, an entry switches it
  // on or saves the new choice.
  const finish = (priority: Priority | null) => () => {
    popup.close();
    apply(hall, peak, priority);
  };
  const choose = (priority: Priority) => {
    chosen = priority;
    rebuildChildren(popup.content, build);
  };
  // finish(chosen) takes the value at the time of drawing. Without the rebuild in choose, the
  // confirm button would go on storing the earlier pick.
  const build = () => {
    const notes = `${chosen.description}\n品阶、技艺或材料不足时不开工。\n持续炼制沿用原设置。`;
    column(popup.content, { gap: 12 }, [
      slot => text(slot, purpose, { wrap: true, height: 88 }),
      ...PRIORITIES.map(
        priority => (slot: GameNode) =>
          onTap(priorityRow(slot, priority, priority === chosen), () => choose(priority)),
      ),
      grow(slot =>
        text(slot, notes, { style: 'detail', color: palette.inkSoft, wrap: true, height: slot.height }),
      ),
      slot =>
        row(slot, { gap: 20 }, [
          grow(slot => button(slot, isOn ? '取消' : '暂不开启', () => popup.close(), { kind: 'plain' })),
          isOn && grow(slot => button(slot, '关闭炼制', finish(null), { kind: 'plain' })),
          grow(slot => button(slot, isOn ? '保存设置' : '确认开启', finish(chosen), { name: 'Confirm' })),
        ]),
    ]);
  };
  // The content is drawn once before the popup opens; later draws come from choose.
  build();
  popup.open();
}
