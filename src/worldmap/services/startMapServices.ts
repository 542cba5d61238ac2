/*
 * Hands the map's cells to eight world services, one after another in the order of the list,
 * through the `ensureStarted` method that they share. Nothing is returned or kept here.
 */
import { callGuarded } from '../../base/guard';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { PlayerBranchSectService } from '../../expansion/autonomy/PlayerBranchSectService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { PlayerHeadquartersService } from '../../expansion/territory/PlayerHeadquartersService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';

/** Starts the services that the map shows. The hub starts them too, but in a new game before the sect has a seat. */
export function startMapServices(cells: WorldMapCellData): void {
  // To start another service with the map, add it here. It needs a `name` and an `ensureStarted`
  // that accepts the cells and tolerates a repeated call, since the hub calls it too.
  for (const service of [
    WorldCaveIncidentService,
    WorldNpcWarfareService,
    WorldBeastTideService,
    WorldSecretRealmService,
    WorldFixedFormationService,
    WorldTerritoryBuildingService,
    PlayerBranchSectService,
    PlayerHeadquartersService,
  ]) {
    // The arrow function delays the start until `callGuarded` runs it, so the call happens inside
    // the guard.
    callGuarded(service.name, () => service.ensureStarted(cells), undefined);
  }
}
