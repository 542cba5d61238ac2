import { XIAN_GONGFA_CATALOG } from '../catalogs/gongfa/GongfaCatalog';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { addRecruit, createTestMember } from './members';

/**
 * Recruits a healthy, long-lived adult without talents, whose technique sets no ceiling.
 * In a new game the cultivation speed is 100 + 56 (root) + 25 (insight), plus the policy's bonus.
 */
export function addCultivator(fields: Partial<DiscipleRecord> = {}): DiscipleRecord {
  // An even seed generates a man.
  const seed =
    1000 + 2 * DiscipleRepository.getRuntimeRosterView().length + (fields.gender === 'female' ? 1 : 0);
  const { talents, skills, boneRoot, insight, daoHeart } = createTestMember();
  return Object.assign(addRecruit({ seed, spiritRootId: 'fire' }), {
    talents,
    talentBonuses: {},
    skills,
    boneRoot,
    insight,
    daoHeart,
    age: 20,
    lifespan: 5000,
    loyalty: 100,
    realmCeiling: 45,
    currentGongfaId: XIAN_GONGFA_CATALOG.find(({ attribute }) => attribute === 'fire')!.id,
    pendingGongfaId: null,
    gongfaSwitchMonthsLeft: 0,
    ...fields,
  });
}
