/*
 * Draws a single peak as a tappable plate with its title. The constructor builds the node once
 * with an empty caption; `show` fills in plate, text and colour, and can be called again whenever
 * the state or the current scene changes. The tap action comes from the owner, so nothing here
 * decides what a tap does.
 */
import { GameNode, type Label, type Sprite } from '../../engine';
import type { PeakAccessState } from '../../sect/peaks/PeakUnlockService';
import { FINGER_HEIGHT, onTap, palette, plate, setPlate, text } from '../../ui';
import type { PeakEntry } from '../PeakTable';

const LOOKS = {
  locked: { plate: 'disabled', color: palette.inkSoft },
  expandable: { plate: 'dark', color: palette.parchment },
  current: { plate: 'chosen', color: palette.paper },
  unlocked: { plate: 'light', color: palette.ink },
} as const;

const CAPTION_ENDS: Readonly<Record<PeakAccessState, string>> = {
  unlocked: '',
  expandable: '·待开辟',
  locked: '·未开通',
};
const TAP_GAP_MS = 300;
const WIDTH = 220;
const HEIGHT = 74;

/** One peak in the drawer. */
export class PeakButton {
  readonly node: GameNode;
  private readonly ground: Sprite;
  private readonly caption: Label;

  constructor(
    parent: GameNode,
    readonly peak: PeakEntry,
    action: () => void,
  ) {
    this.node = parent.addChild(new GameNode(`PeakButton_${peak.id}`)).setSize(WIDTH, FINGER_HEIGHT);
    this.ground = plate(this.node, 'light', WIDTH, HEIGHT);
    this.caption = text(this.node, '', { name: 'Title', width: WIDTH - 24, style: 'label' });
    onTap(this.node, action, { gapMs: TAP_GAP_MS });
  }

  show(state: PeakAccessState, isCurrent: boolean): void {
    // Being the current scene counts only for an unlocked peak; an expandable one keeps its own
    // look even if `isCurrent` is true.
    const look = LOOKS[state === 'unlocked' && isCurrent ? 'current' : state];
    setPlate(this.ground, look.plate, WIDTH, HEIGHT);
    this.caption.text = this.peak.title + CAPTION_ENDS[state];
    this.caption.color = look.color;
  }
}
