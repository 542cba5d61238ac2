import { SectOffspringService } from '../growth/kinship/SectOffspringService';
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';

/** A member of the sect, the fallen included, or a child that has yet to join it. */
export function findPerson(id: string): DiscipleRecord | null {
  return DiscipleRepository.getById(id) ?? SectOffspringService.getChildById(id);
}
