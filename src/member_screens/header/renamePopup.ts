/*
 * Opens a popup with a text box for a new name and hands the entry to the management service,
 * which decides whether to accept it. One label below the box serves as hint, character counter
 * and error line, so each message replaces the last. After a successful rename the popup closes
 * and the screen is refreshed.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { EditBox, GameNode, Label } from '../../engine';
import { findPerson } from '../../members/findPerson';
import { MAX_NAME_LENGTH } from '../../members/generation/DiscipleNames';
import { isFallen } from '../../members/membership';
import { SectMemberManagementService } from '../../members/SectMemberManagementService';
import { addEditBox, addPiece, column, palette, shape, text } from '../../ui';
import { cancelAndConfirm } from '../frame/choices';
import type { MemberScreen } from '../MemberScreen';

const FIELD = { width: 520, height: 100 };

function nameField(parent: GameNode, name: string): EditBox {
  const { width, height } = FIELD;
  shape(parent, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 14)
      .fill(palette.white, 0.6)
      .stroke(palette.gold, 3),
  );
  const box = addEditBox(addPiece(parent, 'NameInput', {}, width, height), 46);
  box.maxLength = MAX_NAME_LENGTH;
  box.align = 'center';
  box.placeholder = '请输入新姓名';
  // Filled in before the caller attaches its listener, so the opening hint isn't replaced by the
  // counter.
  box.text = name;
  return box;
}

export function openRenameMemberPopup(screen: MemberScreen, memberId: string): void {
  const member = findPerson(memberId);
  if (!member || isFallen(member)) {
    ToastCenter.show('该成员当前无法更名');
    return;
  }
  // Both are assigned while the column below is built, so the closures that use them must not run
  // earlier.
  let box!: EditBox;
  let feedback!: Label;
  const showFeedback = (line: string, color: number) => Object.assign(feedback, { text: line, color });
  // A refusal keeps the popup and the typed text, so the player can correct the name.
  const rename = () => {
    const result = SectMemberManagementService.renameMember(memberId, box.text);
    if (!result.ok) {
      showFeedback(result.reason, palette.cinnabar);
      return;
    }
    screen.closePopup();
    screen.refresh();
    ToastCenter.show(`${result.value.previousName}已更名为${result.value.member.name}`);
  };
  const popup = screen.openPopup('RenameMemberPopup', {
    width: 920,
    height: 660,
    title: '更改姓名',
    // Typing the original name again counts as having nothing unsaved.
    hasUnsavedChoices: () => box.text !== member.name,
  });
  column(popup.content, { justify: 'between' }, [
    slot => text(slot, `原姓名：${member.name}`),
    slot => (box = nameField(slot, member.name)),
    slot =>
      (feedback = text(slot, '1至4个字符，可使用汉字、字母或间隔号“·”', {
        style: 'detail',
        color: palette.inkSoft,
      })),
    slot => text(slot, '若更改姓氏，今后出生的子嗣将沿用新姓；既往宗门记录保留原名', { style: 'caption' }),
    cancelAndConfirm(screen, '确认更名', rename),
  ]);
  // Counts code points after trimming: 李明 with a space on each side gives 2, and a character
  // stored as a surrogate pair counts once. The listener comes after the column because the box
  // doesn't exist before.
  box.node.on('textChanged', () =>
    showFeedback(`已输入 ${[...box.text.trim()].length}/${MAX_NAME_LENGTH} 个字符`, palette.inkSoft),
  );
}
