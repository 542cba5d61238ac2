/*
 * Plays the journey screens from the player's side: the tests tap what is shown, by its label or
 * node name, and compare screen texts, toasts and the state of the service. Hard-to-reach states
 * are set directly on the live members, journeys or save, and the screens are then expected to
 * follow. Time is moved on by play and passMonths, so the order of taps and waits matters. The
 * tests of wording call the text functions without opening a popup.
 */
import { expect, it } from 'vitest';
import { Input, SceneDirector } from '../../engine';
import { DiscipleTrainingService as Journeys } from '../../growth/journeys/DiscipleTrainingService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  tap,
} from '../../testing';
import { sendOnJourney, startSectOfTravellers } from '../../testing/journeys';
import { WorldMapTilePreview } from '../../worldmap/WorldMapTilePreview';
import { getSpeedBreakdown } from '../breakdowns/speedBreakdown';
import { describeGrowth } from './journeyTexts';
import { listLogEntries } from './reportTexts';

/**
 * Other texts may be on the screen too, and the order doesn't matter.
 */
const all = (...texts: string[]) => expect.arrayContaining(texts);

/** Opens the journey dialog on the first of three recruits. */
async function open() {
  const members = await startSectOfTravellers(3);
  members[0].starred = true;
  await openPanel('chengyuan');
  await tap(members[0].name);
  await tap('历练行程');
  return members;
}

async function tapAll(...targets: string[]): Promise<string[]> {
  // The taps go one after another because a target may appear only through the tap before it. The
  // result is the screen after the last one.
  for (const target of targets) await tap(target);
  return readScreen();
}

it('sends a member out, recalls him and shows the finished report', async () => {
  const [member] = await open();
  await tap('上次记录');
  expect(readToasts()).toEqual(['尚无历练记录']);
  expect(await tapAll('Choice_dandao', '5年', '出发')).toEqual(
    all('0年1月 · 启程历练', '原定5年 · 历时0个月（含往返）', '普通：待完成返宗，当前可增10点'),
  );
  expect(await tap('召回')).toContain('普通：本次不计普通成长');
  expect(findShown('召回')).toBeNull();
  await tapAll('关闭', 'CloseButton');
  // The recalled member still has to walk home. The limit of 24 months makes a journey that never
  // ends fail the checks below instead of hanging the test.
  for (let months = 0; Journeys.getJourney(member.id) && months < 24; months++) await passMonths(1);
  await openPanel('chengyuan');
  expect(await tapAll('历练行程', '上次记录')).toEqual(all('历练归录', '奉召归宗', '再次历练'));
  await tap('关闭');
  // The finished report must stay readable for a fallen member, but without the offer of another
  // journey.
  DiscipleRepository.markFallen(member.id);
  await play();
  expect(await tapAll('陨落', '历练行程')).toContain('历练归录');
  expect(findShown('再次历练')).toBeNull();
});

it.each([
  ['the sect', enterScene],
  ['the world map', enterWorld],
])('shows a traveller on the map, from %s', async (_, enter) => {
  const [member] = await startSectOfTravellers(1);
  member.starred = true;
  const { journey } = sendOnJourney(member);
  // The months carry the traveller away from the sect, so that his place and home can be told
  // apart.
  await passMonths(3);
  await enter();
  await openPanel('chengyuan');
  await tapAll(member.name, '历练行程');
  await tap('地图定位', 10);
  const [map] = SceneDirector.scene!.getComponentsInChildren(WorldMapTilePreview);
  const middle = map.camera.screenPointToMapPoint(0, 0);
  const { x, y } = Journeys.position(journey);
  // Without this distance, a map that had simply stayed centred on home would pass the next check.
  expect(Math.hypot(x - map.home.x, y - map.home.y)).toBeGreaterThan(10);
  expect(Math.hypot(x - middle.x, y - middle.y)).toBeLessThan(1);
  expect([findShown('TrainingPopup'), findShown('PanelPreview')]).toEqual([null, null]);
});

it('takes no batch without a seat on the map, and a saved one waits without holding the clock', async () => {
  const [member] = await open();
  await tapAll('批量历练', '选择弟子');
  const { world } = currentSave();
  // The copy keeps the two map points, so that assigning it back later restores the seat.
  const seated = { ...world };
  Object.assign(world, { playerHeadquartersMapPoint: null, playerStartMapPoint: null });
  await tap(`Member_${member.id}`);
  expect(readToasts()).toEqual(['大世界资料尚未就绪']);
  // '全选筛选' adds everybody, but the redraw drops them again because nobody can leave without a
  // seat. The batch is therefore refused as empty.
  await tapAll('全选筛选', '完成选择', '批量出发');
  expect(readToasts()).toContain('请先选择符合条件的弟子');

  await tapAll('返回', 'CloseButton');
  // The dialog takes no batch in this state, so the queue is filled directly, as if it came from a
  // save.
  Journeys.enqueueDispatch([member.id], 'wudao', 3);
  await passMonths(2);
  // Two months have passed although the entry hasn't been served, so a waiting queue doesn't stop
  // the clock.
  expect(Journeys.getDispatchQueue()?.cursor).toBe(0);
  Object.assign(world, seated);
  await play(3);
  // The journey counts from month 2, when the seat came back, and not from month 0, when it was
  // queued.
  expect(Journeys.getJourney(member.id)?.startedAtMonth).toBe(2);
});

it('asks before a journey that can bring no growth', async () => {
  const [member] = await open();
  // At the cap nothing can grow although the ordinary quota is untouched, so the texts must blame
  // the cap.
  member.boneRoot = 500;
  expect(await tap('Choice_boneRoot')).toContain('属性已达500，普通与奇遇均不再增加');
  expect(await tap('出发')).toContain(`${member.name}的根骨已达到500点属性上限。`);
  expect(Journeys.getJourney(member.id)).toBeNull();
  // Going back must keep the direction; otherwise the second '出发' would depart without asking
  // again.
  await tapAll('返回调整', '出发', '仍要历练');
  expect(Journeys.getJourney(member.id)?.direction).toBe('boneRoot');
});

it('cuts the expected growth to the quota that is left', async () => {
  const [member] = await startSectOfTravellers(1);
  // At this realm the ordinary limit is 20, and 5 years bring 15～25. With 0 gained, 20 remain and
  // cut the top; with 13 gained, the 7 left lie below the range; with 20 gained, nothing is left.
  member.realm = 15;
  const expectAfter = (gained: number) => {
    Journeys.getProgress(member.id).gained.wudao = gained;
    return describeGrowth(member, 'wudao', 5)[2];
  };
  expect([0, 13, 20].map(expectAfter)).toEqual([
    '5年预计：15～20点；奇遇另计',
    '5年预计：7点；奇遇另计',
    '普通历练已达上限，奇遇额度另算',
  ]);
});

it('rewords the log of an older save without changing it', async () => {
  const { journey } = sendOnJourney((await startSectOfTravellers(1))[0]);
  Journeys.recall(journey.memberId);
  // An entry with the old title and no return reason stands in for the older save. It is pushed
  // last, yet expected first, because the report lists the newest entry first.
  delete journey.returnReason;
  journey.logs.push({ ...journey.logs[0], title: '提前结束历练' });
  const titles = listLogEntries(journey).map(({ title }) => title);
  expect(titles.slice(0, 2)).toEqual(['归录补注 · 奉召归宗', '历练收获']);
  // Only the shown text is reworded; the stored entry keeps its title.
  expect(journey.logs.at(-1)!.title).toBe('提前结束历练');
});

it('keeps a batch across filters and durations, drops the unfit and dispatches the rest', async () => {
  const [first, second, minor] = await open();
  second.peak = 'fu';
  minor.age = 12;
  await tapAll('批量历练', 'Choice_wudao', '批量出发');
  expect(readToasts()).toEqual(['请先选择符合条件的弟子']);
  await tapAll('选择弟子', `Member_${first.id}`, '全部山峰', 'Choice_fu');
  // The first member was chosen before the peak filter and stays chosen, so two are chosen while
  // one is listed.
  expect(await tap('全选筛选')).toContain('已选 2 人 / 筛选结果 1 人');
  await tapAll('完成选择', '10年');
  // He was fit when he was chosen and isn't any more, so the confirmation has to check again and
  // leave him out.
  first.age = 17;
  expect(await tap('批量出发')).toEqual(all('共1人 · 武道 · 10年', '已移除1名当前不符合条件的弟子。'));
  await tap('确认派遣', 0);
  const isOver = () => readToasts().some(toast => toast.startsWith('批量历练：已出发'));
  // The dispatch is spread over frames, so the test steps on until the closing toast appears, for
  // at most 100 steps.
  for (let frames = 0; frames < 100 && !isOver(); frames++) await play(0.1);
  await play(0.1);
  expect(readScreen()).toEqual(
    all('最近派遣：出发1 · 跳过0 · 取消0（查看）', '已选 0 人 · 奇遇加成另算独立额度'),
  );
  expect(Journeys.listActive().map(({ memberId }) => memberId)).toEqual([second.id]);
});

it('never chooses a blocked member, and unchooses by the quota filter and by a new direction', async () => {
  const members = await open();
  for (const member of members) member.peak = 'fu';
  members[1].age = 12;
  // Ordinary quotas end at 50, so this one is spent whatever the member's realm.
  Journeys.getProgress(members[2].id).gained.wudao = 50;
  await tapAll('批量历练', 'Choice_wudao', '选择弟子', '全部山峰', 'Choice_fu');
  // All three are listed but only two chosen: being under age blocks a member, a spent quota
  // doesn't.
  expect(await tap('全选筛选')).toEqual(all('已选 2 人 / 筛选结果 3 人', '未满18岁', '普通额度已满'));
  expect(await tap('QuotaFilter')).toContain('已选 1 人 / 筛选结果 2 人');
  // Lifting the filter lists the third member again but doesn't choose him again.
  expect(await tap('QuotaFilter')).toContain('已选 1 人 / 筛选结果 3 人');
  expect(await tapAll('完成选择', 'Choice_dandao')).toContain('已选 0 人 · 奇遇加成另算独立额度');
});

it('goes on with a batch after a tap beside it, in the direction and for the years chosen', async () => {
  await open();
  await tapAll('批量历练', 'Choice_dandao', '5年', '选择弟子', '全选筛选');
  // A press outside the popup closes it without '完成选择', and the choice has to survive that.
  Input.press(0, 1100);
  Input.release(0, 1100);
  await play();
  expect(readScreen()).not.toContain('选择历练弟子');
  // The direction tapped is the one already in force, so the choice must not be emptied.
  await tapAll('历练行程', '批量历练', 'Choice_dandao');
  const count = `已选 ${DiscipleRepository.listLiving().length} 人 · 奇遇加成另算独立额度`;
  expect(readScreen()).toEqual(all(count, '5年普通成长15～25点，受个人剩余额度限制'));
});

it('shows the running queue in place of a second batch, and cancels it', async () => {
  const [member] = await open();
  await tap('批量历练');
  // One entry is served each frame, so this many outlast the taps.
  Journeys.enqueueDispatch([...Array.from({ length: 200 }, (_, i) => `gone_${i}`), member.id], 'wudao', 3);
  // Nobody is chosen, yet no toast asks for members: while a queue is running, the button shows
  // that queue instead.
  expect(await tap('批量出发')).toEqual(all('武道 · 3年', '正在依次规划路线、安排出发。'));
  expect(await tap('取消剩余安排')).toEqual(all('当前没有待派遣弟子。', '跳过原因（打开时记录）：'));
  // He stands behind 200 ids that match nobody, so the rest is cancelled before his turn comes.
  expect(Journeys.getJourney(member.id)).toBeNull();
});

it('explains why a traveller who fights or is hurt makes no progress', async () => {
  const [member] = await startSectOfTravellers(1);
  const { journey } = sendOnJourney(member);
  const readTotal = () => getSpeedBreakdown(member).total.value;
  expect(readTotal()).toContain('外出任务');
  member.injuredUntilMonth = 5;
  expect(readTotal()).toContain('受伤静养中');
  // The injury from the step before is still in force, so this also shows that fighting is named
  // ahead of it, just as the injury was named ahead of the journey.
  journey.phase = 'fighting';
  expect(readTotal()).toContain('历练交战中');
});
