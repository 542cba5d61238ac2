/*
 * Follows toasts from text to screen: how a message is broken into lines, how the queue merges,
 * orders and folds what waits, and how three pooled plaques show it over time. The first group
 * calls the text fitter and the queue directly, without a scene. The second starts a game, sends
 * messages through ToastCenter or game events, and plays short spans before reading the plaques.
 * Its timings depend on how long a plaque stays and how far apart plaques appear, so a change to
 * either shifts many expectations.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Label, Time, View } from '../../engine';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { addCultivator, enterScene, findNode, passMonths, play, startGame } from '../../testing';
import { Popup } from '../../ui';
import { formatToastEntry } from './ToastEntry';
import { fitToastText } from './ToastPlaque';
import { ToastQueue } from './ToastQueue';

describe('messages', () => {
  // A line holds 19 wide characters. Twenty are split 10 and 10 rather than 19 and 1, breaks
  // prefer punctuation, and a title in 《》 moves down whole. Of 58 characters, 57 fit on three
  // lines and an ellipsis stands for the last.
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

  describe('that wait', () => {
    // The text doubles as merge key, so equal texts count as repeats unless the fields override
    // it.
    const message = (text: string, fields = {}) => ({ text, mergeKey: text, isEmphasised: false, ...fields });
    // Empties the queue, so a second call on the same queue would return nothing.
    const takeAll = (queue: ToastQueue) => {
      const texts: string[] = [];
      for (let entry = queue.takeNext(); entry; entry = queue.takeNext()) texts.push(formatToastEntry(entry));
      return texts;
    };

    it('are each counted exactly once when there are too many', () => {
      const queue = new ToastQueue();
      for (let index = 1; index <= 15; index++) queue.add(message(`消息${index}`));
      // Message 3 is still waiting, so this raises its count in place and adds no sixteenth entry.
      queue.add(message('消息3'));
      const waiting = takeAll(queue);
      expect(waiting).toHaveLength(12);
      expect(waiting[2]).toBe('消息3 ×2');
      // Eleven messages keep their own line and the twelfth entry sums up the other 4, which
      // accounts for all 15.
      expect(waiting.at(-1)).toBe('另有4条宗门动态已合并');
      expect(queue.length).toBe(0);
    });

    it('are never folded when they stand out, and come after replies but before the others', () => {
      const queue = new ToastQueue();
      for (let index = 1; index <= 12; index++) queue.add(message(`委托${index}`));
      for (let index = 1; index <= 20; index++) queue.add(message(`失守${index}`, { isEmphasised: true }));
      // The reply merges with the waiting 委托12 and carries it to the front, count included.
      queue.add(message('委托12', { isReply: true }));
      const waiting = takeAll(queue);
      expect(waiting.slice(0, 2)).toEqual(['委托12 ×2', '失守1']);
      expect(waiting.slice(20, 22)).toEqual(['失守20', '委托1']);
      // One reply, 20 emphasised and 11 ordinary messages make 32. The emphasised ones do not push
      // the ordinary ones into a summary.
      expect(waiting).toHaveLength(32);
    });
  });
});

describe('plaques', () => {
  // Lists the texts of the active plaques from top to bottom. The pool index says nothing about
  // position, hence the sort by height. A wrapped message keeps its line break here.
  const shown = () =>
    [0, 1, 2]
      .map(index => findNode(`BreakthroughToastPool_${index}`)!)
      .filter(({ active }) => active)
      .sort((one, other) => other.y - one.y)
      .map(node => node.getComponentsInChildren(Label)[0]!.text);

  beforeEach(async () => {
    // Without pictures, the plaques have to use the drawn plate that the first test looks for.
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
    // After 2.5 seconds in total the first plaque has gone, and the fourth message has taken its
    // place in the pool of three.
    await play(0.9);
    expect(shown()).toEqual(['二', '三', '四']);
  });

  it('that are fading are renewed by the same message, but not by an emphasised one', async () => {
    ToastCenter.show('灵石不足');
    await play(2.2);
    const [plaque] = [0, 1, 2].map(index => findNode(`BreakthroughToastPool_${index}`)!);
    expect(plaque!.opacity).toBeLessThan(255);
    ToastCenter.show('灵石不足');
    // No time is played in between, so the renewal must happen within the call to show.
    expect(plaque!.opacity).toBe(255);
    ToastCenter.show('灵石不足', true);
    await play(0.8);
    // The plain repeat raised the count to 2, while the emphasised message got a plaque of its own
    // below.
    expect(shown()).toEqual(['灵石不足 ×2', '灵石不足']);
  });

  it('show the latest stage of a topic, shown or waiting, for its full time', async () => {
    ToastCenter.show('完成任务', true, { topic: '护送' });
    await play(2.2);
    ToastCenter.show('灵石不足');
    ToastCenter.show('驻留中', false, { topic: '驻留' });
    // The first stage is already on screen and near its end. The new text takes over that plaque
    // at the top and starts its time again.
    ToastCenter.show('任务完成，灵石 +600', false, { topic: '护送' });
    // This replaces a stage that is still waiting, so 驻留中 is not shown at all.
    ToastCenter.show('驻留结束', false, { topic: '驻留' });
    await play(1.9);
    expect(shown()).toEqual(['任务完成，灵石 +600', '灵石不足', '驻留结束']);
  });

  it('tell of a death of old age, and of the seat that it leaves empty', async () => {
    const master = DiscipleRepository.getSectMaster()!;
    DiscipleRepository.markFallen(master.id);
    await play(0.5);
    // The message is long enough to wrap, so its line break is removed before comparing.
    expect(shown().join().replace('\n', '')).toBe(`宗主${master.name}寿元耗尽，与世长辞，请到主殿推举继任者`);
  });

  it.each([
    ['a dialog', false],
    ['a popup at the lower edge', true],
  ])('go to the top while %s is open on a phone, two at a time', async (_, isDocked) => {
    for (const text of ['一', '二', '三']) ToastCenter.show(text);
    // Long enough for all three plaques to appear, so the popup has to reduce a full stack to two.
    await play(1.6);
    const plaque = findNode('BreakthroughToastPool_1')!;
    const usualY = plaque.y;
    const popup = new Popup({ width: 900, height: 900, isDocked }).open();
    await play(0.3);
    expect(plaque.y).toBeGreaterThan(0.4 * View.visibleHeight);
    expect(shown()).toEqual(['一', '二']);
    popup.close();
    await play(0.3);
    expect(plaque.y).toBeLessThan(0);
    // The stack may have changed in the meantime, so the plaque has to return near its old height,
    // not exactly to it.
    expect(Math.abs(plaque.y - usualY)).toBeLessThan(200);
  });

  it('answer a tap at once, however much news there is', async () => {
    // Messages sent from a frame callback arrive as news, whereas the later direct call to show is
    // treated as the answer to a tap.
    Time.nextFrame(() => {
      for (const text of ['一', '二', '三']) ToastCenter.show(text, true);
    });
    await play(1.8);
    expect(shown()).toEqual(['一', '二', '三']);
    ToastCenter.show('灵石不足');
    await play(0.05);
    // The reply finds three plaques taken and displaces the oldest. That message is not lost: it
    // goes back to waiting and is seen again below.
    expect(shown()).toEqual(['二', '三', '灵石不足']);
    await play(1.5);
    expect(shown()).toContain('一');
  });

  it('sum up the news of a month that a hidden page has finished, as of any other', async () => {
    const tellNews = () => {
      for (let index = 1; index <= 20; index++) ToastCenter.show(`消息${index}`);
    };
    GameTimeService.enqueueSimulationInitialization(tellNews, 'test');
    GameTimeService.finishMonthSettlementImmediately();
    const seen = new Set<string>();
    // Time is played before the first check, because no plaque is up yet and a plain while loop
    // would end at once.
    do {
      await play(0.5);
      for (const text of shown()) seen.add(text);
    } while (shown().length > 0);
    // Twenty messages become 11 single ones and a summary of 9. A Set keeps the order of
    // insertion, so its last element is the last text seen.
    expect([seen.size, [...seen].at(-1)]).toEqual([12, '另有9条宗门动态已合并']);
  });

  it('tell of routine only when there is no news', async () => {
    // Being emphasised does not help a routine message: it still waits until the news has left the
    // screen.
    ToastCenter.show('清心丹×1炼丹成功', true, { routine: 'alchemy' });
    ToastCenter.show('领地失守', true);
    await play(1);
    expect(shown()).toEqual(['领地失守']);
    await play(2);
    expect(shown()).toEqual(['清心丹×1炼丹成功']);
  });

  it('name every member who waits at a gate for the player, not only the first of the year', async () => {
    for (const realm of [9, 9]) {
      // At 99.9 a single month is enough to reach the gate. The second round expects one name, so
      // the first member must not be announced again.
      const { name } = addCultivator({ realm, cultivation: 99.9 });
      await passMonths(1);
      await play(1);
      expect(shown()).toEqual([`${name} 已至炼气九层，可尝试突破`]);
      await play(2);
    }
  });

  it('name nobody at a gate who has tried since', async () => {
    const [tried, waiting] = [9, 9].map(realm => addCultivator({ realm, cultivation: 99.9 }));
    // Holding the toasts keeps the notices for both members waiting, so that the attempt takes
    // place before either is shown.
    const release = ToastCenter.hold();
    await passMonths(1);
    expect(BreakthroughService.attemptBreakthrough(tried!).ok).toBe(true);
    release();
    await play(1);
    expect(shown().join()).toMatch(new RegExp(`^${tried!.name} 突破`));
    await play(2);
    expect(shown()).toEqual([`${waiting!.name} 已至炼气九层，可尝试突破`]);
  });

  it.each([
    ['shown', ['一', '二']],
    ['waiting', ['一', '二', '三']],
  ])('of a gate, %s when the member tries, are not shown again', async (_, replies) => {
    const member = addCultivator({ realm: 9, cultivation: 99.9 });
    await passMonths(1);
    await play(0.5);
    expect(shown()).toEqual([`${member.name} 已至炼气九层，可尝试突破`]);
    for (const text of replies) ToastCenter.show(text);
    // Gives 0.8 seconds for two replies and 1.55 for three, so that the last one has appeared as
    // well.
    await play(0.75 * replies.length - 0.7);
    expect(shown().slice(-replies.length)).toEqual(replies);
    expect(BreakthroughService.attemptBreakthrough(member).ok).toBe(true);
    await play(0.8);
    const seen = new Set<string>();
    for (; shown().length > 0; await play(0.5)) for (const text of shown()) seen.add(text);
    // Both the gate notice and the result of the attempt contain 突破. A single match that begins
    // with the result's wording shows that the notice did not return.
    expect([...seen].filter(text => text.includes('突破'))).toEqual([
      expect.stringMatching(new RegExp(`^${member.name} 突破`)),
    ]);
  });

  it('of two lines stay longer and push the others up', async () => {
    const warning = '保存未完成，请检查存储空间并手动保存后再退出。';
    for (const text of ['一', warning]) ToastCenter.show(text);
    await play(1);
    const [upper, lower] = [0, 1].map(index => findNode(`BreakthroughToastPool_${index}`)!);
    expect(lower!.height).toBeGreaterThan(upper!.height);
    // The distance between the centres must exceed half of both heights together, so the taller
    // plaque does not overlap the one above.
    expect(upper!.y - lower!.y).toBeGreaterThan(((upper!.height + lower!.height) / 2) * lower!.scaleY);
    await play(3);
    // After four seconds the one-line message is gone while the warning is still up.
    expect(shown().map(text => text.replace('\n', ''))).toEqual([warning]);
  });
});
