/*
 * Plays the production panel as a player would: it taps nodes by name or text, then compares the
 * texts on the screen, the toasts and at times the repositories behind them. One suite runs for
 * each row of CASES, which supplies the node names and the expected texts; the tests after it
 * cover what concerns a single facility or a few. Steps within a test build on each other, so a
 * popup left open or a month passed too early changes what the next tap meets. The look of many
 * screens is checked on the way, with an empty list as the good result.
 */
import { describe, expect, it } from 'vitest';
import { GRADE_NAMES, GRADES } from '../../../base/Grade';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import type { GameSave } from '../../../core/save/GameSave';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { centerOf, Input, Sprite } from '../../../engine';
import { getBuildingDefinition } from '../../../sect/buildings/BuildingCatalog';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { lookOver } from '../../../shell/debug/lookOver';
import {
  enterScene,
  findNode,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';
import { addWorker, grantSlot, listAllRecipes, stockWorkshop } from '../../../testing/production/production';
import { startHall } from '../../../testing/tasks/taskHall';
import { postOffer } from '../../../testing/teams';
import { getFacility } from '../../facilities';
import type { ProductionFacilityKind } from '../../facility/stored/facilityStores';
import { HerbGardenRepository } from '../../herbs/HerbGardenRepository';
import { PeakAutoCraftService } from '../../PeakAutoCraftService';

/** Longer than a tip is shown. */
const TIP_SECONDS = 1.6;

/**
 * The tests read these lists by index, so the order within each one matters. The rows entry, for
 * example, holds the recipe row, the worker row, the button in a row, the picker and the start
 * button. The garden builds its third slot where the others build their second, because it begins
 * with two fields of three. The const assertion keeps each kind a literal type, as getFacility
 * needs it.
 */
const CASES = [
  {
    kind: 'alchemy',
    rows: ['Row_选择丹方', 'Row_炼丹弟子', 'Select', 'RecipePicker', 'StartAlchemy'],
    header: ['炼丹房  Lv.1', '丹炉  1/3', '地火  Lv.1', '升级房间'],
    started: ['材料已投入丹炉，开始炼制', '炼 制 中', '当前丹炉尚未完成炼制', '已为1处丹炉开启持续炼丹'],
    outlook: ['86%', '+80%', '炼制中：以上为开炉时锁定构成，读档后保持不变', '丹道成长'],
    locked: ['炼丹房Lv.2后可解锁', '请先将炼丹房升至Lv.2'],
    building: ['SlotCard_2', '第2炉位开始建造玄铜丹炉，预计1个月完成', '800（已支付）', '建 造 中'],
    room: ['3个  →  5个', '炼丹房开始扩建，预计3个月完成', '扩 建 中'],
    upgrade: ['需炼丹房Lv.2', '第1炉位开始升级为赤纹丹炉，预计2个月完成', '丹炉升级期间不能更换丹方'],
    atTop: ['仙级丹药', '炼丹房与地火已达仙级，可建造并升级全部15个炉位。'],
  },
  {
    kind: 'refining',
    rows: ['Row_选择器谱', 'Row_炼器师', 'Select', 'RecipePicker', 'StartAlchemy'],
    header: ['炼器室  Lv.1', '熔炉  1/3', '地火  Lv.1', '升级房间'],
    started: ['材料已投入熔炉，开始炼制', '炼 制 中', '当前熔炉尚未完成炼制', '已为1处熔炉开启持续炼器'],
    outlook: ['待揭晓', '+20', '已锁定，完成后揭晓', '炼器成长'],
    locked: ['炼器室Lv.2后可解锁', '请先将炼器室升至Lv.2'],
    building: ['SlotCard_2', '第2工位开始建造玄铁熔炉，预计1个月完成', '800（已支付）', '建 造 中'],
    room: ['凡级  →  精级', '炼器室开始扩建，预计3个月完成', '扩 建 中'],
    upgrade: ['需炼器室Lv.2', '第1炉位开始升级为赤炎熔炉，预计2个月完成', '熔炉升级期间不能更换器谱'],
    atTop: ['仙级武器', '炼器室与地火已达仙级，可建造并升级全部15个熔炉工位。'],
  },
  {
    kind: 'talisman',
    rows: ['Row_选择符谱', 'Row_制符师', 'Select', 'RecipePicker', 'StartTalisman'],
    header: ['制符堂  Lv.1', '符案  1/3', '灵韵  Lv.1', '升级房间'],
    started: ['材料已投入符案，开始炼制', '炼 制 中', '当前符案尚未完成炼制', '已为1处符案开启持续制符'],
    outlook: ['86%', '+80%', '炼制中：以上为开案时锁定构成，读档后保持不变', '符箓成长'],
    locked: ['制符堂Lv.2后可解锁', '请先将制符堂升至Lv.2'],
    building: ['SlotCard_2', '第2工位开始建造玄铜符案，预计2个月完成', '1,000（已支付）', '建 造 中'],
    room: ['Lv.1  →  Lv.2', '制符堂开始扩建，预计3个月完成', '扩 建 中'],
    upgrade: ['需制符堂Lv.2', '第1工位开始升级为赤纹符案，预计2个月完成', '符案升级期间不能更换符谱'],
    atTop: ['仙级符箓', '制符堂与灵韵已达仙级，可建造并升级全部15个工位。'],
  },
  {
    kind: 'formation',
    rows: ['Row_选择阵图', 'Row_阵师', 'Select', 'RecipePicker', 'StartFormation'],
    header: ['阵堂  Lv.1', '制阵台  1/3', '可制  凡级', '升级阵堂'],
    started: [
      '材料已投入制阵台，开始制盘',
      '制 盘 中',
      '当前制阵台尚未完成制盘',
      '已为1处制阵台开启持续制盘',
    ],
    outlook: ['86%', '80%', '制盘中：以上条件已在开始时锁定，读档后保持不变', '阵法成长'],
    locked: ['阵堂Lv.2后可解锁', '请先将阵堂升至Lv.2'],
    building: ['SlotCard_2', '第2工位开始建造玄铜制阵台，预计2个月完成', '1,000（已支付）', '建 造 中'],
    room: ['阵堂等级', '阵堂开始扩建，预计3个月完成', '扩 建 中'],
    upgrade: ['需阵堂Lv.2', '第1工位开始升级为赤纹制阵台，预计2个月完成', '制阵台升级期间不能更换阵图'],
    atTop: ['仙级阵盘', '阵堂已达仙级，可建造并升级全部15个工位。'],
  },
  {
    kind: 'gardening',
    rows: ['Row_选择种源', 'Row_照料弟子', 'Change', 'SeedPicker', 'StartCultivation'],
    header: ['药圃  Lv.1', '药田  2/3', '灵壤  Lv.1', '升级药圃'],
    started: ['种源已投入药田，开始培育', '培 育 中', '当前药田尚未完成培育', '已为1处药田开启持续种植'],
    outlook: ['本轮收获', '+9', '培育中：以上为开始培育时锁定的本轮收获构成', '药道成长'],
    locked: ['升级药圃后解锁', '当前药圃等级尚未解锁该药田'],
    building: ['SlotCard_3', '第3块青木药田开始开辟，预计1个月完成', '800（已支付）', '开 辟 中'],
    room: ['青木药田  →  云露药田', '药圃开始升级，预计3个月完成', '升 级 中'],
    upgrade: ['需药圃Lv.2', '第1块药田开始升级为云露药田，预计2个月完成', '培育或升级期间不能更换种源'],
    atTop: ['可种上限', '药圃已开放全部15块药田，并达到最高药田等级上限。'],
  },
] as const;

/**
 * Matches a screen that has at least these texts, in whatever order, so a test lists just the ones
 * it cares about.
 */
const all = (...texts: readonly string[]) => expect.arrayContaining([...texts]);
/**
 * Undefined when there has been no toast yet.
 */
const lastToast = () => readToasts().at(-1);
const open = (kind: ProductionFacilityKind) => openPanel(getFacility(kind).description.buildingId);
/**
 * The rows use the same button name, so the button is looked up inside its row. The garden calls
 * it Change instead of Select.
 */
const tapRow = (rowName: string, buttonName = 'Select') => tap(findNode(buttonName, findShown(rowName)!)!);

/**
 * Replaces the whole warehouse, so that whatever a new game starts with can't stand in for
 * materials that a test wants to be missing.
 */
function emptyWarehouse(save: GameSave): void {
  save.warehouse = { items: {} };
}

/**
 * Returns the entered scene, so that the caller can hide the panel through it rather than with the
 * close button.
 */
async function startHub() {
  await startGame();
  return enterScene();
}

/** Taps, and checks the look of what follows. */
async function visit(target: string): Promise<string[]> {
  // The texts returned are those right after the tap; the check of the look comes second.
  const screen = await tap(target);
  expect(lookOver()).toEqual([]);
  return screen;
}

/** A batch that is ready to start. */
function prepare(kind: ProductionFacilityKind) {
  // Everything is chosen through the facility itself, without the panel. The batch isn't started,
  // so the caller can still change the member or the recipe.
  const recipe = stockWorkshop(kind);
  const facility = getFacility(kind);
  const member = addWorker(kind);
  facility.selectRecipe(recipe.id);
  facility.selectDisciple(member.id);
  return { facility, member, recipe };
}

/**
 * Presses at the centre of the target and releases at an offset from there, with no steps between.
 * A negative first offset is a swipe to the left.
 */
async function drag(target: string, right: number, up: number): Promise<void> {
  const { x, y } = centerOf(findShown(target)!);
  Input.press(x, y);
  Input.release(x + right, y + up);
  await play();
}

describe.each(CASES)(
  '$kind',
  ({ kind, rows, header, started, outlook, locked, building, room, upgrade, atTop }) => {
    const [recipeRow, workerRow, rowButton, picker, start] = rows;

    // The order is that of a first batch: nothing chosen, recipe, worker, start, a second start
    // that is refused, the continuous switch and last the outlook.
    it('leads from an empty slot to a running batch, whose outlook stays as it was locked', async () => {
      await startGame({ edit: emptyWarehouse });
      const recipe = stockWorkshop(kind);
      const member = addWorker(kind);
      await open(kind);
      expect(readScreen()).toEqual(all(...header));
      // With nothing chosen the start button only asks for a choice. The pattern allows both 请选择
      // and 请先选择, as the facilities word it differently.
      expect(await tap(start)).toContainEqual(expect.stringMatching(/^请先?选择/));

      await tapRow(recipeRow, rowButton);
      // The name and the look are compared in one step, so that a failure shows both.
      expect([findShown(picker)?.name, lookOver()]).toEqual([picker, []]);
      await tap(`Recipe_${recipe.id}`);
      await tapRow(workerRow, rowButton);
      expect(readScreen('DisciplePicker').join()).toContain(member.name);
      await visit(`Member_${member.id}`);
      // Choosing a member closes the picker by itself.
      expect(findShown('Popup')).toBeNull();

      expect(await visit(start)).toEqual(all(started[1], `剩余${recipe.months}个月`));
      expect(lastToast()).toBe(started[0]);
      // The short wait reads the screen while the tip is still up. The next tap waits longer than
      // a tip lasts, so that the tip doesn't reach into the later checks.
      expect(await tap(start, 0.3)).toContain(started[2]);
      // Changed after the start on purpose: the outlook must go on showing the figures that were
      // locked when the batch began.
      member.skills[getFacility(kind).description.craft.skill] = 70;
      await tap('一键持续', TIP_SECONDS);
      expect(lastToast()).toBe(started[3]);
      await visit('Outlook');
      expect(readScreen('OutlookPopup')).toEqual(all(...outlook));
      expect(await visit('LearningRate')).toContain('初始技艺与学习速度');
    });

    // First the popup without money, then the same popup with enough of it, then the slot under
    // construction, and at last a slot that the building's level still locks.
    it('builds a slot only for spirit stones, and explains a locked one', async () => {
      await startGame({ lingShi: 0 });
      await open(kind);
      await visit(building[0]);
      await tap('灵石不足');
      // Enough for each case, as a slot costs 800 or 1,000. The popup is closed and opened again
      // before the purchase.
      EconomyRepository.addLingShi(1000);
      await tap('返 回');
      await tap(building[0]);
      await visit('Confirm');
      // The purchase must announce itself and close its popup.
      expect([lastToast(), findShown('Popup')]).toEqual([building[1], null]);
      expect(await visit(building[0])).toEqual(all('剩余工期', building[2], building[3]));
      await tap('返 回');

      // The fourth slot is on the second page, so the page is turned before its card is tapped.
      expect(await visit('NextSlots')).toContain(locked[0]);
      expect(await tap('SlotCard_4')).toContain(locked[1]);
    });

    // A slot can't be upgraded past its building. The test therefore sees the slot refused at
    // building level 1, upgrades the building, and then comes back for the slot.
    it('upgrades the building and then a slot, which takes no choices meanwhile', async () => {
      await startGame({ lingShi: 100_000, sectLevel: 6 });
      await open(kind);
      expect(await visit('UpgradeSlot')).toContain(upgrade[0]);
      await tap('返 回');
      // The building takes 50,000 of the 100,000 spirit stones; the rest is there for the slot.
      expect(await visit('UpgradeRoom')).toEqual(all(room[0], '100,000 / 50,000'));
      await tap('Confirm');
      expect(lastToast()).toBe(room[1]);
      expect(await tap('UpgradeRoom')).toEqual(all('50,000（已支付）', room[2]));
      await tap('返 回');
      await tap('CloseButton');
      // Three months is the building time in each case, so the building is at level 2 when the
      // panel opens again.
      await passMonths(3);

      await open(kind);
      await tap('UpgradeSlot');
      expect(await visit('开始升级')).toEqual(all('升级中', '剩余2个月', '升 级 中'));
      expect(lastToast()).toBe(upgrade[1]);
      // The slot is being upgraded now, so the recipe row answers with a toast and opens no
      // picker.
      await tapRow(recipeRow, rowButton);
      expect([lastToast(), findShown('Popup')]).toEqual([upgrade[2], null]);
    });

    it('says that nothing can be changed while the slot works, and names the switch that would refill it', async () => {
      await startGame();
      prepare(kind).facility.startSelectedWork();
      // The garden keeps its own switch for automatic work; the other four kinds share a service
      // that is switched for each peak.
      if (kind === 'gardening') HerbGardenRepository.setAutomaticPlanting(true);
      else PeakAutoCraftService.setEnabled(getFacility(kind).description.staff.peak, true);
      await open(kind);
      await tapRow(recipeRow, rowButton);
      // Automatic work would refill the slot as soon as the batch ends, so the refusal also tells
      // where that can be switched off.
      expect(lastToast()).toMatch(/期间不能更换..；完成后由自动(炼制|种植)接续，可在峰主殿关闭$/);
      // Refining and gardening open no picker here. The other three show theirs along with the
      // toast, and it has to be closed before the next tap.
      expect(findShown('Popup') === null).toBe(kind === 'refining' || kind === 'gardening');
      if (findShown('Popup')) await tap('返 回');
      getFacility(kind).setContinuous(true);
      await play();
      await tapRow(recipeRow, rowButton);
      // Once the slot renews itself, the hint about automatic work is gone: the pattern ends right
      // after the two characters that name the choice.
      expect(lastToast()).toMatch(/期间不能更换..$/);
    });

    // Building and slots stand at level 6, the top, and each recipe is in stock, so the pickers
    // and popups are checked with as much in them as the facility can offer.
    it('offers nothing more at the top level, and fits every recipe, highest grade first', async () => {
      await startGame({ sectLevel: 12 });
      const facility = getFacility(kind);
      BuildingRepository.setLevel(facility.description.buildingId, 6);
      for (const slot of facility.slots) grantSlot(slot, 6);
      const recipes = listAllRecipes(kind);
      for (const recipe of recipes) stockWorkshop(kind, 99, recipe);
      // The long name and the large figures put the layout of the worker picker to the test.
      const worker = addWorker(kind, 500, { name: '司徒维岳', divineSense: 500, fortune: 500, realm: 29 });
      facility.selectDisciple(worker.id);
      await open(kind);
      // The index pairs each button with its text: the slot's comes first in atTop, the building's
      // second.
      for (const [index, button] of ['UpgradeSlot', 'UpgradeRoom'].entries()) {
        expect(await visit(button)).toEqual(all(atTop[index], '已达最高等级'));
        await tap('返 回');
      }

      await tapRow(workerRow, rowButton);
      expect(lookOver()).toEqual([]);
      await tap('返 回');

      await tapRow(recipeRow, rowButton);
      const gradeNames: string[] = GRADES.map(grade => GRADE_NAMES[grade]);
      const ranks: number[] = [];
      // The picker shows five recipes to a page, so 12 recipes would take three rounds. The tap
      // after the last page is made as well, but no grades are read after it.
      for (let page = 0; page < Math.ceil(recipes.length / 5); page++) {
        // Only a text that is exactly a grade name counts. It becomes its place in GRADES, which
        // gives one number for each recipe on the page.
        ranks.push(
          ...readScreen(picker).flatMap(text => (gradeNames.includes(text) ? gradeNames.indexOf(text) : [])),
        );
        await visit('下一页');
      }
      // Just the grades are compared, from highest to lowest; the order within a grade is left
      // open.
      expect(ranks).toEqual(recipes.map(({ grade }) => GRADES.indexOf(grade)).sort((a, b) => b - a));
      await tap('返 回');

      // The longest product name is the hardest to fit into the slot card and the outlook. Of
      // equally long names the first is taken.
      facility.selectRecipe(
        recipes.reduce((a, b) => (b.productName.length > a.productName.length ? b : a)).id,
      );
      await visit(start);
      await visit('Outlook');
    });

    // The panel must work out the rest from the month stored in the slot, not from a count of its
    // own that could lag behind while a month is being settled.
    it('counts the months from the stored end, also when a month is settled under the open panel', async () => {
      await startGame({ lingShi: 10_000_000, sectLevel: 12 });
      const facility = getFacility(kind);
      BuildingRepository.setLevel(facility.description.buildingId, 6);
      const slot = grantSlot(facility.slots[0], 4);
      facility.startSlotUpgrade(slot.id);
      await open(kind);
      await tap('CloseButton');
      let reopened: Promise<unknown> | undefined;
      // Opens the panel from within the month's callbacks. The callback doesn't wait for it, so
      // the promise is kept and awaited after the month has passed.
      const stop = GameTimeService.onMonthPassed(() => {
        reopened = open(kind);
      }, 'CultivationService');
      await passMonths(1);
      stop();
      await reopened;
      // One month has passed and the game is taken to have begun in month 0, so an end in month 5
      // would read as 剩余4个月.
      expect(readScreen('SlotCard_1')).toContain(`剩余${slot.upgradeCompletesAtMonth! - 1}个月`);
    });
  },
);

it.each(['alchemy', 'refining'] as const)('says when the third place of %s opens', async kind => {
  await startGame({ sectLevel: 2 });
  const { buildingId } = getFacility(kind).description;
  await open(kind);
  const advice = `请先将${getBuildingDefinition(buildingId)!.name}升至Lv.2`;
  // The pattern is anchored at its end, so the advice must close the message; what stands before
  // it is free.
  expect(await tap('SlotCard_3', 0.3)).toContainEqual(expect.stringMatching(`尚未解锁，${advice}$`));
  expect(lookOver()).toEqual([]);
  BuildingRepository.setLevel(buildingId, 2);
  // The first tip has to be gone before the second tap. At level 2 that tap opens a popup with a
  // return button instead of another refusal.
  await play(TIP_SECONDS);
  expect(await tap('SlotCard_3')).toContain('返 回');
});

it('turns pages by a sideways swipe only, without selecting, and keeps the page through a rebuild', async () => {
  await startGame();
  const facility = getFacility('alchemy');
  // The second slot is made usable so that a tap on its card could select it. If a swipe counted
  // as a tap, the selection checked below would change.
  grantSlot(facility.slots[1]);
  await open('alchemy');
  // None of these turns the page: 29 is one short of the 30 that suffices below, the second goes
  // further down than sideways, and the third goes right, where no page comes before the first.
  for (const [right, up] of [
    [-29, 0],
    [-40, -50],
    [40, 0],
  ]) {
    await drag('SlotCard_2', right, up);
    expect(findShown('SlotPage_1')).not.toBeNull();
  }
  await drag('SlotCard_2', -30, 0);
  expect(facility.selectedSlot).toBe(facility.slots[0]);
  // A commit makes the open panel rebuild itself, which must not throw it back to the first page.
  facility.commit();
  await play();
  // Fifteen slots at three to a page make five dots, and the second one is filled.
  expect([findShown('SlotPage_1'), readScreen().includes('○  ●  ○  ○  ○')]).toEqual([null, true]);
});

it('opens on the page of the slot whose details it shows, also after another page was left open', async () => {
  const hub = await startHub();
  const facility = getFacility('alchemy');
  // The fifth slot is on the second page, since the first page holds slots 1 to 3.
  facility.selectSlot(grantSlot(facility.slots[4]).id);
  await open('alchemy');
  expect(findShown('SlotPage_2')).not.toBeNull();
  // Leaves the panel on the third page. On the next opening the selected slot decides the page,
  // not the one last looked at.
  await tap('NextSlots', 0.3);
  expect(findShown('SlotPage_3')).not.toBeNull();
  hub.panels.hidePanelPreview();
  await play(1);
  await open('alchemy');
  await play();
  expect(findShown('SlotPage_2')).not.toBeNull();
});

it('says before the tap that the sect level holds an upgrade back', async () => {
  // One spirit stone short of the 50,000, so the popup has two obstacles to name at once: the sect
  // level and the money.
  await startGame({ lingShi: 49_999 });
  await open('alchemy');
  expect(await visit('UpgradeRoom')).toEqual(all('宗门达到2阶后，建筑才可升至2级', '灵石不足'));
  await tap('返 回');
  EconomyRepository.addLingShi(1);
  await tap('UpgradeRoom');
  const before = readScreen('UpgradePopup');
  expect(before).toContain('需宗门2阶');
  // With the money there, the button itself names the sect level. Tapping it gives the tip and
  // spends nothing, as the balance shows.
  await tap('需宗门2阶');
  expect(readScreen('PendingTip')).toEqual(['宗门达到2阶后，建筑才可升至2级']);
  expect(EconomyRepository.getLingShi()).toBe(50_000);
});

it('names the price of all upgrades on the button that starts them', async () => {
  await startGame({ lingShi: 100_000, sectLevel: 6 });
  const facility = getFacility('alchemy');
  for (const slot of facility.slots.slice(0, 2)) grantSlot(slot);
  await open('alchemy');
  // The room is still at level 1, which allows no slot upgrade, so the button has no price yet.
  expect(readScreen('UpgradeAllFacilities')).toEqual(['一键升级']);
  BuildingRepository.setLevel('alchemyRoom', 2);
  await play();
  // The price covers both slots: 40,000 together, which leaves 60,000 of the 100,000. Once both
  // are being upgraded, nothing is left to pay for and the price goes away.
  expect(readScreen('UpgradeAllFacilities')).toEqual(['一键升级', '4万 灵石']);
  await tap('UpgradeAllFacilities');
  expect(EconomyRepository.getLingShi()).toBe(60_000);
  expect(readScreen('UpgradeAllFacilities')).toEqual(['一键升级']);
});

it('tells where recipes come from, and where a missing herb grows', async () => {
  // With an empty warehouse the herb's stock reads 0, and the panel then has a reason to name the
  // lands where it grows.
  await startGame({ edit: emptyWarehouse });
  await open('talisman');
  const source = '符谱由符峰长老逐月领悟，委托酬劳、拍卖与洞府中也能得到。';
  expect(readScreen()).toContain(source);
  await tapRow('Row_选择符谱');
  expect(readScreen('RecipePicker').join()).toContain(source);
  expect(lookOver()).toEqual([]);
  await tap('返 回');
  await tap('CloseButton');

  await open('alchemy');
  const recipe = listAllRecipes('alchemy').find(
    ({ materials }) => materials[0].itemId === 'hemostatic_grass',
  )!;
  ScriptureRepository.collect(recipe.id);
  getFacility('alchemy').selectRecipe(recipe.id);
  await play();
  // Read anew at each call, because the text changes with the stock and the recipe while the panel
  // stays open.
  const listSupplies = () => readScreen('Supplies').join();
  expect(listSupplies()).toMatch(/止血草　0 \/ \d+　平原、丘陵.*图鉴/);
  expect(lookOver()).toEqual([]);
  // Materials for one batch are enough to make the advice about the herb disappear.
  stockWorkshop('alchemy', 1, recipe);
  await play();
  expect(listSupplies()).not.toMatch(/平原|图鉴/);

  // Its materials are found only now and then, on dangerous land.
  const rare = listAllRecipes('alchemy').find(({ id }) => id === 'taiyiyanming_danfang')!;
  ScriptureRepository.collect(rare.id);
  grantSlot(getFacility('alchemy').selectedSlot, 6);
  getFacility('alchemy').selectRecipe(rare.id);
  await play();
  expect(listSupplies()).toMatch(/禁区.*小概率寻得/);
  expect(lookOver()).toEqual([]);
  await tap('CloseButton');

  const [sword] = listAllRecipes('refining', 'immortal');
  ScriptureRepository.collect(sword.id);
  grantSlot(getFacility('refining').selectedSlot, 6);
  getFacility('refining').selectRecipe(sword.id);
  await open('refining');
  // Here the advice names two ways to the material: land that is held delivers it each month, and
  // dangerous land yields it now and then.
  expect(listSupplies()).toMatch(/占下每月入库，禁区、凶地偶得/);
  expect(lookOver()).toEqual([]);
});

it('marks a recipe without any use, unless a commission asks for its product', async () => {
  await startHall();
  // Both recipes are stocked alike, so the commission posted next is the one difference between
  // them.
  const [wanted, useless] = ['pill_yirong', 'pill_mihun'].map(productId =>
    stockWorkshop(
      'alchemy',
      1,
      listAllRecipes('alchemy').find(recipe => recipe.productId === productId),
    ),
  );
  postOffer('dan_medicine_order_common', { requiredProductId: wanted.productId });
  await open('alchemy');
  await tapRow('Row_选择丹方');
  // Looks inside the card of the one recipe, as the same mark can stand on others in the list.
  const isMarked = ({ id }: { id: string }) => readScreen(`Recipe_${id}`).includes('暂无效用');
  expect([wanted, useless].map(isMarked)).toEqual([false, true]);
});

it('opens the details of a recipe that is held, without choosing it', async () => {
  await startGame();
  const recipe = stockWorkshop('alchemy');
  await open('alchemy');
  await tapRow('Row_选择丹方');
  const { x, y } = centerOf(findShown(`Recipe_${recipe.id}`)!);
  Input.press(x, y);
  // The press is held for 0.6 seconds before the release, which makes it a hold instead of a tap.
  await play(0.6);
  Input.release(x, y);
  await play();
  expect(readScreen('RecipeDetails')).toEqual(all('凡级 · 丹方', `成品：${recipe.productName} ×1`));
  expect(lookOver()).toEqual([]);
  // Back in the list nothing is chosen yet, so the hold didn't count as a choice.
  expect(await tap('返回谱方列表')).toEqual(all('选择丹方', '尚未选择丹方'));
  expect(findShown('RecipePicker')).not.toBeNull();
});

it('keeps the member of a burning furnace, and lets go of that of an idle one', async () => {
  await startGame();
  const { facility } = prepare('alchemy');
  await open('alchemy');
  await tapRow('Row_炼丹弟子');
  await tap('卸下');
  // The roster index is checked as well as the toast, so the member has really left the slot.
  expect([lastToast(), facility.selectedSlot.discipleRosterIndex]).toEqual(['已卸下当前炼丹弟子', null]);

  facility.selectDisciple(addWorker('alchemy').id);
  // With recipe and worker chosen, switching on the continuous work lights the furnace at once.
  // That is why the worker can't be changed a few steps later.
  await tap('Toggle');
  expect(lastToast()).toBe('持续炼制已开启');
  const flames = findShown('Flames')!.getComponent(Sprite)!;
  const { frame } = flames;
  await play(0.2);
  // A different picture after 0.2 seconds shows that the flames are moving.
  expect(flames.frame).not.toBe(frame);
  await tapRow('Row_炼丹弟子');
  expect(lastToast()).toBe('炼制期间不能更换炼丹弟子');
  // The picker still opens for a burning furnace, but its button for letting the member go is
  // refused.
  expect(await tap('卸下弟子')).toContain('当前无法卸下炼丹弟子');
});

it('shows the chances of each quality and the talents that count, and no picker while the furnace burns', async () => {
  await startGame();
  const { member, recipe } = prepare('refining');
  // Skill and talent are set by hand, two points above the requirement and one known talent, so
  // that the bonus and the percentages below come out the same in each run.
  member.skills.lianqi = recipe.requirement + 2;
  member.talents[0] = { slot: 1, talentId: 'lianqi_shuangbei', grade: 'common' };
  await open('refining');
  expect(readScreen()).toEqual(all('+7', '器成双生：2%概率额外产出1件'));
  // The four qualities add up to 100: 43 + 33.5 + 17.1 + 6.4.
  expect(await visit('Outlook')).toContain('下43%｜中33.5%｜上17.1%｜极6.4%');
  await tap('CloseButton');
  await tap('开炉炼器');
  await tapRow('Row_炼器师');
  // Unlike the alchemy furnace, a burning refining furnace opens no picker at all.
  expect([lastToast(), findShown('Popup')]).toEqual(['炼制期间不能更换炼器师', null]);
});

// The columns are the kind, its skill, the first figure, the figure that stands in the next four
// places, and the total. Refining has no total to show and prints two dashes.
it.each([
  ['alchemy', '丹道', '+0%', '+0%', '0%'],
  ['refining', '炼器', '+0', '+0', '--'],
  ['talisman', '符箓', '+0%', '+0%', '0%'],
  ['formation', '阵法', '0%', '+0%', '0%'],
] as const)(
  '%s shows no bonus for a member below the requirement',
  async (kind, skill, first, other, total) => {
    await startGame();
    const { facility, recipe } = prepare(kind);
    // This worker takes the place of the one that prepare chose. The skill of 9.6 is shown as 9,
    // so it is rounded down and doesn't look like 10.
    facility.selectDisciple(addWorker(kind, 9.6).id);
    await open(kind);
    await visit('Outlook');
    const texts = readScreen('OutlookPopup');
    // Keeps just the texts made of signs, digits and percent marks, in the order of the screen.
    // The two dashes pass as well.
    expect(texts.filter(text => /^[-+\d%]+$/.test(text))).toEqual([first, other, other, other, other, total]);
    expect(texts).toContain(`${skill}不足：当前 9，需要 ${recipe.requirement}`);
  },
);

// The same rule is met from both sides: first the seed is chosen and the caretaker refused, then
// the caretaker is chosen and the seed refused.
it('refuses a caretaker who lacks the skill for the seed, and the other way round', async () => {
  await startGame({ pictures: false, edit: emptyWarehouse });
  const garden = getFacility('gardening');
  const seed = stockWorkshop('gardening');
  const novice = addWorker('gardening', 10);
  garden.selectRecipe(seed.id);
  await open('gardening');
  await tapRow('Row_照料弟子', 'Change');
  // The picker marks the novice before the tap; the tap then explains with both numbers, 40 needed
  // and 10 present.
  expect([readScreen(`Member_${novice.id}`), lookOver()]).toEqual([all('药道不足'), []]);
  expect(await tap(`Member_${novice.id}`)).toContain(`${seed.name}需要药道40，${novice.name}当前药道10`);
  await tap('返 回');

  // Clearing the seed first lets the novice be chosen, since without a seed there is no
  // requirement to miss.
  garden.selectRecipe(null);
  garden.selectDisciple(novice.id);
  // With the seed missing, the outlook has nothing to work out and asks for both choices.
  await tap('Outlook');
  expect(lastToast()).toBe('请先选择种源与照料弟子');
  await tapRow('Row_选择种源', 'Change');
  expect(await tap(`Recipe_${seed.id}`)).toEqual(all('药道不足', `${seed.name}需要药道40，当前药道10`));
});
