import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { WORLD_RESOURCES } from '../../../world/resources/WorldResourceTable';
import { TERRAIN_NAMES, type TerrainCategory } from '../../../world/terrain/TerrainCategory';

const NAMED_TERRAINS = 2;

const findLandResource = (itemId: string) =>
  [...WORLD_RESOURCES.herb, ...WORLD_RESOURCES.ore].find(({ id }) => id === itemId);

/** The lands that are richest in a herb or an ore, such as "平原、丘陵". The rarest come only from the most dangerous. */
export function describeMaterialSource(itemId: string): string {
  const resource = findLandResource(itemId);
  if (!resource) return getItemDefinition(itemId)?.grade === 'immortal' ? '禁区' : '凶地';
  return (Object.entries(resource.weights) as [TerrainCategory, number][])
    .sort(([, a], [, b]) => b - a)
    .slice(0, NAMED_TERRAINS)
    .map(([terrain]) => TERRAIN_NAMES[terrain])
    .join('、');
}

/** Stands under materials that are short and show their sources. No cell yields the rarest every month. */
export function getSourceHint(shortItemIds: readonly string[]): string {
  const rareIds = shortItemIds.filter(id => !findLandResource(id));
  if (rareIds.length === 0) return '产地可在世界地图的图鉴中寻踪，占下后每月入库';
  if (rareIds.length === shortItemIds.length) return '占下这类险地后，每月有小概率寻得';
  const places = [...new Set(rareIds.map(describeMaterialSource))].join('、');
  // Just fits on one line, since a second would be cut on a phone.
  return `占下每月入库，${places}偶得`;
}
