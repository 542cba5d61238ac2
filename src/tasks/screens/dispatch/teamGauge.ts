import type { Color, GameNode } from '../../../engine';
import { column, fixed, palette, progressBar, text } from '../../../ui';

/** Room for the two lines of a verdict, so that the list above doesn't move as the team changes. */
const VERDICT_HEIGHT = 76;

export interface TeamGauge {
  readonly title: string;
  /** The team's figure as a share of what is asked for. */
  readonly share: number;
  readonly verdict: string;
  /** Of the bar and the verdict. */
  readonly color?: Color;
  readonly note?: string;
  readonly noteColor?: Color;
}

/** How a team measures up to its task: the figures, a bar, and a verdict. */
export function teamGauge(parent: GameNode, gauge: TeamGauge): GameNode {
  const { title, share, verdict, color = palette.inkSoft, note, noteColor } = gauge;
  return column(parent, { name: 'TeamGauge', gap: 10 }, [
    slot => text(slot, title, { style: 'label' }),
    slot => progressBar(slot, share, { color }),
    fixed(VERDICT_HEIGHT, slot =>
      column(slot, { gap: 4, justify: 'center' }, [
        slot => text(slot, verdict, { style: 'detail', bold: true, color }),
        !!note && (slot => text(slot, note, { style: 'caption', color: noteColor })),
      ]),
    ),
  ]);
}
