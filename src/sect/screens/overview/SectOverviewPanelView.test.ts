/*
 * These tests drive the sect overview panel through its visible texts and compare them with the
 * game's state. Each one starts a game, arranges the save or mocks a service, opens the panel,
 * then taps and reads the screen again. The first group checks the projected net income against
 * what one passed month really books. The others cover the months of stock, the tribute boost, the
 * member counts and the leaderboard buttons.
 */
import { expect, it, vi } from 'vitest';
import { refuse } from '../../../base/ActionResult';
import type { GameSave } from '../../../core/save/GameSave';
import { TerritoryTributeService } from '../../../expansion/conquest/TerritoryTributeService';
import { CultivationRationService } from '../../../growth/stipend/CultivationRationService';
import {
  type LeaderboardResult,
  TapTapLeaderboardService,
} from '../../../shell/services/TapTapLeaderboardService';
import {
  addRecruit,
  currentSave,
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
import { ResourceProductionService } from '../../economy/ResourceProductionService';
import { SectPolicyRepository } from '../../SectPolicyRepository';
import { SECT_POLICY_DEFINITIONS } from '../../SectPolicyTable';
import { SectStewardService } from '../../SectStewardService';

/**
 * Relies on a row's value being the text right after its name. The name must match a whole text
 * exactly; for one that isn't on the screen, indexOf gives -1 and the first text of the panel
 * comes back.
 */
function valueBeside(name: string): string {
  const texts = readScreen('SectOverviewPanelView');
  return texts[texts.indexOf(name) + 1]!;
}

/**
 * 101 people give the tribute of 1,010 that the boost test expects, and 1,515 with the 50% on top.
 */
const populate = (save: GameSave) => {
  save.world.territoryPopulation = 101;
};

it.each<[string, () => unknown]>([
  ['a new sect', () => {}],
  [
    'a steward and both boosts',
    () => {
      expect(SectStewardService.appoint('farmland', addRecruit({ seed: 7 }).id).ok).toBe(true);
      BuildingRepository.activateFarmlandYieldBoost();
      TerritoryTributeService.activateTributeBoost();
    },
  ],
  [
    'boosts in their last month',
    () => {
      // The game starts in month 1 and one month is passed, so both boosts end in the very month
      // that is booked. The projection has to treat that boundary as the booking does.
      currentSave().world.territoryTributeBoostUntilMonth = 2;
      currentSave().buildings.farmlandYieldBoostUntilMonth = 2;
    },
  ],
  [
    'an overlord',
    () => {
      currentSave().world.playerVassalage = {
        overlordForceId: 'force_1',
        startedAtMonth: 0,
        tributeRemainderTenths: 7,
      };
    },
  ],
  ...SECT_POLICY_DEFINITIONS.map(({ id }): [string, () => unknown] => [
    `the policy ${id}`,
    () => SectPolicyRepository.setPolicy(id),
  ]),
])('projects the net income that the next month books, with %s', async (_, arrange) => {
  await startGame({ mode: 'challenge', month: 1, lingShi: 50_000, edit: populate });
  arrange();
  await openPanel('sectOverview');
  // The commas have to go first, because parseInt would read "1,234" as 1. It keeps the leading
  // sign and stops at the space before the unit.
  const projected = Number.parseInt(valueBeside('每月净收入').replaceAll(',', ''), 10);
  await tap('CloseButton');
  await passMonths(1);
  expect(EconomyRepository.getLingShi() - 50_000).toBe(projected);
});

it('counts the months until the stock has run out, with the income', async () => {
  await startGame({
    lingShi: 12_345_678,
    edit: save => {
      save.world.territoryPopulation = 1_234_567;
    },
  });
  // Expense and tribute are mocked, while the farmland income stays real. It is read here and
  // added to each expense below, so that it cancels out of the difference.
  const expense = vi.spyOn(CultivationRationService, 'getProjectedMonthlyExpense');
  const income = vi.spyOn(TerritoryTributeService, 'getMonthlyTribute').mockReturnValue(9000);
  const farmland = ResourceProductionService.getMonthlyFarmlandIncome();
  await openPanel('sectOverview');
  expect(['疆域总人口', '当前灵石库存'].map(valueBeside)).toEqual(['1,234,567', '12,345,678 灵石']);

  // The panel is closed and opened again so that it is built with the new expense.
  const months = async (spent: number) => {
    expense.mockReturnValue(spent);
    await tap('CloseButton');
    await openPanel('sectOverview');
    return valueBeside('库存可支撑月数');
  };
  // The shortfall is 1,000 a month: 12,345,678 / 1,000 = 12,345.678, and the fraction is dropped.
  expect(await months(9000 + farmland + 1000)).toBe('12,345 个月');
  // Income and expense are equal, so the stock never runs out and there is no number to show.
  expect(await months(9000 + farmland)).toBe('—');
  income.mockReturnValue(0);
  expect(await months(farmland + 10_000_000)).toBe('1 个月');
});

it('boosts the tribute once, and keeps the drawer open meanwhile', async () => {
  await startGame({ edit: populate });
  await openPanel('sectOverview');
  await tap('每月总收入');
  expect(valueBeside('辖地供奉')).toBe('+1,010 灵石');
  await tap('巡疆祈福');
  expect(await tap('启福泽')).toContain('余100载');
  expect(valueBeside('辖地供奉（福泽+50%）')).toBe('+1,515 灵石');
  await tap('四境承恩');
  // The second tap on the button opens no new confirmation, but only tells how long the running
  // boost lasts.
  expect(readToasts()).toEqual(['福泽已降！未来一百载，辖地供奉提升五成', '四境福泽正盛，尚可护持100载']);
  // The drawer has been open since the first tap, so this one closes it. Had the boost's rebuilds
  // closed it, the tap would open it and show the farmland row.
  expect(await tap('每月总收入')).not.toContain('灵田产出');
});

it('counts a steward twice, and a holy son not as a true disciple', async () => {
  await startGame();
  await openPanel('sectOverview');
  const counts = () =>
    ['圣子', '真传弟子', '执事', '内门弟子'].map(label => Number.parseInt(valueBeside(label), 10));
  // A new sect may already have members, so only the differences are compared.
  const before = counts();
  const holySon = Object.assign(addRecruit({ seed: 1 }), { identity: 'true_disciple', position: '圣子' });
  Object.assign(addRecruit({ seed: 2 }), { identity: 'inner_disciple', position: '执事' });
  // The tap also starts the drawer's fold, whose refreshes rebuild the panel with both recruits
  // before they are counted.
  expect(await tap('圣子')).toContain(`主峰·圣子 · ${holySon.name}`);
  expect(counts().map((count, index) => count - before[index]!)).toEqual([1, 0, 1, 1]);
});

it('opens one leaderboard at a time and reports a refusal', async () => {
  await startGame();
  let answer!: (result: LeaderboardResult) => void;
  // The promise stays open until `answer` is called, which holds the panel in its opening state
  // while the other board is tapped.
  vi.spyOn(TapTapLeaderboardService, 'openSectLeaderboard').mockReturnValue(
    new Promise(resolve => (answer = resolve)),
  );
  const openOther = vi.spyOn(TapTapLeaderboardService, 'openTianjiaoLeaderboard');
  await openPanel('sectOverview');
  expect(await tap('宗门战力榜')).toContain('正在打开…');
  await tap('天骄战力榜');
  expect(openOther).not.toHaveBeenCalled();
  answer(refuse('请先进入游戏'));
  await play();
  expect(readScreen()).toContain('宗门战力榜');
  expect(readToasts()).toEqual(['请先进入游戏']);
});
