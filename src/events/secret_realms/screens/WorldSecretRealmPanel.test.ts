/*
 * Plays the secret realm panel through its visible texts and buttons in a running game, from the
 * announcement to the gains. Each test starts a game at the stage it needs, and lets it play so
 * that the panel can open by itself when a notice or a choice is due. Several also check the
 * pause, because a panel that closed without giving it back would leave the game standing still.
 */
import { expect, it, vi } from 'vitest';
import { IndividualCombatEngine } from '../../../combat/IndividualCombatEngine';
import { NotificationSettingsService } from '../../../core/log/NotificationSettingsService';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Assets } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import {
  enterScene,
  enterWorld,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  reloadGame,
  tap,
} from '../../../testing';
import {
  announceRealm,
  finishRealmWork,
  getRealmParty,
  playRealmUntil,
  sendToRealm,
  startRealmGame,
} from '../../../testing/events/secretRealms';
import { playUntil } from '../../../testing/teams';
import { AffairService } from '../../affairs/AffairService';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import { WorldSecretRealmPanel } from './WorldSecretRealmPanel';

const PANEL = 'WorldSecretRealmPanel';
const TIMEOUT = 60_000;

/**
 * Joins the shown texts with line breaks, so that one pattern can check several of them in their
 * order on the screen.
 */
const read = () => readScreen(PANEL).join('\n');

it(
  'announces an opening once, sends a team and recalls it',
  async () => {
    const { realm, team } = await startRealmGame();
    await enterScene();
    await play(1);
    expect(read()).toMatch(/现世预告[\s\S]*18个月[\s\S]*本宗尚未派出队伍/);
    expect(Realms.pendingNotice()).toBeNull();

    // Puts this member above the realm's limit, so he may travel along but not enter. Alone he
    // isn't enough to send; with a second member who meets the limit the team may leave, and he is
    // listed as a guard outside.
    team[0].realm = 80;
    await tap('派遣队伍');
    expect(await tap('确认派遣')).toContain('请先选择赴会成员');
    await tap(`Member_${team[0].id}`);
    expect(await tap('确认派遣')).toContain('至少需要一位符合境界限制的入境成员');
    await tap(`Member_${team[1].id}`);
    expect(read()).toContain('可按时抵达');
    await tap('确认派遣');
    expect(getRealmParty().memberIds).toEqual([team[0].id, team[1].id]);
    expect(read()).toContain('洞外护道');

    await tap('召回队伍');
    await tap('确认召回');
    await tap('知道了');
    expect(read()).toContain('已撤回，退出本轮秘境');

    const locate = vi.fn();
    await tap('CloseButton');
    // The panel had to be closed first: `onLocate` is taken only when a panel is made, and an open
    // one would keep its old callback.
    WorldSecretRealmPanel.show(realm.id, locate);
    await tap('地图定位');
    expect(locate).toHaveBeenCalledExactlyOnceWith(realm);
    expect(GameTimeService.listPauseOwners()).not.toContain(PANEL);
  },
  TIMEOUT,
);

it(
  'tells who would miss the opening, and before any choice that nobody can arrive in time',
  async () => {
    const { realm, opening, team } = await startRealmGame();
    const [fast] = team;
    const slow = DiscipleRepository.getSectMaster()!;
    const getMonths = (...members: DiscipleRecord[]) =>
      TaskDispatchService.estimateRoundTripMonths(realm.cellId, members)!.outboundMonths;
    // Opens exactly when the fast member can arrive: if his way takes 3 months, the opening is 3
    // months off. The sect master, being slower, is too late.
    opening.opensAt = GameTimeService.getExactMonth() + getMonths(fast);
    await enterScene();
    await play(1);
    expect(read()).not.toContain('已不足');
    await tap('派遣队伍');
    expect(readScreen(`Member_${fast.id}`)).toContain('可入境');
    expect(readScreen(`Member_${slow.id}`)).toEqual(
      expect.arrayContaining(['来不及', `独行需${getMonths(slow)}个月`]),
    );
    await tap(`Member_${fast.id}`);
    expect(readScreen(`Member_${slow.id}`)).toContain(`同行需${getMonths(fast, slow)}个月`);
    await tap('取消');

    // Now even the fastest is late: with 3 months on the road at most 2.5 remain, which the texts
    // round up to "less than 3".
    opening.opensAt -= 0.5;
    // Changing the date directly tells nobody, so going to another page and back makes the panel
    // rebuild.
    await tap('赴会宗门');
    await tap('秘境详情');
    const refusal = `眼下可派的弟子最快需${getMonths(fast)}个月，而距开启已不足${getMonths(fast)}个月`;
    expect(read()).toContain(refusal);
    expect(AffairService.list().flatMap(({ details }) => details)).toContain(refusal);
    await tap('派遣队伍');
    expect(readScreen(PANEL)).toEqual(
      expect.arrayContaining([`不足${getMonths(fast)}个月`, `最快${getMonths(fast)}个月`]),
    );
    expect(readScreen(`Member_${fast.id}`)).toContain('来不及');
    await tap('确认派遣');
    expect(readToasts()).toContain(refusal);
  },
  TIMEOUT,
);

it(
  'stays open until the entrants are chosen, after a reload and without any picture',
  async () => {
    await startRealmGame('choosing');
    await reloadGame();
    // From here on no picture can be had, which mustn't keep the entrants from being chosen.
    vi.spyOn(Assets, 'getFrame').mockReturnValue(null);
    vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
    await enterScene();
    await play(2);
    const { slots = 0, memberIds } = getRealmParty();
    expect(await tap('CloseButton')).toContain('请先选择成员并确认入境，完成后才能关闭');
    await tap('查看全部 ›');
    // Locating closes the panel first, so it is refused like the close button, and the page with
    // the ranking stays.
    await tap('地图定位');
    expect(read()).toContain('真实比武排名');
    await tap('秘境详情');
    expect(read()).toContain('本轮秘境已开启');
    await tap('查看队伍');

    // Taps one member more than there are places: with 2 slots the third is turned away by a
    // toast, and the first two stay picked.
    for (const id of memberIds.slice(0, slots + 1)) await tap(`Member_${id}`);
    expect(readToasts()).toContain(`本轮最多${slots}人同时入境`);
    await tap('确认入境');
    expect(getRealmParty().entrantIds).toEqual(memberIds.slice(0, slots));
    expect(read()).toContain('0 / 90天');
    await tap('CloseButton');
    // Playing on shows that the panel doesn't come back once the choice is made.
    await play(1);
    expect(findShown(PANEL)).toBeNull();
    expect(GameTimeService.listPauseOwners().join()).not.toMatch(/realm/i);
  },
  TIMEOUT,
);

it(
  'shows the gains once, and again from the affairs',
  async () => {
    await startRealmGame('returning');
    await enterScene();
    await play(1);
    const [{ before, after, memberName, gain }] = getRealmParty().rewards!;
    expect(read()).toContain(`${before} → ${after}`);
    await tap('修炼记事');
    expect(read()).toContain(`${memberName} +${gain}`);
    await tap('CloseButton');
    // The journey page has already acknowledged the result, so playing on mustn't open the panel
    // again. The affairs still lead to it.
    await play(1);
    expect(findShown(PANEL)).toBeNull();

    await openPanel('shiwu');
    await tap('查看秘境');
    expect(read()).toContain('洗炼完成');
  },
  TIMEOUT,
);

it(
  'tells an opening by toast if the player prefers that, but never the choice',
  async () => {
    const { realm, team } = await startRealmGame();
    await NotificationSettingsService.setItemMode('secretRealm', 'toast');
    await enterScene();
    await play(1);
    expect(readToasts()).toContain(`${realm.name}开启预告已发布，可在宗门事务查看`);
    expect(findShown(PANEL)).toBeNull();

    sendToRealm(team);
    await playRealmUntil('choosing');
    // The panel opens here in spite of the toast mode, which covers the announcement but not the
    // choice of entrants.
    await play(2);
    expect(read()).toContain('选择入境成员');
  },
  TIMEOUT,
);

it(
  'opens from the gate on the map, and retries a failed ranking',
  async () => {
    const { realm, opening } = await startRealmGame('waiting');
    vi.spyOn(console, 'error').mockImplementation(() => {});
    // Only the first call fails. The first ranking breaks off on it, and the retry below runs on
    // the real engine.
    vi.spyOn(IndividualCombatEngine.prototype, 'advanceDayChunk').mockImplementationOnce(() => {
      throw new Error('broken');
    });
    await playUntil(() => !!opening.evaluationError);
    const map = await enterWorld();
    // What `pick` returns for the realm's place is itself the action to run, hence the second
    // call.
    map.layers.secretRealms.pick(realm.x, realm.y)!();
    await play();
    await tap('秘境详情');
    expect(await tap('重试比武')).toContain('正在评定秘境名额');
    // The finished ranking turns the open panel to the entry page, so a member can be tapped
    // without going there first.
    await finishRealmWork();
    await play(1);
    await tap(`Member_${getRealmParty().memberIds[0]}`);
    await tap('确认入境');
    await tap('地图定位');
    expect([findShown(PANEL), GameTimeService.isPauseRequested()]).toEqual([null, false]);
  },
  TIMEOUT,
);

it(
  'asks for the entrants of two realms, one after the other',
  async () => {
    const { realm: first, team } = await startRealmGame();
    const parties = [sendToRealm(team.slice(0, 2))];
    const { realm: second } = await announceRealm();
    parties.push(sendToRealm(team.slice(2)));
    await playRealmUntil('choosing');
    await enterScene();
    await play(1);
    // Asking for the second realm has no effect yet: the panel is locked on the first until its
    // entrants are confirmed, as the first pass of the loop checks.
    WorldSecretRealmPanel.show(second.id, vi.fn());
    // Nothing here calls `show` between the passes: after the first confirmation the second
    // realm's choice must come up by itself.
    for (const [index, { name }] of [first, second].entries()) {
      expect(read()).toMatch(new RegExp(`${name} · [\\s\\S]*已选 0/`));
      await tap(`Member_${parties[index].memberIds[0]}`);
      await tap('确认入境');
    }
    await tap('CloseButton');
    expect(parties.map(({ state }) => state)).toEqual(['training', 'training']);
    expect(GameTimeService.isPauseRequested()).toBe(false);
  },
  TIMEOUT,
);
