/*
 * Supplies plain, predictable people and sects, so that a test states only the values it depends
 * on. A single member is generated from a fixed seed and then levelled, without joining a sect. A
 * whole sect replaces the current save first, and its recruits are then built and added through
 * the repository, so whatever game was in charge before is gone.
 */
import { createInitialEquipmentInstanceState } from '../catalogs/instances/EquipmentInstanceTypes';
import { createInitialGameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import type { DiscipleRecord, DiscipleSkill } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { TALENT_SLOT_NUMBERS } from '../members/DiscipleTypes';
import { generateDisciple } from '../members/generation/DiscipleGenerator';
import { createTestSetup } from './createTestSetup';

/**
 * Skills may be given in part, unlike in the record itself, where the object is complete.
 */
interface TestMemberFields extends Omit<Partial<DiscipleRecord>, 'skills'> {
  skills?: Partial<Record<DiscipleSkill, number>>;
}

/** A person without talents, technique and belongings, all attributes at 50, changed as a test wants it. */
export function createTestMember({ skills, ...fields }: TestMemberFields = {}): DiscipleRecord {
  const member = generateDisciple({ seed: 1, name: '陆青', spiritRootId: 'fire' });
  const talents = TALENT_SLOT_NUMBERS.map(slot => ({ slot, talentId: null, grade: null }));
  const attributes = { boneRoot: 50, insight: 50, fortune: 50, daoHeart: 50, divineSense: 50, prestige: 50 };
  for (const skill of Object.keys(member.skills) as DiscipleSkill[]) member.skills[skill] = 50;
  // Later entries win: the given fields replace the defaults, and the given skills are merged one
  // by one. With { skills: { wudao: 80 } } wudao is 80 and the others stay at 50.
  return Object.assign(member, {
    talents,
    ...attributes,
    currentGongfaId: null,
    ...fields,
    skills: { ...member.skills, ...skills },
  });
}

/**
 * Puts a new game in charge whose sect has empty stores, and so many fire-rooted disciples besides its founders;
 * returns these.
 */
export function foundTestSect(discipleCount = 0): DiscipleRecord[] {
  const save = createInitialGameSave(createTestSetup(), 'slot_1');
  save.warehouse = { items: {} };
  save.equipmentInstances = createInitialEquipmentInstanceState();
  GameSaveService.replaceCurrentSave(save);
  // Seeds count up from 100, so the same number of disciples gives the same entries each time.
  return Array.from({ length: discipleCount }, (_, index) => {
    const entry = { seed: 100 + index, spiritRootId: 'fire', age: 16 };
    const member = DiscipleRepository.buildRecruitedMember(entry);
    DiscipleRepository.addRecruitedMember(member);
    save.shanmen.recruits.push(entry);
    return member;
  });
}
