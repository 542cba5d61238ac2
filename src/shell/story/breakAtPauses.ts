import { TextLayout } from '../../engine';

const PHRASES = /[^，、；。？]+[，、；。？]*/g;

/** Splits phrases into lines so that the longest comes out as short as it can. */
function spread(phrases: readonly string[], lineCount: number, measure: (line: string) => number): string[] {
  if (lineCount <= 1 || phrases.length <= 1) return [phrases.join('')];
  const longest = (lines: readonly string[]) => Math.max(...lines.map(measure));
  let best: string[] = [phrases.join('')];
  for (let first = 1; first < phrases.length; first++) {
    const rest = spread(phrases.slice(first), lineCount - 1, measure);
    const lines = [phrases.slice(0, first).join(''), ...rest];
    if (longest(lines) < longest(best)) best = lines;
  }
  return best;
}

/** Breaks long lines at punctuation, into pieces of about equal length. */
export function breakAtPauses(text: string, fontSize: number, widest: number): string {
  return text
    .split('\n')
    .map(line => breakLine(line, fontSize, widest))
    .join('\n');
}

function breakLine(sentence: string, fontSize: number, widest: number): string {
  const measure = (line: string) => TextLayout.measure(line, fontSize);
  const phrases = sentence.match(PHRASES) ?? [];
  for (let lineCount = Math.ceil(measure(sentence) / widest); lineCount <= phrases.length; lineCount++) {
    const lines = spread(phrases, lineCount, measure);
    if (lines.every(line => measure(line) <= widest)) return lines.join('\n');
  }
  return sentence;
}
