/*
 * Lays out samples of the UI kit as titled cards in one scrolling column. The sample functions
 * come in two shapes: some draw into a parent and are themselves passed as an item, others return
 * a list of items and are called while the column is put together. No game data is needed, as the
 * texts and numbers are fixed, and many controls report to a function that does nothing.
 */
import { GRADE_NAMES, GRADES } from '../../base/Grade';
import { formatMonth } from '../../core/time/calendar';
import { GameNode, Graphics, View } from '../../engine';
import {
  type Build,
  button,
  card,
  checkbox,
  closeButton,
  column,
  confirm,
  divider,
  dropdown,
  fixed,
  foldingList,
  formatNumber,
  formatShort,
  gradeColor,
  grid,
  grow,
  type Item,
  leader,
  levelBadge,
  type PlateName,
  Popup,
  palette,
  portrait,
  progressBar,
  row,
  scrollColumn,
  searchBox,
  slider,
  spacer,
  summaryStrip,
  TEXT_STYLES,
  type TextStyleName,
  tabStrip,
  tabs,
  text,
  tip,
  toggle,
  windowedList,
} from '../../ui/index';

const WIDTH = 1000;

const ignore = () => {};
/**
 * The label doubles as the id, so a choice is named by its visible text, such as '神通', and labels
 * within one list must differ.
 */
const toOptions = (labels: readonly string[]) => labels.map(label => ({ id: label, label }));

/** Every piece of the kit in all its states: the first place to look when the look of the game changes. */
export function buildGalleryScene(scene: GameNode): void {
  const ground = scene.addChild(new GameNode('Ground')).addComponent(Graphics);
  // Reads the window's size on each call, so that the same function serves the first painting and
  // every resize.
  const paint = () => {
    const { visibleWidth: width, visibleHeight: height } = View;
    ground.cover(width, height, palette.paperShade);
  };
  paint();
  View.onResized(paint);

  scrollColumn(scene, { width: WIDTH, height: 2300, gap: 24 }, [
    section('文字', textSamples()),
    section('底板', [plateSamples]),
    section('按钮', [buttonSamples]),
    section('控件', controlSamples()),
    section('浏览', browsingSamples(scene)),
    section('人物', [portraitSamples]),
    section('长列表', [fixed(500, longList)]),
  ]);
}

function section(title: string, items: readonly Item[]): Item {
  return slot => card(slot, { title, gap: 18 }, items);
}

/**
 * Takes the styles from `TEXT_STYLES` itself, so a new style shows up here without a change. The
 * cast is needed because `Object.keys` only promises strings.
 */
function textSamples(): Item[] {
  const styles = Object.keys(TEXT_STYLES) as TextStyleName[];
  return [
    ...styles.map(
      (style): Item =>
        slot =>
          text(slot, `${style} 一枚开山令，一座新宗门`, { style }),
    ),
    divider(),
    slot => text(slot, '山雨初歇，破庙里的老桌上，一枚开山令正泛着微光。'.repeat(2), { wrap: true }),
    slot =>
      row(slot, { gap: 20 }, [
        slot => text(slot, formatMonth(1234)),
        leader(),
        slot => text(slot, `${formatNumber(1234567)} · ${formatShort(34567)}`),
      ]),
    slot =>
      row(
        slot,
        { justify: 'between' },
        GRADES.map(
          grade => slot => text(slot, GRADE_NAMES[grade], { style: 'label', color: gradeColor(grade) }),
        ),
      ),
  ];
}

/**
 * Writes each plate's own name on it, in ink on the first three and in parchment on the other
 * three. `as const` keeps the names as literals, which `PlateName` requires.
 */
function plateSamples(parent: GameNode): void {
  const sample =
    (background: PlateName, color: number): Build =>
    slot =>
      column(slot, { background, justify: 'center' }, [slot => text(slot, background, { color })]);
  grid(parent, { columns: 3, rowHeight: 92, gap: 20 }, [
    ...(['card', 'section', 'light'] as const).map(kind => sample(kind, palette.ink)),
    ...(['title', 'dark', 'chosen'] as const).map(kind => sample(kind, palette.parchment)),
  ]);
}

/**
 * The growing plate in the middle takes the height left over, which keeps the button at the bottom
 * of the popup.
 */
function openSamplePopup(): void {
  const { content } = new Popup({ width: 900, height: 900, title: '任免山门管事' }).open();
  column(content, { gap: 20 }, [
    slot => text(slot, '现任：暂无任命', { style: 'heading' }),
    grow(slot =>
      column(slot, { background: 'section', justify: 'center' }, [
        slot => text(slot, '当前没有可任命的普通弟子'),
      ]),
    ),
    slot => button(slot, '任 命', ignore, { width: 300 }),
  ]);
}

function buttonSamples(parent: GameNode): void {
  // The answer is dropped, since only the look of the question matters here.
  const ask = () => void confirm({ title: '逐出宗门', text: '此人将永远离开宗门，确定吗？', danger: true });
  grid(parent, { columns: 3, rowHeight: 92, gap: 20 }, [
    slot => button(slot, '踏入此途', () => tip(slot, '灵石不足')),
    slot => button(slot, '弹窗', openSamplePopup, { kind: 'plain' }),
    slot => button(slot, '逐出宗门', ask, { kind: 'danger' }),
    slot => button(slot, '不可用', ignore, { enabled: false }),
    slot => button(slot, '不可用', ignore, { kind: 'plain', enabled: false }),
    slot => button(slot, '小按钮', ignore, { width: 160, height: 60, kind: 'plaque' }),
  ]);
}

function controlSamples(): Item[] {
  const modes = toOptions(['弹窗', '右下提示', '不提示']);
  // Shared by an enabled and a disabled copy, so the two differ in nothing else. Without `as
  // const`, `style` would widen to a plain string.
  const ticked = { isTicked: true, style: 'detail', height: 60 } as const;
  return [
    slot => tabs(slot, toOptions(['全部', '丹药', '药材', '矿石']), '全部', ignore),
    slot =>
      row(slot, { gap: 30 }, [
        grow(slot => tabs(slot, modes, '弹窗', ignore, ticked)),
        grow(slot => tabs(slot, modes, '弹窗', ignore, ticked).setEnabled(false)),
      ]),
    slot =>
      row(slot, { gap: 30 }, [
        slot => toggle(slot, true, ignore),
        slot => toggle(slot, false, ignore),
        slot => checkbox(slot, '仅看新品', true, ignore),
        slot => checkbox(slot, '仅看新品', false, ignore),
        spacer(),
        slot => closeButton(slot, ignore, 0, 0),
      ]),
    slot => slider(slot, 0.6, { change: ignore }),
    slot =>
      row(slot, { gap: 30 }, [
        grow(slot => progressBar(slot, 0.7), 2),
        grow(slot => progressBar(slot, 0.03, { color: palette.cinnabar })),
      ]),
  ];
}

/**
 * Needs the scene as well as the slots, because the dropdown is given it as a second node. The
 * dropdown's choice, 'refined', is a grade's id and not its label, unlike in the tab strip.
 */
function browsingSamples(scene: GameNode): Item[] {
  const kinds = toOptions(['功法', '神通', '丹方', '器谱', '阵图', '符谱', '全部']);
  const grades = GRADES.map(id => ({ id, label: GRADE_NAMES[id], color: gradeColor(id) }));
  return [
    slot =>
      row(slot, { gap: 20 }, [
        slot => levelBadge(slot, 3),
        grow(slot => summaryStrip(slot, ['库存  12件', '材料  3种'])),
      ]),
    slot => tabStrip(slot, kinds, '神通', ignore),
    slot =>
      row(slot, { gap: 20 }, [
        grow(slot => searchBox(slot, '', ignore, { placeholder: '搜索名称' })),
        slot => dropdown(slot, scene, grades, 'refined', ignore),
      ]),
    fixed(300, slot =>
      foldingList(slot, {
        cardHeight: 90,
        drawerHeight: 100,
        open: 0,
        count: 1000,
        // The index counts from 0 and the label from 1, so the card at index 0, whose drawer
        // starts open, reads '第 1 卷'.
        drawCard: (cell, index) => card(cell, {}, [slot => text(slot, `第 ${index + 1} 卷`)]),
        drawDrawer: drawer => text(drawer, '卷中所记', { style: 'detail' }),
      }),
    ),
  ];
}

function portraitSamples(parent: GameNode): void {
  // Even indexes give male and odd ones female portraits: index 0 becomes `male/m001` and index 1
  // `female/f002`. The fixed `00` pads a single digit only, so a tenth diameter would ask for
  // `f0010`.
  const portraits = [222, 150, 100, 72, 48].map((diameter, index): Item => {
    const path = `textures/common/member_portraits/${index % 2 ? 'female/f' : 'male/m'}00${index + 1}/adult`;
    return slot => portrait(slot, { name: '云', path }, diameter);
  });
  row(parent, { justify: 'between' }, portraits);
}

/**
 * 10,000 rows of 110 would stand 1,100,000 high, while the gallery gives the list 500, room for
 * between four and five rows.
 */
function longList(parent: GameNode): void {
  windowedList(parent, {
    rowHeight: 110,
    count: 10_000,
    // Everything in a cell follows from its index, so it can be drawn for any row without the ones
    // before it. The null path shows a portrait that has no picture to load.
    drawCell: (cell, index) =>
      row(cell, { background: 'card', padding: { x: 24 }, gap: 24 }, [
        slot => portrait(slot, { name: '弟', path: null }, 84),
        grow(slot => text(slot, `第 ${formatNumber(index + 1)} 位弟子`)),
        slot => button(slot, '查看', ignore, { width: 150, height: 72, kind: 'plain' }),
      ]),
  });
}
