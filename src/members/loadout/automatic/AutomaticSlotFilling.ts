import { afterCurrentWork } from '../../../base/afterCurrentWork';
import { once } from '../../../base/once';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getMemberSettingsForDisciple } from '../../../growth/MemberAutoBreakthroughService';
import type { MemberRuleGroup, MemberSettingsState } from '../../../growth/MemberSettingsSection';
import { DianjiangPlatformRepository } from '../../../training/DianjiangPlatformRepository';
import type { DiscipleRecord } from '../../DiscipleRecord';
import { DiscipleRepository } from '../../DiscipleRepository';
import { isFallen } from '../../membership';
import { compareLoadoutPriority } from '../loadoutPriority';
import { MemberLoadoutService } from '../MemberLoadoutService';

export interface SlotFillingRules {
  readonly owner: string;
  /** Whether the members should look again when such an item comes into the warehouse. */
  readonly isSupply: (itemId: string) => boolean;
  /** Fills the slots of one member and returns how many changed. */
  readonly fill: (member: DiscipleRecord, rules: MemberRuleGroup) => number;
}

/** Keeps one kind of slots of all members filled: looks again, after the current work, at whoever may want something. */
export class AutomaticSlotFilling {
  private isQueued = false;
  private isFilling = false;
  private readonly waitingIds = new Set<string>();
  private isEverybodyWaiting = false;

  constructor(private readonly rules: SlotFillingRules) {}

  readonly ensureStarted = once(() => {
    DianjiangPlatformRepository.onConfigurationChanged(() => this.queue());
    InventoryRepository.onChanged(({ id, ids, added }) => {
      if (added && (ids ?? [id]).some(this.rules.isSupply)) this.queue();
    });
    DiscipleRepository.onLoadoutEligibilityChanged(ids => this.queue(ids));
    MemberLoadoutService.onLoadoutChanged(ids => this.queue(ids));
    this.fillAll();
  });

  /** Serves every living member now and returns how many slots changed; 0 while a pass runs. */
  fillAll(settings?: MemberSettingsState): number {
    return this.fill(DiscipleRepository.listLiving(), settings);
  }

  /** Without ids everybody is looked at. */
  private queue(memberIds?: readonly string[]): void {
    if (memberIds) for (const id of memberIds) this.waitingIds.add(id);
    else this.isEverybodyWaiting = true;
    if (this.isQueued) return;
    this.isQueued = true;
    afterCurrentWork(this.rules.owner, () => this.workOff());
  }

  private workOff(): void {
    const ids = [...this.waitingIds];
    const isEverybodyWaiting = this.isEverybodyWaiting;
    this.isQueued = false;
    this.waitingIds.clear();
    this.isEverybodyWaiting = false;
    if (isEverybodyWaiting) this.fillAll();
    else
      this.fill(ids.flatMap(id => DiscipleRepository.getById(id) ?? []).filter(member => !isFallen(member)));
  }

  private fill(members: readonly DiscipleRecord[], settings?: MemberSettingsState): number {
    if (this.isFilling) return 0;
    this.isFilling = true;
    const changedIds: string[] = [];
    let changes = 0;
    try {
      for (const member of [...members].sort(compareLoadoutPriority)) {
        const count = this.rules.fill(member, getMemberSettingsForDisciple(member, settings));
        if (count > 0) changedIds.push(member.id);
        changes += count;
      }
    } finally {
      this.isFilling = false;
      // Also what was done before an error: the screens must show it.
      MemberLoadoutService.notifyBatchLoadoutChanged(changedIds);
    }
    return changes;
  }
}
