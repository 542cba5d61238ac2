import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getPortraitPath } from '../../members/generation/DisciplePortraits';
import { buildCandidatePreview } from '../../sect/gate/CandidateRules';
import { shanmenSection } from '../../sect/gate/ShanmenSection';

/** More would take up the time that the loading screen has for the map. The others load when they are first shown. */
const MOST_PORTRAITS = 72;

/** The portraits to preload for the loaded game: those of the candidates at the gate and of the living members. */
export function listPortraitPaths(): string[] {
  const candidates = shanmenSection.state.candidates.map(buildCandidatePreview);
  const people = [...candidates, ...DiscipleRepository.listLiving()];
  return [...new Set(people.flatMap(person => getPortraitPath(person) ?? []))].slice(0, MOST_PORTRAITS);
}
