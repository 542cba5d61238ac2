// Not built yet: the children born in the sect; until then there are none.
import type { Grade } from '../../base/Grade';
import type { DiscipleRecord } from '../../members/DiscipleRecord';

export class SectOffspringService {
  static ensureStarted(): void {}

  static isChild(_id: string): boolean {
    return false;
  }

  /** A child that has not joined the roster yet, seen as a member. */
  static getChildById(_id: string): DiscipleRecord | null {
    return null;
  }

  static listChildren(): DiscipleRecord[] {
    return [];
  }

  /** The renamed child, or null when the name was refused. */
  static renameChild(_id: string, _name: string): DiscipleRecord | null {
    return null;
  }

  /** Says whether the slot held a talent of that grade and now holds this one. */
  static reshapeChildTalent(_id: string, _slot: number, _talentId: string, _grade: Grade): boolean {
    return false;
  }
}
