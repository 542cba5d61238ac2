import { GameTimeService } from '../../../core/time/GameTimeService';
import { Component, type GameNode } from '../../../engine';
import {
  type Build,
  buttonRow,
  column,
  divider,
  type Item,
  openColumnPopup,
  type Popup,
  palette,
  type RowButton,
  rebuildChildren,
  sectionHeading,
  text,
  wash,
} from '../../../ui';
import type { EnvoyProfile } from '../EnvoyProfile';
import { envoyRow } from './envoyPieces';

const NAME = 'IncomingDiplomacyNoticePanel';
const GAP = 22;
const PORTRAIT_SIZE = 168;
const POLL_SECONDS = 0.25;

/** Every list of strings has one entry for each line. */
export interface VisitorTexts {
  readonly title?: string;
  /** Who has come. */
  readonly heading: string;
  /** Adds the visitor's portrait. */
  readonly envoy?: EnvoyProfile | null;
  readonly visitor: readonly string[];
  readonly description: readonly string[];
  readonly consequenceTitle?: string;
  /** Shown above the consequence. */
  readonly goods?: readonly Item[];
  readonly consequence: readonly string[];
  readonly laterHint?: string;
}

export interface IncomingNotice extends VisitorTexts {
  readonly acceptLabel: string;
  /** Called after the notice has closed, like `onLater`. */
  onAccept(): void;
  onLater(): void;
  /** Polled while the notice is open; it closes without an answer once this is false. */
  isCurrent?(): boolean;
}

class Poller extends Component {}

function introduction(parent: GameNode, { heading, envoy, visitor }: VisitorTexts): void {
  const lines: Build[] = [
    slot => text(slot, heading, { style: envoy ? 'heading' : 'title', color: palette.cinnabar }),
    ...visitor.map(
      (line): Build =>
        slot =>
          text(slot, line, { style: 'detail', color: palette.inkSoft }),
    ),
  ];
  if (envoy) envoyRow(parent, envoy, PORTRAIT_SIZE, lines);
  else column(parent, { gap: 8 }, lines);
}

function listItems(texts: VisitorTexts, buttons: readonly RowButton[]): Item[] {
  const { laterHint = '选择“稍后再说”后，可在宗门事务中继续处理' } = texts;
  return [
    slot => introduction(slot, texts),
    divider(),
    slot => text(slot, texts.description.join('\n'), { wrap: true, lineHeight: 48 }),
    slot => sectionHeading(slot, texts.consequenceTitle ?? '此 事 后 果'),
    ...(texts.goods ?? []),
    slot =>
      column(
        slot,
        { padding: 22, gap: 8, background: wash(palette.gold) },
        texts.consequence.map(line => slot => text(slot, line)),
      ),
    slot => text(slot, laterHint, { style: 'caption' }),
    slot => buttonRow(slot, buttons),
  ];
}

const isDeferral = ({ name }: RowButton) => name === 'LaterButton';

/**
 * The card of a visitor at the gate. Time stands still until a button closes it. `refresh` asks `describe` again, whose
 * answer must keep its height.
 */
export function openVisitorCard(describe: () => VisitorTexts & { buttons: readonly RowButton[] }): {
  popup: Popup;
  refresh(): void;
} {
  const build = (view = describe()) => listItems(view, view.buttons);
  const first = describe();
  const popup = openColumnPopup(
    {
      name: NAME,
      title: first.title ?? '宗 门 来 使',
      gap: GAP,
      opensUnasked: true,
      closesOutside: false,
      escape: () => first.buttons.find(isDeferral)?.run(popup.body),
      pause: () => GameTimeService.acquirePause(NAME),
    },
    build(first),
  );
  const { content } = popup;
  return {
    popup,
    refresh: () => rebuildChildren(content, () => column(content, { height: 0, gap: GAP }, build())),
  };
}

/** For a visitor who is received now or later, and cannot be turned away. */
export function openIncomingDiplomacyNoticePanel(notice: IncomingNotice): Popup {
  const answer = (run: () => void) => () => {
    popup.close();
    run();
  };
  const { popup } = openVisitorCard(() => ({
    ...notice,
    buttons: [
      { name: 'LaterButton', label: '稍后再说', kind: 'plain', run: answer(notice.onLater) },
      { name: 'AcceptButton', label: notice.acceptLabel, run: answer(notice.onAccept) },
    ],
  }));
  const { isCurrent } = notice;
  if (isCurrent) popup.root.addComponent(Poller).schedule(() => isCurrent() || popup.close(), POLL_SECONDS);
  return popup;
}
