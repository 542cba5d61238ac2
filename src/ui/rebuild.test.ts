/*
 * Checks what a panel carries across a rebuild of its content, using simulated input and played
 * time. One panel holds all the pieces under test: its state feeds them, their callbacks write
 * back to it, and a change to it builds the content anew.
 */
import { beforeEach, expect, it } from 'vitest';
import { EditBox, GameNode, Input, SceneDirector, ScrollView } from '../engine';
import { findNode, play, readScreen, startEngine, tap } from '../testing';
import { button, column, dropdown, grow, PanelView, searchBox, tabStrip, windowedList } from '.';

const TABS = [...'甲乙丙丁戊己庚辛'].map(id => ({ id, label: id }));
const ORDERS = ['新', '旧'].map(id => ({ id, label: id }));

class TestPanel extends PanelView {
  readonly view = this.viewState({ tab: '甲', order: '新', search: '', hasBanner: false, bought: 0 });

  protected override build(): void {
    const { view } = this;
    column(this.node, { gap: 40 }, [
      view.hasBanner && (slot => button(slot, '告示', () => {})),
      slot => tabStrip(slot, TABS, view.tab, tab => view.set({ tab })),
      view.tab === '甲' &&
        (slot => searchBox(slot, view.search, search => view.set({ search }), { placeholder: '搜索' })),
      slot => dropdown(slot, this.node, ORDERS, view.order, order => view.set({ order })),
      slot => button(slot, '购买', () => view.set({ bought: view.bought + 1 })),
      grow(slot =>
        windowedList(slot, { count: 500, rowHeight: 100, drawCell: () => {}, resetOn: [view.tab] }),
      ),
    ]);
  }
}

let panel: TestPanel;

/**
 * Looked up at each call, because a rebuild replaces the scroll view and a stored reference would
 * go stale.
 */
const list = () => findNode('Scroller')!.getComponent(ScrollView)!;
const strip = () => findNode('Window')!.getComponent(ScrollView)!;

/**
 * Flips the banner instead of switching it on, so that repeated calls each change the state.
 */
async function rebuild(): Promise<void> {
  panel.view.set({ hasBanner: !panel.view.hasBanner });
  await play(0.05);
}

beforeEach(async () => {
  startEngine();
  panel = SceneDirector.overlay.addChild(new GameNode('Panel')).addComponent(TestPanel);
  await panel.init({ width: 800, height: 1400 });
});

it('keeps scroll positions through a rebuild, and starts another tab from its top', async () => {
  const before = list();
  before.scrollTo({ y: 5000 });
  strip().scrollTo({ x: 100 });
  await rebuild();
  expect(before.isValid).toBe(false);
  expect([list().getOffset().y, strip().getOffset().x]).toEqual([5000, 100]);
  expect(findNode('Cell_45')).not.toBeNull();
  // The tab is in the list's `resetOn`, so changing it drops the offset that a rebuild alone would
  // keep.
  await tap('丙');
  expect(list().getOffset().y).toBe(0);
});

it('lets a drag finish before it rebuilds, and the list coast on afterwards', async () => {
  const dragged = list();
  Input.press(0, -600);
  panel.view.set({ hasBanner: true });
  // Seven moves of 40 lead from -600 to -320, where the release follows; the state change waits
  // all the while.
  for (let y = -560; y <= -300; y += 40) {
    await play(0.05);
    Input.move(0, y);
  }
  expect(dragged.isValid).toBe(true);
  Input.release(0, -320);
  await play(0.05);
  expect(dragged.isValid).toBe(false);
  const { y } = list().getOffset();
  await play();
  expect(list().getOffset().y).toBeGreaterThan(y + 50);
});

it('keeps the search box that is being typed in, until a build leaves it out', async () => {
  await tap('SearchInput');
  const box = EditBox.focused!;
  for (const typed of ['铁', '铁 ', '铁 矿 ']) {
    box.type(typed);
    await rebuild();
  }
  // The state holds the trimmed text while the box keeps its trailing space. Writing the state
  // back on a rebuild would swallow the space before the next word.
  expect([EditBox.focused, box.text, panel.view.search]).toEqual([box, '铁 矿 ', '铁 矿']);
  // This tab has no search box, so no successor adopts the old one.
  await tap('乙');
  expect(box.isValid).toBe(false);
});

it('keeps an open menu usable', async () => {
  await tap('Dropdown');
  await rebuild();
  await tap('Option_旧');
  expect(readScreen('Dropdown')).toEqual(['旧']);
});

it('ignores the second half of a double tap although the first one rebuilt the button', async () => {
  // A tap that counts rebuilds the button, so the guard against the second tap has to outlive the
  // node.
  await tap('购买', 0.1);
  await tap('购买');
  expect(panel.view.bought).toBe(1);
  await tap('购买');
  expect(panel.view.bought).toBe(2);
});
