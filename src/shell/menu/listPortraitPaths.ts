import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getDisciplePortraitStage } from '../../members/DiscipleTypes';
import { DISCIPLE_PORTRAIT_SET_IDS } from '../../members/generation/DisciplePortraits';

const FOLDER = 'textures/common/member_portraits';

/** The faces that the loaded game will show first: everybody alive, and whoever may knock at the gate. */
export function listPortraitPaths(): string[] {
  const paths = new Set<string>();
  for (const member of DiscipleRepository.listLiving()) {
    const stage = getDisciplePortraitStage(member);
    const { gender, portraitSetId } = member;
    if (stage && gender && portraitSetId) paths.add(`${FOLDER}/${gender}/${portraitSetId}/${stage}`);
  }
  for (const gender of ['male', 'female'] as const) {
    for (const set of DISCIPLE_PORTRAIT_SET_IDS[gender]) paths.add(`${FOLDER}/${gender}/${set}/teen`);
  }
  return [...paths];
}
