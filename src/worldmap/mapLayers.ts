/*
 * Builds the complete set of map layers and decides in which order they are asked for a tap. One
 * object literal fixes creation, drawing and the type of the set, while the tap order is derived
 * from it with a few markers moved to the front. A layer added to the literal thus becomes
 * tappable without further work, at a rank that follows from its place.
 */
import { DynamicCellLayer } from './layers/DynamicCellLayer';
import { FilterCellLayer } from './layers/FilterCellLayer';
import { FogOfWarLayer } from './layers/FogOfWarLayer';
import { ForceBorderLayer } from './layers/ForceBorderLayer';
import { ForceNameLabelLayer } from './layers/ForceNameLabelLayer';
import { GeneratedBaseMapLayer } from './layers/GeneratedBaseMapLayer';
import { KnownLandLayer } from './layers/KnownLandLayer';
import { MapEdgeLayer } from './layers/MapEdgeLayer';
import { PlayerBorderLayer } from './layers/PlayerBorderLayer';
import { PlayerTerritoryTintLayer } from './layers/PlayerTerritoryTintLayer';
import { SelectedCellLayer } from './layers/SelectedCellLayer';
import { TileLayer } from './layers/TileLayer';
import type { MapLayer } from './MapLayer';
import { CaveStatusLayer } from './markers/CaveStatusLayer';
import { FixedFormationEffectLayer } from './markers/FixedFormationEffectLayer';
import { ForceHeadquartersMarkerLayer } from './markers/ForceHeadquartersMarkerLayer';
import { OreResourceMarkerLayer } from './markers/OreResourceMarkerLayer';
import { PlayerSectMarkerLayer } from './markers/PlayerSectMarkerLayer';
import { SecondaryStrongholdMarkerLayer } from './markers/SecondaryStrongholdMarkerLayer';
import { TerritoryBuildingMarkerLayer } from './markers/TerritoryBuildingMarkerLayer';
import { WorldCaveMarkerLayer } from './markers/WorldCaveMarkerLayer';
import { WorldSecretRealmMapLayer } from './markers/WorldSecretRealmMapLayer';
import { TravellerLayer } from './travellers/TravellerLayer';
import { TravelRouteLayer } from './travellers/TravelRouteLayer';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/** Every layer of the map, bottom first. They are created and drawn in this order. */
export function createMapLayers(map: WorldMapTilePreview) {
  // The object exists only once every constructor has returned, so a layer can look up its
  // neighbours in create or later, but not while it is constructed. The place of an entry matters:
  // those before the fog are drawn beneath it, those after it on top. The secret realms have two
  // entries of one class, so that their gates lie low and their names above everything else.
  return {
    baseMap: new GeneratedBaseMapLayer(map),
    tiles: new TileLayer(map),
    cells: new DynamicCellLayer(map),
    filter: new FilterCellLayer(map),
    playerTint: new PlayerTerritoryTintLayer(map),
    forceBorders: new ForceBorderLayer(map),
    edge: new MapEdgeLayer(map),
    fog: new FogOfWarLayer(map),
    knownLand: new KnownLandLayer(map),
    playerBorder: new PlayerBorderLayer(map),
    routes: new TravelRouteLayer(map),
    resources: new OreResourceMarkerLayer(map),
    formationEffects: new FixedFormationEffectLayer(map),
    buildings: new TerritoryBuildingMarkerLayer(map),
    strongholds: new SecondaryStrongholdMarkerLayer(map),
    headquarters: new ForceHeadquartersMarkerLayer(map),
    playerSect: new PlayerSectMarkerLayer(map),
    cave: new WorldCaveMarkerLayer(map),
    secretRealms: new WorldSecretRealmMapLayer(map, 'gates'),
    selectedCell: new SelectedCellLayer(map),
    forceNames: new ForceNameLabelLayer(map),
    travellers: new TravellerLayer(map),
    caveStatus: new CaveStatusLayer(map),
    realmNames: new WorldSecretRealmMapLayer(map, 'names'),
  };
}

/**
 * Derived from the literal, so each key keeps the exact class of its layer.
 */
export type MapLayers = ReturnType<typeof createMapLayers>;

/** The order in which layers are asked for a tap. Small markers come before the large pictures that they stand on. */
export function listLayersInTapOrder(layers: MapLayers): MapLayer[] {
  const { realmNames, travellers, secretRealms, cave, buildings, strongholds, playerSect, headquarters } =
    layers;
  // Where pictures overlap, the earlier entry is asked first: a building before a stronghold, and
  // both before the headquarters.
  const first = [
    realmNames,
    travellers,
    secretRealms,
    cave,
    buildings,
    strongholds,
    playerSect,
    headquarters,
  ];
  // A set keeps the first position of a duplicate, so the eight layers above stay in front. The
  // others follow from the top down, beginning with caveStatus and forceNames and ending with
  // baseMap.
  return [...new Set<MapLayer>([...first, ...Object.values(layers).reverse()])];
}
