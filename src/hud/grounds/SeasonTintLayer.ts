import { GameTimeService } from '../../core/time/GameTimeService';
import { type Color, Component, GameNode, Graphics, rgb, stopTweens, tween, View } from '../../engine';

export interface TintColor {
  r: number;
  g: number;
  b: number;
  a: number;
}

/** From spring to winter; all channels 0 to 255. Each season begins in its own colour and ends near the next. */
const SEASON_TINT_COLORS: readonly TintColor[] = [
  { r: 150, g: 205, b: 130, a: 26 },
  { r: 255, g: 215, b: 130, a: 22 },
  { r: 235, g: 165, b: 80, a: 32 },
  { r: 160, g: 185, b: 225, a: 40 },
];
const MONTHS_PER_SEASON = 3;
const CHANGE_SECONDS = 0.6;
/** A multiple of the visible size, so that the tint reaches beyond every edge. */
const OVERLAP = 1.15;

export function getSeasonTintColor(totalMonths: number): TintColor {
  const month = ((totalMonths % 12) + 12) % 12;
  const season = Math.floor(month / MONTHS_PER_SEASON);
  const share = (month % MONTHS_PER_SEASON) / MONTHS_PER_SEASON;
  const from = SEASON_TINT_COLORS[season]!;
  const to = SEASON_TINT_COLORS[(season + 1) % SEASON_TINT_COLORS.length]!;
  const mix = (channel: keyof TintColor) => from[channel] + (to[channel] - from[channel]) * share;
  return { r: mix('r'), g: mix('g'), b: mix('b'), a: mix('a') };
}

/** A faint seasonal tint over the scene, below the hub. */
export class SeasonTintLayer extends Component {
  private readonly color = getSeasonTintColor(GameTimeService.totalMonths);
  private readonly drawing = this.node.addComponent(Graphics);
  private painted: { color: Color; alpha: number } | null = null;
  private subscriptions: (() => void)[] = [];

  /** Directly below the hub, or below everything when the hub is elsewhere. One layer a scene. */
  static attach(parent: GameNode | null, hudRoot: GameNode): SeasonTintLayer | null {
    if (!parent?.isValid) return null;
    const present = parent.getChild('SeasonTintLayer');
    if (present) return present.getComponent(SeasonTintLayer);
    const index = hudRoot.parent === parent ? hudRoot.siblingIndex : 0;
    return parent.addChild(new GameNode('SeasonTintLayer'), index).addComponent(SeasonTintLayer);
  }

  protected override onLoad(): void {
    this.redraw();
    this.subscriptions = [
      GameTimeService.onMonthPassed(() => this.tweenToCurrentSeason(), {
        label: 'SeasonTintLayer',
        phase: 'ui',
      }),
      View.onResized(() => this.redraw()),
    ];
  }

  protected override update(): void {
    this.repaint();
  }

  protected override onDestroy(): void {
    for (const unsubscribe of this.subscriptions) unsubscribe();
    stopTweens(this.color);
  }

  private tweenToCurrentSeason(): void {
    stopTweens(this.color);
    tween(this.color).to(CHANGE_SECONDS, getSeasonTintColor(GameTimeService.totalMonths)).start();
  }

  private redraw(): void {
    this.node.setSize(Math.ceil(View.visibleWidth * OVERLAP), Math.ceil(View.visibleHeight * OVERLAP));
    this.painted = null;
    this.repaint();
  }

  /** Repaints only when the colour or the size has changed. */
  private repaint(): void {
    const { r, g, b, a } = this.color;
    const color = rgb(Math.round(r), Math.round(g), Math.round(b));
    const alpha = Math.round(a);
    if (color === this.painted?.color && alpha === this.painted.alpha) return;
    this.painted = { color, alpha };
    const { width, height } = this.node;
    this.drawing.cover(width, height, color, alpha / 255);
  }
}
