/*
 * Fills one slot's card and decides what a tap on it does. The screen supplies the texts, the
 * slot's state selects the painting, sign and badge colour, and the presence of a timer selects
 * the footer. The frame itself is laid out by workshopCard, which receives the painting and the
 * footer as parts.
 */
import { clamp } from '../../../base/rounding';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { type Item, onTap, palette, progressBar, row, text, tip } from '../../../ui';
import type { Timer } from '../../facility/WorkSlot';
import { openSlotConstruction } from '../popups/slotPopups';
import type { SlotCardTexts } from './FacilityScreen';
import type { SlotState, SlotView } from './SlotView';
import { slotPainting } from './slotPainting';
import { workshopCard } from './workshopPieces';

const PAINTING_SIDE = 166;
/** A bar that has just started still shows its tip. */
const MIN_PROGRESS = 0.02;

/**
 * States left out here get no sign over their painting.
 */
const SIGNS: Readonly<Partial<Record<SlotState, string>>> = { empty: '＋', locked: '锁' };

/**
 * A timer from month 10 to month 14 gives 0.25 at month 11. At month 10 the share is 0, raised to
 * 0.02, and past month 14 it stays at 1.
 */
function getProgress({ startedAtMonth, completesAtMonth }: Timer): number {
  const passed = GameTimeService.getExactMonth() - startedAtMonth;
  // The divisor is at least 1, so a timer that starts and ends in the same month doesn't divide by
  // zero.
  return clamp(passed / Math.max(1, completesAtMonth - startedAtMonth), MIN_PROGRESS, 1);
}

function painting(parent: GameNode, { screen, slot, state }: SlotView): void {
  const node = slotPainting(
    parent,
    screen.paintings,
    slot.level,
    Math.min(PAINTING_SIDE, parent.height),
    state,
  );
  const sign = SIGNS[state];
  if (sign) text(node, sign, { size: 64, color: state === 'empty' ? palette.accent : palette.inkSoft });
}

function listFooter(view: SlotView, { line, note }: SlotCardTexts): Item[] {
  const { state, timer, worker, isSelected, screen } = view;
  if (!timer) {
    // Locked is tested first, so a locked slot keeps the soft colour even when selected.
    const color = state === 'locked' ? palette.inkSoft : isSelected ? palette.jade : palette.accent;
    return [
      slot => text(slot, line, { style: 'detail', bold: true, color }),
      !!note && (slot => text(slot, note, { style: 'caption' })),
    ];
  }
  // A timer can run without a worker; the title of the worker row then stands in for the name. It
  // is shown only while working, so other timed states have just the bar and the line.
  const workerName = worker?.name ?? screen.workers.rowTitle;
  return [
    state === 'working' &&
      (slot =>
        row(slot, { gap: 8, justify: 'center' }, [
          slot => memberPortrait(slot, worker, 38),
          slot => text(slot, workerName, { style: 'caption', color: palette.ink }),
        ])),
    slot =>
      progressBar(slot, getProgress(timer), { height: 12, width: 200, color: screen.stateColors[state] }),
    slot => text(slot, line, { style: 'caption', color: palette.accent }),
  ];
}

function answerTap(card: GameNode, view: SlotView): void {
  // Being built outranks the state: a built slot is selected on a tap even if its state is locked.
  // Construction opens only for an unbuilt slot that isn't locked.
  if (view.slot.built) view.facility.selectSlot(view.slot.id);
  else if (view.state !== 'locked') openSlotConstruction(view);
  else {
    // The refusal carries either a tip, shown at the card, or a toast.
    const refusal = view.screen.getLockedRefusal(view);
    if ('tip' in refusal) tip(card, refusal.tip);
    else ToastCenter.show(refusal.toast);
  }
}

/** Fills a node of the card's size. */
export function slotCard(card: GameNode, view: SlotView): void {
  const texts = view.screen.describeCard(view);
  workshopCard(card, {
    title: texts.title,
    isSelected: view.isSelected,
    isLocked: view.state === 'locked',
    painting: slot => painting(slot, view),
    footer: listFooter(view, texts),
    badge: texts.badge,
    badgeColor: view.screen.stateColors[view.state],
  });
  onTap(card, () => answerTap(card, view));
}
