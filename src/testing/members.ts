import { createInitialEquipmentInstanceState } from '../catalogs/instances/EquipmentInstanceSection';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { type DiscipleSkill, TALENT_SLOT_NUMBERS } from '../members/DiscipleTypes';
import { generateDisciple } from '../members/generation/DiscipleGenerator';
import type { RecruitEntry } from '../sect/gate/RecruitEntry';
import { currentSave, loadNewSave } from './saves';

interface TestMemberFields extends Omit<Partial<DiscipleRecord>, 'skills'> {
  skills?: Partial<Record<DiscipleSkill, number>>;
}

/** A member outside any roster, with no talents, technique or equipment and every attribute at 50. */
export function createTestMember({ skills, ...fields }: TestMemberFields = {}): DiscipleRecord {
  const member = generateDisciple({ seed: 1, name: '陆青', spiritRootId: 'fire' });
  const talents = TALENT_SLOT_NUMBERS.map(slot => ({ slot, talentId: null, grade: null }));
  const attributes = { boneRoot: 50, insight: 50, fortune: 50, daoHeart: 50, divineSense: 50, prestige: 50 };
  for (const skill of Object.keys(member.skills) as DiscipleSkill[]) member.skills[skill] = 50;
  return Object.assign(member, {
    talents,
    ...attributes,
    currentGongfaId: null,
    ...fields,
    skills: { ...member.skills, ...skills },
  });
}

/** Adds a recruit as the sect gate does: the member, and the entry from which a reload rebuilds it. */
export function addRecruit(fields: Partial<RecruitEntry> & { seed: number }): DiscipleRecord {
  const entry = { spiritRootId: 'metal_wood_water', age: 16, ...fields };
  const member = DiscipleRepository.buildRecruitedMember(entry);
  DiscipleRepository.addRecruitedMember(member);
  currentSave().shanmen.recruits.push(entry);
  return member;
}

/** Loads a new save with an empty warehouse and no weapons, adds fire-rooted recruits and returns them. */
export function loadBareSect(recruitCount = 0): DiscipleRecord[] {
  loadNewSave({
    edit: save => {
      save.warehouse = { items: {} };
      save.equipmentInstances = createInitialEquipmentInstanceState();
    },
  });
  return Array.from({ length: recruitCount }, (_, i) => addRecruit({ seed: 100 + i, spiritRootId: 'fire' }));
}
