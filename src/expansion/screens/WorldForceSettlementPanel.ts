/*
 * Shows the two fates open to a fallen force, vassalage or destruction, with the terms of each
 * worked out from a preview. The popup settles nothing itself: a button passes its choice to the
 * `settle` callback, whose result decides whether the popup closes or reports a failure and waits
 * for another choice.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Color, GameNode, Label } from '../../engine';
import { seal } from '../../training/screens/deployment/deploymentPieces';
import {
  buttonRow,
  column,
  divider,
  formatNumber,
  grow,
  openColumnPopup,
  type Popup,
  palette,
  row,
  text,
  wash,
} from '../../ui';
import { formatLootItems, type ScriptureLootEntry } from '../conquest/ForceSettlementRules';
import type { ForceSettlementChoice, ForceSettlementPreview } from '../conquest/settleForce';

const NAME = 'WorldForceSettlementPanel';

function listDefeatTerms(preview: ForceSettlementPreview): string[] {
  // Counts loot entries and not distinct scriptures, so a scripture listed twice counts twice, as
  // the line's closing words tell the player.
  const count = (wanted: ScriptureLootEntry['source']) =>
    preview.defeatLootScriptures.filter(({ source }) => source === wanted).length;
  return [
    '接管包括总驻地在内的全部领地。',
    `缴获 ${formatNumber(preview.defeatLootLingShi)} 灵石。`,
    `物资：${formatLootItems(preview.defeatLootItems)}。`,
    `传承：专业×${count('professional')}、内功×${count('gongfa')}（重复累加）。`,
  ];
}

function listVassalTerms({ monthlyTribute }: ForceSettlementPreview): string[] {
  return [
    '保留对方总驻地，战争立即结束。',
    `每月固定上供 ${formatNumber(monthlyTribute)} 灵石。`,
    '不获得覆灭战利品。',
  ];
}

/**
 * One framed choice: the word as a seal on the left, its terms stacked beside it, and the same
 * colour tinting the background.
 */
function option(parent: GameNode, word: string, color: Color, terms: readonly string[]): void {
  row(parent, { name: 'SettlementOption', background: wash(color, 0.12, 16), padding: 28, gap: 28 }, [
    slot => seal(slot, word, 52, color),
    grow(slot =>
      column(
        slot,
        { height: 0, gap: 8, align: 'start' },
        terms.map(term => slot => text(slot, term, { style: 'detail' })),
      ),
    ),
  ]);
}

/**
 * Asks what becomes of a force whose headquarters has fallen. It can't be dismissed: it closes when `settle` returns
 * true, and time stands still until then.
 */
export function openWorldForceSettlementPanel(
  preview: ForceSettlementPreview,
  settle: (choice: ForceSettlementChoice) => boolean,
): Popup {
  const { forceName, headquartersName, transferredCellCount } = preview;
  let status: Label;
  // Calling this while the buttons are built only makes the handler. `popup` and `status` are read
  // when a button is tapped, and by then both have been assigned.
  const choose = (choice: ForceSettlementChoice) => () => {
    if (settle(choice)) popup.close();
    else status.text = '结算未完成，请重新选择';
  };
  const summary = `总驻地防线已经崩溃。\n无论如何处置，${forceName}其余 ${transferredCellCount} 格领地都将归入本宗。`;
  const popup = openColumnPopup(
    {
      name: NAME,
      title: '势力总驻地陷落',
      gap: 26,
      opensUnasked: true,
      closesOutside: false,
      // The pause is taken under the panel's name, so the clock service lists this panel as its
      // owner while it is open.
      pause: () => GameTimeService.acquirePause(NAME),
    },
    [
      slot => text(slot, `${forceName} · ${headquartersName}`, { style: 'title', color: palette.cinnabar }),
      divider(),
      slot => text(slot, summary, { wrap: true, lineHeight: 46 }),
      slot => option(slot, '附庸', palette.jade, listVassalTerms(preview)),
      slot => option(slot, '覆灭', palette.cinnabar, listDefeatTerms(preview)),
      slot =>
        buttonRow(slot, [
          { name: 'VassalButton', label: '选择附庸', run: choose('vassal') },
          { name: 'DefeatButton', label: '选择覆灭', kind: 'danger', run: choose('defeat') },
        ]),
      slot => {
        // Warns at first that the choice is permanent; after a failed settlement `choose`
        // overwrites the same label.
        status = text(slot, '此选择为初版永久结果，当前不可撤销', { name: 'Status', style: 'caption' });
      },
    ],
  );
  return popup;
}
