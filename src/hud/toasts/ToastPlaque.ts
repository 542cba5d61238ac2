import { GameNode, type Label, type Sprite } from '../../engine';
import { plate, setPlate, text } from '../../ui';
import { formatToastEntry, type ToastEntry } from './ToastEntry';

const HEIGHT = 72;
const WIDTH = { least: 250, most: 760 };
const SIZE = 34;
/** Latin letters and digits are about half as wide as Chinese characters. */
const NARROW_CHARACTER = 19;
/** What the plaque's ends take beside the text. */
const ENDS = 68;
const TEXT_ROOM = 658;
const COLOR = 0xf5e8c8;
const EMPHASIS_COLOR = 0xffd674;

const FADE_IN_SECONDS = 0.16;
const FULL_UNTIL = 2.1;
const GONE_AT = 2.38;
/** A plaque whose message changes is shown at least from here on again. */
const MERGED_AGE = 1.5;

const widthOf = (character: string) => (character.charCodeAt(0) <= 127 ? NARROW_CHARACTER : SIZE);

/** Cuts a message to what the longest plaque holds, and says how wide it is. */
export function fitToastText(message: string): { text: string; width: number } {
  let width = 0;
  let text = '';
  for (const character of message) {
    if (width + widthOf(character) > TEXT_ROOM) {
      return { text: `${text}…`, width: width + widthOf('…') };
    }
    width += widthOf(character);
    text += character;
  }
  return { text, width };
}

/** One of the few plaques that the messages take turns on. */
export class ToastPlaque {
  readonly node: GameNode;
  /** What it shows; nothing while it waits for a message. */
  entry: ToastEntry | null = null;
  private readonly ground: Sprite;
  private readonly label: Label;
  private age = 0;

  constructor(parent: GameNode, index: number) {
    this.node = parent.addChild(new GameNode(`BreakthroughToastPool_${index}`)).setSize(WIDTH.least, HEIGHT);
    this.node.active = false;
    this.ground = plate(this.node, 'toast', WIDTH.least, HEIGHT);
    this.label = text(this.node, '', { size: SIZE, lineHeight: 42, color: COLOR });
  }

  show(entry: ToastEntry): void {
    this.entry = entry;
    this.age = 0;
    this.node.opacity = 0;
    this.node.active = true;
    this.write(entry);
  }

  /** The message has changed: it can be read to its end, also when the plaque was just fading. */
  showChange(): void {
    if (!this.entry) return;
    if (this.age >= FULL_UNTIL) this.node.opacity = 255;
    this.age = Math.min(this.age, MERGED_AGE);
    this.write(this.entry);
  }

  /** Says whether the message has been read. */
  grow(seconds: number): boolean {
    this.age += seconds;
    if (this.age >= GONE_AT) return true;
    const fading = Math.max(0, (this.age - FULL_UNTIL) / (GONE_AT - FULL_UNTIL));
    this.node.opacity = Math.round(255 * Math.min(1, this.age / FADE_IN_SECONDS, 1 - fading));
    return false;
  }

  clear(): void {
    this.entry = null;
    this.node.active = false;
  }

  private write(entry: ToastEntry): void {
    const message = fitToastText(formatToastEntry(entry));
    const width = Math.min(WIDTH.most, Math.max(WIDTH.least, message.width + ENDS));
    this.node.width = width;
    this.ground.node.width = width;
    setPlate(this.ground, 'toast', width, HEIGHT);
    this.label.text = message.text;
    this.label.color = entry.isEmphasised ? EMPHASIS_COLOR : COLOR;
  }
}
