/** Options to set before the map starts. Scales are design units per map pixel. */
export interface MapSettings {
  /** Whether to load the painted map. Without it, the map is drawn from the cells. */
  loadTileBaseMap: boolean;
  /** Opens with the whole map in view instead of at the headquarters. */
  fitMapOnStart: boolean;
  fitPadding: number;
  initialScale: number;
  /** The camera's centre while there is no headquarters. */
  initialCenterX: number;
  initialCenterY: number;
  minScale: number;
  maxScale: number;

  /** Rings of tiles around those in view. */
  preloadPadding: number;
  /** Loaded tiles kept out of view; a negative number keeps all. */
  maxCachedTiles: number;
  maxConcurrentTileLoads: number;
  loadAllTilesForTest: boolean;
  /** Detailed tiles come at the first scale and go at the second, so that they don't flicker in between. */
  detailTilesEnterScale: number;
  detailTilesExitScale: number;

  showTerrainOnStart: boolean;
  debugDynamicCells: boolean;

  enableOpeningFlyToStart: boolean;
  openingOverviewHold: number;
  openingFlyDuration: number;
  openingOverviewPadding: number;
  /** 0 lands at `initialScale`. */
  openingTargetScale: number;
  openingTargetTilePreloadRadius: number;

  playerSectMarkerCellRatio: number;
  playerSectMarkerVisualBoundsRatio: number;

  enableFogOfWar: boolean;
  /** The number of cell rings revealed around the headquarters in a new game. */
  initialRevealRadius: number;
  fogEdgeRadius: number;
  scoutedRadiusBonus: number;
}

export const DEFAULT_MAP_SETTINGS: Readonly<MapSettings> = Object.freeze({
  loadTileBaseMap: true,
  fitMapOnStart: false,
  fitPadding: 0.95,
  initialScale: 0.85,
  initialCenterX: 15998,
  initialCenterY: 2205,
  minScale: 0.03,
  maxScale: 2,

  preloadPadding: 0,
  maxCachedTiles: 24,
  maxConcurrentTileLoads: 3,
  loadAllTilesForTest: false,
  detailTilesEnterScale: 0.58,
  detailTilesExitScale: 0.5,

  showTerrainOnStart: true,
  debugDynamicCells: false,

  enableOpeningFlyToStart: true,
  openingOverviewHold: 0.55,
  openingFlyDuration: 2.4,
  openingOverviewPadding: 0.9,
  openingTargetScale: 0,
  openingTargetTilePreloadRadius: 1,

  playerSectMarkerCellRatio: 0.9,
  playerSectMarkerVisualBoundsRatio: 0.98,

  enableFogOfWar: true,
  initialRevealRadius: 2,
  fogEdgeRadius: 1,
  scoutedRadiusBonus: 2,
});
