import { readFileSync } from 'node:fs';
import subsetFont from 'subset-font';
import { findWholeFont } from '../wholeFont';

/** The characters in these rows of GB2312, in order of their codes. */
function listRows(first: number, last: number): string {
  const codes: number[] = [];
  for (let row = first; row <= last; row++) for (let cell = 0xa1; cell <= 0xfe; cell++) codes.push(row, cell);
  return new TextDecoder('gbk').decode(Uint8Array.from(codes));
}

const ASCII = Array.from({ length: 95 }, (_, i) => String.fromCharCode(32 + i)).join('');
const SYMBOLS =
  '，。：、（）；！？＋－＝／｜～＞＜％　《》「」『』【】〈〉〔〕' +
  '…×−·“”‘’≥≤→←↑↓↔³²÷–—±✓›‹▶◀▼▲★☆∶○●◆◇⌈⌉⌊⌋√◎□■①②③④⑤⑥⑦⑧⑨⑩';
/** The rarer characters in the game's texts. `pictures.test.ts` reports any that are missing. */
const ALSO_USED =
  '佾俸兮冥匾叩咫唳啰喙喽嗤嘈噩垠塬塾壑夔妃妍妪姝娲娴婵嫣岚岬嶂巅巽幡弈弑忖恙戟抟掬搡攥敕斫旌旒曜曦' +
  '杵枭榭槃槌樵樾檐沌浏渎渚湄溟漩漪濑濯瀛炷燧牒狩猊玺珞瑾璎璧瞽砥砺碛祀祚稷穹箓箫篝籁绛绡绮罡羲羸翎' +
  '胄芙芷芸苓茯萱蕙薇蛟蜃蜥蝠螭蟒蟠蟾诏诘诰貘赝踝辍逍遐酆鎏鏖铄铎铩铮镖阈阙雠雳霆飓馨驿骁骛鬓魇鲛鳄' +
  '鳌鸢鸩鸾黯';

/** The 3,755 most common characters, and whatever else the game writes. */
export const firstCharacters = () => listRows(0xb0, 0xd7) + ASCII + SYMBOLS + ALSO_USED;

const subset = (characters: string) =>
  subsetFont(readFileSync(findWholeFont()), characters, { targetFormat: 'woff2' });

export const files = {
  'fonts/game_kai': () => subset(firstCharacters()),
  // The other 3,008 characters of GB2312, for the names that players type.
  'fonts/game_kai_rare': () => subset(listRows(0xd8, 0xf7)),
};
