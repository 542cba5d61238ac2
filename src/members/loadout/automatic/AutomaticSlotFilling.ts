import { afterCurrentWork } from '../../../base/afterCurrentWork';
import { once } from '../../../base/once';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import type { DiscipleRecord } from '../../DiscipleRecord';
import { DiscipleRepository } from '../../DiscipleRepository';
import { isFallen } from '../../membership';
import type { MemberSettingsState } from '../../settings/MemberSettingsSection';
import type { MemberRuleGroup } from '../../settings/MemberSettingsTable';
import { getMemberSettingsForDisciple } from '../../settings/memberRuleGroups';
import { compareLoadoutPriority } from '../loadoutPriority';
import { MemberLoadoutService } from '../MemberLoadoutService';

export interface SlotFillingRules {
  readonly owner: string;
  /** Whether this item's arrival in the warehouse should trigger another pass. */
  readonly isSupply: (itemId: string) => boolean;
  /** Fills the slots of one member and returns how many changed. */
  readonly fill: (member: DiscipleRecord, rules: MemberRuleGroup) => number;
}

/** Keeps one kind of slot filled for all members. Members affected by a change are rechecked in a microtask. */
export class AutomaticSlotFilling {
  private isQueued = false;
  private isFilling = false;
  private readonly waitingIds = new Set<string>();
  private areAllQueued = false;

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

  /** Fills the slots of every living member now and returns how many changed; 0 while a pass is running. */
  fillAll(settings?: MemberSettingsState): number {
    return this.fill(DiscipleRepository.listLiving(), settings);
  }

  /** Queues all members when no ids are given. */
  private queue(memberIds?: readonly string[]): void {
    if (memberIds) for (const id of memberIds) this.waitingIds.add(id);
    else this.areAllQueued = true;
    if (this.isQueued) return;
    this.isQueued = true;
    afterCurrentWork(this.rules.owner, () => this.processQueue());
  }

  private processQueue(): void {
    const ids = [...this.waitingIds];
    const areAllQueued = this.areAllQueued;
    this.isQueued = false;
    this.waitingIds.clear();
    this.areAllQueued = false;
    if (areAllQueued) this.fillAll();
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
      // Notify even after an error, so that screens show the changes already made.
      MemberLoadoutService.notifyBatchLoadoutChanged(changedIds);
    }
    return changes;
  }
}
