/*
 * Puts two buttons at the map's upper left and opens one drawer at a time from them, either the
 * filter pages or the list of own places. `attach` creates the component and hands it the map;
 * `onLoad` builds the buttons and places them again whenever the window is resized. Both drawers
 * go through `openDrawer`, which hides the buttons and gives the popup its way to pause the game
 * clock. The content is then filled in by `AtlasPages` or `fillOwnLocations`.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import { BlockInput, Component, GameNode, View } from '../../engine';
import { getBarPlace } from '../../hud/barPlace';
import { getCeiling } from '../../hud/topbar/TopBar';
import {
  getPopupSizeFor,
  isWideWindow,
  onTap,
  PopupSlot,
  palette,
  picture,
  sinkWhilePressed,
  text,
} from '../../ui';
import { getOwnMapLocations } from '../panels/ownLocations';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { AtlasPages } from './AtlasPages';
import { fillOwnLocations } from './ownLocationsPage';

const ART = 'textures/world/ui/atlas_drawer/';
const BUTTON = { width: 258, height: 86, gap: 14, margin: 20 };
const DRAWER_WIDTH = 760;
const MAX_CONTENT_HEIGHT = 1240;
/** Leaves room for the headquarters and for two empty lists. */
const MIN_LOCATIONS_HEIGHT = 820;
const LOCATION_HEIGHT = 150;
/** In a wide window a longer list would hide the clock's buttons, so it scrolls. */
const MAX_LOCATIONS_HEIGHT_ON_DESKTOP = 900;

/** The two buttons at the map's upper left, and the drawer that they open: the filters, or the sect's own places. */
export class WorldMapFilterPanel extends Component {
  private map!: WorldMapTilePreview;
  private atlas!: AtlasPages;
  private readonly drawer = new PopupSlot(this.node);
  private stopResizing?: () => void;

  /**
   * `map` and `atlas` are assigned after `addComponent` returns, so `onLoad` must not count on
   * them. The button handlers read them at the time of the tap.
   */
  static attach(scene: GameNode, map: WorldMapTilePreview): void {
    const panel = scene.addChild(new GameNode('WorldMapFilterPanel')).addComponent(WorldMapFilterPanel);
    panel.map = map;
    panel.atlas = new AtlasPages(map.layers.filter);
  }

  protected override onLoad(): void {
    this.addButton('AtlasTrigger', '图 鉴', 'world_atlas_entry_button', () => this.openAtlas());
    this.addButton('LocationTrigger', '定 位', 'world_location_entry_button', () => this.openLocationMenu());
    this.layout();
    this.stopResizing = View.onResized(() => this.layout());
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
  }

  private addButton(name: string, caption: string, art: string, open: () => void): void {
    const { width, height, gap } = BUTTON;
    // Stacks the buttons downwards by counting the children already present: the first is centred
    // at -43, the second at -43 - (86 + 14) = -143. Another child added to this node earlier would
    // push them down.
    const y = -height / 2 - this.node.children.length * (height + gap);
    const node = this.node
      .addChild(new GameNode(name))
      .setSize(width, height)
      .setPosition(width / 2, y);
    node.addComponent(BlockInput);
    picture(node, ART + art, {
      width,
      height,
      fallback: drawing =>
        drawing
          .roundRect(-width / 2, -height / 2, width, height, 12)
          .fill(palette.inkDeep)
          .stroke(palette.gold, 3),
    });
    text(node, caption, { x: 32, width: 150, style: 'heading', color: palette.parchment });
    // Ignores taps until the map has opened, and while a drawer is up. The second check matters
    // because the buttons are then merely transparent.
    onTap(node, () => this.map.isOpen && !this.drawer.current && open());
    sinkWhilePressed(node);
  }

  private layout(): void {
    const { scale } = getBarPlace();
    // x is measured from the middle of the view, so the left edge is at minus half its width. At
    // scale 1 in a view 1440 wide, this gives 20 - 720 = -700.
    const left = BUTTON.margin * scale - View.visibleWidth / 2;
    this.node.setScale(scale).setPosition(left, getCeiling(left));
  }

  private openDrawer(name: string, title: string, contentHeight = MAX_CONTENT_HEIGHT) {
    const size = { width: DRAWER_WIDTH, ...getPopupSizeFor(Math.min(MAX_CONTENT_HEIGHT, contentHeight)) };
    const pause = () => GameTimeService.acquirePause();
    // The drawer would cover the buttons by half.
    this.node.opacity = 0;
    // Without this the buttons would stay invisible after the first drawer closes.
    const onClosed = () => {
      this.node.opacity = 255;
    };
    return this.drawer.openPopup(name, { ...size, title, isDrawer: true, pause, onClosed });
  }

  private openAtlas(): void {
    this.atlas.showIn(this.openDrawer('AtlasDrawer', '太 虚 图 鉴'));
  }

  private openLocationMenu(): void {
    const locations = getOwnMapLocations(this.map);
    const branchesAndMines = locations.filter(({ kind }) => kind !== 'headquarters');
    const limit = isWideWindow() ? MAX_LOCATIONS_HEIGHT_ON_DESKTOP : MAX_CONTENT_HEIGHT;
    // The headquarters is left out of the count because the minimum already has room for it. With
    // no other place the height is 820; with three it would be 1270, which is cut to 1240, or to
    // 900 in a wide window.
    const height = Math.min(limit, MIN_LOCATIONS_HEIGHT + branchesAndMines.length * LOCATION_HEIGHT);
    fillOwnLocations(this.openDrawer('OwnLocationMenu', '宗 门 据 点', height), this.map, locations);
  }
}
