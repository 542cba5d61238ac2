/*
 * Draws a tappable block that shows a slot's expected outcome above a divider and the proficiency
 * gained below it. The summary and an optional hint come from the screen's outlook and the
 * progress figures from the facility, so the code here only picks one of three layouts.
 */
import type { GameNode } from '../../../engine';
import {
  type Build,
  column,
  divider,
  fixed,
  grow,
  type Item,
  onTap,
  palette,
  progressBar,
  row,
  text,
} from '../../../ui';
import { openOutlookDetails } from '../popups/outlookPopup';
import type { SlotView } from './SlotView';

/** A line of progress, and the bar under it. */
const PROGRESS_HEIGHT = 46;
const LINE_HEIGHT = 30;

function footnote(value: string): Build {
  return slot => text(slot, value, { style: 'caption', color: palette.accent, lineHeight: LINE_HEIGHT });
}

/**
 * A hint takes precedence over a worker. It puts the gain and the bar in one row and fills the
 * footnote, after the learning tag if there is one, so no details link is listed.
 */
function listProficiency({ screen, facility, slot, worker }: SlotView): Item[] {
  const { hint } = screen.outlook;
  const { progressText, ratio, gainText, learning } = facility.getProficiencyView(slot);
  const line = { style: 'caption', lineHeight: LINE_HEIGHT } as const;
  const progress: Build = place => text(place, progressText, { ...line, color: palette.ink });
  const gain: Build = place => text(place, gainText, { ...line, align: 'center' });
  const bar: Build = place => progressBar(place, ratio, { height: 10 });
  const link = footnote('查看详情 ›');
  if (hint)
    return [
      progress,
      place => row(place, { gap: 16 }, [gain, grow(bar)]),
      footnote(learning ? `${learning.tag} · ${hint}` : hint),
    ];
  if (worker) {
    return [
      progress,
      bar,
      place => row(place, { gap: 8 }, [learning && footnote(learning.tag), grow(gain), link]),
    ];
  }
  // With neither hint nor worker, the ratio and the gain go unused and just the progress text and
  // the link remain.
  return [
    fixed(PROGRESS_HEIGHT, place => text(place, progressText, { style: 'detail', color: palette.inkSoft })),
    place => row(place, { justify: 'end' }, [link]),
  ];
}

/** How well the batch is expected to go, and what it teaches its member. A tap opens the details. */
export function outlookBlock(parent: GameNode, view: SlotView): void {
  const { name, value } = view.screen.outlook.getSummary(view);
  const color = view.recipe && view.worker ? palette.accent : palette.inkSoft;
  const padding = { x: 26, top: 12, bottom: 18 };
  const block = column(parent, { name: 'Outlook', background: 'workshopBlock', padding, gap: 4 }, [
    slot =>
      row(slot, {}, [
        grow(slot => text(slot, name, { style: 'label' })),
        slot => text(slot, value, { style: 'heading', color }),
      ]),
    divider(),
    ...listProficiency(view),
  ]);
  // The link text has no handler of its own; this one on the whole block serves all three layouts.
  onTap(block, () => openOutlookDetails(view));
}
