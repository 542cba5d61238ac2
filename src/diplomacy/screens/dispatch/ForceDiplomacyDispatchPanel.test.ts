/*
 * Drives the dispatch popup through its on-screen labels and checks both what the player reads and
 * the task that results. Each test starts a sect with two travellers, opens the drawer of one
 * force at a chosen favour and enters the popup from there. Where a case is hard to reach by play,
 * such as fixed trade proposals or a dispatch that throws, a spy on the service supplies it.
 */
import { expect, it, vi } from 'vitest';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { findShown, openPanel, readToasts, tap } from '../../../testing';
import { startSectOfTravellers } from '../../../testing/journeys';
import { listForces } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceRelationService } from '../../ForceRelationService';
import { getWaiwu } from './envoyCandidates';

const FORCE = listForces().find(({ level }) => level === 1)!;

/**
 * The favour is set before the panel opens, so the drawer is built with it. The 500 lingShi are
 * the treasury that the gifts in the first test are paid from.
 */
async function openDrawer(favor: number): Promise<void> {
  await startSectOfTravellers(2, { lingShi: 500 });
  ForceKnowledgeService.markForceKnown(FORCE.id);
  ForceRelationService.setPlayerFavor(FORCE.id, favor);
  await openPanel('shili');
  await tap(FORCE.name, 0.5);
}

it('sends the best diplomat with a gift that the sect can afford, where a plain visit is refused', async () => {
  await openDrawer(-41);
  await tap('交好送礼', 0.5);
  expect(await tap('正式拜访')).toContain('双方积怨过深，对方只愿接受携礼拜访');
  await tap('确认派遣');
  await tap('Tab_gift');
  // The dearest gift costs 600 here, so 500 in hand leave 100 missing, and confirming must create
  // no task.
  expect(await tap('重礼 +15')).toContain('灵石不足，还需 100');
  await tap('确认携礼出使', 0.5);
  expect(TaskRepository.listActive()).toEqual([]);

  await tap('厚礼 +10');
  await tap('确认携礼出使', 0.5);
  const members = DiscipleRepository.listLiving();
  const envoy = members.find(({ currentTask }) => currentTask)!;
  expect(getWaiwu(envoy)).toBe(Math.max(...members.map(getWaiwu)));
  expect(TaskRepository.listActive()).toMatchObject([
    { diplomacyForceId: FORCE.id, diplomacyGiftTier: 'medium' },
  ]);
  // The medium gift costs 300 and is paid at departure: 500 - 300 = 200.
  expect(EconomyRepository.getLingShi()).toBe(200);
  expect(readToasts()).toContain(`${envoy.name}已启程前往${FORCE.name}，可在大地图任务中查看行程`);
  expect(await tap('拜访')).toContain(`已有使者正在前往${FORCE.name}进行正式往来`);
});

it('negotiates over the chosen product, the dearest at first', async () => {
  const terms = { quantityMin: 1, quantityMax: 300, intervalMonths: 24 };
  vi.spyOn(DiplomaticAffairService, 'getPlayerTradeNegotiationUnavailableReason').mockReturnValue(null);
  // The weapon has no unit price and sorts last, as if it cost 0. With two rows to a page it lands
  // on the second, hence its absence below.
  vi.spyOn(DiplomaticAffairService, 'listPlayerTradeProposals').mockReturnValue([
    { ...terms, productKind: 'equipment', itemName: '随机武器' },
    { ...terms, productKind: 'pill', itemId: 'cheap', itemName: '甲丹', unitPrice: 50 },
    { ...terms, productKind: 'pill', itemId: 'dear', itemName: '乙丹', unitPrice: 19_200 },
  ]);
  await openDrawer(30);
  const screen = await tap('贸易协约', 0.5);
  expect(screen).toEqual(expect.arrayContaining(['年购上限300枚 · 1.9万灵石/枚', '库存0枚']));
  expect(screen).not.toContain('随机武器');
  expect(await tap('符箓')).toContain('该分类暂无商品，请先获取对应谱录或成品');
  // The empty category leaves no product chosen, so this tap sends nobody; the single task found
  // at the end comes from the later confirmation.
  await tap('确认前往协商');
  await tap('丹药');
  await tap('甲丹');
  await tap('确认前往协商', 0.5);
  expect(TaskRepository.listActive()).toMatchObject([{ diplomacyTradeItemId: 'cheap' }]);
});

it('stays usable after a dispatch has thrown', async () => {
  await openDrawer(0);
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Throws a single time: the second confirmation reaches the real method and creates the task.
  vi.spyOn(TaskDispatchService, 'dispatchWorldDiplomacy').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  await tap('拜访', 0.5);
  await tap('确认派遣', 0.5);
  expect(logged).toHaveBeenCalledOnce();
  expect(readToasts()).toContain('外交出使未能创建');
  await tap('确认派遣', 0.5);
  expect(TaskRepository.listActive()).toHaveLength(1);
  expect(findShown('ForceDiplomacyDispatchModal')).toBeNull();
});
