/*
 * Plays through a spot market on the real screens, from opening a force's page to the goods
 * arriving in storage. One test covers the limits on typed quantities and the separate orders for
 * buying and selling, and the other covers a refused departure followed by a paid one. Both set
 * the wallet to exact sums taken from the quotes, so the expected quantities follow from the
 * prices and not from fixed numbers.
 */
import { expect, it } from 'vitest';
import { formatNumber } from '../../../base/formatNumber';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { EditBox } from '../../../engine';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { findShown, openPanel, readScreen, readToasts, reloadGame, tap, typeInto } from '../../../testing';
import { startSectOfTravellers } from '../../../testing/journeys';
import { waitForTask } from '../../../testing/teams';
import { listForces } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { MerchantSpotTradeService as Markets, type SpotTradeQuote } from '../MerchantSpotTradeService';

const fieldOf = ({ item }: SpotTradeQuote) => `Quantity_${item.id}`;
const readField = (quote: SpotTradeQuote) => findShown(fieldOf(quote))!.getComponent(EditBox)!.text;

function setWallet(lingShi: number): void {
  // Spending the whole balance first makes the wallet hold exactly the given sum, whatever the
  // sect started with.
  EconomyRepository.spendLingShi(EconomyRepository.getLingShi());
  EconomyRepository.addLingShi(lingShi);
}

/** Returns what the market sells. */
async function openMarket(kind: string): Promise<SpotTradeQuote[]> {
  await startSectOfTravellers(1);
  const force = listForces().find(({ id }) => Markets.getMarketKind(id) === kind)!;
  ForceKnowledgeService.markForceKnown(force.id);
  await openPanel('shili');
  await tap(force.name, 0.5);
  await tap('Operation_spotTrade', 0.5);
  return Markets.listQuotes(force.id, 'buy');
}

it('limits typed quantities to the stock and the wallet, and keeps the order of each direction', async () => {
  const [first, second] = await openMarket('material');
  // Enough for 12 of the first item and one of the second, so the 999 typed below has to shrink to
  // 1.
  setWallet(12 * first.unitPrice + second.unitPrice);
  await tap('选择领队并出发');
  expect(readToasts()).toContain('请先选择要交易的物品与数量');
  await tap('Tab_buy');
  // The typed text is expected to count as 12, not to be rounded to 1.
  await typeInto(fieldOf(first), '1.2');
  expect(await typeInto(fieldOf(second), '999')).toContain('已选 2 种，共 13 份');
  expect([first, second].map(readField)).toEqual(['12', '1']);
  await typeInto(fieldOf(second), '');
  expect(readField(second)).toBe('0');

  // Each direction has its own order, so selling starts empty and the 12 pieces are still there on
  // return.
  expect(await tap('Tab_sell')).toContain('已选 0 种，共 0 份');
  expect(await tap('Tab_buy')).toContain('已选 1 种，共 12 份');
  // With this much money the stock becomes the limit in place of the wallet.
  setWallet(1e9);
  await tap('矿石');
  await tap('全部购买');
  await tap('查看货单');
  expect(readToasts().at(-1)).toMatch(/^购买：.*等\d+种物品，合计[\d,]+灵石$/);
  await tap('Tab_all');
  // Filling replaced the order with the ore on view, so an item of another kind has lost its 12
  // pieces.
  expect(readField(first)).toBe(first.item.kind === 'ore' ? String(first.maxQuantity) : '0');
});

it('keeps an order that the market refused, and brings the products home once it is paid', async () => {
  const [first, second] = await openMarket('pill');
  const { id: itemId, name } = first.item;
  // One piece of the first item uses up the wallet. The three taps below then give a partial fill,
  // a refusal and a refused fill of the chosen goods, in that order.
  setWallet(first.unitPrice);
  await tap(`Goods_${itemId}`);
  await tap(`Goods_${second.item.id}`);
  await tap('所选买满');
  expect(readToasts().slice(-3)).toEqual([
    `剩余灵石不足以买满，已选购${name}1份`,
    '剩余灵石不足，请先调整货单数量',
    expect.stringContaining('所选买满需'),
  ]);

  const price = `应付 ${formatNumber(first.unitPrice)} 灵石`;
  expect(readScreen('MerchantSpotTradeModal')).toContain(price);
  await tap('选择领队并出发', 0.5);
  expect(readScreen('MemberPicker')).toContain(price);
  const [leader] = TaskDispatchService.listAvailableMembers();
  await tap(`Member_${leader.id}`);
  // Emptied after the leader was chosen, so the departure itself is refused while order and leader
  // must stay.
  setWallet(0);
  await tap('确认出发', 0.5);
  expect(readToasts()).toContain(`灵石不足，还需${formatNumber(first.unitPrice)}灵石`);
  expect(readScreen()).toEqual(expect.arrayContaining(['已选 1 种，共 1 份', `领队：${leader.name}`]));

  setWallet(first.unitPrice);
  await tap('选择领队并出发', 0.5);
  await tap('确认出发', 0.5);
  expect([findShown('MerchantSpotTradeModal'), EconomyRepository.getLingShi()]).toEqual([null, 0]);
  // The reload shows that the task and its goods survive saving. The quote's stock was read before
  // departure, hence the one piece added to it.
  await reloadGame();
  await waitForTask(TaskRepository.listActive()[0]);
  expect(InventoryRepository.getQuantity(itemId)).toBe(first.playerQuantity + 1);
});
