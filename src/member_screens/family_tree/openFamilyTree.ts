/*
 * Opens the family tree popup over a member screen, centred on the given member, and hands any
 * profile request back to that screen.
 */
import { findPerson } from '../../members/findPerson';
import type { MemberScreen } from '../MemberScreen';
import { MemberFamilyTreePanelView } from './MemberFamilyTreePanelView';

export function openFamilyTree(
  screen: Pick<MemberScreen, 'openPopup' | 'showMember'>,
  memberId: string,
): void {
  // Checked first, so an unknown id does not leave an empty popup open.
  if (!findPerson(memberId)) return;
  const popup = screen.openPopup('FamilyTreePanel', {
    title: '家 族 关 系',
    ground: 'page',
    height: 1900,
    cross: true,
    closesOutside: false,
  });
  new MemberFamilyTreePanelView(popup, memberId, member => screen.showMember(member)).showFamily(memberId);
}
