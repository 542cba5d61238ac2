import type { DeploymentPresetView } from '../../../training/deployment/DeploymentPreset';

export type SelectionMode = 'member' | 'preset';

/** The members and the formation plate that the player has picked for a team. */
export class TeamSelection {
  mode: SelectionMode = 'member';
  memberIds: ReadonlySet<string> = new Set();
  /** Set only while the members are exactly this preset's. */
  preset: DeploymentPresetView | null = null;
  plateId: string | null = null;

  /** A plate needs somebody to activate it, so it is dropped with the last member. */
  choose(memberIds: Iterable<string>, preset: DeploymentPresetView | null = null): void {
    this.memberIds = new Set(memberIds);
    this.preset = preset;
    if (this.memberIds.size === 0) this.plateId = null;
  }

  toggleMember(id: string): void {
    const others = [...this.memberIds].filter(each => each !== id);
    this.choose(this.memberIds.has(id) ? others : [...others, id]);
  }

  togglePreset(preset: DeploymentPresetView): void {
    if (this.preset?.id === preset.id) this.choose([]);
    else this.choose(preset.memberIds, preset);
  }

  /** The list of presets couldn't show members who were picked one by one. */
  setMode(mode: SelectionMode): void {
    this.mode = mode;
    if (mode === 'preset' && !this.preset) this.choose([]);
  }

  keepOnly(availableIds: readonly string[]): void {
    const kept = [...this.memberIds].filter(id => availableIds.includes(id));
    if (kept.length < this.memberIds.size) this.choose(kept);
  }
}
