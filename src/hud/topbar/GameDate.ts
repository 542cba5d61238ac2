/*
 * Writes the current date into the top bar and, while time runs in days, a detailed date beneath
 * it. The month label changes only in refresh, which the month callback runs before the pulse, so
 * the animation already shows the new date. The day label instead follows the clock on each
 * update.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, type Label, stopTweens, tween } from '../../engine';
import { text } from '../../ui';
import { HudPart } from '../HudPart';
import { topBarText } from './topBarText';

const SIZE = 34;
/** A longer date, from the year 10000 on, is written smaller. */
const FULL_SIZE_CHARACTERS = 10;
const LINE_GAP = 6;
const DAY_COLOR = 0xffe097;
const DAY_EDGE = 0x3f2b19;

/** The date on the top bar, animated when a month passes, and the day below the bar in day mode. */
export class GameDate extends HudPart {
  private month!: Label;
  private dayNode!: GameNode;
  private day!: Label;

  override create(): void {
    const { node: bar } = this.hub.topBar;
    this.month = topBarText(bar, {
      name: 'gameTime',
      column: 2,
      y: 50,
      size: SIZE,
      lineHeight: SIZE + LINE_GAP,
    });
    this.dayNode = bar.addChild(new GameNode('BattleDayDate')).setPosition(0, -205).setSize(640, 84);
    this.dayNode.active = false;
    this.day = text(this.dayNode, '', {
      width: 620,
      height: 84,
      size: 50,
      lineHeight: 60,
      bold: true,
      color: DAY_COLOR,
      outline: { color: DAY_EDGE, width: 3 },
    });
  }

  override bind(): void {
    const showNewMonth = () => {
      this.refresh();
      this.pulse();
    };
    this.watch(GameTimeService.onMonthPassed(showNewMonth, { label: 'HUDRootBottomNav', phase: 'ui' }));
  }

  override refresh(): void {
    const date = GameTimeService.formatDate();
    // Up to 10 characters keep the full 34. A date of 12 gives 34 * 10 / 12 = 28.3, rounded down
    // to 28, with a line height of 34.
    this.month.fontSize = Math.floor(SIZE * Math.min(1, FULL_SIZE_CHARACTERS / date.length));
    this.month.lineHeight = this.month.fontSize + LINE_GAP;
    this.month.text = date;
  }

  /**
   * Checked on each update because nothing here watches the time unit or the selected panel.
   */
  override update(): void {
    // Under a panel time stands still.
    this.dayNode.active = GameTimeService.timeUnit === 'day' && this.hub.panels.selected === null;
    if (this.dayNode.active) this.day.text = GameTimeService.formatDetailedDate();
  }

  private pulse(): void {
    const { node } = this.month;
    // A pulse takes 0.3 seconds. If another month passes sooner, the old tween must end and the
    // scale return to 1, or two tweens would work on one node.
    stopTweens(node);
    node.setScale(1);
    tween(node)
      .to(0.12, { scaleX: 1.15, scaleY: 1.15 }, 'quadOut')
      .to(0.18, { scaleX: 1, scaleY: 1 }, 'quadInOut')
      .start();
  }
}
