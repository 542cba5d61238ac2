/** What the map can be told before it starts. Scales are design units per pixel of the map. */
export interface MapSettings {
  /** The painted land; without it the land is drawn from the cells. */
  loadTileBaseMap: boolean;
  /** Opens with the whole map in view instead of at the sect's seat. */
  fitMapOnStart: boolean;
  fitPadding: number;
  initialScale: number;
  /** What the camera looks at while no seat is known. */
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
  /** Rings of cells around the sect's seat that a new game knows. */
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
