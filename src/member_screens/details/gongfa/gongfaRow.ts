/*
 * Draws the row for a member's main technique and leads from it to a change of technique. The row
 * takes its texts and bar ratio from `getGongfaRowDisplay`. A tap opens a popup with the details,
 * whose action leads on to the selection popup. Children get the same row without the tap.
 */
import { getGongfaDefinition } from '../../../catalogs/gongfa/GongfaCatalog';
import { scriptureIconView } from '../../../catalogs/screens/library/scriptureIconView';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import type { GameNode } from '../../../engine';
import { SectOffspringService } from '../../../growth/kinship/SectOffspringService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { isFallen } from '../../../members/membership';
import { isSwitchingGongfa } from '../../../members/techniques/GongfaAssignment';
import { column, gradeColor, grow, onTap, palette, progressBar, row, text, wash } from '../../../ui';
import { openFactorPopup } from '../../breakdowns/factorPopup';
import type { MemberScreen } from '../../MemberScreen';
import { openGongfaSelectionPopup } from './gongfaSelectionPopup';
import { describeMainGongfa, getGongfaRowDisplay } from './gongfaTexts';

const ICON_SIZE = 76;

/**
 * The member's state is read at the tap, not when the row was drawn, so the label and the action
 * fit the moment of opening.
 */
function openGongfaPopup(screen: MemberScreen, member: DiscipleRecord): void {
  const action = {
    label: getGongfaDefinition(member.currentGongfaId) ? '更换内功' : '选择内功',
    run: () => openGongfaSelectionPopup(screen, member),
  };
  // A fallen member, or one already in the middle of a switch, still gets the details but no
  // action to start another.
  openFactorPopup(screen, {
    ...describeMainGongfa(member),
    action: isFallen(member) || isSwitchingGongfa(member) ? undefined : action,
  });
}

/** The member's main technique with its layer, or the progress of a switch. A tap opens its details. */
export function gongfaRow(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  const { gongfa, value, progress, ratio } = getGongfaRowDisplay(member);
  // With no technique the id is undefined; the icon is left out when no scripture is found, and
  // the text and bar fall back to the soft ink colour.
  const scripture = getScriptureDefinition(gongfa?.id);
  const color = gongfa ? gradeColor(gongfa.grade) : palette.inkSoft;
  // Decides both the arrow and the tap handler, so the arrow appears exactly where a tap does
  // something.
  const isTappable = !SectOffspringService.isChild(member.id);
  const background = wash(palette.gold, 0.18);
  const node = row(parent, { name: 'GongfaStatRow', height: 112, padding: { x: 18 }, gap: 20, background }, [
    scripture && (slot => scriptureIconView(slot, scripture, ICON_SIZE)),
    grow(slot =>
      column(slot, { height: 0, gap: 4 }, [
        slot =>
          row(slot, { gap: 16 }, [
            slot => text(slot, '主修内功'),
            grow(slot => text(slot, value, { style: 'label', align: 'right', color })),
          ]),
        slot =>
          row(slot, { gap: 16 }, [
            grow(slot => progressBar(slot, ratio, { height: 12, color })),
            slot => text(slot, progress, { style: 'caption' }),
          ]),
      ]),
    ),
    isTappable && (slot => text(slot, '›', { style: 'heading', color: palette.accent })),
  ]);
  if (isTappable) onTap(node, () => openGongfaPopup(screen, member));
}
