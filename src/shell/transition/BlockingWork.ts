/*
 * Keeps one shared progress card on screen for as long as at least one piece of blocking work is
 * open. `begin` registers a request, and the function it returns ends that request. The card shows
 * whichever request was begun or updated last, and falls back to the oldest one left when that one
 * ends. It is built on first use, then hidden and reused. `open` and `close` run with the first
 * and the last request, and between them the card follows the window size.
 */
import { clamp } from '../../base/rounding';
import { BlockInput, GameNode, Graphics, Input, type Label, stopTweens, tween, View } from '../../engine';
import { getPageScale, palette, plate, shape, text } from '../../ui';
import { LoadingBar } from './LoadingBar';

export interface BlockingWorkHandle {
  /** Ends this piece of work; the card closes when none is left. */
  (): void;
  /** Without a finite progress there is no bar; `seconds` is how long the bar takes to get there. */
  update(status: string, detail?: string, progress?: number, seconds?: number): void;
}

/**
 * What a caller last reported, kept so that it can be shown again when another request ends.
 */
interface Request {
  title: string;
  status: string;
  detail: string;
  progress: number | null;
  seconds: number;
}

interface Card {
  root: GameNode;
  dim: Graphics;
  card: GameNode;
  title: Label;
  status: Label;
  detail: Label;
  bar: LoadingBar;
}

const WIDTH = 800;
const HEIGHT = 440;
const BAR_SECONDS = 0.18;

/** A progress card over a dimmed screen, shown while long work blocks the game. */
export class BlockingWork {
  /**
   * A Set iterates in insertion order, which is how `end` finds the oldest request.
   */
  private readonly requests = new Set<Request>();
  private shown: Request | null = null;
  /** The bar's target value; null while there is no bar. */
  private barGoal: number | null = null;
  private card: Card | null = null;
  private stopResizing: (() => void) | null = null;

  constructor(private readonly parent: GameNode) {}

  get isOpen(): boolean {
    return this.requests.size > 0;
  }

  begin(title: string): BlockingWorkHandle {
    const request: Request = {
      title,
      status: '正在准备',
      detail: '请稍候',
      progress: null,
      seconds: BAR_SECONDS,
    };
    // Read before the request is added; afterwards `isOpen` would be true in any case and `open`
    // would not run.
    const isFirst = !this.isOpen;
    this.requests.add(request);
    this.card ??= this.buildCard();
    if (isFirst) this.open(this.card);
    this.show(request);
    return Object.assign(() => this.end(request), {
      update: (status: string, detail = '', progress = Number.NaN, seconds = BAR_SECONDS) => {
        // A late update from finished work must not put its text over another request.
        if (!this.requests.has(request)) return;
        request.status = status;
        request.detail = detail;
        // NaN and infinity mean that the progress is unknown, which hides the bar. Finite values
        // are clamped: 1.4 becomes 1 and -0.2 becomes 0.
        request.progress = Number.isFinite(progress) ? clamp(progress, 0, 1) : null;
        request.seconds = Number.isFinite(seconds) ? Math.max(0, seconds) : BAR_SECONDS;
        this.show(request);
      },
    });
  }

  private end(request: Request): void {
    // A handle may be called twice: the second call finds nothing to delete and leaves the card of
    // other work alone.
    if (!this.requests.delete(request)) return;
    const [oldest] = this.requests;
    if (!oldest) this.close();
    else if (this.shown === request) this.show(oldest);
  }

  private open(card: Card): void {
    stopTweens(card.bar);
    card.bar.fraction = 0;
    // With null here, the first known progress counts as a change in `show`, even if it is 0.
    this.barGoal = null;
    card.root.active = true;
    // A press that has already begun would otherwise trigger its button on release.
    Input.cancel();
    this.layout();
    this.stopResizing = View.onResized(() => this.layout());
  }

  private close(): void {
    this.shown = null;
    this.stopResizing?.();
    this.stopResizing = null;
    if (!this.card) return;
    stopTweens(this.card.bar);
    this.card.root.active = false;
  }

  private show(request: Request): void {
    if (!this.card) return;
    const { title, status, detail, bar } = this.card;
    this.shown = request;
    title.text = request.title;
    status.text = request.status;
    detail.text = request.detail;
    bar.node.active = request.progress !== null;
    // A text-only update must not restart the bar's animation.
    if (request.progress === this.barGoal) return;
    this.barGoal = request.progress;
    if (request.progress === null) return;
    // Otherwise an earlier tween would go on writing `fraction` against the new value.
    stopTweens(bar);
    if (request.seconds === 0) bar.fraction = request.progress;
    else tween(bar).to(request.seconds, { fraction: request.progress }, 'sineOut').start();
  }

  private buildCard(): Card {
    const root = this.parent.addChild(new GameNode('BlockingWork'));
    root.addComponent(BlockInput);
    const dim = root.addComponent(Graphics);
    const card = root.addChild(new GameNode('BlockingCard')).setSize(WIDTH, HEIGHT);
    // A plain background for the moment before the picture has loaded.
    shape(card, drawing =>
      drawing.roundRect(4 - WIDTH / 2, 4 - HEIGHT / 2, WIDTH - 8, HEIGHT - 8, 12).fill(palette.paper),
    );
    plate(card, 'section', WIDTH, HEIGHT);
    const line = (name: string, y: number, height: number, size: number, value = '') =>
      text(card, value, { name, y, width: 680, height, size, lineHeight: size + 10 });
    const title = line('Title', 142, 66, 42);
    title.bold = true;
    const status = line('Stage', 59, 58, 36);
    const detail = line('Detail', 1, 54, 30);
    detail.color = palette.inkSoft;
    const bar = new LoadingBar(card, 640, -73);
    line('Hint', -150, 48, 26, '游戏时间已暂停，请稍候').color = palette.inkSoft;
    return { root, dim, card, title, status, detail, bar };
  }

  private layout(): void {
    if (!this.card) return;
    const { visibleWidth: width, visibleHeight: height } = View;
    const { root, dim, card } = this.card;
    // The root spans the visible area so that its `BlockInput` also catches presses beside the
    // card.
    root.setSize(width, height);
    dim.cover(width, height, palette.black, 190 / 255);
    card.setScale(getPageScale(WIDTH, HEIGHT));
  }
}
