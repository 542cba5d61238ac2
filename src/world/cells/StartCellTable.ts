/** The possible start cells of a new sect: six for each founding pursuit. */
export const FIXED_PURSUIT_START_CELL_IDS: Readonly<Record<string, readonly string[]>> = Object.freeze({
  alchemy: startCells(916, 4051, 1295, 4053, 3764, 1201),
  crafting: startCells(1201, 3764, 594, 1295, 916, 4051),
  path_talisman: startCells(3958, 916, 4053, 1201, 3764, 1295),
  demon_slaying: startCells(3866, 1201, 3869, 1295, 1013, 4049),
  path_formation: startCells(3958, 1013, 594, 4053, 1289, 3764),
  recruitment: startCells(3866, 916, 3870, 1295, 4049, 1201),
});

/**
 * Must stay a function declaration: the table above calls it while the module loads, which only
 * hoisting allows.
 */
function startCells(...indexes: number[]): readonly string[] {
  return Object.freeze(indexes.map(index => `qorvin_cell_${index}`));
}

/**
 * Returns null for a pursuit without a list. `Object.hasOwn` keeps inherited keys such as
 * `toString` from passing as pursuits.
 */
export function getFixedPursuitStartCellIds(pursuit: string): readonly string[] | null {
  return Object.hasOwn(FIXED_PURSUIT_START_CELL_IDS, pursuit) ? FIXED_PURSUIT_START_CELL_IDS[pursuit]! : null;
}
