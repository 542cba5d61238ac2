/*
 * Lists the roles that each category offers and tests members against a chosen one. A role is a
 * plain string that travels from the menu through the roster to `hasRole`, so its wording must be
 * the same at both ends. Offices and ranks are matched through `getEffectivePosition`, which the
 * member filter uses as well, so that both agree on a member's position.
 */
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_IDENTITY_NAMES, SECT_PEAK_NAMES, type SectPeakId } from '../../members/DiscipleTypes';
import type { MemberCategory } from '../../members/MemberCategories';

/** A role narrows a category. Except for this one, its id is also its label. */
export const ALL_ROLES = 'all';
export const CHILDREN_ROLE = '子嗣';
const TRAVELLING_ROLE = '历练中';

/** 太上长老 comes before 长老, because positions are matched by their ending. */
const OFFICES = ['太上长老', '宗主', '圣子', '峰主', '长老', '执事'];
export const DISCIPLE_RANKS = ['真传弟子', '内门弟子', '外门弟子'];
const POSITIONS = [...OFFICES, ...DISCIPLE_RANKS];

/**
 * Sets the order of the peaks in the disciple menu.
 */
const PEAKS: readonly SectPeakId[] = ['dan', 'qi', 'wu', 'zhen', 'main', 'fu'];
const getPeakRole = (peak: SectPeakId) => `${SECT_PEAK_NAMES[peak]}弟子`;

export function listRoleOptions(category: MemberCategory): { id: string; label: string }[] {
  const menu = (allLabel: string, roles: string[]) => [
    { id: ALL_ROLES, label: allLabel },
    ...roles.map(role => ({ id: role, label: role })),
  ];
  switch (category) {
    case 'starred':
      return menu('全部关注', POSITIONS);
    case 'high_level':
      return menu('全部高层', [TRAVELLING_ROLE, ...OFFICES]);
    case 'disciple':
      return menu('现役弟子', [TRAVELLING_ROLE, ...PEAKS.map(getPeakRole), CHILDREN_ROLE]);
    case 'fallen':
      return [];
  }
}

/** The office or rank by which a member is filtered. */
export function getEffectivePosition({ position, identity }: DiscipleRecord): string | null {
  // The title wins over the identity: 器峰长老 ends in 长老 and counts as that, even for an outer
  // disciple. A missing or unknown title falls back to the name of the identity, and null remains
  // if that is not listed either.
  const title = position?.trim() ?? '';
  return (
    POSITIONS.find(each => title.endsWith(each)) ??
    POSITIONS.find(each => each === DISCIPLE_IDENTITY_NAMES[identity]) ??
    null
  );
}

export function hasRole(member: DiscipleRecord, role: string): boolean {
  // The children's role needs no test, because `RosterView` has already taken its list from the
  // offspring service.
  if (role === ALL_ROLES || role === CHILDREN_ROLE) return true;
  if (role === TRAVELLING_ROLE) return DiscipleTrainingService.getJourney(member.id) !== null;
  return role === getPeakRole(member.peak) || role === getEffectivePosition(member);
}
