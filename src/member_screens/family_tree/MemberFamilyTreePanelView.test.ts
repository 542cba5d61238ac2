/*
 * Plays the family tree popup through taps, drags, pinches and wheel notches, then checks what can
 * be read on screen together with the zoom, position and cards of the canvas. Each case starts a
 * game of its own and arranges the family before opening the tree, because the layout is worked
 * out from the roster at that moment. A child with two parents serves the cases about walking and
 * gestures, and a large arranged family those about which cards exist.
 */
import { describe, expect, it } from 'vitest';
import { centerOf, Engine, Input } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { lookOver } from '../../shell/debug/lookOver';
import { isReachable } from '../../shell/debug/screenReader';
import { addCultivator, findShown, openPanel, readScreen, readToasts, startGame, tap } from '../../testing';
import { arrangeLargeFamily, LARGE_FAMILY_SIZE, setParents } from '../../testing/family';
import { PanZoomView } from '../../ui';

/**
 * Reaches the tree by the taps a player would make, from the roster through the member's details,
 * so those screens must work too. Returns the view that pans and zooms; the non-null assertions
 * make a case fail here if the tree did not open.
 */
async function openTreeOf(member: DiscipleRecord): Promise<PanZoomView> {
  member.starred = true;
  await openPanel('chengyuan');
  await tap(member.name);
  await tap('家族关系');
  return findShown('FamilyViewport')!.getComponent(PanZoomView)!;
}

async function startSmallFamily() {
  await startGame();
  const [child, father, mother] = ['陆青', '陆远', '苏婉'].map(name => addCultivator({ name }));
  setParents(child, father, mother);
  return { child, father, mother };
}

/**
 * Cards are named by generation and id: 0 is the centre's generation and -1 that of the parents.
 * Null when no such card is shown at the moment.
 */
const findCard = (generation: number, { id }: DiscipleRecord) => findShown(`FamilyCard_${generation}:${id}`);
const readDrawer = () => readScreen('FamilyPersonDrawer');

describe('the family tree', () => {
  it('says what is missing for a member without kin', async () => {
    await startGame();
    await openTreeOf(addCultivator());
    expect(readScreen('FamilyTreePanel')).toEqual(
      expect.arrayContaining([
        '父母双系  ·  上下各两代  ·  本图 1 位人物',
        '父母资料未记录',
        '尚无子女记录',
        '105%',
      ]),
    );
  });

  it('walks to a relative, back to the start, and on to a profile', async () => {
    const { child, father } = await startSmallFamily();
    await openTreeOf(child);
    await tap(findCard(-1, father)!);
    expect(readDrawer()).toEqual(expect.arrayContaining(['父亲', '陆远']));
    expect(await tap('以此为中心')).toContain('陆远 · 五代亲缘');
    expect(await tap('回到起点')).toContain('陆青 · 五代亲缘');
    await tap(findCard(-1, father)!);
    await tap('人物资料');
    expect(findShown('FamilyTreePanel')).toBeNull();
    expect(readScreen('Detail')).toContain('陆远');
  });

  it('keeps the name of a parent who has left, and refuses to show them', async () => {
    const { child, mother } = await startSmallFamily();
    await openTreeOf(child);
    await tap(findCard(-1, mother)!);
    // She leaves while her card is selected, so the drawer still offers her profile and the tap
    // has to be refused with a toast. Only the rebuild by 回到起点 turns her into a card without a
    // member, which lowers the count from three people to two.
    DiscipleRepository.expelDisciple(mother.id);
    await tap('人物资料');
    expect(readToasts()).toContain('该人物当前不在宗门名册中');
    expect(await tap('回到起点')).toContain('父母双系  ·  上下各两代  ·  本图 2 位人物');
    await tap('仅存亲缘记录');
    expect(readDrawer()).toEqual(expect.arrayContaining(['苏婉', '当前不在宗门名册中']));
    expect(readDrawer()).not.toContain('人物资料');
  });

  it('selects nobody after a drag or a pinch, and zooms about the fingers', async () => {
    const { child, father } = await startSmallFamily();
    const view = await openTreeOf(child);
    const { x, y } = centerOf(findCard(-1, father)!);
    Input.press(x, y);
    Input.move(x + 60, y);
    Input.release(x, y);

    const { zoom } = view;
    // The fingers start 80 apart and end 100 apart, so the zoom must grow by 100 / 80 = 1.25.
    // Their midpoint ends at x again, where the father's card is expected to be.
    Input.press(x - 40, y);
    Input.press(x + 40, y, 1);
    Input.move(x + 50, y, 1);
    Input.release(x - 50, y);
    Input.release(x + 50, y, 1);
    expect(view.zoom).toBeCloseTo(1.25 * zoom);
    expect(centerOf(findCard(-1, father)!).x).toBeCloseTo(x);
    expect(readDrawer()).toContain('家谱中心');
  });

  it('draws every card once while the view is still, and keeps only those near it', async () => {
    await startGame();
    const center = arrangeLargeFamily(Array.from({ length: LARGE_FAMILY_SIZE }, () => addCultivator()));
    const view = await openTreeOf(center);
    const listCards = () => view.content.children.filter(({ name }) => name.startsWith('FamilyCard'));
    // Collects names over all frames, since no single frame may hold half of the cards. The set
    // reaches the full size only if cards take turns within these 60 frames, one second in all.
    const drawn = new Set<string>();
    view.zoomBy(1.2);
    for (let frame = 0; frame < 60; frame++) {
      Engine.step(1 / 60);
      for (const { name } of listCards()) drawn.add(name);
      expect(listCards().length).toBeLessThan(LARGE_FAMILY_SIZE / 2);
    }
    expect(drawn.size).toBe(LARGE_FAMILY_SIZE);
    const kept = listCards();
    // Once everything has been drawn, a further second must neither add nor drop a card.
    Engine.step(1);
    expect(listCards()).toEqual(kept);
  });

  it('opens a large family on its centre, makes only the cards near the view, and keeps the view on the tree', async () => {
    await startGame();
    const center = arrangeLargeFamily(Array.from({ length: LARGE_FAMILY_SIZE }, () => addCultivator()));
    const view = await openTreeOf(center);
    const countCards = () => view.content.children.filter(({ name }) => name.startsWith('FamilyCard')).length;
    expect([readScreen('ZoomLabel'), view.content.x]).toEqual([['65%'], 0]);
    expect(countCards()).toBeLessThan(LARGE_FAMILY_SIZE / 2);
    expect(lookOver()).toEqual([]);

    const { x, y } = centerOf(view.node);
    Input.press(x, y);
    // A pull far beyond the tree has to stop at its edge: content.x + bounds.left * zoom comes to
    // -80, so the left edge stays within the view while the centre's card is gone from it.
    Input.release(x + 50_000, y);
    expect(view.content.x).toBeCloseTo(-view.bounds.left * view.zoom - 80);
    expect(findCard(0, center)).toBeNull();
    await tap('聚焦人物');
    expect([readScreen('ZoomLabel'), isReachable(findCard(0, center)!)]).toEqual([['95%'], true]);
    await tap('完整视图');
    expect(countCards()).toBe(LARGE_FAMILY_SIZE);

    // Fifty notches are more than enough to reach either end of the zoom range, so the labels show
    // its limits.
    for (const [delta, label] of [
      [-1, '3%'],
      [1, '165%'],
    ] as const) {
      for (let notch = 0; notch < 50; notch++) Input.wheel(x, y, delta);
      expect(readScreen('ZoomLabel')).toEqual([label]);
    }
  });
});
