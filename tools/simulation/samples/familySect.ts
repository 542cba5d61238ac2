// Writes the `family` sample: the large sect with one member of every kind that the member screen shows differently.
// They have fixed names and the living are starred, so that `--tap 沈青` reaches them in `npm run shot`.
import { XIAN_GONGFA_CATALOG } from '../../../src/catalogs/gongfa/GongfaCatalog';
import { EquipmentInstanceRepository } from '../../../src/catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../../src/catalogs/items/ItemCatalog';
import { ScriptureRepository } from '../../../src/catalogs/scriptures/ScriptureRepository';
import { ACTIVE_SHENTONG_CATALOG } from '../../../src/catalogs/shentong/ShentongCatalog';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { DiscipleTrainingService } from '../../../src/growth/journeys/DiscipleTrainingService';
import { DaoPartnerRepository } from '../../../src/growth/kinship/DaoPartnerRepository';
import { MentorshipService } from '../../../src/growth/mentorship/MentorshipService';
import { refreshDiscipleRealmCeiling } from '../../../src/members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { DISCIPLE_SKILL_LIST, type DiscipleGender } from '../../../src/members/DiscipleTypes';
import { MemberLoadoutService } from '../../../src/members/loadout/MemberLoadoutService';
import { restUntil } from '../../../src/members/memberRest';
import { addChild } from '../../../src/testing/family';
import { bootHeadless, passMonths, startServices } from '../../../src/testing/headless';
import { addRecruit } from '../../../src/testing/members';
import { WorldMapCellData } from '../../../src/world/cells/WorldMapCellData';
import { visitWorldMap } from '../Simulation';
import { startLargeSect, writeSample } from './largeSect';

/** Leaves room in the residence for the cast and its children. */
const ORDINARY_MEMBERS = 170;
const STOCK_PER_ITEM = 12;
/**
 * Matches the fire spirit root of the cast. The scripture is also added to the stores.
 */
const FIRE_GONGFA_ID = XIAN_GONGFA_CATALOG.find(({ attribute }) => attribute === 'fire')!.id;

/**
 * The seed follows the size of the roster, so it differs from one cast member to the next: a man
 * added to 170 members gets 340, and a woman added to 171 gets 343. The given fields are applied
 * last and override the common ones. The realm ceiling is refreshed after that, because it depends
 * on the technique just assigned.
 */
function addCastMember(
  name: string,
  gender: DiscipleGender,
  fields: Partial<DiscipleRecord>,
): DiscipleRecord {
  // An even seed generates a man.
  const seed = 2 * DiscipleRepository.getRuntimeRosterView().length + (gender === 'female' ? 1 : 0);
  const member = addRecruit({ seed, spiritRootId: 'fire' });
  DiscipleRepository.renameMember(member.id, name);
  Object.assign(member, {
    starred: true,
    boneRoot: 320,
    cultivation: 45,
    currentGongfaId: FIRE_GONGFA_ID,
    ...fields,
  });
  refreshDiscipleRealmCeiling(member);
  return member;
}

/**
 * Must run before the cast is added, because the master is equipped from these stores. Pills and
 * talismans are stacked by number, but equipment exists as single instances, so one is made of
 * each.
 */
function fillStores(): void {
  for (const { id, kind } of listItemDefinitions()) {
    if (kind === 'pill' || kind === 'talisman') InventoryRepository.add(id, STOCK_PER_ITEM);
    else if (kind === 'equipment') EquipmentInstanceRepository.create(id);
  }
  ScriptureRepository.collectMany([FIRE_GONGFA_ID, ...ACTIVE_SHENTONG_CATALOG.map(({ id }) => id)]);
}

function equip(member: DiscipleRecord): void {
  // The index names both the slot and the place in the list of choices, so the second talisman
  // slot takes the second choice.
  for (const [kind, index] of [
    ['weapon', 0],
    ['talisman', 0],
    ['talisman', 1],
    ['pill', 0],
  ] as const) {
    // The choices are listed again for every slot, after the change before it. A list that is too
    // short stops the script here, as there is no selection to read.
    const choice = MemberLoadoutService.listAvailableChoices(kind, member)[index];
    MemberLoadoutService.changeSlot(member.id, kind, index, choice.selectionId);
  }
  const [art] = MemberLoadoutService.listAvailableShentongChoices(member);
  MemberLoadoutService.changeActiveShentong(member.id, art.definition.id);
}

/**
 * The order matters: bonds, children, equipment and training come first, then 30 months pass, and
 * only then are the states set that must look exact in the save.
 */
async function addCast(): Promise<void> {
  const master = addCastMember('顾长风', 'male', { realm: 49, age: 900, lifespan: 8000, pillToxicity: 35 });
  const partner = addCastMember('苏婉', 'female', { realm: 30, age: 400, lifespan: 2000 });
  const youth = addCastMember('沈青', 'male', { realm: 9, age: 17 });
  const injured = addCastMember('韩铁', 'male', { realm: 21, age: 120, lifespan: 800 });
  const traveller = addCastMember('云游', 'female', { realm: 26, age: 150, lifespan: 1200 });
  const fallen = addCastMember('陆归尘', 'male', { realm: 17, age: 260, lifespan: 500 });

  // Added to the generated skills, so the differences between them remain.
  for (const skill of DISCIPLE_SKILL_LIST) master.skills[skill] += 250;
  MentorshipService.establish(youth.id, master.id);
  const bond = DaoPartnerRepository.addBond([master, partner], 'promotion');
  // The bond's children have different ages, 20 and 3, so that the family shows both a grown child
  // and a small one.
  addChild(bond, 20);
  addChild(bond, 3);
  equip(master);
  // Replaces the generated talents with one of each of four grades and a fifth slot left empty.
  master.talents = [
    { slot: 1, talentId: 'qinxiu_buchuo', grade: 'immortal' },
    { slot: 2, talentId: 'jianxin_tongming', grade: 'dao' },
    { slot: 3, talentId: 'wanfa_ronghui', grade: 'spirit' },
    { slot: 4, talentId: 'lingqi_qinhe', grade: 'refined' },
    { slot: 5, talentId: null, grade: null },
  ];
  DiscipleTrainingService.start(traveller.id, 'cultivation', 10);
  await passMonths(30);

  // Repeated after the months have passed, since time may have moved these values. The age of 7000
  // stays below the lifespan of 8000 given above.
  Object.assign(master, { realm: 49, cultivation: 100, age: 7000 });
  Object.assign(youth, { realm: 9, cultivation: 100 });
  // Counted from the present month, so the injury still has 20 months to run in the save. Set
  // before the wait of 30 months, it would have healed.
  restUntil(injured, GameTimeService.totalMonths + 20);
  // Reads the month of recovery from the injury, so it has to follow restUntil; both then end
  // together.
  Object.assign(injured, { pillToxicity: 100, pillToxicityRecoveryMonth: injured.injuredUntilMonth });
  // Comes last, so the member lives through the months before and is dead only in the finished
  // save.
  DiscipleRepository.markFallen(fallen.id, '执行「清剿黑风寨」时陨落');
}

bootHeadless();
await startLargeSect(ORDINARY_MEMBERS);
await startServices({ land: true });
// The shared cells are there only after the services have started with the land.
visitWorldMap(WorldMapCellData.shared!);
fillStores();
await addCast();
writeSample();
