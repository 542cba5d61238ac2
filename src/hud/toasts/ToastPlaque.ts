import { clamp } from '../../base/rounding';
import { GameNode, type Label, type Sprite } from '../../engine';
import { plate, setPlate, text } from '../../ui';
import { formatToastEntry, type ToastEntry } from './ToastEntry';

const HEIGHT = 72;
const WIDTH = { least: 250, most: 760 };
const SIZE = 34;
const LINE_HEIGHT = 42;
const CLAUSE_END = /[，。；：、！？）]/;
/** Two neighbouring characters of one number. */
const INSIDE_NUMBER = /^[\d,.]{2}$/;
/** Latin letters and digits are about half as wide as Chinese characters. */
const NARROW_CHARACTER = 19;
/** The width of the plaque's two ends beside the text. */
const ENDS = 68;
const TEXT_ROOM = 658;
const MAX_LINES = 3;
const COLOR = 0xf5e8c8;
const EMPHASIS_COLOR = 0xffd674;

const FADE_IN_SECONDS = 0.16;
const FULL_UNTIL = 2.1;
const GONE_AT = 2.38;
/** A plaque whose message changes goes back to this age, unless it is younger. */
const MERGED_AGE = 1.5;
/** Each further line keeps a plaque fully visible this much longer. */
const EXTRA_LINE_SECONDS = 2;

const widthOf = (character: string) => (character.charCodeAt(0) <= 127 ? NARROW_CHARACTER : SIZE);

function measure(characters: readonly string[]): number {
  return characters.reduce((sum, character) => sum + widthOf(character), 0);
}

/** How many of the characters fit on one line. */
function countFitting(characters: readonly string[]): number {
  let width = 0;
  const count = characters.findIndex(character => (width += widthOf(character)) > TEXT_ROOM);
  return count < 0 ? characters.length : count;
}

/** Whether a line may end before this character without tearing a phrase or a title apart. */
const isBetweenPhrases = (characters: readonly string[], end: number) =>
  CLAUSE_END.test(characters[end - 1]) || characters[end] === '《';

/** Ends a line between phrases if the rest then fits on the lines below, and otherwise so that all are about as long. */
function findLineBreak(characters: readonly string[], linesBelow: number): number {
  const evenLength = characters.length / (linesBelow + 1);
  const distance = (end: number) =>
    Math.abs(end - evenLength) - (isBetweenPhrases(characters, end) ? characters.length : 0);
  const most = countFitting(characters);
  const ends = Array.from({ length: most }, (_, index) => index + 1).filter(
    end => !CLAUSE_END.test(characters[end]) && !INSIDE_NUMBER.test(characters[end - 1] + characters[end]),
  );
  const [best] = ends
    .filter(end => measure(characters.slice(end)) <= linesBelow * TEXT_ROOM)
    .sort((a, b) => distance(a) - distance(b));
  return best ?? ends.at(-1) ?? most;
}

function breakLines(characters: readonly string[], linesLeft: number): (readonly string[])[] {
  if (measure(characters) <= TEXT_ROOM) return [characters];
  if (linesLeft === 1) return [[...characters.slice(0, countFitting(characters)), '…']];
  const end = findLineBreak(characters, linesLeft - 1);
  return [characters.slice(0, end), ...breakLines(characters.slice(end), linesLeft - 1)];
}

/** Breaks a message into as few lines as it needs, and cuts off what doesn't fit on the last one allowed. */
export function fitToastText(message: string): { lines: string[]; width: number } {
  const characters = [...message];
  const lineCount = measure(characters) > 2 * TEXT_ROOM - SIZE ? MAX_LINES : 2;
  const lines = breakLines(characters, lineCount);
  return { lines: lines.map(line => line.join('')), width: Math.max(...lines.map(measure)) };
}

/** A plaque that shows one message after another. */
export class ToastPlaque {
  readonly node: GameNode;
  /** Null while no message is shown. */
  entry: ToastEntry | null = null;
  private readonly ground: Sprite;
  private readonly label: Label;
  private age = 0;
  private extraSeconds = 0;

  constructor(parent: GameNode, index: number) {
    this.node = parent.addChild(new GameNode(`BreakthroughToastPool_${index}`)).setSize(WIDTH.least, HEIGHT);
    this.node.active = false;
    this.ground = plate(this.node, 'toast', WIDTH.least, HEIGHT);
    this.label = text(this.node, '', { size: SIZE, lineHeight: LINE_HEIGHT, color: COLOR });
  }

  show(entry: ToastEntry): void {
    this.entry = entry;
    this.age = 0;
    this.node.opacity = 0;
    this.node.active = true;
    this.write(entry);
  }

  /** Call when the shown entry has changed. A plaque that was fading becomes fully visible again. */
  showChange(): void {
    if (!this.entry) return;
    if (this.age >= FULL_UNTIL) this.node.opacity = 255;
    // A new stage of a topic is another sentence, to be read from its beginning.
    const age = this.entry.topic ? FADE_IN_SECONDS : MERGED_AGE + this.extraSeconds;
    this.age = Math.min(this.age, age);
    this.write(this.entry);
  }

  /** Returns whether the message's time is up. */
  advance(seconds: number): boolean {
    this.age += seconds;
    const fading = Math.max(0, (this.age - this.extraSeconds - FULL_UNTIL) / (GONE_AT - FULL_UNTIL));
    if (fading >= 1) return true;
    this.node.opacity = Math.round(255 * Math.min(1, this.age / FADE_IN_SECONDS, 1 - fading));
    return false;
  }

  clear(): void {
    this.entry = null;
    this.node.active = false;
  }

  private write(entry: ToastEntry): void {
    const message = fitToastText(formatToastEntry(entry));
    const width = clamp(message.width + ENDS, WIDTH.least, WIDTH.most);
    const extraLines = message.lines.length - 1;
    const height = HEIGHT + extraLines * LINE_HEIGHT;
    this.extraSeconds = extraLines * EXTRA_LINE_SECONDS;
    this.node.setSize(width, height);
    this.ground.node.setSize(width, height);
    setPlate(this.ground, 'toast', width, height);
    this.label.text = message.lines.join('\n');
    this.label.color = entry.isEmphasised ? EMPHASIS_COLOR : COLOR;
  }
}
