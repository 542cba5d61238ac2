import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import subsetFont from 'subset-font';

/** The package names the file "latin", but it holds the whole Chinese font. */
const wholeFont = () =>
  readFileSync(
    fileURLToPath(import.meta.resolve('@fontsource/lxgw-wenkai/files/lxgw-wenkai-latin-500-normal.woff2')),
  );

/** All 6763 characters of GB2312, in order of their codes. */
function everydayCharacters(): string {
  const decoder = new TextDecoder('gbk');
  const codes: number[] = [];
  for (let row = 0xb0; row <= 0xf7; row++) for (let cell = 0xa1; cell <= 0xfe; cell++) codes.push(row, cell);
  return decoder.decode(Uint8Array.from(codes));
}

const ASCII = Array.from({ length: 95 }, (_, i) => String.fromCharCode(32 + i)).join('');
/** Symbols and rarer characters used by the game's texts. `pictures.test.ts` reports any that are missing. */
const ALSO_USED =
  '箓啰槃，。：、（）；！？＋－＝／｜～＞＜％　《》「」『』【】〈〉〔〕' +
  '…×−·“”‘’≥≤→←↑↓↔³²÷–—±✓›‹▶◀▼▲★☆∶○●◆◇⌈⌉⌊⌋√◎□■①②③④⑤⑥⑦⑧⑨⑩';

export const firstCharacters = () => everydayCharacters() + ASCII + ALSO_USED;

export const files = {
  'fonts/game_kai': async () => subsetFont(wholeFont(), firstCharacters(), { targetFormat: 'woff2' }),
  // The fallback for names with rare characters; loaded last.
  'fonts/game_kai_rare': wholeFont,
};
