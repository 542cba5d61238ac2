/*
 * Joins the field groups of the features into the one table that describes the saved world, and
 * builds a new game's world from it. Each entry says how a stored value is read and, for required
 * fields, what a new game starts with. The `WorldFields` type makes the compiler reject the table
 * when a declared field has no entry. Should two groups share a key, the later spread wins.
 */
import { omitUndefined, readNumber } from '../base/fields';
import { SaveSection } from '../core/save/SaveSection';
import { forceEvolutionFields } from '../diplomacy/evolution/ForceEvolutionRecord';
import { diplomacyFields } from '../diplomacy/ForceRelationRecord';
import { warFields, warScheduleFields } from '../diplomacy/NpcWarRecord';
import { auctionFields } from '../events/auction/readAuctions';
import { beastTideFields } from '../events/beast_tides/WorldBeastTideState';
import { caveFields } from '../events/caves/CaveIncident';
import { secretRealmFields } from '../events/secret_realms/readSecretRealms';
import { spotMarketFields } from '../events/trade/SpotMarketState';
import { conquestFields } from '../expansion/conquest/ConquestFields';
import { forceDefenseFields } from '../expansion/conquest/ForceDefenseDeployment';
import { forceRuntimeFields } from '../expansion/conquest/ForceRuntimeState';
import { fixedFormationFields } from '../expansion/formations/readFixedFormations';
import { headquartersRelocationFields } from '../expansion/territory/HeadquartersRelocation';
import { territoryBuildingFields } from '../expansion/territory/readTerritoryBuildings';
import { territoryIncomeFields } from '../sect/economy/TerritoryIncomeFields';
import { taskObjectiveFields } from '../tasks/TaskObjectiveRecord';
import { localControllerFields } from './controllers/WorldLocalController';
import { npcGroupFields } from './groups/WorldNpcGroup';
import { landFields } from './LandFields';
import { forceRosterFields } from './rosters/ForceRosterMember';
import type { WorldFields } from './WorldFields';
import { WORLD_RESOURCE_GENERATION_VERSION, WORLD_RESOURCE_SEED, type WorldState } from './WorldState';

/** In the order in which a new game stores them. */
export const WORLD_FIELDS: WorldFields = {
  ...landFields,
  ...fixedFormationFields,
  ...territoryBuildingFields,
  ...conquestFields,
  ...localControllerFields,
  ...diplomacyFields,
  ...forceDefenseFields,
  ...forceRuntimeFields,
  ...forceEvolutionFields,
  ...warFields,
  ...beastTideFields,
  ...warScheduleFields,
  resourceSeed: { start: WORLD_RESOURCE_SEED, read: () => WORLD_RESOURCE_SEED },
  resourceGenerationVersion: {
    start: WORLD_RESOURCE_GENERATION_VERSION,
    // Raises an old or missing version to the current one but never lowers a newer one: with 3 as
    // current, a stored 2 becomes 3 and a stored 5 stays 5.
    read: stored => Math.max(readNumber(stored, 0), WORLD_RESOURCE_GENERATION_VERSION),
  },
  ...caveFields,
  ...npcGroupFields,
  ...forceRosterFields,
  ...taskObjectiveFields,
  ...headquartersRelocationFields,
  ...territoryIncomeFields,
  ...spotMarketFields,
  ...auctionFields,
  ...secretRealmFields,
};

/**
 * Takes only the start values from the table. Optional fields have none, so they come out
 * undefined and are left out of the new world. The deep clone matters because the starts are
 * shared module values: without it, a cell id pushed into one game's list would also appear in the
 * next new game.
 */
function createWorld(): WorldState {
  const starts = Object.entries(WORLD_FIELDS).map(([field, { start }]) => [field, start]);
  return structuredClone(omitUndefined(Object.fromEntries(starts)));
}

/**
 * Merges the section into the save's type, so that `save.world` is typed wherever a `GameSave` is
 * used. It has no effect at run time.
 */
declare module '../core/save/GameSave' {
  interface GameSave {
    world: WorldState;
  }
}

/** Services read this section straight from the record, so the migration repairs it while the game loads. */
export const worldSection: SaveSection<'world', WorldState> = new SaveSection({
  key: 'world',
  create: createWorld,
});
