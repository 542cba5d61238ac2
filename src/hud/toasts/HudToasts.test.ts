import { beforeEach, describe, expect, it } from 'vitest';
import { ToastCenter } from '../../core/log/ToastCenter';
import { Label } from '../../engine';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { enterScene, findNode, play, startGame } from '../../testing';
import { Popup } from '../../ui';
import { createToastEntry, formatToastEntry, mergeIntoToast, type ToastKind } from './ToastEntry';
import { fitToastText } from './ToastPlaque';
import { ToastQueue } from './ToastQueue';

describe('messages', () => {
  const merge = (kind: ToastKind, names: string[]) => {
    const [first, ...others] = names.map(name => ({
      text: `${name}的消息`,
      kind,
      mergeKey: '',
      isEmphasised: false,
      name,
    }));
    const entry = createToastEntry(first!);
    for (const message of others) mergeIntoToast(entry, message);
    return formatToastEntry(entry);
  };

  it('are summed up by kind, with the first names', () => {
    const names = ['甲', '乙', '丙', '丁', '戊', '己'];
    expect(merge('advance', names.slice(0, 1))).toBe('甲的消息');
    expect(merge('advance', names)).toBe('6名弟子晋级：甲、乙、丙、丁、戊等');
    expect(merge('gate', ['甲', '乙', '甲'])).toBe('3名弟子已至关隘：甲、乙等');
    expect(merge('autoRecruit', names.slice(0, 4))).toBe('自动收徒成功，收入4名弟子：甲、乙、丙等');
  });

  it.each([
    ['山'.repeat(19), ['山'.repeat(19)]],
    ['山'.repeat(20), ['山'.repeat(10), '山'.repeat(10)]],
    [
      '保存未完成，请检查存储空间并手动保存后再退出。',
      ['保存未完成，', '请检查存储空间并手动保存后再退出。'],
    ],
    [
      '由宗主祁修远统领的小队征服成功，地块已归本宗，队伍就地驻守；敌方1名幸存者已逃离',
      ['由宗主祁修远统领的小队征服成功，', '地块已归本宗，队伍就地驻守；', '敌方1名幸存者已逃离'],
    ],
    [
      `${'山'.repeat(19)}、${'山'.repeat(40)}`,
      ['山'.repeat(18), `山、${'山'.repeat(17)}`, `${'山'.repeat(19)}…`],
    ],
    [
      '昆仑圣地已成为本宗附庸，每月上供 2,000,000 灵石；新增领地每月获得：清心草×129、宁神花×125等18种资源',
      [
        '昆仑圣地已成为本宗附庸，每月上供 ',
        '2,000,000 灵石；新增领地每月获得：',
        '清心草×129、宁神花×125等18种资源',
      ],
    ],
    ['武峰长老·崔望舒悟得凡级神通《赤焰流火剑法》', ['武峰长老·崔望舒悟得凡级神通', '《赤焰流火剑法》']],
    ['山'.repeat(58), ['山'.repeat(19), '山'.repeat(19), `${'山'.repeat(19)}…`]],
  ])('get up to three lines before they are cut: %s', (message, lines) => {
    expect(fitToastText(message).lines).toEqual(lines);
  });

  describe('that overflow the queue', () => {
    const queue = new ToastQueue();
    const add = (text: string) => queue.add({ text, kind: 'generic', mergeKey: text, isEmphasised: false });

    it('are each counted exactly once', () => {
      for (let index = 1; index <= 15; index++) add(`消息${index}`);
      add('消息3');
      const waiting: string[] = [];
      for (let entry = queue.takeNext(); entry; entry = queue.takeNext()) {
        waiting.push(formatToastEntry(entry));
      }
      expect(waiting).toHaveLength(12);
      expect(waiting[2]).toBe('消息3 ×2');
      expect(waiting.at(-1)).toBe('另有4条宗门动态已合并');
    });

    it('for years leave most of the plaques to real news', () => {
      const kinds: ToastKind[] = [];
      for (let month = 1; month <= 60; month++) {
        for (const subject of ['收获', '炼丹', '晋级']) add(`${month}月${subject}`);
        kinds.push(queue.takeNext()!.kind);
      }
      expect(kinds.filter(kind => kind === 'overflow').length).toBeLessThan(10);
    });

    it('lose routine before news, which is shown first', () => {
      const own = new ToastQueue();
      const addKind = (kind: ToastKind, text: string) =>
        own.add({ text, kind, mergeKey: text, isEmphasised: false });
      for (let index = 1; index <= 20; index++) addKind('routine', `炼丹${index}`);
      addKind('generic', '兽潮现身');
      for (let index = 21; index <= 40; index++) addKind('routine', `炼丹${index}`);
      addKind('generic', '守军迎战');
      const waiting = Array.from({ length: 12 }, () => formatToastEntry(own.takeNext()!));
      expect(waiting.slice(0, 3)).toEqual(['兽潮现身', '守军迎战', '炼丹1']);
      expect(waiting).toContain('另有31条宗门动态已合并');
      expect(own.isEmpty).toBe(true);
    });
  });
});

describe('plaques', () => {
  const shown = () =>
    [0, 1, 2]
      .map(index => findNode(`BreakthroughToastPool_${index}`)!)
      .filter(({ active }) => active)
      .sort((one, other) => other.y - one.y)
      .map(node => node.getComponentsInChildren(Label)[0]!.text);

  beforeEach(async () => {
    await startGame({ pictures: false });
    await enterScene();
  });

  it('come one after the other, the newest lowest, on a drawn plate where the picture is missing', async () => {
    for (const text of ['一', '二', '三', '四']) ToastCenter.show(text);
    await play(0.1);
    expect(shown()).toEqual(['一']);
    expect(findNode('Fallback', findNode('BreakthroughToastPool_0')!)).not.toBeNull();
    await play(1.5);
    expect(shown()).toEqual(['一', '二', '三']);
    await play(0.9);
    expect(shown()).toEqual(['二', '三', '四']);
  });

  it('that are fading are renewed by the same message, but not by an emphasised one', async () => {
    ToastCenter.show('灵石不足');
    await play(2.2);
    const [plaque] = [0, 1, 2].map(index => findNode(`BreakthroughToastPool_${index}`)!);
    expect(plaque!.opacity).toBeLessThan(255);
    ToastCenter.show('灵石不足');
    expect(plaque!.opacity).toBe(255);
    ToastCenter.show('灵石不足', true);
    await play(0.8);
    expect(shown()).toEqual(['灵石不足 ×2', '灵石不足']);
  });

  it('show the latest stage of a topic, shown or waiting, for its full time', async () => {
    ToastCenter.show('完成任务', true, { topic: '护送' });
    await play(2.2);
    ToastCenter.show('灵石不足');
    ToastCenter.show('驻留中', false, { topic: '驻留' });
    ToastCenter.show('任务完成，灵石 +600', false, { topic: '护送' });
    ToastCenter.show('驻留结束', false, { topic: '驻留' });
    await play(1.9);
    expect(shown()).toEqual(['任务完成，灵石 +600', '灵石不足', '驻留结束']);
  });

  it('tell of a death of old age, and of the seat that it leaves empty', async () => {
    const master = DiscipleRepository.getSectMaster()!;
    DiscipleRepository.markFallen(master.id);
    await play(0.5);
    expect(shown().join().replace('\n', '')).toBe(`宗主${master.name}寿元耗尽，与世长辞，请到主殿推举继任者`);
  });

  it.each([
    ['drop below the buttons of a dialog', false, -1],
    ['stay up while a popup is docked at the bottom', true, 0],
  ])('%s', async (_, isDocked, direction) => {
    ToastCenter.show('一');
    await play(0.1);
    const plaque = findNode('BreakthroughToastPool_0')!;
    const usualY = plaque.y;
    const popup = new Popup({ width: 900, height: 900, isDocked }).open();
    await play(0.1);
    expect(Math.sign(plaque.y - usualY)).toBe(direction);
    popup.close();
    await play(0.3);
    expect(plaque.y).toBe(usualY);
  });

  it('leave a place free below a dialog', async () => {
    const popup = new Popup({ width: 900, height: 900 }).open();
    for (const text of ['一', '二', '三']) ToastCenter.show(text);
    await play(1.9);
    expect(shown()).toEqual(['一', '二']);
    popup.close();
    await play(0.3);
    expect(shown()).toEqual(['一', '二', '三']);
  });

  it('of two lines stay longer and push the others up', async () => {
    const warning = '保存未完成，请检查存储空间并手动保存后再退出。';
    for (const text of ['一', warning]) ToastCenter.show(text);
    await play(1);
    const [upper, lower] = [0, 1].map(index => findNode(`BreakthroughToastPool_${index}`)!);
    expect(lower!.height).toBeGreaterThan(upper!.height);
    expect(upper!.y - lower!.y).toBeGreaterThan(((upper!.height + lower!.height) / 2) * lower!.scaleY);
    await play(3);
    expect(shown().map(text => text.replace('\n', ''))).toEqual([warning]);
  });
});
