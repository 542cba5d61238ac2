import { clamp } from '../base/rounding';
import {
  BlockInput,
  Component,
  GameNode,
  Graphics,
  Label,
  SceneDirector,
  stopTweens,
  Time,
  tween,
  View,
} from '../engine';
import { backdrop } from './controls/backdrop';
import { AlwaysInReach, letPressesThrough } from './controls/barsInReach';
import { button } from './controls/button';
import { closeButton } from './controls/closeButton';
import { column, grow, row } from './layout/stack';
import { getPageScale, isWideWindow } from './layout/windowGrowth';
import { palette } from './palette';
import { plate } from './pieces/plate';
import { releaseWith } from './releaseWith';
import { text } from './text';

/**
 * The width of a popup unless it is a narrower card. Wider ones are refused: they would be scaled up less, and captions
 * and buttons would be too small on a phone.
 */
export const PAGE_WIDTH = 960;
const OPEN_SECONDS = 0.22;
const CLOSE_SECONDS = 0.14;
/** A tap that opened the popup must not close it again. */
const BLOCKER_GUARD_SECONDS = 0.4;
const UNASKED_GUARD_MS = 260;
/** The title band at full size: the distance from the top to its centre and to its lower edge. */
const BAND = { centre: 59, bottom: 120 };
/**
 * The height at which each ground has its band at full size; a lower popup has a lower band. A higher page is stretched
 * as a whole, a higher card only below its band.
 */
const FULL_HEIGHTS = { popup: 860, page: 1600 };
const TITLE_SIZE = { full: 46, least: 32 };
/** The share of the width that lies between the two ornaments of the title band. */
const TITLE_SHARE = 0.46;
const CONTENT_MARGIN = { top: 24, side: 60, bottom: 52 };
const CROSS_INSET = 64;
/** Title and close button shrink only in a band that is this much lower than a full one. */
const BAND_SLACK = 1.2;
const DOCK_MARGIN = 20;
/** The largest share of the window's width that a drawer takes. The rest shows the map. */
const DRAWER_SHARE = 0.8;
const VEIL_ALPHA = { centred: 0.62, docked: 0.16 };
/** Higher content is put on a page. */
const TALLEST_CARD_CONTENT = 1000;

const LEAVING = {
  title: '尚 未 确 认',
  text: '方才所选还没有确认，离开便不作数。',
  yes: '离 开',
  no: '继续选择',
  recommendsNo: true,
};

export interface PopupStyle {
  /** `PAGE_WIDTH` by default and at most. */
  width?: number;
  height: number;
  title?: string;
  /** A square card, or a whole page. */
  ground?: 'popup' | 'page';
  /** Leaves the map in view: the popup stands at the bottom, in a wide window on the right, under a faint veil. */
  isDocked?: boolean;
  /** Slides in from the left edge, under a faint veil. */
  isDrawer?: boolean;
  /** The popup closes when this node is hidden or destroyed. By default it lasts as long as the scene. */
  owner?: GameNode;
  /** It may open without a tap, so at first it ignores taps and Escape: they were meant for what was there before. */
  opensUnasked?: boolean;
  /** Whether a tap beside it closes it. True by default. */
  closesOutside?: boolean;
  /**
   * What Escape does: the same as the button that leads back or decides nothing. By default it closes a popup that has a
   * cross or `closesOutside`; in any other the player has to decide.
   */
  escape?: () => void;
  /** Whether the player would lose what was chosen here. Then a tap beside the popup and Escape ask first. */
  hasUnsavedChoices?: () => boolean;
  /** Adds a close button to the title band. By default a popup with a title has one if it `closesOutside`. */
  cross?: boolean;
  /** Acquires the clock's pause and returns the function that releases it. */
  pause?: () => () => void;
  /** Called exactly once, however the popup ends: also when its owner or the scene goes. */
  onClosed?: () => void;
}

/** The ground and the height of a popup whose `content` is exactly this high. */
export function getPopupSizeFor(contentHeight: number): Pick<PopupStyle, 'ground' | 'height'> {
  const ground = contentHeight > TALLEST_CARD_CONTENT ? 'page' : 'popup';
  const belowBand = contentHeight + CONTENT_MARGIN.top + CONTENT_MARGIN.bottom;
  const stretched = Math.ceil(belowBand / (1 - BAND.bottom / FULL_HEIGHTS[ground]));
  return { ground, height: ground === 'page' ? stretched : Math.min(stretched, belowBand + BAND.bottom) };
}

export function getPopupContentWidth(width = PAGE_WIDTH): number {
  return width - 2 * CONTENT_MARGIN.side;
}

/** Marks the node over which popups are centred while it is shown. In a wide window a panel stands off centre. */
export class PopupAnchor extends Component {}

export function findAnchorX(): number {
  const anchor = SceneDirector.scene
    ?.getComponentsInChildren(PopupAnchor)
    .find(({ node }) => node.activeInHierarchy);
  return anchor?.node.toWorld(0, 0).x ?? 0;
}

/**
 * A modal window. It lies on top of the scene and not inside its owner, so it covers the whole window however the owner
 * is placed or scaled, outlives the owner's rebuilds, and stays below toasts and scene transitions.
 */
export class Popup {
  readonly root = new GameNode('Popup');
  /** The whole card, title band included, with the origin at its centre. */
  readonly body: GameNode;
  /** The paper below the title band, inside the margins: the host for a `column`. */
  readonly content: GameNode;
  private readonly veil: GameNode;
  /** Releases what the open popup holds. Null before it opens and once it has closed. */
  private release: (() => void) | null = null;
  private wasOpened = false;
  /** `Time.now()` from which taps and Escape count. */
  private answersFrom = 0;
  private passOnEscape = () => {};

  constructor(private readonly style: PopupStyle) {
    const { width = PAGE_WIDTH, height, title, ground = 'popup', closesOutside = true } = style;
    const { cross = closesOutside && !!title } = style;
    if (width > PAGE_WIDTH) throw new RangeError(`A popup is at most ${PAGE_WIDTH} wide, not ${width}`);
    this.veil = this.root.addChild(new GameNode('Veil'));
    this.veil.addComponent(BlockInput);
    this.veil.addComponent(Graphics);
    this.body = this.root.addChild(new GameNode('Body')).setSize(width, height);
    this.body.addComponent(BlockInput);
    const bandScale = Math.min(height / FULL_HEIGHTS[ground], ground === 'page' ? Infinity : 1);
    plate(this.body, ground, width, height / bandScale).node.setScale(1, bandScale);

    const titleY = height / 2 - BAND.centre * bandScale;
    if (title) {
      text(this.body, title, {
        y: titleY,
        size: clamp(Math.round(TITLE_SIZE.full * BAND_SLACK * bandScale), TITLE_SIZE.least, TITLE_SIZE.full),
        bold: true,
        width: ground === 'page' ? width * TITLE_SHARE : width - (cross ? 240 : 160),
        color: palette.parchment,
        name: 'PopupTitle',
      });
    }
    const top = BAND.bottom * bandScale + CONTENT_MARGIN.top;
    this.content = this.body
      .addChild(new GameNode('Content'))
      .setSize(getPopupContentWidth(width), height - top - CONTENT_MARGIN.bottom)
      .setPosition(0, (CONTENT_MARGIN.bottom - top) / 2);
    if (cross) {
      const crossSize = Math.min(1, BAND_SLACK * bandScale);
      closeButton(this.body, () => this.close(), width / 2 - CROSS_INSET, titleY, crossSize);
    }
  }

  get isOpen(): boolean {
    return this.release !== null;
  }

  /** Only for a popup that was given a title. */
  setTitle(title: string): void {
    this.body.getChild('PopupTitle')!.getComponent(Label)!.text = title;
  }

  /** A popup opens once. If its owner is already hidden or destroyed, it only reports that it has closed. */
  open(): this {
    if (this.wasOpened) return this;
    this.wasOpened = true;
    const { scene, overlay } = SceneDirector;
    const { owner = scene ?? overlay, pause, onClosed, closesOutside = true } = this.style;
    if (!owner.activeInHierarchy) {
      // Not destroyed: a caller that comes late may still fill it, and nothing refers to it afterwards.
      onClosed?.();
      return this;
    }
    (scene && (owner === scene || owner.isDescendantOf(scene)) ? scene : overlay).addChild(this.root);
    const releasePause = pause?.();
    const stopResizing = View.onResized(() => this.fit());
    this.release = releaseWith(this.root, () => {
      this.release = null;
      releasePause?.();
      stopResizing();
      onClosed?.();
    });
    releaseWith(
      this.root,
      releaseWith(owner, () => this.root.destroy()),
    );
    this.fit();
    if (this.style.opensUnasked) this.ignoreEarlyAnswers();
    this.addBackdrop(closesOutside);
    this.fadeIn();
    return this;
  }

  /** Fades out. The pause is released and `onClosed` is called immediately. */
  close(): void {
    if (!this.release) return;
    this.passOnEscape();
    // The buttons stay visible during the fade, but must not act a second time.
    for (const name of ['pressStart', 'pressEnd'] as const) {
      this.root.on(name, event => event.stop(), { capture: true });
    }
    stopTweens(this.root);
    tween(this.root)
      .to(CLOSE_SECONDS, { opacity: 0 }, 'quadIn')
      .call(() => this.root.destroy())
      .start();
    if (this.style.isDrawer) {
      stopTweens(this.body);
      tween(this.body).to(CLOSE_SECONDS, { x: this.offscreenX }, 'quadIn').start();
    }
    this.release();
  }

  /** Closes it for a tap beside it or for Escape, which may be a mistake. */
  leave(): void {
    if (!this.style.hasUnsavedChoices?.()) this.close();
    else void confirm({ ...LEAVING, owner: this.root }).then(isSure => isSure && this.close());
  }

  private ignoreEarlyAnswers(): void {
    this.answersFrom = Time.now() + UNASKED_GUARD_MS;
    this.root.on('pressStart', event => Time.now() < this.answersFrom && event.stop(), { capture: true });
  }

  private pressEscape(): void {
    if (Time.now() < this.answersFrom) return;
    const { closesOutside = true, cross } = this.style;
    if (this.style.escape) this.style.escape();
    else if (closesOutside || cross) this.leave();
  }

  /** A popup that ignores its backdrop needs one too, to count as a window and keep Escape from the panel behind. */
  private addBackdrop(closesOutside: boolean): void {
    const { isDocked, isDrawer, hasUnsavedChoices } = this.style;
    let armed = false;
    tween(this.veil)
      .delay(BLOCKER_GUARD_SECONDS)
      .call(() => {
        armed = closesOutside;
      })
      .start();
    const close = () => this.close();
    if (isDocked || isDrawer) letPressesThrough(this.veil, close);
    // Time would run on when the popup has closed, although the player has just tapped the pause.
    else letPressesThrough(this.veil, close, AlwaysInReach, () => armed && !hasUnsavedChoices?.());
    const leave = () => armed && this.leave();
    this.passOnEscape = backdrop(this.veil, leave, () => this.pressEscape());
  }

  private fadeIn(): void {
    const scale = this.body.scaleX;
    this.root.opacity = 0;
    tween(this.root).to(OPEN_SECONDS, { opacity: 255 }, 'quadOut').start();
    if (this.style.isDrawer) {
      const { x } = this.body;
      this.body.x = this.offscreenX;
      tween(this.body).to(OPEN_SECONDS, { x }, 'quadOut').start();
      return;
    }
    this.body.setScale(scale * 0.92);
    tween(this.body).to(OPEN_SECONDS, { scaleX: scale, scaleY: scale }, 'backOut').start();
  }

  private get offscreenX(): number {
    return -(View.visibleWidth + this.body.width * this.body.scaleX) / 2;
  }

  private fit(): void {
    const { visibleWidth, visibleHeight } = View;
    const { width, height } = this.body;
    const { isDocked, isDrawer } = this.style;
    this.veil.setSize(visibleWidth, visibleHeight);
    this.veil
      .getComponent(Graphics)!
      .cover(
        visibleWidth,
        visibleHeight,
        palette.inkDeep,
        isDocked || isDrawer ? VEIL_ALPHA.docked : VEIL_ALPHA.centred,
      );
    const scale = getPageScale(isDrawer ? width / DRAWER_SHARE : width, height);
    stopTweens(this.body);
    this.body.setScale(scale);
    const getReach = (room: number, size: number) => Math.max(0, (room - size * scale) / 2 - DOCK_MARGIN);
    const reachX = isWideWindow() ? getReach(visibleWidth, width) : 0;
    if (isDrawer) this.body.setPosition(-getReach(visibleWidth, width), 0);
    else if (isDocked) this.body.setPosition(reachX, -getReach(visibleHeight, height));
    else this.body.setPosition(reachX && Math.min(reachX, findAnchorX()), 0);
  }
}

export interface ConfirmQuestion extends Pick<PopupStyle, 'owner' | 'pause'> {
  title: string;
  text: string;
  yes?: string;
  no?: string;
  danger?: boolean;
  /** Makes "no" the prominent button. */
  recommendsNo?: boolean;
}

/** Asks one question; closing it in any other way than by "yes" means no. */
export function confirm(question: ConfirmQuestion): Promise<boolean> {
  return new Promise(resolve => {
    let answer = false;
    const popup = new Popup({
      width: 900,
      height: 560,
      title: question.title,
      owner: question.owner,
      pause: question.pause,
      onClosed: () => resolve(answer),
    });
    const choose = (value: boolean) => () => {
      answer = value;
      popup.close();
    };
    const { yes = '确定', no = '取消', danger, recommendsNo } = question;
    const noKind = recommendsNo ? 'primary' : 'plain';
    const yesKind = recommendsNo ? 'plain' : danger ? 'danger' : 'primary';
    column(popup.content, { gap: 20 }, [
      grow(slot => text(slot, question.text, { height: slot.height, wrap: true, lineHeight: 50 })),
      slot =>
        row(slot, { gap: 60, padding: { x: 80 } }, [
          grow(slot => button(slot, no, choose(false), { name: 'Cancel', kind: noKind })),
          grow(slot => button(slot, yes, choose(true), { name: 'Confirm', kind: yesKind })),
        ]),
    ]);
    popup.open();
  });
}
