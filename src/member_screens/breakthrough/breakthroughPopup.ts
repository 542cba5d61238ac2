/*
 * Lets the player choose a pill for a breakthrough or tribulation, makes the attempt and shows its
 * result. The choice travels in an Attempt through all the popups. They share the screen's one
 * popup slot, so the rate breakdown and the fatal warning replace the main popup, and going back
 * builds it anew from the current member and stock. Confirming checks the member again before
 * anything is spent, and at a tribulation gate the animation plays before the result popup.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import { type BreakthroughResult, BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import {
  button,
  buttonRow,
  column,
  formatNumber,
  grid,
  onTap,
  palette,
  progressBar,
  rebuildChildren,
  shape,
  text,
  wash,
} from '../../ui';
import { openFactorPopup } from '../breakdowns/factorPopup';
import { openFittedPopup } from '../breakdowns/fittedPopup';
import type { MemberScreen } from '../MemberScreen';
import { memberHeading } from '../memberHeading';
import {
  describeBreakthroughResult,
  describeFailureCost,
  describeFatalRisk,
  describePillsInStore,
  describeSuccessRate,
  getAttemptKind,
  listBreakthroughPills,
} from './breakthroughTexts';
import { playTribulationAnimation, preloadTribulationFrames } from './tribulationAnimation';

const OPTION_HEIGHT = 112;
const UNDERLINE_Y = -32;

/** What the player is about to confirm. */
interface Attempt {
  readonly screen: MemberScreen;
  /**
   * An id and not the record, so that confirm looks the member up again and notices one that is
   * gone.
   */
  readonly memberId: string;
  /** The realm for which the popup was opened. The automation may move the member on meanwhile. */
  readonly realm: number;
  /**
   * Null stands for an attempt without a pill.
   */
  readonly pillId: string | null;
}

/**
 * The realm is left out on purpose: the popup opens for the member's present realm and keeps the
 * pill only if it fits there.
 */
function reopen({ screen, memberId, pillId }: Attempt): void {
  openBreakthroughPopup(screen, memberId, pillId);
}

async function showResult(
  screen: MemberScreen,
  before: DiscipleRecord,
  result: BreakthroughResult,
): Promise<void> {
  // Judged by the realm before the attempt, since a success has already moved the member on.
  const isTribulation = BreakthroughService.isTribulationGate(before.realm);
  // A false answer means that no result is to be shown, as when the screen is closed during the
  // animation.
  if (isTribulation && !(await playTribulationAnimation(screen.node, before, result))) return;
  const close = { label: '确定' };
  // Neither button has a `run`, so both just close the popup. Success gets the prominent one,
  // failure the plain one.
  const buttons = result.succeeded ? { action: close } : { cancel: close };
  openFactorPopup(screen, { ...describeBreakthroughResult(result), ...buttons });
}

function confirm(attempt: Attempt, acceptsFatalRisk = false): void {
  const { screen, memberId, realm, pillId } = attempt;
  const member = DiscipleRepository.getById(memberId);
  // A missing member also ends up here, because undefined differs from every realm. Reopening then
  // shows a toast and closes the popup, or shows the new gate if the member has moved on.
  if (member?.realm !== realm || !BreakthroughService.canBreakthrough(member)) {
    reopen(attempt);
    return;
  }
  if (BreakthroughService.getFailurePenalty(member, pillId).willExhaustLifespan && !acceptsFatalRisk) {
    // Accepting calls confirm again with the flag set, so the realm and the readiness are checked
    // once more after the time spent on the warning.
    openFactorPopup(screen, {
      ...describeFatalRisk(member, pillId),
      cancel: { label: '返回', run: () => reopen(attempt) },
      action: { label: '仍要渡劫', kind: 'danger', run: () => confirm(attempt, true) },
    });
    return;
  }
  // The attempt changes the record itself, so the state that the animation and the gate check need
  // is copied first.
  const before = { ...member };
  const result = BreakthroughService.attemptBreakthrough(member, pillId);
  // This is about a refused attempt. A breakthrough that was made and failed passes through, with
  // `succeeded` false in its value.
  if (!succeededOrToast(result)) {
    reopen(attempt);
    return;
  }
  // The popup goes before the result is shown, because a tribulation plays its animation on the
  // screen first and the result popup needs the slot afterwards.
  screen.closePopup();
  screen.refresh();
  void showResult(screen, before, result.value);
}

function openBreakthroughRatePopup(attempt: Attempt, member: DiscipleRecord): void {
  const { screen, realm, pillId } = attempt;
  if (!BreakthroughService.canBreakthrough(member)) {
    screen.closePopup();
    return;
  }
  // A cancel button with `run` also handles escape, so both ways out lead back to the main popup
  // with the same pill.
  const cancel = { label: `返回${getAttemptKind(realm)}`, run: () => reopen(attempt) };
  openFactorPopup(screen, { ...describeSuccessRate(member, pillId), cancel });
}

function successRate(parent: GameNode, attempt: Attempt, member: DiscipleRecord): void {
  const rate = BreakthroughService.getSuccessRate(member, attempt.pillId);
  const background = wash(palette.goldBright, 0.3);
  const node = column(parent, { name: 'SuccessRate', padding: { x: 90, y: 22 }, gap: 18, background }, [
    slot => {
      const label = text(slot, `最终成功率：${rate}%`, { style: 'title', color: palette.accent });
      // The underline is as wide as the measured label, so it fits a rate of one digit as well as
      // one of three.
      const half = label.layout.width / 2;
      shape(
        label.node,
        drawing => drawing.moveTo(-half, 0).lineTo(half, 0).stroke(palette.gold, 3),
        0,
        UNDERLINE_Y,
      );
    },
    slot => progressBar(slot, rate / 100),
  ]);
  onTap(node, () => openBreakthroughRatePopup(attempt, member));
}

function pillOption(parent: GameNode, pillId: string | null, isChosen: boolean, choose: () => void): void {
  const style = { isChosen, height: OPTION_HEIGHT, size: 34 } as const;
  // A null id has no definition and gives the option without a pill.
  const item = getItemDefinition(pillId);
  if (!item) {
    button(parent, '不用丹药', choose, style);
    return;
  }
  const stock = InventoryRepository.getQuantity(item.id);
  // A disabled option still answers a tap, with a toast that says why it cannot be chosen.
  const tapped = stock > 0 ? choose : () => ToastCenter.show(`${item.name}库存不足`);
  button(parent, item.name, tapped, {
    ...style,
    icon: item.iconPath,
    note: `库存：${formatNumber(stock)}`,
    enabled: stock > 0,
  });
}

function failureCost(parent: GameNode, member: DiscipleRecord, pillId: string | null): void {
  const isFatal = BreakthroughService.getFailurePenalty(member, pillId).willExhaustLifespan;
  const color = isFatal ? palette.cinnabar : palette.inkSoft;
  column(
    parent,
    { name: 'FailureCost', padding: 18, gap: 6, background: wash(color, 0.09) },
    describeFailureCost(member, pillId).map(line => slot => text(slot, line, { style: 'detail', color })),
  );
}

/** Every choice of pill gives the same number of lines, so the popup keeps its height. */
function buildContent(host: GameNode, attempt: Attempt, member: DiscipleRecord): void {
  const { screen, realm, pillId } = attempt;
  const kind = getAttemptKind(realm);
  // With the option for no pill in front, two pills fill one row of three, while three pills make
  // two rows of two.
  const pills = listBreakthroughPills(realm);
  // Depends on the member and not on the chosen pill, so switching pills neither adds nor removes
  // this line.
  const pillHint = describePillsInStore(member);
  // Rebuilds the content inside the open popup. The new Attempt reaches every button in it, so
  // confirming uses the pill that is marked as chosen.
  const choose = (chosen: string | null) => () =>
    rebuildChildren(host, () => buildContent(host, { ...attempt, pillId: chosen }, member));
  column(host, { gap: 22, height: 0 }, [
    slot => memberHeading(slot, member, `${getRealmName(realm)} → ${getRealmName(realm + 1)}`),
    slot => successRate(slot, attempt, member),
    slot => text(slot, `点击成功率查看构成　选择辅助丹药（确认${kind}时消耗）`, { style: 'caption' }),
    slot =>
      grid(
        slot,
        { columns: pills.length === 2 ? 3 : 2, gap: 16 },
        [null, ...pills].map(each => slot => pillOption(slot, each, each === pillId, choose(each))),
      ),
    pillHint !== null && (slot => text(slot, pillHint, { style: 'caption', color: palette.accent })),
    slot => failureCost(slot, member, pillId),
    slot =>
      buttonRow(slot, [
        { label: '取消', kind: 'plain', run: () => screen.closePopup() },
        { label: `确认${kind}`, run: () => confirm(attempt) },
      ]),
  ]);
}

export function openBreakthroughPopup(
  screen: MemberScreen,
  memberId: string,
  chosenPillId: string | null = null,
): void {
  const member = DiscipleRepository.getById(memberId);
  // Realm 0 only picks the wording of the toast when the member no longer exists.
  const kind = getAttemptKind(member?.realm ?? 0);
  if (!member || !BreakthroughService.canBreakthrough(member)) {
    ToastCenter.show(`该成员当前无法${kind}`);
    screen.closePopup();
    screen.refresh();
    return;
  }
  const { realm } = member;
  // Loading starts while the player is still choosing and is not waited for, so the popup opens at
  // once.
  if (BreakthroughService.isTribulationGate(realm)) void preloadTribulationFrames(screen.node);
  // A pill that was chosen for an earlier gate may not fit this one.
  const pillId = listBreakthroughPills(realm).find(each => each === chosenPillId) ?? null;
  openFittedPopup(screen, 'BreakthroughPopup', `成员${kind}`, [
    slot => buildContent(slot, { screen, memberId, realm, pillId }, member),
  ]);
}
