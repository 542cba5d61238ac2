/*
 * Brings disciples of other peaks into this one by the player's own choice. The section shows an
 * invitation until its button sets the hall's enlist flag, then a list of candidates in its place.
 * Enlisting leaves that flag alone, so the list stays open for the next pick. During the quest
 * step for the first disciple, the button or the wanted member is marked, and the node names here
 * are what the guide searches for.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { MainQuestGuide } from '../../../hud/services/MainQuestGuide';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { DISCIPLE_IDENTITY_NAMES, DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { describeSwitchAtNewPost } from '../../../members/screens/describeSwitchAtNewPost';
import { getPrimaryEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { button, column, grow, markOutline, palette, picture, row, section, tag, text } from '../../../ui';
import { describeRealm, memberChooser } from '../offices/memberChooser';
import type { PeakHall } from './PeakHall';
import { isQuestAt } from './questGuidance';

function enlist(hall: PeakHall, member: DiscipleRecord): void {
  // An exception is logged and turned into a toast that sends the player to the roster, because
  // the member's peak is uncertain by then.
  try {
    const result = SectMemberManagementService.enlistToPeak(member, hall.peak);
    if (succeededOrToast(result)) ToastCenter.show(`${member.name}已编入${hall.peakName}`);
  } catch (error) {
    console.error('[PeakMasterHallPanelView] 编入弟子失败:', error);
    ToastCenter.show('编入未能完成，请重新打开名册查看成员归属');
  }
  // Reached after success, refusal and exception alike, so the candidates are listed afresh from
  // the repository.
  hall.refresh();
}

function candidateList(parent: GameNode, hall: PeakHall): void {
  // filter returns a new array, so the sort below leaves the one from the repository untouched.
  const members = DiscipleRepository.listAll().filter(
    member => member.peak !== hall.peak && DiscipleRepository.canAssignRegularDiscipleIdentity(member),
  );
  // Stays null outside this quest step and in the other halls, so no row is marked there.
  const target = isQuestAt('assign_first_disciple', hall) ? OpeningMainQuestService.getTargetMember() : null;
  // The marking needs only a target, but reordering the list also needs an active guide.
  const isGuided = target !== null && MainQuestGuide.isActive();
  // Moves the target to the front: with a as the target, 0 - 1 gives -1. Other pairs give 0, and
  // the stable sort keeps their order. The target is matched by identity, so it must be the very
  // record that listAll returns; if it is no candidate, nothing moves.
  if (isGuided) members.sort((a, b) => Number(b === target) - Number(a === target));
  memberChooser(parent, {
    title: `挑选入峰弟子 · 候选 ${members.length} 人`,
    onBack: () => hall.setChoosing('enlist', false),
    members,
    resetOn: [isGuided && MainQuestGuide.revision],
    emptyText: `暂无可编入${hall.peakName}的弟子`,
    // The guide finds the row by its MemberEditor_ name and the button inside it by 'Assign';
    // renaming either here breaks getPeakHallGuideTarget.
    describe: member => ({
      name: `MemberEditor_${member.id}`,
      tag: DISCIPLE_IDENTITY_NAMES[member.identity],
      detail: `${describeRealm(member)} · 主修 ${DISCIPLE_SKILL_NAMES[getPrimaryEffectiveDiscipleSkill(member)]}`,
      warning: describeSwitchAtNewPost(member, hall.peak),
      isMarked: member === target,
      trailing: member === target && (slot => tag(slot, '主线目标', palette.cinnabar)),
      action: { name: 'Assign', label: '编 入', kind: 'plain', run: () => enlist(hall, member) },
    }),
  });
}

function invitation(parent: GameNode, hall: PeakHall): void {
  const open = () => hall.setChoosing('enlist', true);
  column(parent, { gap: 16 }, [
    slot =>
      row(slot, { gap: 24 }, [
        slot => picture(slot, 'textures/common/icons/dizi', { width: 88, height: 88 }),
        grow(slot =>
          column(slot, { gap: 2, align: 'start' }, [
            slot => text(slot, '择才入峰 · 因材授业', { style: 'label' }),
            slot => text(slot, '托管开启后，峰主会自动挑选适合本峰传承的弟子', { style: 'caption' }),
            slot => text(slot, '手动编入会记入宗门记录', { style: 'caption' }),
          ]),
        ),
      ]),
    slot => {
      // The guide points at this name while the list is closed.
      const { node } = button(slot, '+ 挑选入峰弟子', open, { name: 'Enlist', kind: 'plain' });
      if (isQuestAt('assign_first_disciple', hall)) markOutline(node);
    },
  ]);
}

/** Moves regular disciples of the other peaks onto this one by hand. */
export function enlistSection(parent: GameNode, hall: PeakHall): GameNode {
  return section(parent, `${hall.peakName}成员编入`, { name: 'Enlisting', padding: 30 }, [
    slot => (hall.isChoosing.enlist ? candidateList(slot, hall) : invitation(slot, hall)),
  ]);
}
