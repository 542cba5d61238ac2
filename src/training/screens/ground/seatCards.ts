/*
 * Draws the two kinds of card that fill the roster, one for a seated member and one for a free
 * seat. A card reads the member's training record while it is built and doesn't watch it
 * afterwards, so new progress appears when the panel builds its cards again. Leaving is handled
 * here through the repository, whereas arranging is left to the callback that the panel passes in.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { formatDiscipleIdentity, getRealmName } from '../../../members/DiscipleTypes';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import {
  button,
  column,
  divider,
  fixed,
  grow,
  onTap,
  palette,
  progressBar,
  row,
  spacer,
  tag,
  text,
} from '../../../ui';
import { TrainingGroundRepository } from '../../ground/TrainingGroundRepository';
import { MONTHS_PER_POINT } from '../../ground/TrainingGroundSection';

/**
 * Shared by both kinds of card, so that taken and free seats line up in the roster.
 */
const CARD = { background: 'card', padding: { x: 34 }, gap: 28 } as const;
const BUTTON = { width: 160 };
const PORTRAIT_SIZE = 176;
const PROGRESS_TEXT_WIDTH = 180;
const EMPTY_PORTRAIT_OPACITY = 110;

function leave({ id, name }: DiscipleRecord): void {
  // The farewell toast depends on the stop having succeeded; a refused stop leaves the member
  // seated and must not announce a departure.
  if (succeededOrToast(TrainingGroundRepository.stopTraining(id))) {
    ToastCenter.show(`${name}已离场，并暂停自动入场，可在筛选中恢复`);
  }
}

function nameLines(parent: GameNode, member: DiscipleRecord): void {
  // The record tells how the member came to the seat, by automatic filling or by hand, and that
  // decides the tag beside the name.
  const { automatic } = TrainingGroundRepository.getRecord(member.id);
  const identity = formatDiscipleIdentity(member);
  column(parent, { gap: 4 }, [
    slot =>
      row(slot, { gap: 16 }, [
        slot => text(slot, member.name, { style: 'heading' }),
        slot => (automatic ? tag(slot, '自动演武', palette.jade) : tag(slot, '演武中')),
      ]),
    slot => text(slot, `${getRealmName(member.realm)} · ${identity}`, { style: 'caption', align: 'left' }),
  ]);
}

/**
 * Expects a member who is in training, since the gain and the months come from that member's
 * record.
 */
export function memberSeatCard(parent: GameNode, member: DiscipleRecord): void {
  const { gainedWudao, progressMonths } = TrainingGroundRepository.getRecord(member.id);
  const gain = `演武所得 +${gainedWudao} / +${TrainingGroundRepository.getGainCap()}`;
  // The months count towards the next point, apart from the points already gained. At twelve
  // months to a point, 3 months read 3 / 12 and fill the bar to 0.25.
  const progress = `本轮 ${progressMonths} / ${MONTHS_PER_POINT}月`;
  row(parent, { ...CARD, name: `TrainingMember_${member.id}` }, [
    slot => memberPortrait(slot, member, PORTRAIT_SIZE),
    grow(slot =>
      column(slot, { gap: 14, justify: 'center' }, [
        slot =>
          row(slot, { gap: 12 }, [
            grow(slot => nameLines(slot, member)),
            slot => button(slot, '离 场', () => leave(member), { ...BUTTON, name: 'Leave', kind: 'plain' }),
          ]),
        divider(),
        slot =>
          row(slot, {}, [
            slot => text(slot, `武道 ${Math.floor(member.skills.wudao)}`, { style: 'label' }),
            spacer(),
            slot => text(slot, gain, { style: 'detail', bold: true, color: palette.accent }),
          ]),
        slot =>
          row(slot, { gap: 20 }, [
            grow(slot => progressBar(slot, progressMonths / MONTHS_PER_POINT)),
            fixed(PROGRESS_TEXT_WIDTH, slot => text(slot, progress, { style: 'caption', align: 'right' })),
          ]),
      ]),
    ),
  ]);
}

/**
 * The position is the place on the current page, from 0 to 2, not the seat's number in the whole
 * ground. The node name is thus unique on one page only.
 */
export function emptySeatCard(parent: GameNode, position: number, arrange: () => void): void {
  const card = row(parent, { ...CARD, name: `EmptyTrainingSlot_${position}` }, [
    slot => {
      // The portrait is drawn without a member at the usual size, which keeps the texts in line
      // with those of taken seats, and is dimmed to look vacant.
      memberPortrait(slot, null, PORTRAIT_SIZE).opacity = EMPTY_PORTRAIT_OPACITY;
    },
    grow(slot =>
      column(slot, { gap: 8, align: 'start', justify: 'center' }, [
        slot => text(slot, '空闲演武位', { style: 'heading', color: palette.inkSoft }),
        slot => text(slot, '点击安排宗门成员', { style: 'caption' }),
      ]),
    ),
    slot => button(slot, '安 排', arrange, { ...BUTTON, name: 'ArrangeEmpty' }),
  ]);
  // The caption invites a tap on the card, so the whole card runs the same callback as its button.
  onTap(card, arrange);
}
