/*
 * Draws the card of one team preset and the placeholder card for a free place in the list.
 * presetCard summarizes the preset once and builds the title, readiness line and portraits from
 * that summary, then sizes the portraits when the parent's height is known. Tapping a portrait
 * leads to that member's supplies, and the buttons lead to the details, the editor and the
 * autonomy page. The placeholder opens the same editor with null, which creates a preset.
 */
import { clamp } from '../../../base/rounding';
import type { GameNode } from '../../../engine';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  addPiece,
  type Build,
  button,
  column,
  grow,
  onTap,
  type Painter,
  palette,
  pin,
  row,
  shape,
  tag,
  text,
} from '../../../ui';
import type { DeploymentPresetView } from '../../deployment/DeploymentPreset';
import { showAutonomy } from './autonomyPage';
import type { DeploymentPopups } from './DeploymentPopups';
import { lines, seal } from './deploymentPieces';
import { showMemberSupplies } from './memberSupplyPages';
import { showPresetDetails } from './presetDetails';
import { showPresetEditor } from './presetEditor';
import {
  formatTeamNumber,
  getDutyText,
  type PresetMember,
  type PresetSummary,
  summarizePreset,
} from './presetTexts';

/**
 * Further members are gathered in one "+n" seat: a team of 7 shows 5 portraits and "+2".
 */
const SHOWN_PORTRAITS = 5;
/** The portraits take what a card's other lines leave. */
const PORTRAIT_SIZE = { least: 68, most: 100, belowCard: 235 };
const BUSY_OPACITY = 160;

/**
 * Returns the seat so that the caller can make it tappable. Being leader and being busy are marked
 * independently, so a busy leader has the accent ring and the leader's tag as well as the greyed,
 * faded portrait and the busy stamp.
 */
function memberSeat(
  parent: GameNode,
  { member, busy }: PresetMember,
  isLeader: boolean,
  size: number,
): GameNode {
  const seat = addPiece(parent, `Seat_${member.id}`, {}, size, size);
  const ring = isLeader ? palette.accent : palette.gold;
  memberPortrait(seat, member, size, { ring, greyscale: !!busy }).opacity = busy ? BUSY_OPACITY : 255;
  if (isLeader) pin(tag(seat, '将', palette.bark), { top: -8, left: -22 });
  if (busy) pin(tag(seat, busy.stamp, palette.cinnabar), { bottom: -8 });
  return seat;
}

function overflowSeat(parent: GameNode, count: number, size: number): void {
  const seat = addPiece(parent, 'MoreMembers', {}, size, size);
  // The radius stays 1 short of half the size because the stroke is 2 wide: at size 100 the circle
  // has radius 49 and its stroke reaches 50, the edge of the seat.
  shape(seat, drawing =>
    drawing
      .circle(0, 0, size / 2 - 1)
      .fill(palette.paperShade)
      .stroke(palette.gold, 2),
  );
  text(seat, `+${count}`, { style: 'label', color: palette.inkSoft });
}

/**
 * An enabled autonomy replaces the head count with the duties, but the line's colour still comes
 * from the summary and so goes on telling whether everyone is ready.
 */
function describeReadiness(
  { autonomy }: DeploymentPresetView,
  { members, readyCount }: PresetSummary,
): string {
  if (autonomy.enabled) return getDutyText(autonomy);
  return readyCount === members.length ? '全员可出征' : `可出征  ${readyCount}/${members.length}`;
}

/** `ordinal` is the preset's place in the list, from 1. */
export function presetCard(popups: DeploymentPopups, preset: DeploymentPresetView, ordinal: number): Build {
  // Computed when the card is made, not when it is drawn. Availability and power are therefore
  // those of that moment, and a new card is needed to show later changes.
  const summary = summarizePreset(preset);
  const { members } = summary;
  const title: Build = slot =>
    row(slot, { gap: 12 }, [
      grow(slot => text(slot, preset.name, { style: 'heading' })),
      slot =>
        text(slot, `${members.length}人 · ${summary.powerLine}`, { style: 'detail', color: palette.accent }),
    ]);
  const readiness: Build = slot =>
    row(slot, { gap: 12 }, [
      slot => text(slot, summary.leaderLine, { style: 'detail' }),
      slot =>
        text(slot, `｜ ${describeReadiness(preset, summary)}`, {
          style: 'detail',
          color: summary.readinessColor,
        }),
    ]);
  // Takes the size first because it is known only once the parent is. Index 0 counts as the
  // leader, which relies on the order that summarizePreset gives to the members; sorting them here
  // would put the tag on someone else.
  const portraits =
    (size: number): Build =>
    slot =>
      row(slot, { gap: 14, padding: { top: 8 } }, [
        ...members.slice(0, SHOWN_PORTRAITS).map(
          (each, index): Build =>
            slot =>
              onTap(memberSeat(slot, each, index === 0, size), () =>
                showMemberSupplies(popups, preset.id, each.member.id),
              ),
        ),
        members.length > SHOWN_PORTRAITS &&
          (slot => overflowSeat(slot, members.length - SHOWN_PORTRAITS, size)),
      ]);
  const action = (caption: string, run: () => void, kind: 'plain' | 'primary' = 'plain') =>
    grow(slot => button(slot, caption, run, { kind, size: 30 }));
  return parent => {
    const { least, most, belowCard } = PORTRAIT_SIZE;
    // A card 320 high leaves 320 - 235 = 85 for the portraits. At 280 the remainder of 45 is
    // raised to 68, and at 400 the remainder of 165 is cut to 100.
    const portraitSize = clamp(parent.height - belowCard, least, most);
    column(
      parent,
      { name: `Preset_${preset.id}`, background: 'card', padding: { x: 26, y: 16 }, justify: 'between' },
      [
        slot =>
          row(slot, { gap: 26, align: 'start' }, [
            slot => seal(slot, formatTeamNumber(ordinal), 34),
            lines(title, readiness, portraits(portraitSize)),
          ]),
        slot =>
          row(slot, { gap: 16 }, [
            action('查看编队', () => showPresetDetails(popups, preset)),
            action('整 编', () => showPresetEditor(popups, preset.id)),
            action('职责与补给', () => showAutonomy(popups, preset.id), 'primary'),
          ]),
      ],
    );
  };
}

export function emptyPresetCard(popups: DeploymentPopups): Build {
  // The rectangle starts at minus half the width and height because the drawing's origin lies at
  // the middle of the node.
  const background: Painter = (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 14)
      .fill(palette.gold, 0.08)
      .stroke(palette.gold, 2, 0.45);
  return parent =>
    column(parent, { name: 'EmptyPreset', background, gap: 18, justify: 'center' }, [
      slot => text(slot, '空闲编制位', { style: 'heading', color: palette.inkSoft }),
      slot => text(slot, '点击建立新的出征队伍', { style: 'detail', color: palette.inkSoft }),
      slot => button(slot, '创建编队', () => showPresetEditor(popups, null), { width: 260 }),
    ]);
}
