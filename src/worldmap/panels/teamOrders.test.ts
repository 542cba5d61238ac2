/*
 * Plays through orders given to teams on the world map: redirecting a team that is already out,
 * recalling garrisons with the floating button, and looking up who represents the sect at an
 * auction. The tests drive the real interface by taps and read back toasts, dialog texts, the task
 * list and the clock's pause state. A fresh game and map are made before each test, and services
 * are mocked just where a result or a failure has to be forced.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { succeed } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { isForceHeadquarters } from '../../diplomacy/wars/targets';
import { Input, View } from '../../engine';
import type { AuctionEvent } from '../../events/auction/AuctionEvent';
import { WorldAuctionService } from '../../events/auction/WorldAuctionService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { restUntil } from '../../members/memberRest';
import { listCells, showCell } from '../../shell/debug/visitCell';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import {
  addCultivator,
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';
import { sendOnTask, unwrap, waitForTask } from '../../testing/teams';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

let map: WorldMapTilePreview;

beforeEach(async () => {
  await startGame({ pictures: false });
  map = await enterWorld();
});

describe('sending a team elsewhere', () => {
  const DIALOG = 'WorldTeamRetaskConfirm';
  let task: ActiveTaskEntry;
  let name: string;

  // Opens the card of the first listed cell of a kind, gives it time to appear, and taps one of
  // its buttons. The texts that come back let a test read the dialog which the tap has opened.
  async function choose(kind: string, label: string): Promise<string[]> {
    showCell(map, listCells(map, kind)[0]);
    await play(0.3);
    return tap(label);
  }

  // Shows that no redirection is pending any more: the clock is free, and the button that would
  // have redirected the team opens the usual dispatch panel instead.
  async function expectOrdinaryDispatch(): Promise<void> {
    expect(GameTimeService.isPauseRequested()).toBe(false);
    await choose('scouted', '派遣弟子探索');
    expect(findShown('WorldExplorationDispatchPanel')).not.toBeNull();
  }

  // Runs after the outer setup, so the map exists. It ends with the team out on a commission and
  // the redirection waiting for a cell, which is where the tests below begin.
  beforeEach(async () => {
    const member = addCultivator({ realm: 20 });
    name = `${member.name}小队`;
    task = sendOnTask('general_combat_common', [member]);
    map.panels.openTaskTeamStatusPanel(task.id);
    await play();
    await tap('前 往');
  });

  it('redirects it once, however often the button is tapped, and leaves nothing to cancel', async () => {
    expect(readToasts()).toContain(`正在为${name}选择目标：点击地块后选择探索、征服或驻守`);
    // The name is read before the order is given, from the same first cell that choose will pick.
    const target = map.cells.getDisplayName(listCells(map, 'scouted')[0]);
    expect(await choose('scouted', '派遣弟子探索')).toContain(`是否让「${name}」探索「${target}」？`);
    expect(GameTimeService.listPauseOwners()).toEqual(['TeamRetask']);
    const redirect = vi.spyOn(WorldRealtimeCombatService, 'redirectTask');
    const confirm = findShown('确认前往')!;
    // Both taps hit the same button before any time is played, so the second arrives while the
    // first is still being handled.
    Input.tap(confirm);
    Input.tap(confirm);
    await play();
    expect(redirect).toHaveBeenCalledTimes(1);
    // The exploration has to replace the old commission; if it were added beside it, the list
    // would hold two entries.
    expect(TaskRepository.listActive().map(each => each.prototypeId)).toEqual(['world_exploration_v1']);
    expect(readToasts()).toContain(`${name}已改派：前往探索${target}`);
    await expectOrdinaryDispatch();
  });

  it('keeps waiting after a refusal, and ends when the player cancels', async () => {
    // Another cultivator takes the first scouted cell, the one choose opens next, so that the
    // redirection there is refused.
    unwrap(TaskDispatchService.dispatchWorldExploration(listCells(map, 'scouted')[0].id, addCultivator().id));
    await choose('scouted', '派遣弟子探索');
    expect(readToasts()).toContain('已有其他队伍正在探索该地块');
    // The dialog opens although the refusal came just before, which proves that the team is still
    // waiting for a target.
    expect(await choose('border', '征 服')).toContain('得胜后全队就地驻守，主动召回才返宗');
    expect(findShown(DIALOG)).not.toBeNull();
    await tap('取消改派');
    // Cancelling drops the redirection but not the commission. The same border button then opens
    // the ordinary conquest panel.
    expect(TaskRepository.getActiveById(task.id)).not.toBeNull();
    await choose('border', '征 服');
    expect(findShown('WorldConquestDispatchPanel')).not.toBeNull();
  });

  it('names the wounded who would march along, and what awaits them at a headquarters', async () => {
    // A headquarters in the fog can't be attacked as it stands. War is declared, reachability is
    // mocked, and the cell is added to the revealed list so that its card offers the attack.
    const seat = listCells(map, 'fog').find(isForceHeadquarters)!;
    ForceDiplomacyService.declareWar(seat.owner);
    vi.spyOn(WorldConquestCenter, 'isReachableForPlayerConquest').mockReturnValue(true);
    currentSave().world.revealedCellIds.push(seat.id);
    // The fog keeps its own copy of the states, so an edit of the save shows up once it has been
    // read again.
    map.fog.readAgain();
    const [member] = TaskDispatchService.listAttachedMembers(task);
    // Six months of rest from now make the member count as wounded when the dialog is built.
    restUntil(member, GameTimeService.totalMonths + 6);
    showCell(map, seat);
    await play(0.3);
    // Joining the texts lets the checks below match parts of a sentence, wherever the dialog
    // splits its lines.
    const texts = (await tap('攻 占')).join();
    expect(texts).toContain(`${member.name}伤势未愈，也会随队前往`);
    expect(texts).toContain(`此地是${getForceDefinition(seat.owner)!.name}的总驻地`);
    expect(texts).toContain('敌方当前无人驻防 · 队伍抵达后直接占领');
  });

  it('ends when the commission is over', async () => {
    // The team comes home while the redirection still waits for a cell. The toast about the
    // changed state appears at the next choice, and that choice ends the waiting.
    WorldRealtimeCombatService.recallTask(task.id);
    await waitForTask(task);
    await choose('seat', '驻 守');
    expect(readToasts()).toContain('队伍状态已经变化');
    map.panels.info.hide();
    await expectOrdinaryDispatch();
  });

  it('releases the clock when the redirection throws', async () => {
    await choose('seat', '驻 守');
    // The error is thrown on purpose, so its log is kept out of the test output.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.spyOn(WorldRealtimeCombatService, 'redirectTask').mockImplementation(() => {
      throw new Error('broken');
    });
    await tap('确认前往');
    expect(readToasts()).toContain('队伍改派时发生异常，已解除时间暂停，请重新操作');
    // The pause check in this helper matters here: a dialog that stopped at the exception would
    // leave the game's time standing still.
    await expectOrdinaryDispatch();
  });

  // The open dialog holds a pause, which has to go when another scene replaces the map.
  it('closes its dialog with the map', async () => {
    await choose('seat', '驻 守');
    await enterScene();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });
});

describe('the recall button', () => {
  const BUTTON = 'WorldGarrisonRecallButton';

  it('recalls the garrisons and reports the longest way and the failures', async () => {
    await tap(BUTTON);
    expect(readToasts()).toEqual(['当前无可被召回成员']);
    const garrison = unwrap(
      TaskDispatchService.dispatchWorldGarrison(map.seat!.cell.id, [addCultivator().id]),
    );
    // The garrison has to be at its post before the button can recall it.
    await waitForTask(garrison, 'working');
    const summary = { recalledTeamCount: 2, recalledMemberCount: 5, failedTeamCount: 1, reason: '路远' };
    const recall = vi.spyOn(TaskDispatchService, 'recallAllHeadquartersGarrisons');
    // The mock answers a single call. Its 2.4 months are reported as 3, so the longest return is
    // rounded up.
    recall.mockReturnValueOnce(succeed({ ...summary, longestReturnMonths: 2.4 }));
    await tap(BUTTON);
    expect(readToasts()).toContain(
      '已召回2支驻守队伍、5名成员，最迟约3个月返回总驻地；另有1支队伍未能召回：路远',
    );
    // The mocked answer is used up, so this tap recalls the real garrison of one member. The
    // pattern stops before the travel time, which the test leaves open.
    await tap(BUTTON);
    expect(readToasts().at(-1)).toMatch(/^已召回1支驻守队伍、1名成员，/);
    expect(TaskDispatchService.listRecallableHeadquartersGarrisons()).toEqual([]);
  });

  it('ignores a flick, follows a held finger up to the border, and keeps its place when the window changes', async () => {
    const button = findShown(BUTTON)!;
    const { view } = map.camera;
    // Press and release follow each other with no time played between them, so a move of 20 units
    // doesn't count as a drag and the button stays where it was.
    Input.press(-405, -760);
    Input.release(-385, -760);
    expect([button.x, button.y]).toEqual([-405, -760]);
    Input.press(-405, -760);
    // Holding for 0.3 seconds turns the press into a drag. The finger goes to -530, but the button
    // stops at -440.
    await play(0.3);
    Input.release(-530, 0);
    expect([button.x, button.y]).toEqual([-440, 0]);
    // The view is unchanged, so the drag hasn't panned the map, and the lack of toasts shows that
    // neither gesture was taken for a tap.
    expect(map.camera.view).toEqual(view);
    expect(readToasts()).toEqual([]);
    View.setWindowSize(1440, 900);
    // Positions count from the middle of the screen, so -0.5 would be its left edge. The button
    // stays near that edge in the new window.
    expect(button.x / View.visibleWidth).toBeLessThan(-0.4);
  });
});

it("shows the sect's representative at an auction, and says so when the envoy is on no roster", async () => {
  const { id, name } = addCultivator();
  // The event holds just the fields that this lookup needs, hence the cast. The invitation's envoy
  // has an id that belongs to nobody, while the player's is the cultivator added above.
  vi.spyOn(WorldAuctionService, 'getCurrentEvent').mockReturnValue({
    hostForceId: 'kunlun_shengdi',
    venueName: '万宝楼',
    status: 'bidding',
    invitationExpedition: { envoyMemberId: 'gone', status: 'returned' },
    playerExpedition: { memberId: id },
  } as AuctionEvent);
  map.panels.openAuctionExpeditionMemberInfo('invitation');
  expect(readToasts()).toEqual(['该成员资料已经失效']);
  map.panels.openAuctionExpeditionMemberInfo('player');
  expect(readScreen()).toEqual(
    expect.arrayContaining([`${name} · 赴会代表`, '万宝楼 · 本宗赴会', '会场竞拍']),
  );
});
