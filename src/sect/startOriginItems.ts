/**
 * Builds a table of item lists at load, keyed by origin. `each` gives the ids of one list a common
 * count, and an origin may join several such lists. An origin without items has an empty list,
 * while a key that isn't in the table gives undefined.
 */
interface ItemReward {
  itemId: string;
  count: number;
}

const COMMON_HERBS = [
  'hemostatic_grass',
  'clear_heart_grass',
  'detox_grass',
  'tranquil_flower',
  'mountain_ginseng',
  'water_heart_grass',
  'desert_thorn_grass',
  'bitter_cold_grass',
];
const COMMON_ORES = ['iron_ore', 'copper_ore', 'tin_ore', 'lead_ore', 'zinc_ore', 'quartz_ore'];

/**
 * Makes a separate reward per id: `each(COMMON_ORES, 80)` gives six rewards of 80, not 80 ores in
 * total.
 */
function each(itemIds: readonly string[], count: number): ItemReward[] {
  return itemIds.map(itemId => ({ itemId, count }));
}

/** What a new sect owns, by the origin that was chosen at its founding. */
export const START_ORIGIN_ITEM_REWARDS: Readonly<Record<string, readonly ItemReward[]>> = {
  fallen_legacy: [],
  mortal_foundation: each(COMMON_HERBS, 120),
  ancient_site: [...each(COMMON_HERBS, 60), ...each(COMMON_ORES, 80)],
  hidden_sect: each(
    [
      'talisman_refined_guard',
      'talisman_refined_speed',
      'talisman_refined_blink',
      'talisman_refined_explore',
      'talisman_refined_formation_break',
    ],
    1,
  ),
  ore_sect: each(COMMON_ORES, 160),
  frontier: each(
    ['pill_xuduan', 'talisman_refined_guard', 'talisman_refined_speed', 'talisman_refined_explore'],
    1,
  ),
};
