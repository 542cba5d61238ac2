/**
 * How far the game moves each frame of a tribulation, to the right and up. The frames are painted moved the other
 * way, so that what they show stays where it is.
 */
export const tribulationShifts: Record<
  'success' | 'failure',
  Record<number, readonly [right: number, up: number]>
> = {
  success: {
    1: [2, 26],
    2: [-3, 24],
    3: [-4, 23],
    4: [0, 24],
    5: [1, 24],
    6: [3, 22],
    7: [4, 5],
    8: [-1, 1],
    9: [-1, 0],
    10: [0, 0],
    11: [0, 0],
    12: [-5, 4],
    13: [-3, -2],
    14: [-3, -8],
    15: [0, 0],
    16: [0, -16],
    17: [0, -17],
    18: [1, -19],
    19: [-4, -48],
    20: [-8, -44],
    21: [-5, -42],
    22: [-2, -44],
    23: [0, -44],
    24: [2, -43],
  },
  failure: {
    15: [0, 48],
    16: [2, 50],
    17: [2, 54],
    18: [0, 58],
    19: [-1, 62],
    20: [-1, 68],
    21: [1, 74],
    22: [2, 80],
    23: [2, 88],
    24: [1, 90],
  },
};
