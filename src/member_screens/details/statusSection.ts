/*
 * Shows a member's present state, with lines for speed, realm ceiling, location and relations next
 * to buttons for the related dialogs. The facts are first collected as StatusLine records and then
 * drawn by statusLine, which makes a line tappable if it has an open handler. Whether the member
 * is a child is settled once in statusSection and handed down: a child gets parents instead of
 * partner and mentor, no explanations of the figures, and the family tree as its only button.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { Color, GameNode } from '../../engine';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import {
  BUTTON_HEIGHT,
  type Build,
  button,
  column,
  divider,
  fixed,
  grow,
  onTap,
  palette,
  row,
  section,
  shape,
  text,
} from '../../ui';
import { getCeilingBreakdown } from '../breakdowns/ceilingBreakdown';
import { openFactorPopup } from '../breakdowns/factorPopup';
import { getSpeedBreakdown } from '../breakdowns/speedBreakdown';
import { openMemberWorkControl } from '../discipline/workControl';
import { openFamilyTree } from '../family_tree/openFamilyTree';
import { openTrainingPanel } from '../journeys/journeyDialog';
import { findDaoPartner, openDaoPartnerPromotionCandidates } from '../kinship/daoPartners';
import { formatDaoPartnerValue, formatMentorValue } from '../kinship/kinshipTexts';
import { openMentorshipPanel } from '../kinship/mentorship';
import type { MemberScreen } from '../MemberScreen';
import { formatMemberStatus, formatSpeedValue } from '../memberTexts';
import { MemberWorkService } from '../services/MemberWorkService';

const LINE_HEIGHT = 68;
const NAME_WIDTH = 142;
const BUTTON = { width: 208, size: 30 };

/**
 * The name serves as the visible label and also as part of the node's name, so names within the
 * section should differ.
 */
interface StatusLine {
  name: string;
  value: string;
  color?: Color;
  /** Makes the line tappable and underlines its value. */
  open?: () => void;
}

/** The stored location keeps its note about a wound after the wound has healed. */
function describeLocation({ location, status }: DiscipleRecord): string {
  // Cuts the note only at the very end of the text: "丹房·疗伤" becomes "丹房" once the status is no
  // longer injured. The record itself isn't touched.
  return status === 'injured' ? location : location.replace(/·疗伤$/, '');
}

/**
 * A tappable line defaults to the accent colour and a plain one to the text's own default; a
 * colour set on the line wins over both.
 */
function lineValue(slot: GameNode, { value, open, color = open && palette.accent }: StatusLine): void {
  const label = text(slot, value, { style: 'label', color, height: LINE_HEIGHT, wrap: true, lineHeight: 38 });
  // The underline is a single stroke as wide as the label, which would not fit a value that wraps
  // onto a second line.
  if (!open || label.lineCount > 1) return;
  // Coordinates start from the slot's centre: in a slot 300 wide, a label of 120 is underlined
  // from -150 to -30.
  const left = -slot.width / 2;
  const right = left + label.layout.width;
  shape(slot, drawing => drawing.moveTo(left, 0).lineTo(right, 0).stroke(palette.gold, 2), 0, -22);
}

function statusLine(parent: GameNode, line: StatusLine): void {
  const node = row(parent, { name: `Status_${line.name}`, height: LINE_HEIGHT }, [
    fixed(NAME_WIDTH, slot => text(slot, `${line.name}：`, { style: 'detail', color: palette.inkSoft })),
    grow(slot => lineValue(slot, line)),
  ]);
  // The handler sits on the whole row, so a tap on the name works as well as one on the value.
  if (line.open) onTap(node, line.open);
}

function describeParent(
  screen: MemberScreen,
  name: string,
  rosterIndex: number | null,
  storedName: string | null,
): StatusLine {
  // Called once for the name and again on the tap, because the roster may have changed while the
  // screen was open.
  const findParent = () => DiscipleRepository.getByRosterIndex(rosterIndex);
  // The name in the roster comes before the one stored with the child, which remains as the
  // fallback once the parent can't be found.
  const knownName = findParent()?.name ?? storedName;
  const open = () => {
    const parent = findParent();
    if (parent) screen.showMember(parent);
    else ToastCenter.show(`${knownName ?? '该成员'}已不在宗门名册中`);
  };
  // Without a roster index there is nobody to look up and the line stays plain. With an index the
  // line can be tapped even if the parent is gone, and the tap then says so in a toast.
  return { name, value: knownName ?? '不详', open: rosterIndex === null ? undefined : open };
}

function listRelationLines(screen: MemberScreen, member: DiscipleRecord, isChild: boolean): StatusLine[] {
  if (isChild) {
    return [
      describeParent(screen, '父亲', member.fatherRosterIndex, member.fatherName),
      describeParent(screen, '母亲', member.motherRosterIndex, member.motherName),
    ];
  }
  // Decided on the tap: an existing mentor is shown, otherwise the mentorship panel opens. The
  // line is therefore tappable in both cases, unlike the partner's.
  const openMentor = () => {
    const mentor = MentorshipService.getMentor(member);
    if (mentor) screen.showMember(mentor);
    else openMentorshipPanel(screen, member.id);
  };
  // Looked up while the lines are built, since a member without a partner gets a line that can't
  // be tapped.
  const partner = findDaoPartner(member.id);
  const openPartner = partner ? () => screen.showMember(partner) : undefined;
  return [
    { name: '道侣', value: formatDaoPartnerValue(member), open: openPartner },
    { name: '师父', value: formatMentorValue(member), open: openMentor },
  ];
}

function listLines(screen: MemberScreen, member: DiscipleRecord, isChild: boolean): StatusLine[] {
  // Takes the breakdown function and not its result, so the factors are worked out when the popup
  // is opened. A function passed here needs the same signature as getSpeedBreakdown.
  const explain = (getBreakdown: typeof getSpeedBreakdown) =>
    isChild ? undefined : () => openFactorPopup(screen, getBreakdown(member));
  const speed = { name: '修炼速度', value: formatSpeedValue(member), open: explain(getSpeedBreakdown) };
  const ceiling = getRealmName(getEffectiveRealmCeiling(member));
  // A fallen member has no training speed to show, so that line is dropped while the ceiling and
  // the relations stay.
  return [
    ...(isFallen(member) ? [] : [speed]),
    { name: '境界上限', value: ceiling, open: explain(getCeilingBreakdown) },
    { name: '所在位置', value: describeLocation(member) },
    ...listRelationLines(screen, member, isChild),
  ];
}

/**
 * All three lookups must come back empty. A relationship or a pending promotion hides the button,
 * as does any reason that blocks the start.
 */
function canPromoteDaoPartner(memberId: string): boolean {
  return (
    !DaoPartnerService.getLatestRelationship(memberId) &&
    !DaoPartnerService.getPendingPromotion(memberId) &&
    !DaoPartnerService.getPromotionStartBlockReason(memberId)
  );
}

/** The member's present state and relations, with the buttons that lead to the family and journey dialogs. */
export function statusSection(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  const isChild = SectOffspringService.isChild(member.id);
  // Null for a child, which also keeps the work button out of the top row.
  const workAction = isChild ? null : MemberWorkService.getControlAction(member);
  // Kept apart from the other lines because it shares its row with the work button. An injured
  // member's state is shown in cinnabar.
  const status: StatusLine = {
    name: '状态',
    value: isChild ? '幼年（尚未启蒙）' : formatMemberStatus(member),
    color: member.status === 'injured' ? palette.cinnabar : undefined,
  };
  // Makes a button whose dialog receives the member's id and not the record. The size comes from
  // BUTTON, so the buttons in the column and the work button match.
  const action =
    (
      name: string,
      caption: string,
      open: (screen: MemberScreen, memberId: string) => void,
      kind?: 'plain',
    ): Build =>
    slot =>
      button(slot, caption, () => open(screen, member.id), { ...BUTTON, name, kind });
  const workCaption = workAction === 'resume' ? '恢复自主' : '停止工作';
  const lines = listLines(screen, member, isChild).map(line => (slot: GameNode) => statusLine(slot, line));
  // A condition that fails leaves false in the list, which column takes as no item. The isChild
  // test comes before canPromoteDaoPartner, so the partner lookups are skipped for a child.
  const buttons = [
    action('FamilyTreeButton', '家族关系', openFamilyTree),
    !isChild && action('TrainingButton', '历练行程', openTrainingPanel),
    !isChild &&
      canPromoteDaoPartner(member.id) &&
      action('DaoPartnerPromotionButton', '促成道侣', openDaoPartnerPromotionCandidates),
    !isChild && action('MentorshipButton', '师徒关系', openMentorshipPanel),
  ];

  section(parent, '成员状态', { name: 'Section_成员状态', gap: 8, padding: { x: 30, y: 20 } }, [
    slot =>
      row(slot, { height: BUTTON_HEIGHT, gap: 12 }, [
        grow(slot => statusLine(slot, status)),
        workAction && action('MemberWorkButton', workCaption, openMemberWorkControl, 'plain'),
      ]),
    divider(),
    slot =>
      row(slot, { gap: 12, align: 'start' }, [
        grow(slot => column(slot, {}, lines)),
        fixed(BUTTON.width, slot => column(slot, { gap: 4 }, buttons)),
      ]),
  ]);
}
