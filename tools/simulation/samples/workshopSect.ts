import { GRADES } from '../../../src/base/Grade';
import { ScriptureRepository } from '../../../src/catalogs/scriptures/ScriptureRepository';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { listFacilities } from '../../../src/production/facilities';
import { canCraftGrade } from '../../../src/production/facility/craftingRules';
import type { Facility } from '../../../src/production/facility/Facility';
import { getSlotGrade, type WorkSlot } from '../../../src/production/facility/WorkSlot';
import { BuildingRepository } from '../../../src/sect/buildings/BuildingRepository';
import { bootHeadless } from '../../../src/testing/headless';
import {
  grantSlot,
  listAllRecipes,
  stockWorkshop,
  teachCraftGongfa,
} from '../../../src/testing/production/production';
import { getRecordAt, getSeats, TRAINING_GROUND_ID } from '../../../src/training/ground/seats';
import { TrainingGroundRepository } from '../../../src/training/ground/TrainingGroundRepository';
import { startLargeSect, writeSample } from './largeSect';

/** Nine slots are open at this level. */
const FACILITY_LEVEL = 4;
/** The levels of the slots that are built. */
const SLOT_LEVELS = [4, 3, 2, 2, 1, 1, 1];
const RECIPES_PER_GRADE = 5;
const TRAINEES = 7;

/** Chooses a free member for the slot, and the best recipe that the member can make there. */
function staff(facility: Facility, slot: WorkSlot): void {
  facility.selectSlot(slot.id);
  const member = facility
    .listAssignableDisciples()
    .find(each => each.identity !== 'sect_master' && each.skills[facility.description.craft.skill] >= 100)!;
  teachCraftGongfa(facility.kind, member);
  facility.selectDisciple(member.id);
  const recipe = facility
    .listRecipes()
    .filter(each => canCraftGrade(getSlotGrade(slot), each.grade) && facility.forecast(slot, each)!.qualified)
    .reduce((best, each) => (each.requirement > best.requirement ? each : best));
  facility.selectRecipe(recipe.id);
}

/** The last recipe of each grade is owned without its materials. */
function stock({ kind }: Facility): void {
  for (const grade of GRADES.slice(0, FACILITY_LEVEL + 1)) {
    const recipes = listAllRecipes(kind, grade);
    for (const recipe of recipes.slice(0, RECIPES_PER_GRADE)) stockWorkshop(kind, 6, recipe);
    ScriptureRepository.collect(recipes.at(-1)!.id, false);
  }
}

/** Slots 1 and 2 are busy, 3 is ready to start, 4 is being upgraded, 5 waits, 6 and 7 are idle and 8 is being built. */
function arrange(facility: Facility): void {
  BuildingRepository.setLevel(facility.description.buildingId, FACILITY_LEVEL);
  const { slots } = facility;
  const [continuous, busy, ready, upgrading, waiting] = SLOT_LEVELS.map((level, index) =>
    grantSlot(slots[index], level),
  );
  for (const slot of [ready, busy, continuous]) {
    staff(facility, slot);
    if (slot === busy) facility.startSelectedWork();
    if (slot === continuous) facility.setContinuous(true);
  }
  facility.startSlotUpgrade(upgrading.id);
  facility.startSlotConstruction(slots[SLOT_LEVELS.length].id);
  facility.selectSlot(waiting.id);
  facility.setContinuous(true);
  facility.selectSlot(continuous.id);
}

/** Some seats stay free, and no two members have come equally far. */
function seatTrainees(): void {
  BuildingRepository.setLevel(TRAINING_GROUND_ID, FACILITY_LEVEL);
  const members = DiscipleRepository.listLiving().filter(({ peak }) => peak === 'wu');
  for (const { id } of members.slice(0, TRAINEES)) TrainingGroundRepository.startTraining(id);
  [...getSeats()].forEach((rosterIndex, seat) => {
    const progress = { progressMonths: 10 - seat, gainedWudao: 20 - 3 * seat, automatic: seat % 2 === 1 };
    Object.assign(getRecordAt(rosterIndex), progress);
  });
}

/** Starts the large sect with slots in every state in each of its five workshops, and members in training. */
async function startWorkshopSect(): Promise<void> {
  await startLargeSect();
  listFacilities().forEach(stock);
  listFacilities().forEach(arrange);
  seatTrainees();
}

bootHeadless();
await startWorkshopSect();
writeSample();
