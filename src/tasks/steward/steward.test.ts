/*
 * Checks whom the steward sends and which offers are served without the player. The first group
 * drives TeamPlanner directly with made-up powers and speeds, so it needs no running game. The
 * second starts a game, posts offers and finishes the month settlement at once, after which the
 * board, the disciple's current task or the toasts show what was done. Its tests share the setup
 * that appoints the steward, and they change one condition at a time between posting and settling.
 */
import { describe, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { PILL_RECIPE_CATALOG } from '../../catalogs/recipes/PillRecipeCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { SectStewardService } from '../../sect/SectStewardService';
import { addRecruit, createTestMember, passMonths, readToasts, reloadSave, startGame } from '../../testing';
import { revealLand } from '../../testing/tasks/board';
import { postOffer, unwrap } from '../../testing/teams';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { TaskAutoDispatchService } from '../TaskAutoDispatchService';
import { TaskDispatchService } from '../TaskDispatchService';
import { TaskRepository } from '../TaskRepository';
import { type TeamNeeds, TeamPlanner } from './TeamPlanner';

describe('the choice of a team', () => {
  /** Members are named after their power. Only 20 and 30 are fast; 5 and 200 are busy. */
  const createPlanner = () =>
    new TeamPlanner(
      [50, 10, 200, 100, 5, 30, 20].map(power => ({
        member: createTestMember({ name: String(power) }),
        power,
        speed: power === 20 || power === 30 ? 2 : 1,
      })),
      ({ name }) => name !== '5' && name !== '200',
    );
  // Builds a predicate on the member's name, which serves both as a skill check for one member
  // and, through every, as a travel check for a team.
  const isAmong =
    (...names: string[]) =>
    ({ name }: DiscipleRecord) =>
      names.includes(name);
  // Runs the planner's steps to their end and joins the names in the order of the team, as in
  // '20,100'. The defaults ask for nothing, so a case states only the need it is about. Without a
  // team the optional chain gives undefined.
  const reserve = (planner: TeamPlanner, needs: Partial<TeamNeeds>) =>
    finishSteps(planner.reserveTeam({ memberLimit: 3, minPower: 0, canTravel: () => true, ...needs }))
      ?.map(({ name }) => name)
      .join();

  // The free members are 10, 20, 30, 50 and 100. For a power of 115 the strongest needs a partner:
  // 100 and 10 make 110, too little, while 100 and 20 make 120. For 160 with two members even 100
  // and 50 stop at 150. In the craftsman case 5 would be weaker than 30 but is busy. In the last
  // case 50 alone reaches 40 but cannot travel, so 20 and 30 go together.
  it.each<[string, Partial<TeamNeeds>, string | undefined]>([
    ['the weakest member when any will do', {}, '10'],
    ['the weakest who reaches the power', { minPower: 25 }, '30'],
    ['a weaker partner for the strongest', { minPower: 115 }, '20,100'],
    ['nobody when the limit is too low', { minPower: 160, memberLimit: 2 }, undefined],
    ['the weakest craftsman', { memberLimit: 1, isSkilled: isAmong('100', '30', '5') }, '30'],
    ['nobody without the skill', { isSkilled: () => false }, undefined],
    [
      'the fast ones for a long way',
      { minPower: 40, canTravel: team => team.every(isAmong('20', '30')) },
      '20,30',
    ],
  ])('takes %s', (_, needs, expected) => {
    // A new planner for each case, because a reservation uses up its members.
    expect(reserve(createPlanner(), needs)).toBe(expected);
  });

  // One planner serves three equal requests. The first takes 50 and the second 100; the third gets
  // nobody, since 10, 20 and 30 are too weak alone and 200 is busy.
  it('offers nobody twice', () => {
    const planner = createPlanner();
    expect([1, 2, 3].map(() => reserve(planner, { minPower: 50, memberLimit: 1 }))).toEqual([
      '50',
      '100',
      undefined,
    ]);
  });
});

describe('the automatic dispatch', () => {
  const { productId: PILL, productName } = PILL_RECIPE_CATALOG.at(-1)!;
  const work = () => GameTimeService.finishMonthSettlementImmediately();
  // Asks for a single pill, so a stock of one can satisfy one order and no more.
  const postOrder = (expiresAtMonth: number) =>
    postOffer('dan_medicine_order_common', {
      requiredProductId: PILL,
      requiredProductName: productName,
      requiredQuantity: 1,
      expiresAtMonth,
    });

  /** An empty board, a steward at work and one disciple whom it may send. */
  async function startSteward(): Promise<DiscipleRecord> {
    // The order matters. The members present at the start are starred, which keeps them from being
    // sent, and the two recruits join afterwards and stay unstarred. The steward must be in office
    // before the switch is turned on, as it is refused otherwise.
    await startGame({ land: true, month: 1, sectLevel: 5 });
    revealLand(0);
    for (const member of DiscipleRepository.listLiving()) member.starred = true;
    const [steward, disciple] = [1, 2].map(seed => addRecruit({ seed, age: 20 }));
    unwrap(SectStewardService.appoint('task_hall', steward.id));
    unwrap(TaskAutoDispatchService.setEnabled(true));
    // Finishes the work caused by the setup itself, so that a test begins with no settlement in
    // progress.
    work();
    return disciple;
  }

  // The refusal must also leave the stored switch off, not only return a reason.
  it('needs a steward', async () => {
    await startGame();
    expect(TaskAutoDispatchService.setEnabled(true)).toEqual({ ok: false, reason: '请先任命任务堂主' });
    expect(TaskRepository.isAutoDispatchEnabled()).toBe(false);
  });

  // One pill and one free disciple face two orders and two escorts. The offers that expire in
  // month 20 are posted before their rivals of month 10, so serving in the order of posting would
  // fail here.
  it('serves what expires first, and reports once', async () => {
    const disciple = await startSteward();
    InventoryRepository.add(PILL, 1);
    const left = [postOrder(20), postOffer('general_escort_common', { expiresAtMonth: 20 })];
    postOrder(10);
    const urgent = postOffer('general_escort_common', { expiresAtMonth: 10 });
    work();
    expect(TaskRepository.listBoard()).toEqual(left);
    expect(disciple.currentTask).toBe(urgent.id);
    // One toast covers both the delivery and the dispatch; a toast for each action would make this
    // list longer.
    expect(readToasts().filter(text => text.startsWith('任务堂'))).toEqual([
      '任务堂已自动提交 1 项、派遣 1 项委托',
    ]);
  });

  it('wakes for an ordered product only, and leaves it alone while it is locked', async () => {
    await startSteward();
    InventoryRepository.add(PILL, 1);
    // A pill that no offer asks for must not start a settlement.
    expect(GameTimeService.isMonthSettlementInProgress()).toBe(false);
    InventoryRepository.setLocked(PILL, true);
    postOrder(10);
    work();
    expect(TaskRepository.listBoard()).toHaveLength(1);
    // Nothing but the lock changes between the two settlements, so unlocking alone must bring the
    // delivery about.
    InventoryRepository.setLocked(PILL, false);
    work();
    expect(TaskRepository.listBoard()).toEqual([]);
  });

  // Each case spoils one condition of a dispatch that would otherwise happen. The function gets
  // the disciple, but some cases change the office, the switch, the quest or the offer instead.
  it.each<[string, (disciple: DiscipleRecord) => unknown]>([
    ['the disciple is starred', disciple => Object.assign(disciple, { starred: true })],
    ['the disciple holds an office', disciple => Object.assign(disciple, { position: '灵田执事' })],
    ['the disciple is secluded', disciple => Object.assign(disciple, { status: 'secluded' })],
    ['the steward is dismissed', () => SectStewardService.dismiss('task_hall')],
    ['it is switched off', () => TaskAutoDispatchService.setEnabled(false)],
    [
      'the main quest forbids it',
      () => vi.spyOn(OpeningMainQuestService, 'areRoutineCommissionsUnlocked').mockReturnValue(false),
    ],
    [
      'the enemies are too strong',
      () => Object.assign(TaskRepository.listBoard()[0], { recommendedPower: 1e6 }),
    ],
    [
      'the way is too long',
      () =>
        Object.assign(TaskRepository.listBoard()[0], {
          locationId: WorldMapCellData.shared!.getCells()[0].id,
        }),
    ],
  ])('sends nobody when %s', async (_, prevent) => {
    const disciple = await startSteward();
    postOffer('general_escort_common');
    // Must follow the posting: two cases change the first offer on the board, and Object.assign
    // throws when there is none.
    prevent(disciple);
    work();
    expect(TaskRepository.listActive()).toEqual([]);
  });

  it('sends the members of a preset only with leave', async () => {
    const disciple = await startSteward();
    const preset = { memberIds: [disciple.id], autonomy: { enabled: true, explore: true } };
    vi.spyOn(DianjiangPlatformRepository, 'listPresets').mockReturnValue([preset as never]);
    // Changes the very object that the mocked listPresets returns, so the next pass sees the new
    // explore value.
    const isSentWith = (hasLeave: boolean, explore: boolean) => {
      preset.autonomy.explore = explore;
      TaskAutoDispatchService.setIncludeDianjiangMembers(hasLeave);
      work();
      return disciple.currentTask !== null;
    };
    postOffer('general_escort_common');
    // The calls run from left to right on one offer. The successful one has to be last, because
    // the disciple keeps the task and later calls would return true whatever their settings.
    expect([isSentWith(false, false), isSentWith(true, true), isSentWith(true, false)]).toEqual([
      false,
      false,
      true,
    ]);
  });

  it('tries again next month after a failed pass', async () => {
    const disciple = await startSteward();
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Only the first estimate throws. Later ones use the real method, so the second attempt can
    // succeed.
    vi.spyOn(TaskDispatchService, 'estimateTaskRoundTripMonths').mockImplementationOnce(() => {
      throw new Error('no route');
    });
    const { id } = postOffer('general_escort_common');
    work();
    expect(warn).toHaveBeenCalledWith(expect.stringContaining('本批自动派遣中止'), expect.any(Error));
    await passMonths(1);
    expect(disciple.currentTask).toBe(id);
  });

  it('does not carry a pass over into another game', async () => {
    await startSteward();
    InventoryRepository.add(PILL, 1);
    postOrder(10);
    // Reloading between the request and the settlement must drop the waiting pass, so the order is
    // still there after the first work. The second succeeds only because ensureStarted runs in
    // between.
    reloadSave();
    work();
    expect(TaskRepository.listBoard()).toHaveLength(1);
    TaskAutoDispatchService.ensureStarted();
    work();
    expect(TaskRepository.listBoard()).toEqual([]);
  });
});
