/*
 * Shows the seat of a peak's master and the list from which one is appointed. A vacant row opens
 * the chooser through `hall.show`, and choosing a candidate calls the management service and goes
 * back to the seats. A filled row offers dismissal instead, which goes straight to the repository
 * without a confirmation.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import type { GameNode } from '../../../engine';
import { getPositionCultivationSpeedBonus } from '../../../members/cultivation/CultivationRationTable';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { DISCIPLE_SKILL_NAMES, SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import { PEAK_SKILLS, type ProfessionalPeakId } from '../../../members/peaks';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { describeSwitchAtNewPost } from '../../../members/screens/describeSwitchAtNewPost';
import { memberRow } from '../../../members/screens/memberRow';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { describeRealm, memberChooser } from '../offices/memberChooser';
import type { OfficeHall } from './HallSection';
import { officeHeader } from './officeHeader';

/** A peak can have a master before it is opened. */
export function peakMasterRow(parent: GameNode, hall: OfficeHall, peak: ProfessionalPeakId): void {
  const master = DiscipleRepository.getPeakMaster(peak);
  memberRow(parent, master, {
    name: `Seat_${peak}`,
    tag: `${SECT_PEAK_NAMES[peak]}·${master ? '峰主' : '虚位'}`,
    detail: master ? describeRealm(master) : '虚位待封 · 点击册封',
    action: master
      ? { label: '撤 职', kind: 'danger', run: () => DiscipleRepository.removePeakMaster(master.id) }
      : { label: '册 封', kind: 'plain', run: () => hall.show({ view: 'peakMaster', peak }) },
  });
}

/**
 * The speed bonus is looked up rather than written into the text, so the note follows the ration
 * table.
 */
function describeDuties(peak: ProfessionalPeakId): string {
  const bonus = getPositionCultivationSpeedBonus('peak_master', null);
  const skill = DISCIPLE_SKILL_NAMES[PEAK_SKILLS[peak]];
  return `峰主常驻${SECT_PEAK_NAMES[peak]}，修炼速度+${bonus}%；开启峰主托管后，自动将擅长${skill}的主峰弟子编入本峰。`;
}

export function peakMasterChooser(parent: GameNode, hall: OfficeHall, peak: ProfessionalPeakId): void {
  const appoint = (memberId: string) => {
    // The result is not used to decide what comes next: the view returns to the seats after a
    // refusal too. A toast suits this, since the row that was tapped goes away with the chooser.
    succeededOrToast(SectMemberManagementService.appointPeakMaster(memberId, peak));
    hall.show({ view: 'seats' });
  };
  const skill = PEAK_SKILLS[peak];
  const getSkill = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, skill);
  // The best at the peak's skill come first. The order uses exact values while the row shows them
  // rounded down, so 80.9 stands above 80.2 although both read 80.
  memberChooser(parent, {
    ...officeHeader(hall, `册封${SECT_PEAK_NAMES[peak]}峰主`),
    note: describeDuties(peak),
    members: DiscipleRepository.getPeakMasterCandidates(peak).sort((a, b) => getSkill(b) - getSkill(a)),
    emptyText: '该峰与主峰暂无可册封的成员',
    // The warning is worked out for this peak as the new post, so it can differ between peaks for
    // the same member.
    describe: member => ({
      detail: `${describeRealm(member)} · ${DISCIPLE_SKILL_NAMES[skill]} ${Math.floor(getSkill(member))}`,
      warning: describeSwitchAtNewPost(member, peak),
      action: { label: '册 封', kind: 'plain', run: () => appoint(member.id) },
    }),
  });
}
