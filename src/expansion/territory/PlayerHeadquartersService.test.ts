/*
 * Follows a move of the sect's headquarters from the refusals and the payment to its arrival or
 * cancellation. The tests act on the service and then look at what depends on the seat: the
 * treasury, the aura, the records, the save and the point to which teams return. Sect level sets
 * the scene for price and duration, with 12 months at level 3 and 8 at level 1.
 */
import { expect, onTestFinished, test } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { publishWarChange } from '../../diplomacy/wars/warNotices';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { TaskDispatchService as Dispatch } from '../../tasks/TaskDispatchService';
import { WorldRealtimeCombatService as Orders } from '../../tasks/WorldRealtimeCombatService';
import { currentSave, passMonths, reloadGame, reloadSave } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { getHomeCellId, listFreeNeighbors, sendOnTask, unwrap, waitForTask } from '../../testing/teams';
import { holdCell, loseCell, startBuilding } from '../../testing/territory';
import { listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import { getHeadquartersPoint } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import {
  PlayerHeadquartersService as Headquarters,
  type HeadquartersRelocationEvent,
} from './PlayerHeadquartersService';

const land = () => WorldMapCellData.shared!;
const moveTo = ({ id }: WorldCell) => Headquarters.startRelocation(land(), id);

test('a move needs a free cell of the sect and the whole price', async () => {
  // One stone short of the price of 450,000, so that adding a single one below tips the balance.
  await startSectOfTravellers(0, { sectLevel: 3, lingShi: 449_999 });
  const [target, built] = listFreeNeighbors();
  startBuilding(built, 'branch_sect');
  const sea = land()
    .getCells()
    .find(({ isWater }) => isWater)!;
  // The four cells are tried in the same order as the reasons expected. The free target is refused
  // here just because the sect doesn't hold it yet.
  expect([land().getCellById(getHomeCellId())!, sea, target, built].map(moveTo)).toMatchObject([
    { reason: '这里已经是本宗总驻地' },
    { reason: '宗门总驻地不能迁入水域' },
    { reason: '只能迁往本宗实际控制的领地' },
    { reason: '目标领地已有建筑，不能迁入总驻地' },
  ]);
  expect(moveTo(holdCell(target))).toMatchObject({ reason: '灵石不足，需要450,000' });
  EconomyRepository.addLingShi(1);
  unwrap(moveTo(target));
  // The whole price is taken at the start, which leaves exactly 0.
  expect([EconomyRepository.getLingShi(), Headquarters.getRemainingMonths()]).toEqual([0, 12]);
  expect(moveTo(target)).toMatchObject({ reason: '已有一项驻地迁移工程正在进行' });
});

test('the sect moves with its aura and keeps its old seat, to which teams that are out still return', async () => {
  const [member] = await startSectOfTravellers(1, { sectLevel: 1 });
  const [oldId, oldPoint] = [getHomeCellId(), getHeadquartersPoint()!];
  const task = sendOnTask('general_guard_immortal', [member]);
  // Removes the team's stored origin, so the start of the move has to fill in the old seat for it.
  // Without that, the team would have no record of where it set out once the seat has changed.
  delete task.headquartersOriginMapX;
  const move = unwrap(moveTo(holdCell(listFreeNeighbors()[0])));
  expect(task.headquartersOriginMapX).toBe(oldPoint.x);
  await passMonths(7);
  // After seven of the eight months the seat must not have changed yet.
  expect(Headquarters.getCurrentCellId()).toBe(oldId);
  await passMonths(1);
  expect(CultivationService.getEnvironmentAura()).toBe(move.targetAura);
  expect(RecordRepository.list('major').map(({ text }) => text)).toContain(
    `本宗总驻地由${move.fromName}迁至${move.targetName}，旧驻地保留为普通领地`,
  );
  // Loads the game again, so the checks below cover what was saved and not just what was in
  // memory.
  await reloadGame();
  expect([Headquarters.getCurrentCellId(), getHeadquartersPoint()]).toEqual([
    move.targetCellId,
    move.targetMapPoint,
  ]);
  expect(currentSave().world.playerTerritoryCellIds).toContain(oldId);
  expect(Headquarters.getRelocation()).toBeNull();
});

test('a garrison that stands on its cell during the move goes home to the new seat', async () => {
  const members = await startSectOfTravellers(3, { sectLevel: 1 });
  const [target, ...posts] = listFreeNeighbors();
  // Each member gets a post of his own, and each team will later leave it in a different way.
  const [recalled, sentOn, attacked] = members.map(({ id }, index) =>
    unwrap(Dispatch.dispatchWorldGarrison(holdCell(posts[index]).id, [id])),
  );
  await waitForTask(sentOn, 'working');
  await waitForTask(attacked, 'working');
  const { targetMapPoint } = unwrap(moveTo(holdCell(target)));
  // Lets the move finish while the garrisons are still out, before any of them is ordered home.
  await passMonths(8);
  // Recall, a new order and a beast attack are three separate paths, and each must give the team
  // the new seat as its home. The redirected team goes to the first post, which the recall has
  // just freed.
  unwrap(Orders.recallTask(recalled.id));
  const order = unwrap(Orders.redirectTask(sentOn.id, 'garrison', posts[0].id));
  Dispatch.resolveWorldBeastTideDefense(posts[2].id, 'herd', '狼群', 10, 'herd:0');
  const homes = [recalled, order, attacked].map(
    ({ headquartersOriginMapX: x, headquartersOriginMapY: y }) => ({
      x,
      y,
    }),
  );
  expect(homes).toEqual(Array(3).fill(targetMapPoint));
});

test('a move that is overdue at the load completes at once', async () => {
  await startSectOfTravellers(0);
  const { targetCellId } = unwrap(moveTo(holdCell(listFreeNeighbors()[0])));
  // Puts the clock 100 months ahead in the save, far beyond the end of the move. No month passes
  // afterwards, so it is ensureStarted that has to catch up.
  reloadSave(({ time }) => Object.assign(time, { totalMonths: time.totalMonths + 100 }));
  Headquarters.ensureStarted();
  expect(Headquarters.getCurrentCellId()).toBe(targetCellId);
});

// The second value says whether the target is also lost. An army is sent in both cases, so the
// second one shows that the loss is reported ahead of the fighting.
test.each([
  ['目标领地正在交战', false],
  ['目标领地已失守', true],
])('a war cancels the move at once and half of the price is refunded: %s', async (reason, isLost) => {
  // The starting money is exactly the price, so the balance at the end is the refund alone: half
  // of 450,000, or 225,000.
  await startWarGame({ sectLevel: 3, lingShi: 450_000 });
  const target = holdCell(listFreeNeighbors()[0]);
  unwrap(moveTo(target));
  const events: HeadquartersRelocationEvent[] = [];
  // Subscribes after the move has begun, so its start isn't among the events, and unsubscribes
  // when the test ends.
  onTestFinished(Headquarters.onChanged(event => events.push(event)));
  if (isLost) loseCell(target);
  sendArmy(listSectIds(1, 3)[0], target);
  // Announces the war without letting a month pass, so the move must be cancelled by the notice
  // itself, and with a single event.
  publishWarChange();
  expect(events).toMatchObject([{ kind: 'cancelled', reason, refundedLingShi: 225_000 }]);
  expect([EconomyRepository.getLingShi(), Headquarters.getRelocation()]).toEqual([225_000, null]);
});
