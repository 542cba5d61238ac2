/*
 * Plays the opening main quest through the quest service's public calls while the real
 * repositories hold the game. A typical test starts a quest, skips to the step it is about,
 * changes the roster, stock or tasks, and then reads the step, the view, the dialogue or the
 * claimed reward. Much of the progress comes from listeners that fire as the repositories change,
 * so the order of changes and claims matters. The save is shared by the whole module, which is why
 * the tests that play begin with a fresh quest.
 */
import { describe, expect, it } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameSaveService } from '../../core/save/GameSaveService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { sendOut } from '../../members/whereabouts';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { PeakStewardService } from '../../sect/peaks/PeakStewardService';
import { OPENING_AID_REQUEST_TASK_ID as AID } from '../../tasks/board/openingAid';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { currentSave, passMonths, readToasts, reloadGame } from '../../testing';
import { skipQuestTo, startQuest } from '../../testing/opening/quest';
import { getHomeCellId, listFreeNeighbors, unwrap } from '../../testing/teams';
import { holdCell } from '../../testing/territory';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { MainQuestGuide } from './MainQuestGuide';
import { OpeningMainQuestService as Quest } from './OpeningMainQuestService';
import { getAidRewardScripture } from './quest/aidRequest';
import { getLegacyActivity } from './quest/legacy';

/**
 * Stock of each material of the rewarded recipe, in the recipe's own order, so that two results
 * can be compared position by position. Needs a step at which that recipe is already known.
 */
const countMaterials = () =>
  getAidRewardScripture()!.materials.map(({ itemId }) => InventoryRepository.getQuantity(itemId));

it('asks for nothing while no game is loaded', () => {
  // Without a save the step reads as `complete`. That one answer gives the other two: no task
  // belongs to it, and it lies beyond the step that unlocks routine commissions.
  GameSaveService.replaceCurrentSave(null);
  expect([Quest.getStep(), Quest.getView(), Quest.areRoutineCommissionsUnlocked()]).toEqual([
    'complete',
    null,
    true,
  ]);
  // Ends at the step check, before an aid request could be created for a game that isn't there.
  expect(Quest.notifyTaskHallOpened()).toBe(false);
});

describe('the first disciple', () => {
  it('counts only the wanted candidate, and pays on the claim', async () => {
    await startQuest({ pursuit: 'crafting' });
    expect(Quest.getView()).toMatchObject({
      title: '主线 · 开山纳徒',
      objective: '前往山门，招收一名炼器强项弟子',
      reward: '任务奖励：灵石 100 · 声望 5',
    });
    // The ids are read before anyone is recruited, so both picks below come from the same list.
    const ids = ShanmenRepository.getCandidates().map(({ id }) => id);
    unwrap(ShanmenRepository.recruit(ids.find(id => !Quest.isTargetCandidate(id))!));
    // An unwanted recruit never reaches `markReady`, so the objective stays open and a claim gives
    // null.
    expect(Quest.claimCurrentTaskReward()).toBeNull();
    // `isTargetCandidate` can be passed on its own because it doesn't use `this`; several of the
    // `notify` methods do and couldn't be.
    const member = unwrap(ShanmenRepository.recruit(ids.find(Quest.isTargetCandidate)!));
    // Read after recruiting, so that the difference holds the claim alone. 声望 is compared as a
    // total, which relies on the game starting with none.
    const before = EconomyRepository.getLingShi();
    Quest.claimCurrentTaskReward();
    expect([EconomyRepository.getLingShi() - before, EconomyRepository.getShengWang()]).toEqual([100, 5]);
    expect([Quest.getTargetMember(), Quest.getTargetPeak()]).toEqual([member, 'qi']);
    // Inspecting somebody other than the target never meets an objective, whatever step the claim
    // has led to.
    expect(Quest.notifyMemberInspected(DiscipleRepository.getSectMaster()!.id)).toBe(false);
  });

  it('waits for another candidate when a repaired save has lost the wanted one', async () => {
    await startQuest();
    // Leaves the quest at recruiting while nobody at the gate is the wanted candidate.
    // `beginAfterOpeningGuide` normally refuses once the quest has begun, but `isCandidateLost`
    // lets it recruit anew. Exactly one match is expected, so the repair must not add a second.
    currentSave().shanmen.candidates = [];
    await reloadGame();
    expect(ShanmenRepository.getCandidates().filter(({ id }) => Quest.isTargetCandidate(id))).toHaveLength(1);
  });

  it('finds steps done that the player did in advance', async () => {
    await startQuest();
    skipQuestTo('inspect_first_disciple');
    // Done while the quest still asks for the inspection. Nothing notes it down for later:
    // `checkProgress` looks at the open step alone, and `advance` runs it again after each claim.
    PeakStewardService.setEnabled('dan', true);
    Quest.notifyMemberInspected(Quest.getTargetMember()!.id);
    // The first claim is for the inspection, the other two for steps that were found met on
    // arrival. If one of them had to wait for a new event, its claim would be null.
    for (let claims = 0; claims < 3; claims++) expect(Quest.claimCurrentTaskReward()).not.toBeNull();
    expect(Quest.isMainQuestDialogueActive()).toBe(true);
  });

  it('follows another disciple of the same craft when the first one defects', async () => {
    await startQuest();
    skipQuestTo('assign_first_disciple');
    // Recruiting is over by this step, so the second disciple isn't adopted as the target on
    // joining.
    const second = unwrap(
      ShanmenRepository.recruit(ShanmenRepository.ensureOpeningCandidateForPursuit('alchemy')!.id),
    );
    // The roster change sets off `reviewProgress`, where `replaceLostTarget` looks for a successor
    // before the objective is checked. The view is built on request and so names the new target at
    // once.
    DiscipleRepository.markDefected(Quest.getTargetMember()!.id, '望月宗');
    expect(Quest.getView()!.objective).toBe(`前往丹峰峰主殿，将 ${second.name} 手动编入丹峰`);
  });
});

describe('the legacy', () => {
  it('keeps its activity when the disciple it was chosen for is gone', async () => {
    await startQuest({ pursuit: 'recruitment' });
    skipQuestTo('renew_legacy');
    // Read before the skill and the roster change below. The last expectation holds only if the
    // quest still asks for this same activity afterwards.
    const activity = getLegacyActivity();
    Quest.getTargetMember()!.skills.waiwu = 400;
    DiscipleRepository.markFallen(Quest.getTargetMember()!.id);
    // Picks an activity that is certain to differ from the wanted one, whichever that is.
    expect(Quest.notifyLegacyActivityCompleted(activity === 'training' ? 'alchemy' : 'training')).toBe(false);
    expect(Quest.notifyLegacyActivityCompleted(activity)).toBe(true);
  });

  // `missing` is the number of common recipes left out of the library, `copies` the quantity of
  // the rewarded one after the claim. The first column only fills in the test's name.
  it.each([
    ['the one common recipe that is missing', 1, 1],
    ['a copy when none is missing', 0, 2],
  ])('rewards %s', async (_, missing, copies) => {
    await startQuest({ pursuit: 'path_talisman' });
    skipQuestTo('renew_legacy');
    const unowned = listScriptureCatalog().filter(
      ({ id, kind }) => kind === 'fupu' && !ScriptureRepository.has(id),
    );
    const commons = unowned.filter(({ grade }) => grade === 'common');
    // With 1 missing, `slice(1)` collects every common recipe but the first, while unowned ones of
    // other grades stay unowned, so the reward has to prefer the common one. With 0 missing,
    // everything unowned is collected, whatever its grade.
    ScriptureRepository.collectMany((missing ? commons.slice(missing) : unowned).map(({ id }) => id));
    Quest.notifyLegacyActivityCompleted('talisman');
    const { scriptureId } = Quest.claimCurrentTaskReward()!;
    // In the second case any recipe may be the copy, so the id is compared with the claim's own
    // result and just the grade is fixed.
    expect(getAidRewardScripture()).toMatchObject({
      id: missing ? commons[0].id : scriptureId,
      grade: 'common',
    });
    // A missing recipe goes from 0 to 1, an owned one from 1 to 2.
    expect(ScriptureRepository.getQuantity(scriptureId!)).toBe(copies);
  });
});

describe('the aid request', () => {
  it('is not posted again by a reload after its delivery, and then unlocks routine commissions', async () => {
    await startQuest();
    skipQuestTo('deliver_aid_request');
    InventoryRepository.add(getAidRewardScripture()!.productId!, 1);
    unwrap(TaskDispatchService.submitItemDelivery(AID));
    // The reward is still unclaimed, so the quest counts as being in the aid chapter, where
    // `ensureStarted` asks for the request to exist. A delivered one must not come back through
    // that.
    await reloadGame();
    expect(TaskRepository.getBoardById(AID)).toBeNull();
    expect(Quest.areRoutineCommissionsUnlocked()).toBe(false);
    // The claim moves the quest to the next chapter, and it is this step, not the delivery, that
    // opens the routine commissions.
    expect(Quest.claimCurrentTaskReward()).toEqual({ lingShi: 200, shengWang: 15 });
    expect(Quest.areRoutineCommissionsUnlocked()).toBe(true);
  });

  it('brings more materials only when the last ones are spent', async () => {
    await startQuest();
    skipQuestTo('fulfill_aid_request');
    const { materials } = getAidRewardScripture()!;
    const given = countMaterials();
    // Nothing has been spent yet, so a start must leave the stock alone.
    MainQuestGuide.start();
    expect(countMaterials()).toEqual(given);
    InventoryRepository.removeMany(
      materials.map(({ itemId }, index) => ({ id: itemId, count: given[index] })),
    );
    // Started twice on purpose: the second start finds the new materials in stock, so there is one
    // delivery and a single toast.
    MainQuestGuide.start();
    MainQuestGuide.start();
    expect(countMaterials()).toEqual(materials.map(({ count }) => count));
    expect(readToasts()).toEqual(['村里又凑了一份材料，送上山来']);
  });

  it('replaces only what is missing, once a year, so that selling it is no income', async () => {
    await startQuest();
    skipQuestTo('fulfill_aid_request');
    const [{ itemId, count }] = getAidRewardScripture()!.materials;
    const [, ...others] = countMaterials();
    // Empties the stock of the first material only, then lets the guide start again and returns
    // what is there.
    const sellAndAskAgain = () => {
      InventoryRepository.remove(itemId, InventoryRepository.getQuantity(itemId));
      MainQuestGuide.start();
      return countMaterials();
    };
    // The first material is back at the recipe's amount, and the others, which weren't sold,
    // haven't grown.
    expect(sellAndAskAgain()).toEqual([count, ...others]);
    await reloadGame();
    // The reload shows that the yearly limit is part of the save: the first material stays at 0
    // until twelve months have passed.
    expect(sellAndAskAgain()).toEqual([0, ...others]);
    await passMonths(12);
    expect(sellAndAskAgain()[0]).toBe(count);
  });

  it.each([
    ['recalled', () => WorldRealtimeCombatService.recallTask(AID)],
    ['sent elsewhere', () => WorldRealtimeCombatService.redirectTask(AID, 'garrison', getHomeCellId())],
  ])('is posted again when its team is %s, but pays for the dispatch only once', async (_, callOff) => {
    await startQuest({ pursuit: 'demon_slaying' });
    skipQuestTo('fulfill_aid_request');
    const send = () =>
      unwrap(TaskDispatchService.dispatch(AID, [TaskDispatchService.listAvailableMembers()[0].id]));
    send();
    // Sending a team is enough to meet this objective; the delivery is a step of its own.
    expect(Quest.claimCurrentTaskReward()).toEqual({ lingShi: 100, shengWang: 5 });
    // Ending the task without success takes the quest back from delivering to answering.
    // `lastPaidStep` stays as it was, which is why the view then shows an empty reward.
    expect(callOff().ok).toBe(true);
    await passMonths(2);
    await reloadGame();
    expect(Quest.getView()).toMatchObject({ step: 'fulfill_aid_request', reward: '' });
    send();
    const before = EconomyRepository.getLingShi();
    // The step has been paid, so this claim moves the quest on but adds nothing.
    Quest.claimCurrentTaskReward();
    expect([Quest.getStep(), EconomyRepository.getLingShi()]).toEqual(['deliver_aid_request', before]);
  });
});

it('names the new cell and its income, and then turns to whoever has reached Foundation', async () => {
  await startQuest();
  skipQuestTo('territory_expansion_dialogue');
  // The baseline has to be taken before `holdCell` below, or the new cell would be counted as land
  // held from the start.
  expect(currentSave().openingMainQuest.territoryCellCountAtChapterStart).toBe(1);
  // The cell is won while the dialogue is still open. Finishing the dialogue checks the next
  // objective at once, so the claim can follow directly.
  const cell = holdCell(listFreeNeighbors()[0]);
  Quest.finishActiveDialogue();
  Quest.claimCurrentTaskReward();
  const cells = WorldMapCellData.shared!;
  const { population } = cells.getResourcePreview(cell);
  // The income is ten 灵石 a head: 30 people would read as 300 a month.
  expect(Quest.getActiveDialogue()[0].text).toContain(
    `${cells.getDisplayName(cell)}归了宗门。添了 ${population} 口人，每月多 ${population * 10} 灵石`,
  );

  // Written straight into the record, without a roster event. The check made when the dialogue
  // ends is what notices the new realm.
  const master = Object.assign(DiscipleRepository.getSectMaster()!, { realm: 10 });
  Quest.finishActiveDialogue();
  expect(Quest.claimCurrentTaskReward()).toMatchObject({ itemId: 'pill_zhuji' });
  // Compared by identity: the quest must hand out the roster's own record and not a copy.
  expect(Quest.getTargetMember()).toBe(master);
});

describe('the speakers', () => {
  // Lines spoken by members of the sect. The narrator and the messenger are left out, since they
  // have no record that could die or travel.
  const listLines = () =>
    Quest.getActiveDialogue().filter(({ speaker }) => speaker !== 'narrator' && speaker !== 'messenger');

  it('do not include a founder who has died', async () => {
    await startQuest();
    skipQuestTo('renew_legacy_dialogue');
    const founder = DiscipleRepository.getSectMaster()!;
    // The dialogue is written anew at each call, so a death in the middle of the step shows in the
    // next reading.
    DiscipleRepository.markFallen(founder.id);
    expect(listLines().map(({ speakerName }) => speakerName)).not.toContain(`${founder.name} · 宗主`);
  });

  it('do not speak of a disciple who has died as if alive', async () => {
    await startQuest();
    skipQuestTo('cultivation_automation_dialogue');
    const target = Quest.getTargetMember()!;
    DiscipleRepository.markFallen(target.id);
    const texts = Quest.getActiveDialogue().map(({ text }) => text);
    expect(texts.join()).not.toContain(target.name);
  });

  it('do not speak of themselves by name', async () => {
    await startQuest();
    skipQuestTo('cultivation_automation_dialogue');
    const master = DiscipleRepository.getPeakMaster('dan')!;
    // Makes the peak master the quest's target as well, so that speaker and subject are one
    // person. The save keeps the target by roster index, not by id.
    currentSave().openingMainQuest.targetMemberRosterIndex = DiscipleRepository.getRosterIndex(master.id);
    const [line] = listLines();
    expect(line.speakerName).toContain(master.name);
    expect(line.text).not.toContain(master.name);
  });

  it('speak from afar while they travel', async () => {
    await startQuest();
    skipQuestTo('cultivation_automation_dialogue');
    sendOut(DiscipleRepository.getPeakMaster('dan')!, 'kunlun:1', '前往昆仑');
    // Three lines: the first and the third belong to the absent peak master and carry the prefix,
    // the second to somebody who is at home.
    expect(listLines().map(({ text }) => text.startsWith('（千里传音）'))).toEqual([true, false, true]);
  });
});
