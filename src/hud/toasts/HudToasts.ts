import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, SceneDirector } from '../../engine';
import { type BreakthroughResult, BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import {
  type CultivationAdvanceEvent,
  CultivationService,
} from '../../growth/cultivation/CultivationService';
import { getRealmName } from '../../members/DiscipleTypes';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { isWideWindow, isWindowAtBottom, isWindowOpen } from '../../ui';
import { getQuestClearance } from '../guide/OpeningMainQuestTracker';
import { HudPart } from '../HudPart';
import { mergeIntoToast, type ToastMessage } from './ToastEntry';
import { ToastPlaque } from './ToastPlaque';
import { ToastQueue } from './ToastQueue';

const PLAQUES = 3;
/** What fits below a tall dialog on a phone. */
const PLAQUES_BELOW_DIALOG = 2;
/** The newest plaque's lower edge above the window's: clear of the speed buttons, which a wide window has elsewhere. */
const BOTTOM = 320;
const BOTTOM_IN_CORNER = 28;
const GAP = 8;
const MARGIN = 28;
const SECONDS_BETWEEN = 0.75;

/** On a phone the usual place is where a panel or a dialog has its main buttons, so the plaques drop below those. */
function isBelowDialog(): boolean {
  return !isWideWindow() && isWindowOpen() && !isWindowAtBottom();
}

function getBottom(): number {
  return isWideWindow() || isBelowDialog() ? BOTTOM_IN_CORNER : BOTTOM + getQuestClearance();
}

function describeBreakthrough({ disciple, succeeded, failurePenalty }: BreakthroughResult): string {
  if (succeeded) return `${disciple.name} 突破成功，已至${getRealmName(disciple.realm)}`;
  const loss = failurePenalty?.lifespanLoss ?? 0;
  if (loss > 0) {
    return `${disciple.name} 渡劫失败，损寿 ${loss} 年${failurePenalty!.willExhaustLifespan ? '，寿元耗尽' : ''}`;
  }
  return `${disciple.name} 突破失败，${disciple.status === 'injured' ? '受伤静养' : '修为受损'}`;
}

/** The game's short messages, on plaques at the lower right. What comes in one month and is of one kind shares one. */
export class HudToasts extends HudPart {
  private layer!: GameNode;
  private plaques: ToastPlaque[] = [];
  /** Those with a message, oldest first. */
  private shown: ToastPlaque[] = [];
  private readonly queue = new ToastQueue();
  private pause = 0;
  private bottom = BOTTOM;

  override create(): void {
    // Over panels and windows: a refusal in one of them is told here and nowhere else.
    this.layer = SceneDirector.overlay.addChild(new GameNode('Toasts'));
    this.plaques = Array.from({ length: PLAQUES }, (_, index) => new ToastPlaque(this.layer, index));
    ToastCenter.register((text, isEmphasised, topic) => this.say(text, isEmphasised, topic));
  }

  override bind(): void {
    this.watch(
      CultivationService.onAdvance(advance => this.tellAdvance(advance)),
      BreakthroughService.onResult(result => this.say(describeBreakthrough(result), !result.succeeded)),
      ShanmenRepository.onRecruited(({ member: { name }, automatic }) => {
        if (!automatic) return;
        const text = `自动收徒成功，${name}已收入门下`;
        this.add({ text, kind: 'autoRecruit', isEmphasised: true, name });
      }),
    );
  }

  override update(deltaSeconds: number): void {
    this.pause = Math.max(0, this.pause - deltaSeconds);
    if (this.pause === 0 && !ToastCenter.isHeld && this.showNext()) this.pause = SECONDS_BETWEEN;
    if (this.shown.length > 0 && this.bottom !== getBottom()) this.stack();
    const read = this.shown.filter(plaque => plaque.grow(deltaSeconds));
    if (read.length === 0) return;
    for (const plaque of read) plaque.clear();
    this.shown = this.shown.filter(plaque => plaque.entry);
    // Who waits has waited long enough; a new message still keeps its distance.
    if (!this.queue.isEmpty) this.pause = 0;
    this.stack();
  }

  override layout(): void {
    this.stack();
  }

  override destroy(): void {
    super.destroy();
    ToastCenter.register(null);
    this.layer.destroy();
  }

  private say(text: string, isEmphasised: boolean, topic?: string): void {
    if (topic) this.place({ text, kind: 'topic', isEmphasised, mergeKey: `topic:${topic}` });
    else this.add({ text, kind: 'generic', isEmphasised }, `${isEmphasised}:${text}`);
  }

  private tellAdvance({ disciple: { name }, toRealm, reachedGate }: CultivationAdvanceEvent): void {
    const realm = getRealmName(toRealm);
    if (reachedGate) {
      this.add({ text: `${name} 已至${realm}，可尝试突破`, kind: 'gate', isEmphasised: true, name });
    } else {
      this.add({ text: `${name} 晋级 ${realm}`, kind: 'advance', isEmphasised: false, name });
    }
  }

  /** Messages of one kind and month are one, unless they are told apart by something more. */
  private add(message: Omit<ToastMessage, 'mergeKey'>, difference = ''): void {
    this.place({ ...message, mergeKey: `${message.kind}:${GameTimeService.totalMonths}:${difference}` });
  }

  private place(message: ToastMessage): void {
    const same = this.shown.find(({ entry }) => entry?.mergeKey === message.mergeKey);
    if (!same) {
      this.queue.add(message, GameTimeService.totalMonths);
      return;
    }
    mergeIntoToast(same.entry!, message);
    same.showChange();
    this.stack();
  }

  private showNext(): boolean {
    if (isBelowDialog() && this.shown.length >= PLAQUES_BELOW_DIALOG) return false;
    const plaque = this.plaques.find(({ entry }) => !entry);
    const entry = plaque && this.queue.takeOldest();
    if (!entry) return false;
    plaque.show(entry);
    this.shown.push(plaque);
    this.layer.setSiblingIndex(Number.POSITIVE_INFINITY);
    this.stack();
    return true;
  }

  private stack(): void {
    const { scale, root } = this.hub;
    this.bottom = getBottom();
    let { bottom } = this;
    for (const { node } of this.shown.toReversed()) {
      const x = root.width / 2 - (MARGIN + node.width / 2) * scale;
      const y = (bottom + node.height / 2) * scale - root.height / 2;
      node.setScale(scale).setPosition(x, y);
      bottom += node.height + GAP;
    }
  }
}
