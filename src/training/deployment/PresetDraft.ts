import type { ActionResult } from '../../base/ActionResult';
import { compareNames } from '../../base/collation';
import { GRADES } from '../../base/Grade';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { type ArrayPlateDefinition, findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { type DeploymentPresetView, getDefaultPresetName } from './DeploymentPreset';
import { DianjiangPlatformRepository } from './DianjiangPlatformRepository';

export interface TeamPlateOption {
  readonly plate: ArrayPlateDefinition;
  readonly count: number;
}

/** The team plates in the warehouse, locked ones included, the highest grade first. */
export function listTeamPlateOptions(): TeamPlateOption[] {
  const rank = ({ plate }: TeamPlateOption) => GRADES.indexOf(plate.grade);
  return [...ArrayPlateInstanceRepository.countStoredByTemplate()]
    .flatMap(([productId, count]) => {
      const plate = findTeamPlate(productId);
      return plate ? [{ plate, count }] : [];
    })
    .sort((a, b) => rank(b) - rank(a) || compareNames(a.plate.name, b.plate.name));
}

/** A preset while it is being edited; nothing is stored before `save`. */
export class PresetDraft {
  name: string;
  leaderId: string | null;
  plateId: string | null;
  /** In the order in which they were chosen. */
  readonly memberIds: Set<string>;
  /** The living members who were in no other preset when the draft was made, the strongest first. */
  readonly candidates: readonly DiscipleRecord[];

  /** Null starts a new preset. */
  constructor(readonly preset: DeploymentPresetView | null) {
    const presets = DianjiangPlatformRepository.listPresets();
    const taken = new Set(presets.flatMap(other => (other.id === preset?.id ? [] : other.memberIds)));
    this.name = preset?.name ?? getDefaultPresetName(presets.length + 1);
    this.leaderId = preset?.leaderId ?? null;
    this.plateId = preset?.teamFormationTemplateId ?? null;
    this.memberIds = new Set(preset?.memberIds);
    this.candidates = DiscipleRepository.listLiving()
      .filter(({ id }) => !taken.has(id))
      .map(member => ({ member, power: calculateDiscipleCombatPower(member) }))
      .sort((a, b) => b.power - a.power || compareNames(a.member.name, b.member.name))
      .map(({ member }) => member);
  }

  toggleMember(memberId: string): void {
    if (!this.memberIds.delete(memberId)) this.memberIds.add(memberId);
    if (this.leaderId === null || this.leaderId === memberId) this.leaderId = [...this.memberIds][0] ?? null;
    if (this.memberIds.size === 0) this.plateId = null;
  }

  /** Also adds the member. */
  setLeader(memberId: string): void {
    this.memberIds.add(memberId);
    this.leaderId = memberId;
  }

  save(): ActionResult<{ presetId: string }> {
    const { preset, name, memberIds, leaderId, plateId } = this;
    return DianjiangPlatformRepository.savePreset(
      preset?.id ?? null,
      name,
      [...memberIds],
      leaderId,
      plateId,
    );
  }
}
