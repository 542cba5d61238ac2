import { ToastCenter } from '../../core/log/ToastCenter';
import { BlockInput, GameNode } from '../../engine';
import {
  column,
  grow,
  type Item,
  isWideWindow,
  measureTextHeight,
  onTap,
  type Painter,
  palette,
  rebuildChildren,
  row,
  text,
  wash,
} from '../../ui';
import { HudPart } from '../HudPart';
import { MainQuestGuide } from '../services/MainQuestGuide';
import type { OpeningMainQuestStep } from '../services/OpeningMainQuestSection';
import { type MainQuestView, OpeningMainQuestService } from '../services/OpeningMainQuestService';
import type { QuestReward } from '../services/quest/QuestTaskTable';
import { RunningLight } from './RunningLight';

/** The frame stands on the bottom bar, to the right of the time control. This is its lower right corner in the bar. */
const CORNER = { x: 528, y: 112 };
const WIDTH = 724;
const PADDING = { x: 24, y: 8 };
const TAB_WIDTH = 236;
const TAB_HEIGHT = 96;
const CLEARANCE = 124;
const READY_COLOR = 0x7ee8a4;
/** Bars are never scaled up on a phone, where the smaller text styles would be hard to read. */
const SMALL_PRINT = 28;

/** How much higher than usual the lower right corner begins, to stay clear of the tracker and the quest's dialogues. */
export function getQuestClearance(): number {
  return OpeningMainQuestService.getStep() === 'complete' ? 0 : CLEARANCE;
}

/**
 * How much higher the tracker is under an open panel than the place on the bottom bar that panels leave free, since a
 * long objective takes more than one line.
 */
export function getQuestOverhang(): number {
  const view = OpeningMainQuestService.getView();
  if (!view) return 0;
  const measure = (words: string) => measureTextHeight(words, SMALL_PRINT, WIDTH - 2 * PADDING.x);
  return measure(view.objective) - measure('');
}

function ground(isReady: boolean): Painter {
  return (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 16)
      .fill(isReady ? palette.jadeDeep : palette.inkDeep, 0.92)
      .stroke(isReady ? READY_COLOR : palette.gold, 3);
}

function describeGain(step: OpeningMainQuestStep, reward: QuestReward): string | null {
  if (reward.itemName) return `已获得：${reward.itemName} ×${reward.itemQuantity ?? 1}`;
  if (reward.scriptureName) return `已获得新传承：${reward.scriptureName}`;
  if (reward.lingShi === 0) return null;
  const pay = `灵石 ${reward.lingShi} · 声望 ${reward.shengWang}`;
  if (step === 'deliver_aid_request') return `山下求援完成：${pay}，常规委托已开放`;
  return step === 'claim_adjacent_territory' ? `开拓山界完成：${pay}` : `已领取：${pay}`;
}

function claimReward(): void {
  const step = OpeningMainQuestService.getStep();
  const reward = OpeningMainQuestService.claimCurrentTaskReward();
  const gain = reward && describeGain(step, reward);
  if (gain) ToastCenter.show(gain);
}

/** The main quest's current task. A tap leads the player to it, or claims its reward once it is done. */
export class OpeningMainQuestTracker extends HudPart {
  private node!: GameNode;
  private isCollapsed = false;

  override create(): void {
    this.node = this.hub.bottomBar.node.addChild(new GameNode('MainQuestPlace'));
  }

  override bind(): void {
    const refresh = () => this.refresh();
    this.watch(OpeningMainQuestService.onChanged(refresh), this.hub.panels.onSelected(refresh));
  }

  override layout(): void {
    if (this.node.children.length > 0) this.refresh();
  }

  override refresh(): void {
    const view = OpeningMainQuestService.getView();
    const isReady = OpeningMainQuestService.isReadyToClaim();
    if (isReady) this.isCollapsed = false;
    rebuildChildren(this.node, () => view && this.build(view, isReady));
  }

  private build(view: MainQuestView, isReady: boolean): void {
    const items = this.isCollapsed
      ? [this.tab()]
      : isReady
        ? this.listClaimLines(view)
        : this.listTaskLines(view);
    const frame = column(
      this.node,
      {
        name: 'OpeningMainQuestTracker',
        width: this.isCollapsed ? TAB_WIDTH : WIDTH,
        height: this.isCollapsed ? TAB_HEIGHT : 0,
        padding: PADDING,
        gap: 2,
        align: 'start',
        justify: 'center',
        background: ground(isReady),
      },
      items,
    );
    frame.setPosition(CORNER.x - frame.width / 2, CORNER.y + frame.height / 2);
    // On the first task the light shows a new player where to tap.
    if (isReady || (view.step === 'recruit_first_disciple' && !this.isCollapsed)) {
      frame.addChild(new GameNode('CompletionFlow')).addComponent(RunningLight).color = isReady
        ? READY_COLOR
        : palette.goldBright;
    }
    frame.addComponent(BlockInput);
    onTap(frame, () => this.handleTap());
  }

  /** Under an open panel it drops a line, so as not to cover the panel's last row. */
  private get isBrief(): boolean {
    return this.hub.panels.selected !== null && !isWideWindow();
  }

  private listTaskLines({ title, objective, reward }: MainQuestView): Item[] {
    const invitation: Item = slot =>
      text(slot, '点击前往 ›', { size: SMALL_PRINT, bold: true, color: palette.goldBright });
    return [
      slot =>
        row(slot, {}, [
          grow(slot => text(slot, title, { name: 'Title', style: 'label', color: palette.goldBright })),
          this.isBrief ? invitation : this.toggle('收起', 94),
        ]),
      slot =>
        text(slot, objective, { name: 'Objective', size: SMALL_PRINT, color: palette.paper, wrap: true }),
      !this.isBrief &&
        (slot =>
          row(slot, {}, [
            grow(slot => text(slot, reward, { name: 'Reward', size: SMALL_PRINT, color: palette.parchment })),
            invitation,
          ])),
    ];
  }

  private listClaimLines({ title, objective, reward }: MainQuestView): Item[] {
    const color = READY_COLOR;
    const claim = reward ? reward.replace('任务奖励：', '点击任务框领取：') : '点击任务框继续';
    return [
      slot => text(slot, title.replace('主线 · ', '已完成 · '), { name: 'Title', style: 'label', color }),
      !this.isBrief &&
        (slot => text(slot, objective, { name: 'Objective', size: SMALL_PRINT, color, wrap: true })),
      slot => text(slot, claim, { name: 'Reward', size: SMALL_PRINT, bold: true, color: palette.paper }),
    ];
  }

  private tab(): Item {
    return slot =>
      row(slot, {}, [
        grow(slot =>
          text(slot, '主线任务', { name: 'CollapsedTitle', style: 'label', color: palette.goldBright }),
        ),
        this.toggle('›', 56),
      ]);
  }

  private toggle(caption: string, width: number): Item {
    const flip = () => this.setCollapsed(!this.isCollapsed);
    const style = {
      name: 'Toggle',
      width,
      height: 40,
      justify: 'center',
      background: wash(palette.parchment, 0.16),
    } as const;
    return slot =>
      onTap(
        column(slot, style, [slot => text(slot, caption, { size: SMALL_PRINT, color: palette.parchment })]),
        flip,
      );
  }

  private setCollapsed(isCollapsed: boolean): void {
    this.isCollapsed = isCollapsed;
    this.refresh();
  }

  private handleTap(): void {
    if (this.isCollapsed) this.setCollapsed(false);
    else if (OpeningMainQuestService.isReadyToClaim()) claimReward();
    else MainQuestGuide.start();
  }
}
