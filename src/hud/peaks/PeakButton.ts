import { GameNode, type Graphics, type Label } from '../../engine';
import type { PeakAccessState } from '../../sect/peaks/PeakUnlockService';
import { FINGER_HEIGHT, onTap, shape, text } from '../../ui';
import type { PeakEntry } from '../PeakTable';

interface Look {
  fill: number;
  alpha: number;
  border: number;
  borderWidth: number;
  text: number;
}

const LOOKS = {
  locked: { fill: 0x2d2a26, alpha: 0.92, border: 0x605a52, borderWidth: 2, text: 0x9a9184 },
  expandable: { fill: 0x493923, alpha: 0.96, border: 0xe0b252, borderWidth: 4, text: 0xffdc84 },
  current: { fill: 0x4e7e6b, alpha: 0.97, border: 0xe8c470, borderWidth: 5, text: 0xffe8ae },
  unlocked: { fill: 0x3d3024, alpha: 0.95, border: 0xb8914f, borderWidth: 3, text: 0xead5ab },
} as const satisfies Record<string, Look>;

const CAPTION_ENDS: Readonly<Record<PeakAccessState, string>> = {
  unlocked: '',
  expandable: '·待开辟',
  locked: '·未开通',
};
const TAP_GAP_MS = 300;
const WIDTH = 220;
const HEIGHT = 74;
const BORDER_INSET = 3;

/** One peak in the drawer. */
export class PeakButton {
  readonly node: GameNode;
  private readonly ground: Graphics;
  private readonly caption: Label;

  constructor(
    parent: GameNode,
    readonly peak: PeakEntry,
    action: () => void,
  ) {
    this.node = parent.addChild(new GameNode(`PeakButton_${peak.id}`)).setSize(WIDTH, FINGER_HEIGHT);
    this.ground = shape(this.node, () => {});
    this.caption = text(this.node, '', { name: 'Title', width: WIDTH - 24, style: 'label' });
    onTap(this.node, action, { gapMs: TAP_GAP_MS });
  }

  show(state: PeakAccessState, isCurrent: boolean): void {
    const look = LOOKS[state === 'unlocked' && isCurrent ? 'current' : state];
    this.ground
      .clear()
      .roundRect(-WIDTH / 2, -HEIGHT / 2, WIDTH, HEIGHT, 15)
      .fill(look.fill, look.alpha)
      .roundRect(
        BORDER_INSET - WIDTH / 2,
        BORDER_INSET - HEIGHT / 2,
        WIDTH - 2 * BORDER_INSET,
        HEIGHT - 2 * BORDER_INSET,
        13,
      )
      .stroke(look.border, look.borderWidth);
    this.caption.text = this.peak.title + CAPTION_ENDS[state];
    this.caption.color = look.text;
  }
}
