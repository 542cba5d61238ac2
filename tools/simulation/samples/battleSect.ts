/*
 * Writes a save with a battle in progress: an army of the large sect, under a team formation,
 * attacks a neighbouring cell. The land must be loaded and revealed before a target can be chosen,
 * and the defenders are strengthened before the army is sent. The battle is then played for a few
 * days, and the sample is written from the state this leaves.
 */
import { ArrayPlateInstanceRepository } from '../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../../src/catalogs/instances/EquipmentInstanceRepository';
import { ARRAY_PLATE_CATALOG } from '../../../src/catalogs/recipes/ArrayPlateCatalog';
import { WEAPON_QIPU_CATALOG } from '../../../src/catalogs/recipes/WeaponQipuCatalog';
import { ACTIVE_SHENTONG_CATALOG } from '../../../src/catalogs/shentong/ShentongCatalog';
import { WorldExplorationCenter } from '../../../src/expansion/conquest/WorldExplorationCenter';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { MemberLoadoutService } from '../../../src/members/loadout/MemberLoadoutService';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import { bootHeadless, startServices } from '../../../src/testing/headless';
import { currentSave } from '../../../src/testing/saves';
import { revealLand } from '../../../src/testing/tasks/board';
import { fightForDays, idsOf, listFreeNeighbors, unwrap } from '../../../src/testing/teams';
import { startLargeSect, writeSample } from './largeSect';

const ARMY_SIZE = 40;
/**
 * Serves both as the lowest realm ceiling allowed in the army and as the realm its members are
 * given.
 */
const ARMY_REALM = 14;
/** Enough for the few defenders to hold out against the army. */
const DEFENDER_REALM = 22;
const BATTLE_DAYS = 4;

/**
 * Takes the first refined weapon in the catalog, then an art of the same weapon type, so that the
 * two fit together.
 */
function arm(member: DiscipleRecord): void {
  const { productId, weaponType } = WEAPON_QIPU_CATALOG.find(({ grade }) => grade === 'refined')!;
  MemberLoadoutService.changeWeaponSlot(member, EquipmentInstanceRepository.create(productId)!.instanceId);
  member.equippedActiveShentongId = ACTIVE_SHENTONG_CATALOG.find(art => art.weaponType === weaponType)!.id;
}

function raiseArmy(): DiscipleRecord[] {
  // The ceiling is checked because the realm is set directly: a member with a ceiling of 12 stays
  // at home. Fewer than 40 go if not enough qualify.
  const army = TaskDispatchService.listAvailableMembers()
    .filter(({ identity, realmCeiling }) => identity !== 'sect_master' && realmCeiling >= ARMY_REALM)
    .slice(0, ARMY_SIZE);
  for (const member of army) member.realm = ARMY_REALM;
  // Arms the even places, so a full army of 40 has 20 armed members and 20 who fight as they are.
  army.filter((_, index) => index % 2 === 0).forEach(arm);
  return army;
}

/** Starts the large sect with an army, under a formation, some days into the conquest of a neighbouring cell. */
async function startBattleSect(): Promise<void> {
  await startLargeSect();
  await startServices({ land: true });
  revealLand(1, 1);
  const [cell] = listFreeNeighbors();
  WorldExplorationCenter.complete(cell.id);
  for (const { disciple } of currentSave().world.localControllers[cell.id].members) {
    // The stored health is cleared along with the change of realm, so that no value from the
    // weaker realm is kept.
    Object.assign(disciple, { realm: DEFENDER_REALM, currentHp: null });
  }
  // The sect must own the plate before the dispatch names its formation; the option takes the
  // product's id, not that of the instance.
  const { productId } = ARRAY_PLATE_CATALOG.find(({ formationClass }) => formationClass === 'team')!;
  ArrayPlateInstanceRepository.create(productId);
  const options = { teamFormationTemplateId: productId };
  const task = unwrap(TaskDispatchService.dispatchWorldConquest(cell.id, idsOf(raiseArmy()), options));
  await fightForDays(task, BATTLE_DAYS);
}

// The game is booted before anything touches the sect, and the sample is written last.
bootHeadless();
await startBattleSect();
writeSample();
