/*
 * Runs the farmland panel in a started game, tapping nodes by name or caption and comparing the
 * screen texts, the toasts and the stored plot count. Each test goes through `open`, which founds
 * a sect, installs a scripted ad adapter and then opens the panel. The tests keep the returned
 * mock where they must script how an ad ends.
 */
import { expect, it, vi } from 'vitest';
import { Time } from '../../../engine';
import { type RewardedAdOutcome, RewardedAdService } from '../../../shell/services/RewardedAdService';
import {
  addRecruit,
  enterScene,
  findNode,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';
import { BuildingRepository } from '../../buildings/BuildingRepository';
import { EconomyRepository } from '../../economy/EconomyRepository';
import { SectStewardService } from '../../SectStewardService';

const DAY_MS = 86_400_000;

/**
 * Matches a screen that holds at least these texts, in whatever order, so a new label elsewhere on
 * the panel breaks no test.
 */
const all = (...texts: string[]) => expect.arrayContaining(texts);
const plots = () => BuildingRepository.getPlots('lingtian');

let nextSeed = 1;

/** Ad counts are kept by save for the whole run, so every test founds another sect. */
async function open(lingShi = 0) {
  await startGame({ lingShi, seed: nextSeed++ });
  // Ads end as completed unless a test queues another outcome on this mock.
  const show = vi.fn(async (): Promise<RewardedAdOutcome> => 'completed');
  RewardedAdService.installAdapter({ show });
  await openPanel('lingtian');
  return show;
}

// Three plots at 1,500 each make 4,500, so 2,000 stones pay for one plot but not for the joint
// upgrade, which must then take nothing.
it('upgrades one plot, then all of them or none', async () => {
  await open(2000);
  expect(readScreen()).toEqual(
    all('每月 150 灵石', '消耗 1,500 灵石', '消耗 4,500 灵石', '月总产出 450 灵石'),
  );
  // Too few stones disable this button, yet the tap must still reach its action, whose refusal
  // arrives as a toast.
  await tap('UpgradeAllPlots');
  expect(await tap('升 至 2 级')).toEqual(all('晶穗稻 · 2级', '升 至 3 级'));
  expect(readToasts()).toEqual(['灵石不足，一键升级需要4,500灵石', '消耗1,500灵石，第1块灵田已升至2级']);

  EconomyRepository.addLingShi(100_000);
  // Plot 1 was a level ahead and reaches 3 first, which leaves two plots to raise.
  expect(await tap('UpgradeAllPlots')).toEqual(all('已 达 3 级', '一键升级 · 2块'));
  // Three plots at level 3 yield 450 each, hence 1350.
  expect(await tap('UpgradeAllPlots')).toEqual(all('已全部满级', '月总产出 1350 灵石'));
  await tap('已 达 3 级');
  expect(readToasts().at(-1)).toBe('当前灵田建筑仅支持单块田升至3级');
});

it('adds steward and boost to the total, and counts the boost down', async () => {
  await open();
  const member = addRecruit({ seed: 7 });
  // Without talents the steward adds just the 10% of the office: 450 × 1.1 × 1.5 = 742.5, shown as
  // 742.
  member.talents = [];
  SectStewardService.appoint('farmland', member.id);
  await tap('YieldBoostButton');
  expect(await tap('观 影 引 泽')).toEqual(
    all(
      '月总产出 742 灵石',
      '晶穗收成 +10%（岗位加成）',
      '灵泽润田 · 余100载',
      '今日看广告 1/10 · 再看 9 次可免今日广告',
    ),
  );
  await tap('CloseButton');
  await passMonths(1);
  await openPanel('lingtian');
  await tap('灵泽润田 · 余99载11月');
  expect(readToasts().at(-1)).toBe('沃土灵泽正盛，尚可护持99载11月');
  expect(findShown('Popup')).toBeNull();
});

it('grants twenty plots a day, and more after midnight without being reopened', async () => {
  await open();
  // The 21st tap exceeds the daily limit of 20, so the count stops at 3 + 20 = 23.
  for (let count = 0; count < 21; count++) await tap('AdPlotButton');
  expect(plots()).toBe(23);
  expect(readScreen()).toContain('今日已增加20块');
  expect(readToasts().at(-1)).toBe('今天通过广告增加灵田已达20块上限');

  // `spyOn` runs before the argument is evaluated, and a fresh spy still calls the real clock, so
  // this gives the present time plus one day.
  vi.spyOn(Time, 'wallNow').mockReturnValue(Time.wallNow() + DAY_MS);
  expect(await tap('AdPlotButton')).toEqual(all('灵田 · 24 块', '今日增田 1/20'));
});

it('shows one ad at a time, grants nothing for a cancelled one, and grants after the panel has gone', async () => {
  const show = await open();
  show.mockResolvedValueOnce('cancelled');
  await tap('AdPlotButton');
  expect([plots(), readToasts().at(-1)]).toEqual([3, '未完整观看广告，灵田没有增加']);

  // Holding back the outcome keeps the ad running while the test taps again and leaves the panel.
  let finish!: (outcome: RewardedAdOutcome) => void;
  show.mockReturnValueOnce(new Promise(resolve => (finish = resolve)));
  expect(await tap('AdPlotButton')).toContain('广告加载中…');
  await tap('AdPlotButton');
  await enterScene();
  expect(findNode('FarmlandPanelView')).toBeNull();
  finish('completed');
  await play();
  // One plot came from the late grant. The two calls are the cancelled ad and the held one, so the
  // tap in between started none.
  expect([plots(), show.mock.calls.length]).toEqual([4, 2]);
});
