import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { MemberCategory } from '../../members/MemberCategories';
import {
  countMemberFilterCriteria,
  createEmptyMemberFilterState,
  matchesMemberFilter,
  sortMembers,
} from '../filter/MemberFilterState';
import { ALL_ROLES, CHILDREN_ROLE, getEffectivePosition, hasRole } from './memberRoles';

/** Every member is in exactly one of these. */
const HOME_CATEGORIES: readonly MemberCategory[] = ['high_level', 'disciple', 'fallen'];

/** Which members the screen lists, and in which order: the category, its role and the filter. */
export class RosterView {
  category: MemberCategory = 'starred';
  filter = createEmptyMemberFilterState();
  readonly roles: Record<MemberCategory, string> = {
    starred: ALL_ROLES,
    high_level: ALL_ROLES,
    disciple: ALL_ROLES,
    fallen: ALL_ROLES,
  };

  get role(): string {
    return this.roles[this.category];
  }

  /** Shown in place of an empty list. */
  get emptyHint(): string {
    if (this.isNarrowed()) return '暂无符合当前筛选的成员';
    if (this.role === CHILDREN_ROLE) return '暂无0～7岁子嗣';
    if (this.category === 'starred') return '暂无关注弟子，可在成员详情点亮星标';
    return this.category === 'fallen' ? '暂无陨落成员' : '暂无成员';
  }

  currentList(): DiscipleRecord[] {
    const { category, role } = this;
    const members =
      role === CHILDREN_ROLE
        ? SectOffspringService.listChildren()
        : DiscipleRepository.listByCategory(category);
    const listed = this.applyMemberFilter(category, members).filter(member => hasRole(member, role));
    return sortMembers(listed, this.filter);
  }

  /** Whether the role or the filter may be what keeps members off the list. */
  isNarrowed(): boolean {
    if (this.role === CHILDREN_ROLE && SectOffspringService.listChildren().length === 0) return false;
    return this.role !== ALL_ROLES || this.isFiltered(this.category);
  }

  applyMemberFilter(category: MemberCategory, members: DiscipleRecord[]): DiscipleRecord[] {
    if (!this.isFiltered(category)) return members;
    return members.filter(member => matchesMemberFilter(member, getEffectivePosition(member), this.filter));
  }

  /** Keeps the order and the sort key. */
  clearCriteria(): void {
    this.filter = { ...this.filter, positions: [], spiritRoots: [] };
  }

  /** Switches to the whole category of a member or child. Returns whether that changed anything. */
  showCategoryOf(memberId: string): boolean {
    const isChild = SectOffspringService.isChild(memberId);
    const holdsMember = (category: MemberCategory) =>
      DiscipleRepository.listByCategory(category).some(({ id }) => id === memberId);
    const category = isChild ? 'disciple' : (HOME_CATEGORIES.find(holdsMember) ?? 'high_level');
    const role = isChild ? CHILDREN_ROLE : ALL_ROLES;
    if (category === this.category && role === this.role && !countMemberFilterCriteria(this.filter))
      return false;
    this.category = category;
    this.roles[category] = role;
    this.clearCriteria();
    return true;
  }

  /** The starred and the fallen ignore the filter's criteria. */
  private isFiltered(category: MemberCategory): boolean {
    return category !== 'starred' && category !== 'fallen' && countMemberFilterCriteria(this.filter) > 0;
  }
}
