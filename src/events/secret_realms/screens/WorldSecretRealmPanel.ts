/*
 * Shows one secret realm in a popup and keeps it in step with the game. `show` is the way in: it
 * reuses the open panel or makes one, then `go` sets the page and realm and clears the selection.
 * Picks, page changes and service events all end in `refresh`, which looks the round up anew,
 * wraps it in a `RealmScreen` and has the page functions turn that into items. Pages reach back
 * into the panel through the callbacks of that screen.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { WorldTaskTeamStatusPanel } from '../../../tasks/screens/team/WorldTaskTeamStatusPanel';
import { column, type Item, Popup, rebuildChildren, releaseWith, SinglePopup } from '../../../ui';
import { findRealm, getCurrentRound } from '../realmState';
import type { SecretRealm, SecretRealmParty, SecretRealmRound } from '../SecretRealm';
import {
  getPlayerParty,
  getSecretRealmCeiling,
  hasUnseenResult,
  listAppliedRewards,
  SECRET_REALM_ATTRIBUTE_NAMES,
  SECRET_REALM_ATTRIBUTES,
} from '../WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../WorldSecretRealmService';
import { detailsPage, historyPage, partiesPage } from './detailPages';
import { dispatchPage } from './dispatchPage';
import { entryPage } from './entryPage';
import type { RealmPage, RealmScreen } from './RealmScreen';
import { describePartyState } from './realmTexts';
import { resultPage, trainingPage } from './trainingPages';
import { travelPage } from './travelPage';

const NAME = 'WorldSecretRealmPanel';

/** The other pages bear the realm's name. */
const TITLES: Partial<Record<RealmPage, string>> = {
  dispatch: '秘境派遣',
  entry: '入境名额',
  journey: '秘境历程',
};

function getDefaultPage(party: SecretRealmParty | null): RealmPage {
  if (!party) return 'details';
  return party.state === 'choosing' ? 'entry' : 'journey';
}

function listPageItems(screen: RealmScreen): Item[] {
  const { page, party } = screen;
  if (page === 'details') return detailsPage(screen);
  if (page === 'parties') return partiesPage(screen);
  if (page === 'history') return historyPage(screen);
  if (page === 'dispatch') return dispatchPage(screen);
  // Without a party both the entry and the journey page fall back to the travel page, so the lines
  // below can rely on one.
  if (!party) return travelPage(screen);
  // The check above narrows only the local `party`, not `screen`, so the pages that need a party
  // get a copy typed with it.
  const withParty = { ...screen, party };
  if (page === 'entry') return entryPage(withParty);
  if (party.state === 'training') return trainingPage(withParty);
  // A party without applied rewards gets the travel page, whether it is still under way or already
  // back.
  return listAppliedRewards(party).length > 0 ? resultPage(withParty) : travelPage(screen);
}

/**
 * Everything about one secret realm, from its announcement to the party's return. Time stands while it is open, and it
 * can't be closed while the entrants must be chosen. No page waits for a picture, so that choice is always possible.
 */
export class WorldSecretRealmPanel extends Popup {
  private static readonly shown = new SinglePopup<WorldSecretRealmPanel>();
  private readonly memberPanel = new WorldTaskTeamStatusPanel(this.root);
  private realmId = '';
  private page: RealmPage = 'details';
  private selectedIds: readonly string[] = [];

  private constructor(private readonly onLocate: (realm: SecretRealm) => void) {
    super({
      height: 1900,
      ground: 'page',
      title: '秘境',
      pause: () => GameTimeService.acquirePause(NAME),
      // Picks on a locked panel don't count as unsaved, because `close` refuses there anyway.
      hasUnsavedChoices: () => !this.isLocked && this.selectedIds.length > 0,
    });
    this.body.name = NAME;
  }

  /**
   * An open panel turns to the realm, unless it waits for another realm's entrants. `page` defaults to where the
   * sect's party is. `onLocate` is called after the panel has closed.
   */
  static show(
    realmId: string,
    onLocate: (realm: SecretRealm) => void,
    page?: RealmPage,
  ): { readonly isOpen: boolean } {
    const round = getCurrentRound(findRealm(realmId));
    let panel = WorldSecretRealmPanel.shown.current;
    // A realm that is unknown or has no current opening changes nothing. If no panel is open
    // either, the caller gets a plain object that says so.
    if (!round || (panel?.isLocked && panel.realmId !== realmId)) return panel ?? { isOpen: false };
    panel ??= new WorldSecretRealmPanel(onLocate).open().subscribe();
    WorldSecretRealmPanel.shown.current = panel;
    // Must come after `open`, because `refresh` builds nothing on a closed panel. This is also
    // where a new panel gets its realm.
    panel.go(page ?? getDefaultPage(getPlayerParty(round.opening)), realmId);
    return panel;
  }

  override close(): void {
    if (this.isLocked) ToastCenter.show('请先选择成员并确认入境，完成后才能关闭');
    else super.close();
  }

  private get isLocked(): boolean {
    return Realms.requiresEntrySelection(this.realmId);
  }

  private subscribe(): this {
    const unsubscribers = [
      Realms.onChanged(() => this.refresh()),
      // A failed ranking is retried from this panel.
      Realms.onRankingFinished(({ id }) => id === this.realmId && this.go('entry')),
    ];
    // Ties both listeners to the panel's root, so that they don't outlive it.
    for (const unsubscribe of unsubscribers) releaseWith(this.root, unsubscribe);
    return this;
  }

  /**
   * Clears the selection even if the page stays the same, so picks made for one realm can't end up
   * in another's team.
   */
  private go(page: RealmPage, realmId = this.realmId): void {
    this.page = page;
    this.realmId = realmId;
    this.selectedIds = [];
    this.refresh();
  }

  private refresh(): void {
    const round = getCurrentRound(findRealm(this.realmId));
    // The round may have gone since the last rebuild. `super.close` passes by the refusal in
    // `close`, so a panel with nothing left to show can't stay open.
    if (!round) super.close();
    if (!round || !this.isOpen) return;
    const { realm, opening } = round;
    const party = getPlayerParty(opening);
    // While the party is choosing, the default is the entry page itself. Once the entrants are
    // confirmed it becomes the journey, and without a party the details, so an outdated entry page
    // is never kept.
    if (this.page === 'entry') this.page = getDefaultPage(party);
    this.setTitle(TITLES[this.page] ?? realm.name);
    try {
      const items = listPageItems(this.createScreen(round));
      // The name makes a list keep its scroll position only while the page and the realm stay.
      rebuildChildren(this.content, () =>
        column(this.content, { name: `Page_${this.page}_${realm.id}`, gap: 14 }, items),
      );
    } catch (error) {
      // Closes even a locked panel, or the game would stay paused behind a page that can't be
      // built.
      super.close();
      console.warn(`[${NAME}] 入境界面准备失败:`, error);
      ToastCenter.show('秘境界面准备失败，请稍后重试');
    }
    // Only the journey page marks a result as seen. The check keeps later rebuilds of that page
    // from acknowledging it again.
    if (this.page === 'journey' && hasUnseenResult(opening)) Realms.acknowledgeResult(realm, opening);
  }

  private createScreen({ realm, opening }: SecretRealmRound): RealmScreen {
    return {
      realm,
      opening,
      page: this.page,
      party: getPlayerParty(opening),
      ceiling: getSecretRealmCeiling(realm, opening),
      attributeName: SECRET_REALM_ATTRIBUTE_NAMES[realm.attribute],
      now: GameTimeService.getExactMonth(),
      selectedIds: this.selectedIds,
      // Takes the complete new selection, not a change to it. The rebuild hands it to the pages in
      // a new screen, as the old screen keeps the list it was made with.
      select: memberIds => {
        this.selectedIds = memberIds;
        this.refresh();
      },
      go: (page, realmId) => this.go(page, realmId),
      locate: () => {
        this.close();
        // A locked panel is still open after `close`, and then the caller must not be told to
        // locate the realm.
        if (!this.isOpen) this.onLocate(realm);
      },
      showMember: member => this.showMember(realm, member),
      showParty: party => this.showParty(realm, party),
      confirmRecall: taskId => this.memberPanel.confirmTaskRecall(taskId),
    };
  }

  private showMember(realm: SecretRealm, member: DiscipleRecord): void {
    this.memberPanel.showWorldMember(member, {
      title: member.name,
      subtitle: realm.name,
      status: member.location,
      summary: SECRET_REALM_ATTRIBUTES.map(key => SECRET_REALM_ATTRIBUTE_NAMES[key] + member[key]).join(
        ' · ',
      ),
    });
  }

  private showParty(realm: SecretRealm, party: SecretRealmParty): void {
    // `??` replaces only a missing number of slots, so a party with 0 places shows 0 and not the
    // text for an unfinished ranking.
    this.memberPanel.showWorldMembers(Realms.getMembers(party), {
      title: party.name,
      subtitle: realm.name,
      status: describePartyState(party),
      summary: `本轮入境名额：${party.slots ?? '尚未评定'}`,
    });
  }
}
