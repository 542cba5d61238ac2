import { BlockInput, GameNode, Graphics, SceneDirector, stopTweens, tween, View } from '../engine';
import { backdrop } from './controls/backdrop';
import { button } from './controls/button';
import { getPageScale } from './layout/windowGrowth';
import { palette } from './palette';
import { plate } from './pieces/plate';
import { text } from './text';

const OPEN_SECONDS = 0.22;
const CLOSE_SECONDS = 0.14;
/** A tap that opened the popup must not close it again. */
const BLOCKER_GUARD_SECONDS = 0.4;
/**
 * Of the height: how far below the top the middle of the painted band lies, and how large the title may be in it. The
 * band stretches with the ground.
 */
const TITLES = {
  popup: { place: 0.084, room: 0.07, size: 46 },
  page: { place: 0.037, room: 0.04, size: 56 },
};

export interface PopupStyle {
  width: number;
  height: number;
  title?: string;
  /** A square card, or a whole page. */
  ground?: 'popup' | 'page';
  /** How much larger than designed it may be shown where a tall window leaves room; wide ones know that themselves. */
  largestScale?: number;
  /** Where it lies; the overlay above every scene when nothing is given. */
  parent?: GameNode;
  /** Whether a tap beside it closes it. */
  closesOutside?: boolean;
  /** Takes the clock's pause and returns what gives it back. */
  pause?: () => () => void;
  onClosed?: () => void;
}

/** A window over the screen: everything behind it is blocked, and the clock stands while it is open. */
export class Popup {
  readonly root: GameNode;
  /** What the popup shows goes in here; its middle is the origin. */
  readonly body: GameNode;
  private readonly veil: GameNode;
  private readonly style: PopupStyle;
  private releasePause: (() => void) | undefined;
  private stopResizing: (() => void) | undefined;
  private closing = false;

  constructor(style: PopupStyle) {
    this.style = style;
    this.root = new GameNode('Popup');
    this.veil = this.root.addChild(new GameNode('Veil'));
    this.veil.addComponent(BlockInput);
    this.veil.addComponent(Graphics);
    this.body = this.root.addChild(new GameNode('Body')).setSize(style.width, style.height);
    this.body.addComponent(BlockInput);
    const ground = style.ground ?? 'popup';
    plate(this.body, ground, style.width, style.height);
    if (style.title) {
      const { place, room, size } = TITLES[ground];
      text(this.body, style.title, {
        y: style.height * (0.5 - place),
        size: Math.min(size, Math.round(style.height * room)),
        bold: true,
        width: style.width - 160,
        color: palette.parchment,
        name: 'PopupTitle',
      });
    }
  }

  get isOpen(): boolean {
    return this.root.isValid && this.root.parent !== null && !this.closing;
  }

  open(): this {
    if (this.isOpen || !this.root.isValid) return this;
    (this.style.parent ?? SceneDirector.overlay).addChild(this.root);
    this.releasePause = this.style.pause?.();
    this.stopResizing = View.onResized(() => this.fit());
    this.fit();
    if (this.style.closesOutside ?? true) {
      let armed = false;
      tween(this.veil)
        .delay(BLOCKER_GUARD_SECONDS)
        .call(() => {
          armed = true;
        })
        .start();
      backdrop(this.veil, () => armed && this.close());
    }
    const scale = this.body.scaleX;
    this.root.opacity = 0;
    this.body.setScale(scale * 0.92);
    tween(this.root).to(OPEN_SECONDS, { opacity: 255 }, 'quadOut').start();
    tween(this.body).to(OPEN_SECONDS, { scaleX: scale, scaleY: scale }, 'backOut').start();
    return this;
  }

  /** Fades away; the pause is given back at once and exactly once, however it ends. */
  close(): void {
    if (this.closing || !this.root.isValid) return;
    this.closing = true;
    this.letGo();
    stopTweens(this.root);
    tween(this.root)
      .to(CLOSE_SECONDS, { opacity: 0 }, 'quadIn')
      .call(() => this.root.destroy())
      .start();
    this.style.onClosed?.();
  }

  /** Removes it without a farewell, for a screen that goes itself. */
  destroy(): void {
    this.closing = true;
    this.letGo();
    if (this.root.isValid) this.root.destroy();
  }

  private letGo(): void {
    this.releasePause?.();
    this.releasePause = undefined;
    this.stopResizing?.();
    this.stopResizing = undefined;
  }

  private fit(): void {
    const { visibleWidth, visibleHeight } = View;
    this.veil.setSize(visibleWidth, visibleHeight);
    this.veil
      .getComponent(Graphics)!
      .clear()
      .rect(-visibleWidth / 2, -visibleHeight / 2, visibleWidth, visibleHeight)
      .fill(palette.inkDeep, 0.62);
    const { width, height, largestScale } = this.style;
    this.body.setScale(getPageScale(width, height, largestScale));
  }
}

export interface ConfirmQuestion {
  title: string;
  text: string;
  yes?: string;
  no?: string;
  danger?: boolean;
  parent?: GameNode;
  pause?: () => () => void;
}

/** Asks one question; closing it in any other way than by "yes" means no. */
export function confirm(question: ConfirmQuestion): Promise<boolean> {
  return new Promise(resolve => {
    let answer = false;
    const popup = new Popup({
      width: 820,
      height: 560,
      title: question.title,
      parent: question.parent,
      pause: question.pause,
      onClosed: () => resolve(answer),
    });
    text(popup.body, question.text, { y: 10, width: 640, height: 220, wrap: true, size: 34 });
    const choose = (value: boolean) => () => {
      answer = value;
      popup.close();
    };
    button(popup.body, question.no ?? '取消', choose(false), { x: -170, y: -185, width: 280, kind: 'plain' });
    button(popup.body, question.yes ?? '确定', choose(true), {
      x: 170,
      y: -185,
      width: 280,
      kind: question.danger ? 'danger' : 'primary',
    });
    popup.open();
  });
}
