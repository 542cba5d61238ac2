/*
 * Builds the card at the head of the member screen from the member's record. `headerCard` puts the
 * screen, the member and the child flag into one `Header`, and the lines of the card read from it
 * which controls to offer. Children and the fallen get fewer of them, and each line makes that
 * decision for itself. Controls open a popup or change the record; the card holds no state of its
 * own and shows a change only when it is built again.
 */
import { clamp } from '../../base/rounding';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import type { Color, GameNode } from '../../engine';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { OFFSPRING_CHILDHOOD_MONTHS, SectOffspringService } from '../../growth/kinship/SectOffspringService';
import { MAX_PILL_TOXICITY } from '../../growth/pills/PillToxicityService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { button, column, fixed, grow, onTap, palette, progressBar, row, shape, spacer, text } from '../../ui';
import { openBreakthroughPopup } from '../breakthrough/breakthroughPopup';
import { preloadTribulationFrames } from '../breakthrough/tribulationAnimation';
import type { MemberScreen } from '../MemberScreen';
import { adReviveButton } from '../medicine/adRevival';
import { openMemberMedicinePopup } from '../medicine/medicinePopup';
import { formatHeaderStipendOrFallenReason, formatMemberIdentity } from '../memberTexts';
import { headerPortrait } from './headerPortrait';
import { canAdjustRegularDiscipleIdentity, handleDiscipleIdentityTap } from './identityPopup';
import { openRenameMemberPopup } from './renamePopup';

const CARD_HEIGHT = 362;
const METER_HEIGHT = 30;
/**
 * `size` is the side of the tap area. It exceeds the star, whose points reach 27 from its centre.
 */
const STAR = { size: 64, outerRadius: 27, innerRadius: 12 };

interface Header {
  readonly screen: MemberScreen;
  readonly member: DiscipleRecord;
  /**
   * Worked out once in `headerCard`, so that all lines treat the member alike.
   */
  readonly isChild: boolean;
}

/** Who the member is, how far they have come, and what the player can do with them. */
export function headerCard(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  const header = { screen, member, isChild: SectOffspringService.isChild(member.id) };
  const span = header.isChild ? '幼年期' : `寿元 ${member.lifespan}`;
  row(
    parent,
    { name: 'HeaderCard', height: CARD_HEIGHT, background: 'card', padding: { x: 24, y: 16 }, gap: 22 },
    [
      slot => headerPortrait(slot, member),
      grow(slot =>
        column(slot, { align: 'start', justify: 'between' }, [
          slot => nameLine(slot, header),
          slot => text(slot, `年 ${member.age} · ${span}`, { name: 'Age', style: 'detail' }),
          slot => identityLine(slot, header),
          slot => text(slot, formatHeaderStipendOrFallenReason(member), { name: 'Stipend', style: 'detail' }),
          slot => realmLine(slot, header),
          slot => meter(slot, '修为', member.cultivation, palette.jade),
          slot => toxicityLine(slot, header),
        ]),
      ),
    ],
  );
}

/** A small writing brush, which shows that the name can be changed. */
function renameMark(parent: GameNode): void {
  shape(parent, drawing => {
    drawing.moveTo(13, 13).lineTo(-1, -1).stroke(palette.gold, 5);
    drawing
      .moveTo(-14, -14)
      .quadTo(-10, 4, -2, 2)
      .lineTo(2, -2)
      .quadTo(4, -10, -14, -14)
      .fill(palette.inkSoft);
  }).node.setSize(32, 32);
}

function nameLine(parent: GameNode, { screen, member, isChild }: Header): void {
  const name = (slot: GameNode) => {
    const color = isFallen(member) ? palette.inkSoft : palette.accent;
    const node = row(slot, { width: 0, gap: 10 }, [
      slot => text(slot, member.name, { name: 'MemberName', style: 'title', color }),
      !isFallen(member) && renameMark,
    ]);
    // The handler sits on the row, so a tap on the brush works as well as one on the name. A
    // fallen member gets neither brush nor handler.
    if (!isFallen(member)) onTap(node, () => openRenameMemberPopup(screen, member.id));
  };
  const medicine = (slot: GameNode) =>
    button(slot, '用药', () => openMemberMedicinePopup(screen, member.id), {
      name: 'MedicineButton',
      kind: 'plain',
      size: 30,
    });
  // A piece that comes out as false is left out of the row. A child has neither star nor medicine,
  // while a fallen member keeps both in place.
  row(parent, { height: 80, gap: 16 }, [
    name,
    spacer(),
    !isChild && (slot => starButton(slot, screen, member)),
    !isChild && fixed(140, medicine),
  ]);
}

function starButton(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  // Ten corners, 36 degrees apart, alternate between the two radii: index 0 gives (0, 25), index 1
  // about (7.1, 7.7). A five-pointed star reaches 27 one way but only about 21.8 the other, so the
  // shift by 2 brings its middle close to the centre.
  const corners = Array.from({ length: 10 }, (_, index) => {
    const radius = index % 2 ? STAR.innerRadius : STAR.outerRadius;
    return [radius * Math.sin((index * Math.PI) / 5), radius * Math.cos((index * Math.PI) / 5) - 2];
  }).flat();
  const [fill, line] = member.starred
    ? [palette.goldBright, palette.accent]
    : [palette.paper, palette.inkFaint];
  const { node } = shape(
    parent,
    drawing => drawing.polygon(corners).fill(fill).stroke(line, 3),
    0,
    0,
    'StarButton',
  );
  node.setSize(STAR.size, STAR.size);
  // The star of a fallen member is dimmed and returns before the handler is attached, so it still
  // shows its state but cannot be toggled.
  if (isFallen(member)) {
    node.opacity = 120;
    return;
  }
  // The colours were chosen while drawing, so the screen has to refresh after the toggle for the
  // star to change.
  onTap(node, () => {
    DiscipleRepository.toggleStarred(member.id);
    screen.refresh();
  });
}

function identityLine(parent: GameNode, { screen, member, isChild }: Header): void {
  const isAdjustable = canAdjustRegularDiscipleIdentity(member);
  const title = isChild ? '宗门子嗣' : formatMemberIdentity(member);
  // A missing or non-finite loyalty shows as two dashes. Others are limited to 0 to 100 and then
  // rounded down, so 99.6 shows as 99 and 100.7 as 100.
  const loyalty = Number.isFinite(member.loyalty) ? Math.floor(clamp(member.loyalty!, 0, 100)) : '--';
  const identity = (slot: GameNode) => {
    const { node } = text(slot, `身份：${title}${isAdjustable ? ' ▼' : ''}`, {
      name: 'Identity',
      style: 'detail',
      color: isAdjustable ? palette.accent : palette.ink,
    });
    // Attached even without the ▼ mark, because a tap on the holder of an office is answered with
    // a toast that says where to go.
    if (!isChild && !isFallen(member)) onTap(node, () => handleDiscipleIdentityTap(screen, member.id));
  };
  row(parent, { gap: 12 }, [
    grow(identity),
    !isFallen(member) &&
      (slot => text(slot, isChild ? '尚未启蒙' : `归属感 ${loyalty}`, { name: 'Loyalty', style: 'detail' })),
  ]);
}

function realmLine(parent: GameNode, { screen, member, isChild }: Header): void {
  const breakthrough = (slot: GameNode) => {
    const isTribulation = BreakthroughService.isTribulationGate(member.realm);
    // Loading starts as soon as the card offers the tribulation, without being awaited, to give
    // the frames a head start on the popup.
    if (isTribulation) void preloadTribulationFrames(screen.node);
    // The main quest guide finds this button by the start of its name, so the prefix must match
    // the one in `guideTargets`.
    button(slot, isTribulation ? '渡劫' : '待突破', () => openBreakthroughPopup(screen, member.id), {
      name: `BreakthroughAction_${member.id}`,
      size: 30,
    });
  };
  row(parent, { height: 80, gap: 12 }, [
    grow(slot => text(slot, `境界：${getRealmName(member.realm)}`, { name: 'Realm', style: 'label' })),
    !isChild && BreakthroughService.canBreakthrough(member) && fixed(160, breakthrough),
    isFallen(member) && fixed(224, slot => adReviveButton(slot, screen, member.id)),
  ]);
}

/**
 * `percent` runs from 0 to 100, while the bar takes a fraction. The figure is rounded down, so
 * 99.9 reads 99% and a full 100% appears only once it is reached; 104 also reads 100%.
 */
function meter(parent: GameNode, label: string, percent: number, color: Color, labelColor?: Color): void {
  const style = { style: 'caption', lineHeight: METER_HEIGHT, color: labelColor } as const;
  row(parent, { height: METER_HEIGHT, gap: 12 }, [
    slot => text(slot, label, style),
    grow(slot => progressBar(slot, percent / 100, { height: 16, color })),
    fixed(66, slot => text(slot, `${Math.floor(clamp(percent, 0, 100))}%`, { ...style, align: 'right' })),
  ]);
}

/** A child has its growth in this place. */
function toxicityLine(parent: GameNode, { member, isChild }: Header): void {
  if (isChild) {
    // Age counts in years and childhood in months. With 12 months a year and a childhood of, say,
    // 96 months, an age of 4 gives 4800 / 96 = 50.
    meter(parent, '成长', (100 * member.age * MONTHS_PER_YEAR) / OFFSPRING_CHILDHOOD_MONTHS, palette.gold);
    return;
  }
  // From the maximum upwards both the bar and its texts turn cinnabar. Below it `danger` is
  // undefined, so the bar falls back to gold and the texts get no colour of their own.
  const danger = member.pillToxicity >= MAX_PILL_TOXICITY ? palette.cinnabar : undefined;
  meter(parent, '丹毒', (100 * member.pillToxicity) / MAX_PILL_TOXICITY, danger ?? palette.gold, danger);
}
