/*
 * Plays the member screen as a player would: a test starts a game, places cultivators with chosen
 * realms, opens the panel and taps nodes or texts by name. What `tap()` and `readScreen()` return
 * is compared with the Chinese texts on show, so rewording a label breaks these tests as surely as
 * changing the behaviour does. Changes made straight on a record after the panel is open need
 * `notifyChanged()` and then `play()` before the screen follows. The guide methods can't be
 * reached by tapping, so those tests call them on the view that `open()` returns.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { Input, Label, SceneDirector } from '../engine';
import { BreakthroughReminders } from '../growth/cultivation/BreakthroughReminders';
import { CultivationService } from '../growth/cultivation/CultivationService';
import { DaoPartnerRepository } from '../growth/kinship/DaoPartnerRepository';
import { OpeningGuideService } from '../hud/services/OpeningGuideService';
import { OpeningMainQuestService } from '../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { type RewardedAdOutcome, RewardedAdService } from '../shell/services/RewardedAdService';
import {
  addCultivator,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../testing';
import { SILENCE } from '../ui';
import { MemberPanelView } from './MemberPanelView';

/**
 * Matches when the texts are all on the screen, in whatever order and among others.
 */
const all = (...texts: string[]) => expect.arrayContaining(texts);
const shownName = () => findShown('MemberName')?.getComponent(Label)?.text;
/**
 * Holds just the avatars built at the moment, which in a long list is fewer than the members
 * listed.
 */
const listEntries = () => findShown('MemberStrip')!.getChild('Content')!.children;

// Several tests replace quest methods on shared services; without this, a faked step would leak
// into the next test.
afterEach(() => vi.restoreAllMocks());

/**
 * Yields the view itself, because the guide's methods are called on it directly.
 */
async function open(): Promise<MemberPanelView> {
  await openPanel('chengyuan');
  return SceneDirector.scene!.getComponentsInChildren(MemberPanelView)[0];
}

/** Disciples who stand in the strip before the founders, in this order. */
function addDisciples(count: number) {
  // Equal realms leave cultivation to decide the order: 40 disciples get 90, 89 and so on down to
  // 51, so the array's order is also the strip's.
  return Array.from({ length: count }, (_, index) => addCultivator({ realm: 22, cultivation: 90 - index }));
}

it('lists a category, narrows it by role and says why a list is empty', async () => {
  await startGame();
  const [first, second] = addDisciples(2);
  // Set before the panel opens, so the first build already sees it and no change has to be
  // announced.
  second.peak = 'qi';
  await open();
  await tap('Tab_disciple');
  expect(shownName()).toBe(first.name);
  await tap(`Entry_${second.id}`);
  expect(shownName()).toBe(second.name);

  // The category is already chosen, so this second tap opens its menu of roles instead of
  // switching the list.
  await tap('Tab_disciple');
  await tap('Option_器峰弟子');
  expect(listEntries().map(({ name }) => name)).toEqual([`Entry_${second.id}`]);
  await tap('Tab_disciple');
  // Two hints are at stake: the strip says why the list is empty, and the details say 暂无成员 just
  // when nothing narrows the list. A peak counts as narrowing, but the role 子嗣 below does not.
  const ofEmptyPeak = await tap('Option_符峰弟子');
  expect(ofEmptyPeak).toContain('暂无符合当前筛选的成员');
  expect(ofEmptyPeak).not.toContain('暂无成员');
  await tap('Tab_disciple');
  expect(await tap('Option_子嗣')).toEqual(all('子嗣', '暂无0～7岁子嗣', '暂无成员'));

  expect(await tap('Tab_fallen')).toContain('暂无陨落成员');
  // A second tap on this tab must open nothing, since it has no roles to choose from.
  await tap('Tab_fallen');
  expect(findShown('Menu')).toBeNull();
});

it('moves on to the next starred member when a star is taken away', async () => {
  await startGame();
  const [member] = addDisciples(1);
  // Exactly two stars remain, so the list that the panel opens with is the member followed by the
  // sect master.
  for (const each of DiscipleRepository.listAll())
    each.starred = each === member || each.identity === 'sect_master';
  await open();
  expect(shownName()).toBe(member.name);
  // Without the star the member drops out of the list, and the build falls back to the first one
  // left. Taking the sect master's star as well empties the list.
  await tap('StarButton');
  expect(shownName()).toBe(DiscipleRepository.getSectMaster()!.name);
  expect(await tap('StarButton')).toEqual(all('暂无关注弟子，可在成员详情点亮星标', '暂无成员'));
});

it('puts out the reminder dots of a member whom the player selects', async () => {
  await startGame();
  const member = addCultivator({ realm: 14, cultivation: 100, starred: true });
  await open();
  // Still lit after opening: the build may pick a member by itself, but that doesn't acknowledge
  // the reminder. The tap below does.
  expect(findShown('BreakthroughReminderDot')).not.toBeNull();
  expect(findShown('BreakthroughCategoryDot')).not.toBeNull();
  await tap(`Entry_${member.id}`);
  expect(findShown('BreakthroughReminderDot')).toBeNull();
  expect(findShown('BreakthroughCategoryDot')).toBeNull();
  expect(BreakthroughReminders.hasUnread()).toBe(false);
  // Acknowledging ends the reminder, not the state: the member is still waiting to break through.
  expect(readScreen('HeaderCard')).toContain('待突破');
});

it('applies the filter only on request, and keeps its order but not its criteria when hidden', async () => {
  await startGame();
  const [, inner] = addDisciples(2);
  Object.assign(inner, { identity: 'inner_disciple', spiritRootId: 'water', insight: 400 });
  await open();
  await tap('Tab_disciple');
  await tap('MemberFilterButton');
  await tap('真传弟子');
  // Lifting the one criterion brings the summary back to its start, with the default order.
  expect(await tap('不限身份')).toContain('不限成员 · 修为从高到低');
  await tap('SortField');
  // Must close the list of sort fields but not the dialog, in which the next taps go on.
  Input.keyDown('Escape');
  for (const choice of ['内门弟子', '水灵根', 'SortField', '天资']) await tap(choice);
  // The summary counts two criteria, identity and root, and leaves out the order. The button
  // behind it still reads 筛选 without a number, because nothing has been applied yet.
  expect(readScreen()).toEqual(all('已选 2 项 · 天资从高到低', '筛选'));
  expect(await tap('Apply')).toContain('筛选·2');
  expect(shownName()).toBe(inner.name);

  // The applied filter is checked again on a refresh: with another root the member no longer
  // matches and the list runs empty.
  inner.spiritRootId = 'ice';
  DiscipleRepository.notifyChanged();
  await play();
  expect(readScreen()).toContain('暂无符合当前筛选的成员');
  expect(readScreen()).not.toContain('暂无成员');

  // Opening another panel hides this one, which drops the criteria. The summary below shows that
  // the sorting by 天资 outlives it.
  await openPanel('jilu');
  await open();
  expect(listEntries().length).toBeGreaterThan(1);
  expect(await tap('筛选')).toContain('不限成员 · 天资从高到低');
});

it('clears a filter that would hide the member whom a link leads to', async () => {
  await startGame();
  const man = addCultivator({ realm: 22, identity: 'true_disciple' });
  const woman = addCultivator({ gender: 'female' });
  DaoPartnerRepository.addBond([man, woman], 'natural');
  const notify = vi.spyOn(OpeningGuideService, 'notifyMemberSelected');
  await open();
  for (const target of ['Tab_disciple', 'MemberFilterButton', '真传弟子', 'Apply']) await tap(target);
  // The filter keeps her avatar out of the strip, so the line that begins with her name is the
  // link in her partner's details.
  await tap(readScreen().find(line => line.startsWith(woman.name))!);
  expect(shownName()).toBe(woman.name);
  expect(findShown(`Entry_${woman.id}`)).not.toBeNull();
  expect(notify).toHaveBeenLastCalledWith(woman.id);
});

it('builds only the avatars in view, and brings any of them there for the guide', async () => {
  await startGame();
  const members = addDisciples(40);
  const { id } = members[30];
  const panel = await open();
  expect(panel.getOpeningGuideMemberTarget(id)).toBeNull();
  // Scrolls far enough to have the avatar built, but leaves the selection alone: the strength
  // target stays null until the avatar is tapped.
  const entry = panel.prepareOpeningGuideMemberTarget(id)!;
  expect(listEntries().length).toBeLessThan(10);
  expect(panel.getOpeningGuideStrengthTarget(id)).toBeNull();
  await tap(entry);
  expect(panel.getOpeningGuideStrengthTarget(id)?.name).toBe('StrongPointBadge');

  // The refresh makes a new strip. The member's place in the order is the same as before, and the
  // avatar must still be there.
  DiscipleRepository.notifyChanged();
  await play();
  expect(panel.getOpeningGuideMemberTarget(id)?.name).toBe(`Entry_${id}`);
  await tap('Tab_disciple');
  await tap('现役弟子');
  // Choosing a role starts the list afresh, so the view is back at the first member instead of the
  // thirty-first.
  expect(panel.getOpeningGuideMemberTarget(members[0].id)).not.toBeNull();
});

it('keeps the selected member in view when a change moves them along the strip', async () => {
  await startGame();
  const [first] = addDisciples(40);
  await open();
  await tap('Tab_disciple');
  // Falling from realm 22 to 1 sends the member from the head of the strip far behind the others,
  // out of the part that was in view.
  first.realm = 1;
  DiscipleRepository.notifyChanged();
  await play();
  expect(shownName()).toBe(first.name);
  expect(findShown(`Entry_${first.id}`)).not.toBeNull();
});

it('leads the main quest from the avatar to the breakthrough popup', async () => {
  await startGame();
  const [target] = addDisciples(1);
  const panel = await open();
  // Without a target member the guide points at nothing and leaves the player free.
  expect(panel.getMainQuestGuideTarget()).toMatchObject({ node: null, free: true });
  vi.spyOn(OpeningMainQuestService, 'getTargetMember').mockReturnValue(target);
  const step = vi.spyOn(OpeningMainQuestService, 'getStep').mockReturnValue('enable_auto_breakthrough');
  expect(panel.getMainQuestGuideTarget().node?.name).toBe('SettingsButton');
  step.mockReturnValue('reach_foundation');
  expect(panel.getMainQuestGuideTarget().hint).toMatch(/^当前没有可突破成员/);

  const { id } = addCultivator({ realm: 9, cultivation: 100 });
  // The target is asked for anew in each round, because the tap moves the quest on: first the
  // avatar, then the button in the details.
  for (const name of [`Entry_${id}`, `BreakthroughAction_${id}`]) {
    const { node } = panel.getMainQuestGuideTarget();
    expect(node?.name).toBe(name);
    await tap(node!);
  }
  expect(panel.getMainQuestGuideTarget().node?.name).toBe('BreakthroughPopup');
  Input.keyDown('Escape');
  await play(1);
  await tap('Status_修炼速度');
  expect(panel.getMainQuestGuideTarget().hint).toBe('看过之后，关闭此窗');
});

it("keeps the main quest's guide silent over a question, whether somebody can break through or not", async () => {
  await startGame();
  const target = addCultivator({ starred: true, realm: 30 });
  const panel = await open();
  vi.spyOn(OpeningMainQuestService, 'getTargetMember').mockReturnValue(target);
  vi.spyOn(OpeningMainQuestService, 'getStep').mockReturnValue('reach_foundation');
  await tap('逐出宗门');
  expect(findShown('Action_确认逐出')).not.toBeNull();
  // Compared by identity: the guide has to return the shared constant, both now and once a member
  // who could break through exists.
  expect(panel.getMainQuestGuideTarget()).toBe(SILENCE);
  addCultivator({ realm: 9, cultivation: 100 });
  expect(panel.getMainQuestGuideTarget()).toBe(SILENCE);
});

it('starts the cultivation boost after a completed ad only', async () => {
  await startGame({ seed: 77 });
  // The first showing is cancelled and later ones are completed, so one adapter serves both halves
  // of the test.
  const show = vi.fn(async (): Promise<RewardedAdOutcome> => 'completed').mockResolvedValueOnce('cancelled');
  RewardedAdService.installAdapter({ show });
  await open();
  await tap('悟道');
  await tap('观看悟道');
  expect(readToasts()).toContain('道影未观尽，未能悟得天机');
  expect(CultivationService.getSectCultivationBoostRemainingMonths()).toBe(0);

  // A cancelled ad must leave the offer open for another try.
  await tap('悟道');
  await tap('观看悟道');
  expect(await tap('道韵')).toEqual(all('道 韵 盈 门', '100年', '正在生效'));
});
