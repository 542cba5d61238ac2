import { type GameSpeed, GameTimeService, type TimeUnit } from '../core/time/GameTimeService';
import { type Easing, GameNode, tween, View } from '../engine';
import { text } from '../ui';
import { HudPart } from './HudPart';
import { inkBand } from './inkBand';

/** The fade-in, hold and fade-out of a cue, in seconds. */
interface Motion {
  growth: { from: number; seconds: number; easing: Easing };
  stay: number;
  fade: number;
  rise: number;
}

const FADE_IN_SECONDS = 0.2;
const RISE_SECONDS = 0.55;
const RESUME_MOTION: Motion = {
  growth: { from: 0.92, seconds: 0.3, easing: 'sineOut' },
  stay: 1.4,
  fade: 0.5,
  rise: 46,
};
const UNIT_MOTION: Motion = {
  growth: { from: 0.9, seconds: 0.2, easing: 'backOut' },
  stay: 1.5,
  fade: 0.55,
  rise: 36,
};

/** No cue is shown for time that starts flowing right after the scene opens. */
const READY_SECONDS = 1.2;
const RESUME_CAPTIONS = ['', '时光流逝中', '岁月飞逝中', '斗转星移'] as const satisfies Record<
  GameSpeed,
  string
>;
const RESUME_SIZE = 72;
const DOT_SECONDS = 0.35;
const DOT_STEPS = 6;

const UNIT_CUES = {
  day: { words: '进入战时状态\n时间流速放缓，改为按日推进', color: 0xffda84 },
  month: { words: '战事已经结束\n时间恢复为按月推进', color: 0xbee2b1 },
} as const satisfies Record<TimeUnit, object>;
/** Below the upper edge of the window, under the day's date. */
const UNIT_CUE_DEPTH = 450;

/** Large words that rise over the land when time begins to flow, and when the clock changes between months and days. */
export class TimeCues extends HudPart {
  private resumeCue: GameNode | null = null;
  private unitCue: GameNode | null = null;
  private isReady = false;
  private wasFlowing = false;

  override bind(): void {
    this.watch(GameTimeService.onTimeUnitChanged(unit => this.showUnitCue(unit)));
    this.hub.scheduleOnce(() => {
      this.isReady = true;
    }, READY_SECONDS);
  }

  /** In wartime no cue says that the years fly by: the days count, and it would lie over the battle. */
  override update(): void {
    const isFlowing = GameTimeService.isFlowing();
    if (!isFlowing) this.resumeCue?.destroy();
    else if (!this.wasFlowing && this.isReady && GameTimeService.timeUnit === 'month')
      this.showResumeCue(RESUME_CAPTIONS[GameTimeService.speed]);
    this.wasFlowing = isFlowing;
  }

  private showResumeCue(caption: string): void {
    this.resumeCue?.destroy();
    const cue = this.play('TimeResumeCue', 0.05 * View.visibleHeight, RESUME_MOTION);
    this.resumeCue = cue;
    inkBand(cue, 1000, 132);
    const label = text(cue, caption, {
      // Left-aligned, so that the words stay still while the dots animate.
      x: (-caption.length * RESUME_SIZE) / 2,
      align: 'left',
      size: RESUME_SIZE,
      lineHeight: 80,
      bold: true,
      color: 0xffdc82,
      outline: { color: 0x5a3c14, width: 3 },
    });
    const dots = tween(label);
    for (let step = 0; step < DOT_STEPS; step++) {
      dots.delay(DOT_SECONDS).call(() => {
        label.text = caption + '.'.repeat((step % 3) + 1);
      });
    }
    dots.start();
  }

  private showUnitCue(unit: TimeUnit): void {
    this.unitCue?.destroy();
    this.resumeCue?.destroy();
    const y = View.visibleHeight / 2 - UNIT_CUE_DEPTH * this.hub.scale;
    const cue = this.play('BattleTimeStateCue', y, UNIT_MOTION);
    this.unitCue = cue;
    inkBand(cue, 1200, 170);
    const { words, color } = UNIT_CUES[unit];
    const edge = { color: 0x3a2616, width: 4 };
    text(cue, words, { width: 760, height: 150, size: 40, lineHeight: 56, bold: true, color, outline: edge });
  }

  private play(name: string, y: number, { growth, stay, fade, rise }: Motion): GameNode {
    const { root, scale } = this.hub;
    const cue = root
      .addChild(new GameNode(name))
      .setPosition(0, y)
      .setScale(growth.from * scale);
    cue.opacity = 0;
    tween(cue)
      .to(FADE_IN_SECONDS, { opacity: 255 }, 'sineOut')
      .delay(stay)
      .to(fade, { opacity: 0 }, 'sineIn')
      .start();
    tween(cue)
      .to(growth.seconds, { scaleX: scale, scaleY: scale }, growth.easing)
      .delay(stay)
      .by(RISE_SECONDS, { y: rise * scale }, 'sineInOut')
      .call(() => cue.destroy())
      .start();
    return cue;
  }
}
