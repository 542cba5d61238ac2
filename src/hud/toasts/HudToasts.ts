import { ToastCenter, type ToastOptions } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, SceneDirector } from '../../engine';
import { type BreakthroughResult, BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import type { CultivationAdvanceEvent } from '../../growth/cultivation/CultivationProgress';
import { CultivationService, OLD_AGE } from '../../growth/cultivation/CultivationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_IDENTITY_NAMES, getRealmName, SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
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
/** The newest plaque's height above the window's lower edge. Stays clear of the speed buttons on a phone. */
const BOTTOM = 320;
const BOTTOM_IN_CORNER = 28;
const GAP = 8;
const MARGIN = 28;
const SECONDS_BETWEEN = 0.75;

/** On a phone an open panel or dialog has its main buttons at the usual place, so the plaques move below them. */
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

/** The seats of a sect master and a peak master stay empty until the player fills them. */
function describeDeathOfOldAge({ name, identity, peak }: DiscipleRecord): string {
  const text = `${DISCIPLE_IDENTITY_NAMES[identity]}${name}寿元耗尽，与世长辞`;
  if (identity === 'sect_master') return `${text}，请到主殿推举继任者`;
  return identity === 'peak_master' && peak ? `${text}，${SECT_PEAK_NAMES[peak]}待立新主` : text;
}

/** Shows toasts on plaques at the lower right. Similar messages of one month are merged into one plaque. */
export class HudToasts extends HudPart {
  private layer!: GameNode;
  private plaques: ToastPlaque[] = [];
  /** The plaques that show a message, oldest first. */
  private shown: ToastPlaque[] = [];
  private readonly queue = new ToastQueue();
  private secondsToNext = 0;
  private bottom = BOTTOM;

  override create(): void {
    // Above panels and popups, whose refusals appear only here.
    this.layer = SceneDirector.overlay.addChild(new GameNode('Toasts'));
    this.plaques = Array.from({ length: PLAQUES }, (_, index) => new ToastPlaque(this.layer, index));
    ToastCenter.register((text, isEmphasised, options) => this.addText(text, isEmphasised, options));
  }

  override bind(): void {
    this.watch(
      CultivationService.onAdvance(advance => this.addAdvance(advance)),
      BreakthroughService.onResult(result =>
        this.addText(describeBreakthrough(result), !result.succeeded, { isRoutine: result.succeeded }),
      ),
      DiscipleRepository.onFallen(member => {
        if (member.fallenReason === OLD_AGE) this.addText(describeDeathOfOldAge(member), true);
      }),
      ShanmenRepository.onRecruited(({ member: { name }, automatic }) => {
        if (!automatic) return;
        const text = `自动收徒成功，${name}已收入门下`;
        this.add({ text, kind: 'autoRecruit', isEmphasised: true, name });
      }),
    );
  }

  override update(deltaSeconds: number): void {
    this.secondsToNext = Math.max(0, this.secondsToNext - deltaSeconds);
    if (this.secondsToNext === 0 && !ToastCenter.isHeld && this.showNext())
      this.secondsToNext = SECONDS_BETWEEN;
    if (this.shown.length > 0 && this.bottom !== getBottom()) this.stack();
    const expired = this.shown.filter(plaque => plaque.advance(deltaSeconds));
    if (expired.length === 0) return;
    for (const plaque of expired) plaque.clear();
    this.shown = this.shown.filter(plaque => plaque.entry);
    // A message that waited for this plaque takes it at once.
    if (!this.queue.isEmpty) this.secondsToNext = 0;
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

  private addText(text: string, isEmphasised: boolean, { topic, isRoutine }: ToastOptions = {}): void {
    if (topic) this.place({ text, kind: 'topic', isEmphasised, mergeKey: `topic:${topic}` });
    else this.add({ text, kind: isRoutine ? 'routine' : 'generic', isEmphasised }, `${isEmphasised}:${text}`);
  }

  private addAdvance({ disciple: { name }, toRealm, reachedGate }: CultivationAdvanceEvent): void {
    const realm = getRealmName(toRealm);
    if (reachedGate) {
      this.add({ text: `${name} 已至${realm}，可尝试突破`, kind: 'gate', isEmphasised: true, name });
    } else {
      this.add({ text: `${name} 晋级 ${realm}`, kind: 'advance', isEmphasised: false, name });
    }
  }

  /** Merges messages of the same kind, month and `subject`. */
  private add(message: Omit<ToastMessage, 'mergeKey'>, subject = ''): void {
    this.place({ ...message, mergeKey: `${message.kind}:${GameTimeService.totalMonths}:${subject}` });
  }

  private place(message: ToastMessage): void {
    const same = this.shown.find(({ entry }) => entry?.mergeKey === message.mergeKey);
    if (!same) {
      this.queue.add(message);
      return;
    }
    mergeIntoToast(same.entry!, message);
    same.showChange();
    this.stack();
  }

  private showNext(): boolean {
    if (isBelowDialog() && this.shown.length >= PLAQUES_BELOW_DIALOG) return false;
    const plaque = this.plaques.find(({ entry }) => !entry);
    const entry = plaque && this.queue.takeNext();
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
