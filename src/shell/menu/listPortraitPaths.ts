import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  DISCIPLE_PORTRAIT_SET_IDS,
  getPortraitPath,
  getPortraitSetPath,
} from '../../members/generation/DisciplePortraits';

/** The portraits to preload for the loaded game: all living members, and those that a gate candidate may have. */
export function listPortraitPaths(): string[] {
  const paths = new Set(DiscipleRepository.listLiving().flatMap(member => getPortraitPath(member) ?? []));
  for (const gender of ['male', 'female'] as const) {
    for (const set of DISCIPLE_PORTRAIT_SET_IDS[gender]) paths.add(getPortraitSetPath(gender, set, 'teen'));
  }
  return [...paths];
}
