/*
 * Shows one force in a popup over the world map: its card on top, then a divider, then its drawer,
 * both drawn from a single standing. The popup needs its size before anything is drawn, so
 * showWorldForce first adds the card height to the drawer height measured at the content width,
 * and only then mounts the view. The view reads the standing again on each build, and the watchers
 * ask for a refresh when the force's relations change.
 */
import { callGuarded } from '../../../base/guard';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { type GameNode, Mask } from '../../../engine';
import {
  column,
  divider,
  getPopupContentWidth,
  getPopupSizeFor,
  grow,
  type PanelSize,
  PanelView,
  Popup,
} from '../../../ui';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { WorldMapFocusService } from '../../../worldmap/services/WorldMapFocusService';
import { readStanding, watchForces } from './ForceStanding';
import { FORCE_CARD_HEIGHT, forceCard } from './forceCard';
import { type DrawerHost, forceDrawer, getDrawerHeight } from './forceDrawer';
import { showRefusal } from './forceOperations';

/**
 * The outer width of the popup; the content width is derived from it.
 */
const WIDTH = 932;

class ForceBriefView extends PanelView<PanelSize & { force: ForceDefinition; close(): void }> {
  protected override subscribe(): void {
    this.watch(...watchForces(this.requestRefresh));
  }

  protected override build(): void {
    const standing = readStanding(this.context.force);
    const host: DrawerHost = {
      node: this.node,
      // The popup closes only when the map accepts the point. Otherwise it stays open and the
      // refusal appears at the tapped button.
      showOnMap: ({ x, y }, anchor) => {
        if (WorldMapFocusService.focusCurrent(x, y, true)) this.context.close();
        else showRefusal(anchor, '地图未就绪');
      },
    };
    column(this.node, {}, [
      slot => forceCard(slot, standing, { padding: { x: 22 } }),
      divider(),
      grow(slot => {
        // Tips keep inside the nearest mask. Without one, a long refusal would run off a phone's screen.
        slot.addComponent(Mask);
        forceDrawer(slot, standing, host);
      }),
    ]);
  }
}

/** One force's card and drawer over the world map. It holds the clock while it is shown. */
export class WorldForcePopup {
  private popup: Popup | null = null;

  constructor(private readonly owner: GameNode) {}

  /**
   * The field is not cleared on closing, so the popup's own state is asked; before the first popup
   * the answer is false.
   */
  get isVisible(): boolean {
    return this.popup?.isOpen ?? false;
  }

  /** Replaces the force that is shown. False for an unknown id. */
  showWorldForce(forceId: string): boolean {
    const force = getForceDefinition(forceId);
    if (!force) return false;
    // Done after the id check, so that an unknown id leaves the popup that is already open in
    // place.
    this.hideWorldForcePopup();
    // The introduction wraps at the content width, so the height is measured at that width and not
    // at WIDTH.
    const drawerHeight = getDrawerHeight(readStanding(force), getPopupContentWidth(WIDTH));
    const popup = new Popup({
      owner: this.owner,
      title: '势力简报',
      width: WIDTH,
      ...getPopupSizeFor(FORCE_CARD_HEIGHT + drawerHeight),
      pause: () => GameTimeService.acquirePause('WorldForcePopup'),
    }).open();
    this.popup = popup;
    popup.body.name = 'WorldForceDetailPopup';
    const { width, height } = popup.content;
    // `close` is bound to this popup and not to the field, so a view can't close the popup that
    // has replaced its own.
    const context = { width, height, force, close: () => popup.close() };
    callGuarded('WorldForcePopup', view => view.init(context), popup.content.addComponent(ForceBriefView));
    return true;
  }

  hideWorldForcePopup(): void {
    this.popup?.close();
  }
}
