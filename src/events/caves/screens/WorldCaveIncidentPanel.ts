/*
 * Shows one cave in a popup and passes the player's choice on to the cave service. `show` opens
 * the popup and watches the cave, and a change either rebuilds the content through `refresh` or
 * closes the panel. However the popup closes, the cleaning up is done in its `onClosed`, so `hide`
 * merely asks it to close.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { GameNode } from '../../../engine';
import { buttonRow, column, Popup, type RowButton, spacer } from '../../../ui';
import type { CaveDecision, CaveIncident } from '../CaveIncident';
import { isContestPending } from '../caveRecords';
import { WorldCaveIncidentService as Caves } from '../WorldCaveIncidentService';
import { listContestItems, listStateItems } from './caveSheets';

const NAME = 'WorldCaveIncidentPanel';

/** A cave's state, or the choice while its contest waits. Stops the clock and closes with its owner. */
export class WorldCaveIncidentPanel {
  /**
   * Must be set before the first `refresh`, which returns at once while this is null.
   */
  private shown: { readonly cave: CaveIncident; readonly popup: Popup } | null = null;

  /** `onDispatch` is missing where the panel only opens for contests. */
  constructor(
    private readonly owner: GameNode,
    private readonly onDispatch?: (cave: CaveIncident) => void,
  ) {}

  get isOpen(): boolean {
    return this.shown !== null;
  }

  show(cave: CaveIncident): this {
    // Comes first, because once `shown` is replaced nothing here could reach the earlier popup to
    // close it.
    this.hide();
    // Remembers why the panel was opened. A panel opened for a contest closes when the contest is
    // over, while one opened for the cave's state stays and is redrawn, even if a contest begins
    // meanwhile.
    const isForDecision = isContestPending(cave);
    const stopWatching = Caves.onChanged(changed => {
      // Compares by reference, so `show` needs the very record that the service reports, not a
      // copy.
      if (changed !== cave) return;
      if (isForDecision && !isContestPending(cave)) this.hide();
      else this.refresh();
    });
    const popup = new Popup({
      height: 1450,
      ground: 'page',
      opensUnasked: true,
      title: cave.name,
      owner: this.owner,
      pause: () => GameTimeService.acquirePause(NAME),
      onClosed: () => {
        this.shown = null;
        stopWatching();
        // When the scene is left, the next one asks again.
        if (popup.root.activeInHierarchy) Caves.dismissDecisionNotice(cave.id);
      },
    });
    popup.body.name = NAME;
    this.shown = { cave, popup };
    popup.open();
    this.refresh();
    return this;
  }

  hide(): void {
    this.shown?.popup.close();
  }

  private refresh(): void {
    if (!this.shown) return;
    const { cave, popup } = this.shown;
    const isContest = isContestPending(cave);
    popup.setTitle(isContest ? '机缘争夺' : cave.name);
    // The column below is built anew each time, so without this a refresh would put a second one
    // beside the first.
    popup.content.destroyChildren();
    column(popup.content, { gap: 24 }, [
      ...(isContest ? listContestItems(cave) : listStateItems(cave)),
      spacer(),
      slot =>
        buttonRow(slot, [
          { name: 'CloseButton', label: '收起', kind: 'plain', run: () => this.hide() },
          ...(isContest ? this.listChoices(cave) : this.listDispatch(cave)),
        ]),
    ]);
  }

  private listChoices(cave: CaveIncident): RowButton[] {
    return [
      { name: 'AvoidButton', label: '避让', kind: 'primary', run: () => this.decide(cave, 'avoid') },
      { name: 'FightButton', label: '抢夺', kind: 'danger', run: () => this.decide(cave, 'fight') },
    ];
  }

  private listDispatch(cave: CaveIncident): RowButton[] {
    // The button needs both a cave under protection and no team of the sect at work there.
    // Otherwise 收起 stands alone.
    if (cave.status !== 'protected' || Caves.hasActivePlayerTask(cave)) return [];
    return [
      { name: 'DispatchButton', label: '派遣探索队', kind: 'primary', run: () => this.onDispatch?.(cave) },
    ];
  }

  /**
   * A failure is shown as a toast and the panel redrawn from the present state. After a success
   * nothing closes the panel here: that is left to the watch set up in `show`, once the contest is
   * no longer pending.
   */
  private decide({ id }: CaveIncident, decision: CaveDecision): void {
    const result = Caves.handleDecision(id, decision);
    if (!succeededOrToast(result, { highlight: true })) this.refresh();
    else if (result.value === 'fighting') ToastCenter.show('本宗探索队迎上前去，争夺战开始');
    else if (result.value === 'avoided') ToastCenter.show('本宗选择避让，对方取走了这件机缘');
  }
}
