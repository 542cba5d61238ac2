import { type GameNode, Input } from '../../../engine';
import type { CaveNpcExpedition } from '../../../events/caves/CaveIncident';
import type { DiplomaticExpedition } from '../../../events/trade/DiplomaticAffairSection';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { ForceSecondaryStronghold } from '../../../world/forces/ForceStrongholdService';
import type { WorldNpcGroup } from '../../../world/groups/WorldNpcGroup';
import type { PartyReader, WorldMemberInfoContext } from './Party';
import { PartyWindow } from './PartyWindow';
import {
  readCaveExpedition,
  readEnemyGroup,
  readEnvoys,
  readStronghold,
  readTaskTeam,
  readWorldMembers,
} from './parties';
import { TeamRecall } from './TeamRecall';

const REFRESH_SECONDS = 0.2;

export interface TeamPanelOptions {
  /** Keeps the panel at the window's edge, so that the map stays in view. */
  readonly isDocked?: boolean;
  /** Called, after the panel has closed, for a team that the player wants to send elsewhere. */
  onMoveRequested?(taskId: string): void;
}

/**
 * Shows the people of one party with their health, power and loadout, and takes orders for the sect's own teams. Time
 * stands still while it is open. A party that doesn't exist opens nothing.
 */
export class WorldTaskTeamStatusPanel {
  private shown: { readonly window: PartyWindow; readonly read: PartyReader } | null = null;
  private readonly recall: TeamRecall;
  private refreshElapsed = 0;

  /** The panel closes when `owner` is hidden or destroyed, and outlives its rebuilds. */
  constructor(
    private readonly owner: GameNode,
    private readonly options: TeamPanelOptions = {},
  ) {
    this.recall = new TeamRecall(owner, () => this.refresh());
  }

  show(taskId: string): void {
    this.open(() => readTaskTeam(taskId));
  }

  showEnemyGroup({ id }: WorldNpcGroup): void {
    this.open(() => readEnemyGroup(id));
  }

  showCaveNpcExpedition(expedition: CaveNpcExpedition): void {
    this.open(() => readCaveExpedition(expedition));
  }

  showDiplomaticExpedition({ id }: DiplomaticExpedition): void {
    this.open(() => readEnvoys(id));
  }

  showStronghold({ id }: ForceSecondaryStronghold): void {
    this.open(() => readStronghold(id));
  }

  /** Opens with the person's drawer unfolded. */
  showWorldMember(member: DiscipleRecord, context: WorldMemberInfoContext): void {
    this.open(() => readWorldMembers([member], context), member.id);
  }

  showWorldMembers(members: readonly DiscipleRecord[], context: WorldMemberInfoContext): void {
    this.open(() => readWorldMembers(members, context));
  }

  /** Asks whether to recall the whole team. The panel itself needn't be open. */
  confirmTaskRecall(taskId: string): void {
    this.recall.ask(taskId);
  }

  isVisible(): boolean {
    return this.shown?.window.popup.isOpen ?? false;
  }

  hide(): void {
    this.recall.close();
    this.shown?.window.popup.close();
    this.shown = null;
  }

  /** Keeps the figures current and closes the panel when its party is gone. */
  tick(deltaSeconds: number): void {
    if (!this.shown) return;
    this.refreshElapsed += deltaSeconds;
    if (this.refreshElapsed < REFRESH_SECONDS) return;
    // A rebuild would swallow the tap or end the drag.
    if (Input.pressesOn(this.shown.window.popup.body).length === 0) this.refresh();
  }

  private refresh(): void {
    this.refreshElapsed = 0;
    if (!this.shown || !this.isVisible()) return;
    const party = this.shown.read();
    if (party) this.shown.window.update(party);
    else this.hide();
  }

  private open(read: PartyReader, expandedMemberId?: string): void {
    const party = read();
    if (!party) return;
    this.hide();
    const window = new PartyWindow(party, {
      owner: this.owner,
      isDocked: this.options.isDocked,
      expandedMemberId,
      recall: (taskId, member) => this.recall.ask(taskId, member),
      move: taskId => {
        this.hide();
        this.options.onMoveRequested?.(taskId);
      },
    });
    this.shown = { window, read };
  }
}
