import { formatMonth } from '../../core/time/calendar';
import { GameNode, Graphics, View } from '../../engine';
import {
  button,
  checkbox,
  choice,
  closeButton,
  confirm,
  dropdown,
  foldingList,
  formatNumber,
  formatShort,
  gradeColor,
  levelBadge,
  type PlateName,
  palette,
  plate,
  portrait,
  progressBar,
  scroller,
  searchBox,
  shape,
  slider,
  summaryStrip,
  tabStrip,
  tabs,
  text,
  tip,
  toggle,
  windowedList,
} from '../../ui/index';

const WIDTH = 1000;

/** Every piece of the kit in all its states: the first place to look when the look of the game changes. */
export function buildGalleryScene(scene: GameNode): void {
  const ground = scene.addChild(new GameNode('Ground')).addComponent(Graphics);
  const paint = () => {
    const { visibleWidth: width, visibleHeight: height } = View;
    ground
      .clear()
      .rect(-width / 2, -height / 2, width, height)
      .fill(palette.paperShade);
  };
  paint();
  View.onResized(paint);

  const page = scroller(scene, { width: WIDTH, height: 2300 });
  let top = -40;
  const section = (title: string, height: number, fill: (box: GameNode) => void) => {
    text(page.content, title, { x: -WIDTH / 2 + 20, y: top - 24, align: 'left', size: 30, bold: true });
    const box = page.content.addChild(new GameNode(title)).setPosition(0, top - 60 - height / 2);
    fill(box);
    top -= height + 90;
  };

  section('文字', 250, box => {
    text(box, '一枚开山令，一座新宗门', { y: 90, size: 56, bold: true });
    text(box, '山雨初歇，破庙里的老桌上，一枚开山令正泛着微光。', { y: 20, width: 900, size: 32 });
    text(box, `${formatMonth(1234)} · ${formatNumber(1234567)} · ${formatShort(34567)}`, {
      y: -40,
      size: 30,
    });
    text(box, '金字黑边', {
      x: -300,
      y: -100,
      size: 44,
      bold: true,
      color: palette.goldBright,
      outline: { color: palette.inkDeep, width: 4 },
    });
    text(box, '收缩到框里的一行很长很长的文字', { x: 160, y: -100, size: 40, width: 360 });
  });
  section('底板', 420, box => {
    const kinds: PlateName[] = ['card', 'section', 'title', 'light', 'dark', 'action'];
    kinds.forEach((kind, index) => {
      const x = (index % 3) * 320 - 320;
      const y = index < 3 ? 110 : -110;
      plate(box, kind, 290, index < 3 ? 200 : 92, x, y);
      const dark = ['title', 'dark', 'action'].includes(kind);
      text(box, kind, { x, y, size: 28, color: dark ? palette.parchment : palette.ink });
    });
  });
  section('按钮', 240, box => {
    const refuse = (anchor: { node: GameNode }) => () => tip(anchor.node, '灵石不足');
    const first = button(box, '踏入此途', () => refuse(first)(), { x: -330, y: 60 });
    button(box, '取消', () => {}, { x: 0, y: 60, kind: 'plain' });
    button(
      box,
      '逐出宗门',
      () => void confirm({ title: '逐出宗门', text: '此人将永远离开宗门，确定吗？', danger: true }),
      {
        x: 330,
        y: 60,
        kind: 'danger',
      },
    );
    button(box, '不可用', () => {}, { x: -330, y: -60, enabled: false });
    button(box, '不可用', () => {}, { x: 0, y: -60, kind: 'plain', enabled: false });
    button(box, '小按钮', () => {}, { x: 330, y: -60, width: 160, height: 72 });
  });
  section('控件', 420, box => {
    const items = [
      { id: 'all', label: '全部' },
      { id: 'pill', label: '丹药' },
      { id: 'herb', label: '药材' },
      { id: 'ore', label: '矿石' },
    ] as const;
    tabs(box, items, 'all', () => {}, { y: 160, width: 900 });
    toggle(box, true, () => {}, { x: -360, y: 50 });
    toggle(box, false, () => {}, { x: -200, y: 50 });
    checkbox(box, '仅看新品', true, () => {}, { x: 40, y: 50 });
    checkbox(box, '仅看新品', false, () => {}, { x: 310, y: 50 });
    slider(box, 0.6, { change: () => {} }, { x: 0, y: -50, width: 800 });
    progressBar(box, 0.7, { x: -230, y: -140, width: 400 });
    progressBar(box, 0.03, { x: 230, y: -140, width: 400, color: palette.cinnabar });
  });
  section('选项', 110, box => {
    const modes = [
      { id: 'popup', label: '弹窗' },
      { id: 'toast', label: '右下提示' },
      { id: 'record', label: '不提示' },
    ] as const;
    choice(box, modes, 'toast', () => {}, { x: -240 });
    choice(box, modes, 'popup', () => {}, { x: 200, width: 330, size: 22 }).setEnabled(false);
    closeButton(box, () => {}, 430, 0);
  });
  section('浏览', 620, box => {
    const kinds = ['功法', '神通', '丹方', '器谱', '阵图', '符谱', '全部'].map(label => ({
      id: label,
      label,
    }));
    const grades = ['common', 'refined', 'spirit'].map((id, index) => ({
      id,
      label: `${'凡精灵'[index]}级`,
      color: gradeColor(id),
    }));
    summaryStrip(box, ['库存  12件', '材料  3种'], { x: 40, y: 240, left: 60 });
    levelBadge(box, 3, -320, 214);
    tabStrip(box, kinds, '神通', () => {}, { y: 70, width: 820, look: 'paper' });
    searchBox(box, () => {}, { x: -250, y: -10, placeholder: '搜索名称' });
    dropdown(box, scene, grades, 'refined', () => {}, { x: 40, y: -10 });
    foldingList(box, {
      y: -175,
      width: 820,
      height: 260,
      cardWidth: 760,
      cardHeight: 90,
      drawerHeight: 100,
      open: 0,
      count: 1000,
      drawCard: (card, index) => {
        plate(card, 'card', card.width, card.height);
        text(card, `第 ${index + 1} 卷`, { size: 30 });
      },
      drawDrawer: drawer => text(drawer, '卷中所记', { y: -50, size: 26 }),
    });
  });
  section('人物', 260, box => {
    const base = 'textures/common/member_portraits';
    [222, 150, 100, 72, 48].forEach((diameter, index) => {
      const path = `${base}/${index % 2 ? 'female/f' : 'male/m'}00${index + 1}/adult`;
      portrait(box, { name: '云', path }, diameter, { x: -380 + index * 200 });
    });
  });
  section('品阶', 80, box => {
    ['common', 'refined', 'spirit', 'treasure', 'dao', 'immortal'].forEach((grade, index) => {
      const x = index * 150 - 375;
      shape(box, drawing => drawing.roundRect(-60, -28, 120, 56, 10).fill(gradeColor(grade)), x);
      text(box, [...'凡精灵宝道仙'][index]!, { x, color: palette.paper, size: 34, bold: true });
    });
  });
  section('长列表', 520, box => {
    windowedList(box, {
      width: 900,
      height: 500,
      rowHeight: 110,
      count: 10_000,
      drawCell: (cell, index) => {
        plate(cell, 'card', 880, 108);
        portrait(cell, { name: '弟', path: null }, 84, { x: -370 });
        text(cell, `第 ${formatNumber(index + 1)} 位弟子`, { x: -300, align: 'left', size: 32, width: 400 });
        button(cell, '查看', () => {}, { x: 340, width: 150, height: 72, kind: 'plain' });
      },
    });
  });
  page.setContentHeight(-top + 40);
}
