import { RoutineDigest, type RoutineKind } from '../../core/log/RoutineDigest';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode, SceneDirector } from '../../engine';
import { waitsForPlayer } from '../../growth/cultivation/BreakthroughReminders';
import { type BreakthroughResult, BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import type { CultivationAdvanceEvent } from '../../growth/cultivation/CultivationProgress';
import { CultivationService, OLD_AGE } from '../../growth/cultivation/CultivationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { DISCIPLE_IDENTITY_NAMES, getRealmName, SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { HudPart } from '../HudPart';
import { mergeIntoToast, type ToastEntry, type ToastMessage } from './ToastEntry';
import { ToastPlaque } from './ToastPlaque';
import { ToastQueue } from './ToastQueue';
import { findToastAreas, hasWindowBelow } from './toastPlace';

const PLAQUES = 3;
/** More would reach down to the buttons of a panel or dialog. */
const PLAQUES_OVER_WINDOW = 2;
const SECONDS_BETWEEN = 0.75;
const SECONDS_BETWEEN_STACKS = 0.25;
/** At top speed a large sect has more news than there is time to read. While this many wait, plaques go twice as fast. */
const BACKLOG = 6;

const getPlaqueCount = () => (hasWindowBelow() ? PLAQUES_OVER_WINDOW : PLAQUES);

/** A member's progress is routine, unless the player has just brought it about. */
function routineOf(kind: RoutineKind): RoutineKind | undefined {
  return GameTimeService.isGoingOn ? kind : undefined;
}

function describeBreakthrough({ disciple, succeeded, failurePenalty }: BreakthroughResult): string {
  if (succeeded) return `${disciple.name} 突破成功，已至${getRealmName(disciple.realm)}`;
  const loss = failurePenalty?.lifespanLoss ?? 0;
  if (loss > 0) {
    return `${disciple.name} 渡劫失败，损寿 ${loss} 年${failurePenalty!.willExhaustLifespan ? '，寿元耗尽' : ''}`;
  }
  return `${disciple.name} 突破失败，${disciple.status === 'injured' ? '受伤静养' : '修为受损'}`;
}

function showBreakthrough(result: BreakthroughResult): void {
  const { disciple, succeeded, failurePenalty } = result;
  const hasLastingLoss = (failurePenalty?.lifespanLoss ?? 0) > 0;
  const routine = routineOf(succeeded ? 'breakthrough' : 'failedBreakthrough');
  ToastCenter.show(describeBreakthrough(result), !succeeded, {
    routine: hasLastingLoss ? undefined : routine,
    name: disciple.name,
  });
}

function showAdvance({ disciple, toRealm, reachedGate }: CultivationAdvanceEvent): void {
  const { name } = disciple;
  const realm = getRealmName(toRealm);
  const text = reachedGate ? `${name} 已至${realm}，可尝试突破` : `${name} 晋级 ${realm}`;
  const gate = waitsForPlayer(disciple) ? 'ownGate' : 'gate';
  ToastCenter.show(text, reachedGate, {
    routine: routineOf(reachedGate ? gate : 'advance'),
    name,
    topic: reachedGate ? disciple.id : undefined,
  });
}

/** The seats of a sect master and a peak master stay empty until the player fills them. */
function describeDeathOfOldAge({ name, identity, peak }: DiscipleRecord): string {
  const text = `${DISCIPLE_IDENTITY_NAMES[identity]}${name}寿元耗尽，与世长辞`;
  if (identity === 'sect_master') return `${text}，请到主殿推举继任者`;
  return identity === 'peak_master' && peak ? `${text}，${SECT_PEAK_NAMES[peak]}待立新主` : text;
}

/** Shows toasts on plaques at the lower right. Equal messages of one month are merged into one plaque. */
export class HudToasts extends HudPart {
  private layer!: GameNode;
  private plaques: ToastPlaque[] = [];
  /** The plaques that show a message, oldest first. */
  private shown: ToastPlaque[] = [];
  private readonly queue = new ToastQueue();
  private secondsToNext = 0;
  private secondsToStack = 0;

  override create(): void {
    // Above panels and popups, whose refusals appear only here.
    this.layer = SceneDirector.overlay.addChild(new GameNode('Toasts'));
    this.plaques = Array.from({ length: PLAQUES }, (_, index) => new ToastPlaque(this.layer, index));
    ToastCenter.register((text, isEmphasised, topic) => this.add(text, isEmphasised, topic));
  }

  override bind(): void {
    this.watch(
      CultivationService.onAdvance(showAdvance),
      BreakthroughService.onResult(result => {
        this.withdrawGateNews(result.disciple.id);
        showBreakthrough(result);
      }),
      DiscipleRepository.onFallen(member => {
        if (member.fallenReason === OLD_AGE) ToastCenter.show(describeDeathOfOldAge(member), true);
      }),
      ShanmenRepository.onRecruited(({ member: { name }, automatic }) => {
        if (automatic)
          ToastCenter.show(`自动收徒成功，${name}已收入门下`, true, { routine: 'autoRecruit', name });
      }),
    );
  }

  override update(deltaSeconds: number): void {
    this.secondsToNext = Math.max(0, this.secondsToNext - deltaSeconds);
    if (this.secondsToNext === 0 && !ToastCenter.isHeld) {
      if (this.queue.hasReply) this.makeRoomForReply();
      if (this.showNext()) this.secondsToNext = SECONDS_BETWEEN;
    }
    this.secondsToStack -= deltaSeconds;
    if (this.shown.length > 0 && this.secondsToStack <= 0) {
      this.takeBack(this.shown.slice(getPlaqueCount()));
      this.stack();
    }
    const pace = this.queue.length < BACKLOG ? 1 : 2;
    const expired = this.shown.filter(plaque => plaque.advance(pace * deltaSeconds));
    if (expired.length === 0) return;
    this.hide(expired);
    // A message that waited for this plaque takes it at once.
    if (this.queue.length > 0) this.secondsToNext = 0;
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

  private add(text: string, isEmphasised: boolean, topic?: string): void {
    const message: ToastMessage = {
      text,
      isEmphasised,
      topic,
      isReply: !GameTimeService.isGoingOn,
      mergeKey: topic ? `topic:${topic}` : `${GameTimeService.totalMonths}:${isEmphasised}:${text}`,
    };
    const same = this.shown.find(({ entry }) => entry?.mergeKey === message.mergeKey);
    if (!same) {
      this.queue.add(message);
      if (message.isReply && !this.shown.at(-1)?.entry?.isReply) this.secondsToNext = 0;
      return;
    }
    mergeIntoToast(same.entry!, message);
    same.showChange();
    this.stack();
  }

  /** Once a member has tried to pass a gate, it is no news that the member has reached it, whatever came of the attempt. */
  private withdrawGateNews(memberId: string): void {
    RoutineDigest.withdraw(memberId);
    this.queue.withdraw(memberId);
    for (const { entry } of this.shown) if (entry!.topic === memberId) entry!.isOver = true;
  }

  private hide(plaques: readonly ToastPlaque[]): void {
    for (const plaque of plaques) plaque.clear();
    this.shown = this.shown.filter(({ entry }) => entry);
  }

  /** A reply doesn't wait for the messages of the game: the oldest of them makes room and is shown again later. */
  private makeRoomForReply(): void {
    if (this.shown.length < getPlaqueCount()) return;
    const oldest = this.shown.find(({ entry }) => !entry!.isReply);
    if (oldest) this.takeBack([oldest]);
  }

  private takeBack(plaques: readonly ToastPlaque[]): void {
    for (const { entry } of plaques.toReversed()) if (!entry!.isOver) this.queue.putBack(entry!);
    this.hide(plaques);
  }

  private showNext(): boolean {
    if (this.shown.length >= getPlaqueCount()) return false;
    const plaque = this.plaques.find(({ entry }) => !entry);
    const entry = plaque && this.takeNext();
    if (!entry) return false;
    plaque.show(entry);
    this.shown.push(plaque);
    this.layer.setSiblingIndex(Number.POSITIVE_INFINITY);
    this.stack();
    return true;
  }

  /** Routine waits until there is no news at all, and until the month has added all that belongs to it. */
  private takeNext(): ToastEntry | undefined {
    const news = this.queue.takeNext();
    if (news || this.shown.length > 0 || GameTimeService.isMonthSettlementInProgress()) return news;
    const summary = RoutineDigest.takeNext();
    return summary ? { ...summary, mergeKey: 'routine', count: 1 } : undefined;
  }

  /** Plaques move when a panel or a card opens beneath them. */
  private stack(): void {
    this.secondsToStack = SECONDS_BETWEEN_STACKS;
    const { scale } = this.hub;
    const areas = findToastAreas(
      this.shown.map(({ node }) => node),
      this.hub,
    );
    this.shown.forEach(({ node }, index) => {
      const { x, y, width, height } = areas[index]!;
      node.setScale(scale).setPosition(x + width / 2, y + height / 2);
    });
  }
}
