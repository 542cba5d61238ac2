/*
 * Exports an empty painter table, so it paints no picture.
 */
import type { Draw } from '../families';

export const draw: Record<string, Draw> = {};
