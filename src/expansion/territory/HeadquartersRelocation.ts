/*
 * Defines the record of the headquarters' move that the world state keeps, and how it is read back
 * from a save. A stored move that lacks what is needed to finish it is dropped as a whole;
 * otherwise it is rebuilt field by field with cleaned values.
 */
import { readText } from '../../base/fields';
import type { MapPoint } from '../../base/MapPoint';
import { clamp, toWholeNumber } from '../../base/rounding';
import { each, numbers, shape } from '../../base/shapes';
import type { WorldFields } from '../../world/WorldFields';

export interface HeadquartersRelocation {
  fromCellId: string;
  fromName: string;
  targetCellId: string;
  targetName: string;
  targetMapPoint: MapPoint;
  targetAura: number;
  startedAtMonth: number;
  completesAtMonth: number;
  costLingShi: number;
}

declare module '../../world/WorldState' {
  interface WorldState {
    headquartersRelocation?: HeadquartersRelocation;
  }
}

/**
 * Both cell ids must hold more than blanks, and the point and the figures must be numbers. The two
 * names aren't tested, because readRelocation has substitutes for them.
 */
const canContinue = shape<HeadquartersRelocation>(
  each(text => readText(text, '').trim() !== '', 'fromCellId', 'targetCellId'),
  each(shape<MapPoint>(numbers('x', 'y')), 'targetMapPoint'),
  numbers('targetAura', 'startedAtMonth', 'completesAtMonth', 'costLingShi'),
);

function readRelocation(move: unknown): HeadquartersRelocation | undefined {
  if (!canContinue(move)) return undefined;
  const startedAtMonth = toWholeNumber(move.startedAtMonth);
  // Aura is rounded and then held between 1 and 100, so 140.6 becomes 100. Blank names become 旧驻地
  // and 新驻地.
  return {
    fromCellId: move.fromCellId.trim(),
    fromName: readText(move.fromName, '').trim() || '旧驻地',
    targetCellId: move.targetCellId.trim(),
    targetName: readText(move.targetName, '').trim() || '新驻地',
    targetMapPoint: { x: move.targetMapPoint.x, y: move.targetMapPoint.y },
    targetAura: clamp(Math.round(move.targetAura), 1, 100),
    startedAtMonth,
    completesAtMonth: toWholeNumber(move.completesAtMonth, startedAtMonth),
    costLingShi: toWholeNumber(move.costLingShi),
  };
}

export const headquartersRelocationFields = {
  headquartersRelocation: { read: readRelocation },
} satisfies Partial<WorldFields>;
