import { DynamicCellLayer } from './layers/DynamicCellLayer';
import { FilterCellLayer } from './layers/FilterCellLayer';
import { FogOfWarLayer } from './layers/FogOfWarLayer';
import { ForceBorderLayer } from './layers/ForceBorderLayer';
import { ForceNameLabelLayer } from './layers/ForceNameLabelLayer';
import { GeneratedBaseMapLayer } from './layers/GeneratedBaseMapLayer';
import { MapEdgeLayer } from './layers/MapEdgeLayer';
import { PlayerBorderLayer } from './layers/PlayerBorderLayer';
import { PlayerTerritoryTintLayer } from './layers/PlayerTerritoryTintLayer';
import { SelectedCellLayer } from './layers/SelectedCellLayer';
import { TileLayer } from './layers/TileLayer';
import { ForceHeadquartersMarkerLayer } from './markers/ForceHeadquartersMarkerLayer';
import { OreResourceMarkerLayer } from './markers/OreResourceMarkerLayer';
import { PlayerSectMarkerLayer } from './markers/PlayerSectMarkerLayer';
import { SecondaryStrongholdMarkerLayer } from './markers/SecondaryStrongholdMarkerLayer';
import { WorldCaveMarkerLayer } from './markers/WorldCaveMarkerLayer';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/** Every layer of the map, bottom first. They are created and drawn in this order. */
export function createMapLayers(map: WorldMapTilePreview) {
  return {
    baseMap: new GeneratedBaseMapLayer(map),
    tiles: new TileLayer(map),
    cells: new DynamicCellLayer(map),
    filter: new FilterCellLayer(map),
    playerTint: new PlayerTerritoryTintLayer(map),
    forceBorders: new ForceBorderLayer(map),
    edge: new MapEdgeLayer(map),
    fog: new FogOfWarLayer(map),
    playerBorder: new PlayerBorderLayer(map),
    resources: new OreResourceMarkerLayer(map),
    strongholds: new SecondaryStrongholdMarkerLayer(map),
    headquarters: new ForceHeadquartersMarkerLayer(map),
    playerSect: new PlayerSectMarkerLayer(map),
    cave: new WorldCaveMarkerLayer(map),
    forceNames: new ForceNameLabelLayer(map),
    selectedCell: new SelectedCellLayer(map),
  };
}

export type MapLayers = ReturnType<typeof createMapLayers>;
