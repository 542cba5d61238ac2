/*
 * Hangs two dots on buttons of the bottom bar and switches them by asking the services again after
 * every event it watches. Both dots are created hidden, and a refresh then sets each from its
 * current answer. Events of growth touch only the members' dot and changes of affairs only the
 * other. No count is kept here: the nodes' active flags are the whole state.
 */
import type { GameNode, Graphics } from '../../engine';
import { AffairRepository } from '../../events/affairs/AffairRepository';
import { AffairService } from '../../events/affairs/AffairService';
import { MemberAutoBreakthroughService } from '../../growth/automation/MemberAutoBreakthroughService';
import { BreakthroughReminders } from '../../growth/cultivation/BreakthroughReminders';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { picture } from '../../ui';
import { HudPart } from '../HudPart';
import type { PanelNavId } from '../panels/PanelTable';

const SIZE = 34;
/** The offset from the button's centre to the rim of its painted disc. */
const PLACE = { x: 46, y: 60 };

/**
 * Twelve units of radius make a disc 24 across, smaller than the 34 of the picture it replaces.
 */
const drawDot = (drawing: Graphics) => drawing.circle(0, 0, 12).fill(0xcd392a).stroke(0xffefd3, 2);

/** The red dots on the bottom bar: a member could break through, an affair waits. */
export class PendingDots extends HudPart {
  private members!: GameNode;
  private affairs!: GameNode;

  override create(): void {
    this.members = this.addDot('chengyuan', 'BreakthroughPendingDot');
    this.affairs = this.addDot('shiwu', 'AffairsPendingDot');
  }

  override bind(): void {
    // One callback serves the four sources below, since each can change what hasUnread answers.
    const refreshMembers = () => this.refreshMembers();
    this.watch(
      CultivationService.onAdvance(refreshMembers),
      BreakthroughService.onResult(refreshMembers),
      MemberAutoBreakthroughService.onSettingsChanged(refreshMembers),
      BreakthroughReminders.onChanged(refreshMembers),
      AffairRepository.onChanged(() => this.refreshAffairs()),
    );
  }

  override refresh(): void {
    this.refreshMembers();
    this.refreshAffairs();
  }

  private refreshMembers(): void {
    this.members.active = BreakthroughReminders.hasUnread();
  }

  private refreshAffairs(): void {
    this.affairs.active = AffairService.hasReminder();
  }

  private addDot(id: PanelNavId, name: string): GameNode {
    const { node } = picture(this.hub.bottomBar.getButton(id), 'textures/common/member_reminder_dot', {
      name,
      ...PLACE,
      width: SIZE,
      height: SIZE,
      fallback: drawDot,
    });
    // Stays hidden until a refresh has asked whether there is something to show.
    node.active = false;
    return node;
  }
}
