import { succeededOrToast } from '../../../core/log/succeededOrToast';
import type { GameNode } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { SECT_PEAK_NAMES } from '../../../members/DiscipleTypes';
import type { ProfessionalPeakId } from '../../../members/peaks';
import { SectMemberManagementService } from '../../../members/SectMemberManagementService';
import { memberRow } from '../../../members/screens/memberRow';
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

export function peakMasterChooser(parent: GameNode, hall: OfficeHall, peak: ProfessionalPeakId): void {
  const appoint = (memberId: string) => {
    succeededOrToast(SectMemberManagementService.appointPeakMaster(memberId, peak));
    hall.show({ view: 'seats' });
  };
  memberChooser(parent, {
    ...officeHeader(hall, `册封${SECT_PEAK_NAMES[peak]}峰主`),
    members: DiscipleRepository.getPeakMasterCandidates(peak),
    emptyText: '该峰与主峰暂无可册封的成员',
    describe: member => ({
      detail: describeRealm(member),
      action: { label: '册 封', kind: 'plain', run: () => appoint(member.id) },
    }),
  });
}
