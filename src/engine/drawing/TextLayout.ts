/** Advances of the game's Kai font from U+0020 to U+007E, in thousandths of the font size. */
const asciiAdvances = [
  350, 350, 350, 600, 600, 800, 700, 350, 350, 350, 500, 600, 350, 350, 350, 350, 600, 600, 600, 600, 600,
  600, 600, 600, 600, 600, 350, 350, 600, 600, 600, 600, 784, 690, 650, 703, 728, 638, 582, 752, 700, 304,
  492, 630, 547, 855, 738, 745, 618, 745, 635, 617, 577, 710, 620, 880, 600, 600, 600, 350, 350, 350, 600,
  500, 500, 575, 573, 530, 575, 543, 370, 580, 588, 263, 301, 510, 263, 816, 588, 562, 572, 576, 430, 510,
  360, 590, 490, 730, 500, 500, 490, 350, 350, 350, 600,
];
const narrowSigns = new Map([...'·‘’“”°'].map(sign => [sign.charCodeAt(0), 350]));
const neverFirst = new Set(
  [...'，。！？；：、）》」』】〕〉”’…—·,.!?;:)]}%％℃'].map(sign => sign.charCodeAt(0)),
);
const neverLast = new Set([...'（《「『【〔〈“‘([{'].map(sign => sign.charCodeAt(0)));
const SPACE = 0x20;
const FIRST_WIDE = 0x2010;
const DEFAULT_LINE_HEIGHT = 1.25;
const SMALLEST_SHRUNK_SIZE = 6;
/** Orphans are not avoided in lines with fewer characters than this. */
const MIN_ORPHAN_LINE_LENGTH = 4;
/** Absorbs floating-point error when character widths add up to exactly the limit. */
const TOLERANCE = 1e-6;

export interface TextFrame {
  fontSize: number;
  /** 0 means 1.25 times the font size. */
  lineHeight: number;
  /** 0 sets no limit. */
  width: number;
  height: number;
  overflow: 'free' | 'shrink' | 'clamp' | 'grow';
  wrap: boolean;
}

export interface TextBlock {
  readonly lines: readonly string[];
  /** Smaller than asked when the text was shrunk. */
  readonly fontSize: number;
  readonly lineHeight: number;
  /** The width of the widest line. */
  readonly width: number;
  readonly height: number;
}

function advance(code: number): number {
  if (code >= SPACE && code < 0x7f) return asciiAdvances[code - SPACE]! / 1000;
  // The second half of a surrogate pair adds nothing to the first.
  if (code < SPACE || (code >= 0xdc00 && code < 0xe000)) return 0;
  const narrow = narrowSigns.get(code);
  if (narrow) return narrow / 1000;
  return code < FIRST_WIDE ? 0.6 : 1;
}

function widthInEms(text: string): number {
  let width = 0;
  for (let i = 0; i < text.length; i++) width += advance(text.charCodeAt(i));
  return width;
}

/** Lines may break between Chinese characters and after spaces, but not inside words and numbers. */
function mayBreak(before: number, after: number): boolean {
  if (after === SPACE || neverFirst.has(after) || neverLast.has(before)) return false;
  if (splitsCharacter(after)) return false;
  return before === SPACE || before >= FIRST_WIDE || after >= FIRST_WIDE;
}

function splitsCharacter(after: number): boolean {
  return after >= 0xdc00 && after < 0xe000;
}

function wrapLine(text: string, limit: number, lines: string[]): void {
  let start = 0;
  let breakAt = 0;
  let width = 0;
  let widthAtBreak = 0;
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    if (i > start && mayBreak(text.charCodeAt(i - 1), code)) {
      breakAt = i;
      widthAtBreak = width;
    }
    const step = advance(code);
    // A space may overflow: it is invisible there, and the next line shouldn't begin with it.
    if (width + step > limit + TOLERANCE && i > start && code !== SPACE) {
      if (breakAt <= start) {
        breakAt = i;
        widthAtBreak = width;
      }
      lines.push(text.slice(start, breakAt));
      start = breakAt;
      width -= widthAtBreak;
      widthAtBreak = 0;
    }
    width += step;
  }
  lines.push(text.slice(start));
  if (start > 0) avoidOrphan(lines);
}

/** Avoids a single character on the last line by moving text down from the line above. */
function avoidOrphan(lines: string[]): void {
  const [above, last] = lines.slice(-2) as [string, string];
  const characters = Array.from(last.trimEnd()).filter(sign => !neverFirst.has(sign.charCodeAt(0)));
  if (characters.length !== 1 || above.length < MIN_ORPHAN_LINE_LENGTH) return;
  for (let at = above.length - 1; at > above.length / 2; at--) {
    if (!mayBreak(above.charCodeAt(at - 1), above.charCodeAt(at))) continue;
    lines.splice(-2, 2, above.slice(0, at), above.slice(at) + last);
    return;
  }
}

function breakLines(text: string, frame: TextFrame, fontSize: number): string[] {
  const paragraphs = text.includes('\n') ? text.split(/\r?\n/) : [text];
  if (!frame.wrap || frame.overflow === 'free' || frame.width <= 0) return paragraphs;
  const lines: string[] = [];
  for (const paragraph of paragraphs) wrapLine(paragraph, frame.width / fontSize, lines);
  return lines;
}

function widestInEms(lines: readonly string[]): number {
  let widest = 0;
  for (const line of lines) widest = Math.max(widest, widthInEms(line.trimEnd()));
  return widest;
}

function lineHeightAt(frame: TextFrame, fontSize: number): number {
  return frame.lineHeight > 0
    ? frame.lineHeight * (fontSize / frame.fontSize)
    : Math.round(fontSize * DEFAULT_LINE_HEIGHT);
}

/** Line spacing doesn't count after the last line, so text of size 28 fits a height of 30. */
function fitsHeight(frame: TextFrame, lineCount: number, fontSize: number): boolean {
  if (frame.height <= 0) return true;
  return (lineCount - 1) * lineHeightAt(frame, fontSize) + fontSize <= frame.height + TOLERANCE;
}

function fits(text: string, frame: TextFrame, fontSize: number): boolean {
  const lines = breakLines(text, frame, fontSize);
  if (!fitsHeight(frame, lines.length, fontSize)) return false;
  return frame.width <= 0 || widestInEms(lines) * fontSize <= frame.width + TOLERANCE;
}

function shrunkSize(text: string, frame: TextFrame): number {
  if (fits(text, frame, frame.fontSize)) return frame.fontSize;
  let small = SMALLEST_SHRUNK_SIZE;
  let large = Math.ceil(frame.fontSize);
  while (large - small > 1) {
    const middle = (small + large) >> 1;
    if (fits(text, frame, middle)) small = middle;
    else large = middle;
  }
  return Math.min(small, frame.fontSize);
}

/** Truncates overflowing text with an ellipsis. */
function clampLines(lines: string[], frame: TextFrame): string[] {
  let kept = lines.length;
  while (kept > 1 && !fitsHeight(frame, kept, frame.fontSize)) kept--;
  const limit = frame.width > 0 ? frame.width / frame.fontSize : Number.POSITIVE_INFINITY;
  return lines.slice(0, kept).map((line, index) => {
    const textGoesOn = index === kept - 1 && kept < lines.length;
    if (!textGoesOn && widthInEms(line.trimEnd()) <= limit + TOLERANCE) return line;
    const characters = Array.from(line.trimEnd());
    while (characters.length > 0 && widthInEms(characters.join('')) + 1 > limit + TOLERANCE) characters.pop();
    return `${characters.join('')}…`;
  });
}

/** Measures and breaks text without a canvas: every Chinese character is exactly one font size wide. */
export const TextLayout = {
  /** Width of one line of text. */
  measure(text: string, fontSize: number): number {
    return widthInEms(text) * fontSize;
  },

  lay(text: string, frame: TextFrame): TextBlock {
    const fontSize = frame.overflow === 'shrink' ? shrunkSize(text, frame) : frame.fontSize;
    let lines = breakLines(text, frame, fontSize);
    if (frame.overflow === 'clamp') lines = clampLines(lines, frame);
    const lineHeight = lineHeightAt(frame, fontSize);
    return {
      lines,
      fontSize,
      lineHeight,
      width: widestInEms(lines) * fontSize,
      height: lines.length * lineHeight,
    };
  },
};
