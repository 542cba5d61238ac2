/*
 * Describes how a member's row looks in the residence: a tag for the identity and, at the end,
 * either the status or the progress of a rest. Residents and patients share both tags; a patient's
 * row adds the countdown, a bar and a button that opens the healing pills. The figures for a rest
 * come from getRestCourse at the time of drawing.
 */
import type { Color, GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  DISCIPLE_IDENTITY_NAMES,
  DISCIPLE_STATUS_NAMES,
  type DiscipleIdentity,
  type DiscipleStatus,
} from '../../members/DiscipleTypes';
import type { MemberRowStyle } from '../../members/screens/memberRow';
import { column, fixed, type PopupHost, palette, progressBar, tag, text } from '../../ui';
import { openHealingMedicinePopup } from './healingPopups';
import { getRestCourse } from './restCourse';

const REST_PROGRESS_WIDTH = 216;

/**
 * Only the identities listed here are shortened; the others show their full name.
 */
const SHORT_IDENTITY_NAMES: Partial<Record<DiscipleIdentity, string>> = {
  true_disciple: '真传',
  inner_disciple: '内门',
};

/**
 * Leaves out the injured, whose colour depends on how severe the injury is. A new status without a
 * colour here fails to compile.
 */
const STATUS_COLORS: Readonly<Record<Exclude<DiscipleStatus, 'injured'>, Color>> = {
  idle: palette.inkSoft,
  cultivating: palette.jade,
  training: 0x8c5547,
  alchemy: palette.ember,
  crafting: 0x5d6470,
  talisman: palette.accent,
  formation: 0x75589a,
  gardening: 0x667d35,
  secluded: 0x3c7478,
  out: 0x44688f,
  fallen: palette.ink,
};

const SEVERITIES = {
  light: { word: '轻伤', color: 0xb06a28 },
  severe: { word: '重伤', color: 0x8f2a20 },
};

function getIdentityTag({ identity }: DiscipleRecord): string {
  return SHORT_IDENTITY_NAMES[identity] ?? DISCIPLE_IDENTITY_NAMES[identity];
}

/**
 * The early return also narrows the type: past it the status can only be injured, which the colour
 * table does not hold.
 */
function statusTag(parent: GameNode, member: DiscipleRecord): GameNode {
  const { status } = member;
  if (status !== 'injured') return tag(parent, DISCIPLE_STATUS_NAMES[status], STATUS_COLORS[status]);
  const { word, color } = SEVERITIES[getRestCourse(member).isSevere ? 'severe' : 'light'];
  return tag(parent, word, color);
}

/**
 * The bar fills as the rest is served: with 14 months left of a 20-month recovery it stands at
 * 0.3.
 */
function restProgress(parent: GameNode, member: DiscipleRecord): void {
  const { monthsLeft, servedShare } = getRestCourse(member);
  column(parent, { height: 0, gap: 5, align: 'end' }, [
    slot => statusTag(slot, member),
    slot => text(slot, `还需静养 ${monthsLeft} 个月`, { style: 'caption', color: palette.ink }),
    slot => progressBar(slot, servedShare, { height: 12 }),
  ]);
}

export function describeResident(member: DiscipleRecord): MemberRowStyle {
  return { tag: getIdentityTag(member), trailing: slot => statusTag(slot, member) };
}

/**
 * The member's id is part of the row's name, which keeps the rows of several patients apart.
 */
export function describePatient(host: PopupHost, member: DiscipleRecord): MemberRowStyle {
  return {
    name: `RestRow_${member.id}`,
    tag: getIdentityTag(member),
    trailing: fixed(REST_PROGRESS_WIDTH, slot => restProgress(slot, member)),
    action: {
      name: 'GiveMedicine',
      label: '用 药',
      width: 124,
      // Hands over the id, so the popup reads the member's state at the time of the tap.
      run: () => openHealingMedicinePopup(host, member.id),
    },
  };
}
