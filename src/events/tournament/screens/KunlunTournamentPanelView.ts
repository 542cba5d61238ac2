/*
 * Opens the tournament popup for one edition, then fills it with the registration, journey or
 * venue page according to the invitation's progress. `open` returns the popup at once with a
 * placeholder text, while the component inside loads its icon and builds itself. Seat edits stay
 * in the view state until `submit` registers them. Changes to the tournament, the disciples or the
 * month lead to `rebuild`, which closes the panel if the invitation has been replaced. The context
 * keeps the invitation object it was opened with, and that object is compared by identity.
 */
import type { MapPoint } from '../../../base/MapPoint';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { FrameSlices } from '../../../core/time/FrameSlices';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { runStepsInSlices } from '../../../core/time/steps';
import { Assets, type GameNode, SceneDirector, Time } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { column, fixed, grow, type PanelSize, PanelView, Popup, rebuildChildren, text } from '../../../ui';
import { type KunlunCandidate, listBusyFavourites, rankCandidates, recommendSeats } from '../candidates';
import { hasArrived, hasDeparted, isRegisteredList, type KunlunInvitation } from '../KunlunRules';
import { KunlunTournamentService } from '../KunlunTournamentService';
import { canRegister } from '../representatives';
import { openDepartureSheet, openRepresentativeDetails, openSeatPicker } from './dialogs';
import { buildHeader, HEADER_HEIGHT } from './header';
import { KUNLUN_THEME_ART } from './KunlunThemeArt';
import { buildJourneyPage, buildRegistrationPage } from './pages';
import { KunlunTournamentVenue } from './venue/KunlunTournamentVenue';

/**
 * Serves both as the name of the popup body and as the key under which game time is paused.
 */
const NAME = 'KunlunTournamentOverlay';
/**
 * Compared with differences of `Time.now()` in `hasJustFailed`.
 */
const RETRY_DELAY_MS = 30_000;

export interface KunlunPanelActions {
  /** The panel closes when this node is hidden. */
  readonly owner?: GameNode;
  /** Called when the representatives depart and when the venue closes the panel, so that the opener can close too. */
  onDeparted(): void;
  onViewJourney(point: MapPoint): void;
}

/**
 * `state` is the very object the service returned on opening. Copying it would make the identity
 * check in `rebuild` close the panel on its first refresh.
 */
interface Context extends PanelSize, KunlunPanelActions {
  readonly state: KunlunInvitation;
  readonly popup: Popup;
}

/**
 * Kept at module level because the failed panel is gone by the time the question is asked. Before
 * any failure the difference from now is Infinity, so `hasJustFailed` gives false.
 */
let failedAt = -Infinity;

/** The tournament's one screen: registration, then the journey, then the venue. Time stands still while it is open. */
export class KunlunTournamentPanelView extends PanelView<Context> {
  /** `seats` is the list being edited; it counts only once it is registered. */
  private readonly view = this.viewState({
    seats: null as readonly number[] | null,
    /** Whom the recommendation of these seats had to leave out. */
    busyFavourites: [] as readonly DiscipleRecord[],
    isLoading: false,
  });
  /**
   * Filled by the first slot of `build`; `rebuild` touches it only once `venue` is set, which
   * happens later in that same build.
   */
  private header!: GameNode;
  /**
   * Stays null until a build finds that the team has arrived. From then on refreshes update this
   * object instead of building the page anew.
   */
  private venue: KunlunTournamentVenue | null = null;

  /** Returns the panel that is open already, if any, and null if the edition has no valid invitation. */
  static open(edition: number, actions: KunlunPanelActions): Popup | null {
    // With no invitation the optional chain gives undefined, which differs from the edition
    // number, so one test covers both a missing and an outdated invitation.
    const state = KunlunTournamentService.getInvitation();
    if (state?.edition !== edition) {
      ToastCenter.show('本届邀请尚未送达或已经失效');
      return null;
    }
    // A closed popup may still have its component in the scene, so `isOpen` decides whether a
    // found panel is reused.
    const panels = SceneDirector.root.getComponentsInChildren(KunlunTournamentPanelView);
    const shown = panels.map(({ context }) => context.popup).find(({ isOpen }) => isOpen);
    if (shown) return shown;

    const popup = new Popup({
      owner: actions.owner,
      ground: 'page',
      height: 1900,
      title: '昆仑论道',
      cross: true,
      closesOutside: false,
      // `content` is declared further down, so this function may run only after `open()` has
      // returned the popup. Until the component is attached, the optional chain yields false and
      // closing needs no question.
      hasUnsavedChoices: (): boolean =>
        content.getComponent(KunlunTournamentPanelView)?.hasUnsavedSeats ?? false,
      pause: () => GameTimeService.acquirePause(NAME),
    }).open();
    const { content, body } = popup;
    body.name = NAME;
    text(content, '正在展开大会请帖…');
    // Initialisation is asynchronous, so the caller already holds the popup when loading fails.
    // The handler therefore closes that popup rather than reporting the failure through the return
    // value.
    content
      .addComponent(KunlunTournamentPanelView)
      .init({ ...actions, width: content.width, height: content.height, state, popup })
      .catch(error => {
        console.error('[KunlunTournament] 面板加载失败', error);
        // Stamped before the popup closes, so whoever reacts to the closing already gets true from
        // `hasJustFailed`.
        failedAt = Time.now();
        ToastCenter.show('大会面板暂时无法打开，请从事务重试');
        popup.close();
      });
    return popup;
  }

  /** The hub waits while this holds, or a panel that can't be built would be opened again without end. */
  static hasJustFailed(): boolean {
    // After a failure at 100,000 ms this is true up to 129,999 ms and false from 130,000 ms on.
    return Time.now() - failedAt < RETRY_DELAY_MS;
  }

  /**
   * Compares the joined lists, so order counts: 4,7 differs from 7,4. An edit that ends at the
   * registered list again is not an unsaved one, and two empty lists are equal.
   */
  private get hasUnsavedSeats(): boolean {
    return this.seats.join() !== this.context.state.rosterIndices.join();
  }

  /**
   * The list to show and to submit: the edited one while registration is possible, else the
   * registered one. An empty array is truthy, so a list the player has cleared stays empty, and
   * only null falls back. Once `canRegister` turns false, a pending edit is ignored without being
   * reset.
   */
  private get seats(): readonly number[] {
    const { state } = this.context;
    return (canRegister(state) && this.view.seats) || state.rosterIndices;
  }

  /**
   * Fetches the icon that the summary plate draws, ahead of the first build.
   */
  protected override async load(): Promise<void> {
    await Assets.loadFrame(KUNLUN_THEME_ART[this.context.state.kind].icon);
  }

  protected override subscribe(): void {
    // Done before the listeners are attached, so a change raised by this call would not refresh
    // the panel.
    KunlunTournamentService.markRead();
    this.watch(
      KunlunTournamentService.onChanged(this.requestRefresh),
      DiscipleRepository.onChanged(this.requestRefresh),
      GameTimeService.onMonthPassed(this.requestRefresh, { label: 'KunlunTournamentPanel', phase: 'ui' }),
    );
  }

  /** The venue survives refreshes, which would otherwise restart its animations and close its dialogs. */
  protected override rebuild(): void {
    const { state, popup } = this.context;
    // An invitation that is gone or replaced by another object makes every page here outdated, so
    // the panel closes instead of showing it.
    if (KunlunTournamentService.getInvitation() !== state) {
      popup.close();
    } else if (this.venue) {
      // The stage strip depends on arrival and playback, so the header is redrawn even though the
      // venue beneath it is kept.
      rebuildChildren(this.header, () => buildHeader(this.header, state));
      this.venue.syncState();
    } else {
      // Runs while there is no venue yet, so `buildBody` chooses the page again, for example when
      // a journey has ended.
      super.rebuild();
    }
  }

  protected override build(): void {
    // The header's slot is remembered so that it can later be redrawn alone, apart from the body.
    column(this.node, { gap: 18 }, [
      fixed(HEADER_HEIGHT, slot => {
        this.header = slot;
        buildHeader(slot, this.context.state);
      }),
      grow(slot => this.buildBody(slot)),
    ]);
  }

  private buildBody(parent: GameNode): void {
    const { state, popup } = this.context;
    const inspect = (member: DiscipleRecord) => openRepresentativeDetails(this.node, state, member);
    const viewJourney = () => this.viewJourney();
    // Arrival is tested before departure, so a state that meets both tests gets the venue and not
    // the journey page.
    if (hasArrived(state)) {
      this.venue = new KunlunTournamentVenue({ parent, close: () => this.leave(), viewJourney }, state);
      // Must follow the assignment of `venue`: if the acknowledgement raises a change, `rebuild`
      // finds the venue and syncs it instead of building a second one.
      KunlunTournamentService.acknowledgeArrival();
    } else if (hasDeparted(state)) {
      buildJourneyPage(parent, state, { inspect, viewJourney, close: () => popup.close() });
    } else {
      // Receives the edited seats, not those in `state`. Leaving `choose` undefined is what locks
      // the seat cards.
      buildRegistrationPage(parent, state, {
        seats: this.seats,
        busyFavourites: this.view.busyFavourites,
        isLoading: this.view.isLoading,
        inspect,
        choose: canRegister(state) ? seat => this.openPicker(seat) : undefined,
        recommend: () => this.recommend(),
        submit: () => this.submit(),
      });
    }
  }

  /**
   * Common path of recommending and of picking by hand. It ranks the candidates over several
   * frames and hands the list to `use`. `isLoading` admits one run at a time, and `submit`
   * respects it too, so no list is registered while a ranking is still under way.
   */
  private async withCandidates(use: (ranked: readonly KunlunCandidate[]) => void): Promise<void> {
    const { state, popup } = this.context;
    if (this.view.isLoading) return;
    if (!canRegister(state)) return ToastCenter.show('本届尚未开放报名或报名已经截止');
    this.view.set({ isLoading: true });
    try {
      const ranked = await runStepsInSlices(rankCandidates(state.kind), new FrameSlices());
      // The player can close the popup during the wait, and then the result is dropped: no dialog
      // may open over a closed panel.
      if (popup.isOpen) use(ranked);
    } finally {
      // Sits in `finally` so that a failed ranking also releases the flag; otherwise both buttons
      // would stay disabled.
      this.view.set({ isLoading: false });
    }
  }

  /**
   * Replaces the whole edited list, including seats picked by hand, but registers nothing. An
   * empty recommendation is stored as well and clears the seats.
   */
  private recommend(): void {
    void this.withCandidates(ranked => {
      const seats = recommendSeats(ranked);
      this.view.set({ seats, busyFavourites: listBusyFavourites(ranked) });
      if (seats.length === 0) ToastCenter.show('当前没有可参赛的成年弟子');
    });
  }

  private openPicker(seat: number): void {
    const { state } = this.context;
    // The note on busy favourites belongs to a recommended line-up, so a choice by hand removes
    // it.
    const onChosen = (seats: readonly number[]) => this.view.set({ seats, busyFavourites: [] });
    // `this.seats` is read inside the callback, after the ranking, so the picker starts from the
    // list as it is then.
    void this.withCandidates(ranked =>
      openSeatPicker(this.node, { state, ranked, seats: this.seats, seat, onChosen }),
    );
  }

  /**
   * One button with two meanings: a list equal to the registered one leads to the departure sheet,
   * and a changed or new list is registered first. `getSubmitLabel` in the page words the same
   * cases and has to change along with this.
   */
  private submit(): void {
    const { state } = this.context;
    if (this.view.isLoading) return;
    if (canRegister(state) && isRegisteredList(state, this.seats)) {
      // Departing happens only on confirmation, and the panel is left only if it succeeds;
      // otherwise it stays open with the team unchanged on screen.
      openDepartureSheet(this.node, state, () => {
        if (succeededOrToast(KunlunTournamentService.depart(state.edition))) this.leave();
      });
    } else if (succeededOrToast(KunlunTournamentService.register(state.edition, this.seats))) {
      ToastCenter.show('阵容已保存，可点击前往参赛', true);
    }
  }

  /**
   * Closes the panel before telling the opener, which may close in turn. Both a successful
   * departure and the venue's own close action end here.
   */
  private leave(): void {
    this.context.popup.close();
    this.context.onDeparted();
  }

  private viewJourney(): void {
    const { state, popup, onViewJourney } = this.context;
    const point = KunlunTournamentService.getTravelPosition(state);
    // Without a position the panel stays open, since there is nothing for the opener to show.
    if (!point) {
      ToastCenter.show('暂时无法定位代表队');
      return;
    }
    // The panel goes first, so the opener can show the point without this popup on top.
    popup.close();
    onViewJourney(point);
  }
}
