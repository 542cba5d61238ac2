import { TextLayout } from '../../engine';

/** Sentences, clauses and the items of an enumeration. Lines end within a smaller unit only when nothing else fits. */
const UNITS = [/[^。？]+[。？]*/g, /[^，；。？]+[，；。？]*/g, /[^，、；。？]+[，、；。？]*/g];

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

/** Breaks long lines at punctuation, into as few pieces as will do, of about equal length. */
export function breakAtPauses(text: string, fontSize: number, widest: number): string {
  return text
    .split('\n')
    .map(line => breakLine(line, fontSize, widest))
    .join('\n');
}

function breakLine(line: string, fontSize: number, widest: number): string {
  const measure = (words: string) => TextLayout.measure(words, fontSize);
  const divisions = UNITS.map(unit => line.match(unit) ?? []);
  const mostLines = divisions[UNITS.length - 1].length;
  for (let lineCount = Math.ceil(measure(line) / widest); lineCount <= mostLines; lineCount++) {
    for (const phrases of divisions) {
      const lines = spread(phrases, lineCount, measure);
      if (lines.every(each => measure(each) <= widest)) return lines.join('\n');
    }
  }
  return line;
}
