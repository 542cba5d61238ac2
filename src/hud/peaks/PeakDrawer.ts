/*
 * Slides a list of peaks in from the window's right edge and acts on taps on them. `create` builds
 * the nodes once; `refresh` then only rewrites texts, looks and positions, and `layout` places the
 * tray for the current window size. `isOpen` holds the wanted end state and changes before the
 * slide begins, so `getX` and `handlePeakTap` go by it even while the tray is moving. In scenes
 * other than the sect's and its peaks' no tray exists, and the methods that need one return at
 * once.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { BlockInput, GameNode, type Label, stopTweens, tween, View } from '../../engine';
import { getNextPeakExpansionLevel } from '../../sect/peaks/PeakUnlockRules';
import { type PeakAccessState, PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { FINGER_HEIGHT, onEscape, onTap, palette, picture, shape, text } from '../../ui';
import { HudPart } from '../HudPart';
import { isSectOrPeakScene, PEAK_ENTRIES, type PeakEntry } from '../PeakTable';
import { TapPace } from '../TapPace';
import { PeakButton } from './PeakButton';
import { openPeakExpansionConfirm } from './PeakExpansionConfirm';

const ART = 'textures/sect_base/peak_nav/';
/** From the window's right edge to the drawer's middle. */
const OPEN_X = -142;
/**
 * Closed, the tab's centre lies 164 - 219 = -55 from the edge; being 110 wide, it ends exactly at
 * the window's edge. The drawer's left side would still reach 46 units into view (164 - 210), so
 * switching it off after closing hides that strip.
 */
const CLOSED_X = 164;
const Y = 80;
const MOVE_SECONDS = 0.24;
const ACTION_GAP_MS = 260;
/** The painted slots lie left of the drawer's centre, because its right end is off screen. */
const MIDDLE = -12;
const FIRST_BUTTON_Y = 262;
const BUTTON_DISTANCE = 90;
const NEXT_PEAK_Y = 319;
const CLOSE_BUTTON = { y: -332, width: 178, height: 78 };

const RANKS: readonly PeakAccessState[] = ['unlocked', 'expandable', 'locked'];

/** Open peaks come first, then those that can be opened; the sort is stable. */
export function sortPeaks(getState: (peak: PeakEntry) => PeakAccessState): PeakEntry[] {
  const rank = (peak: PeakEntry) => RANKS.indexOf(getState(peak));
  // Copied first, because `sort` works in place and would reorder the shared list. The states
  // locked, unlocked, expandable, unlocked rank as 2, 0, 1, 0, so the order becomes second,
  // fourth, third, first.
  return [...PEAK_ENTRIES].sort((a, b) => rank(a) - rank(b));
}

const getState = ({ id }: PeakEntry) => PeakUnlockService.getAccessState(id);

/** At which sect level a closed peak can be opened. */
function describeNextPeak(): string {
  const level = getNextPeakExpansionLevel(getCurrentSave()?.sect.level);
  // Peaks that are already expandable don't count: if none is `locked`, the line stays empty
  // whatever the level.
  const hasLocked = PEAK_ENTRIES.some(peak => getState(peak) === 'locked');
  return hasLocked && level !== null ? `宗门${level}阶再开一峰` : '';
}

/** The sect's peaks behind a tab at the right edge: in the sect base and on the peaks themselves. */
export class PeakDrawer extends HudPart {
  private isOpen = false;
  /**
   * Shared by the tab and the close button, so a tap on one also counts for the other.
   */
  private readonly pace = new TapPace(ACTION_GAP_MS);
  private tray: GameNode | null = null;
  private drawer!: GameNode;
  private nextPeak!: Label;
  private buttons: PeakButton[] = [];

  override create(): void {
    const { root, sceneName } = this.hub;
    if (!root.parent || !isSectOrPeakScene(sceneName)) return;
    this.tray = root.parent.addChild(new GameNode('PeakNavigation')).setSize(530, 854);
    // Over the land, under the bars and panels.
    this.tray.setSiblingIndex(root.siblingIndex);
    this.createDrawer(this.tray);
    const tab = picture(this.tray, `${ART}zhufeng_icon`, {
      name: 'PeakNavigationToggle',
      x: -219,
      y: 290,
      width: 110,
      height: 278,
      fallback: drawing => drawing.roundRect(-55, -139, 110, 278, 18).fill(palette.bark),
    });
    tab.node.addComponent(BlockInput);
    onTap(tab.node, () => this.pace.accept() && this.setOpen(!this.isOpen), { gapMs: 0 });
  }

  override bind(): void {
    this.watch(SectAdvancementService.onAdvanced(() => this.refresh()));
  }

  override refresh(): void {
    if (!this.tray) return;
    this.nextPeak.text = describeNextPeak();
    sortPeaks(getState).forEach((peak, index) => {
      // Matched by identity, which works because the sort copies the list but keeps the entry
      // objects. The buttons stay in creation order and only move: index 2 lands at 262 - 180 =
      // 82.
      const button = this.buttons.find(({ peak: own }) => own === peak);
      button?.node.setPosition(MIDDLE, FIRST_BUTTON_Y - BUTTON_DISTANCE * index);
      button?.show(getState(peak), peak.scene === this.hub.sceneName);
    });
  }

  override layout(): void {
    if (!this.tray) return;
    // A slide still running would go on towards the x of the old window size. Its final step is
    // lost with it, so the drawer's visibility is set here as well.
    stopTweens(this.tray);
    this.tray.setScale(this.hub.scale).setPosition(this.getX(), Y);
    this.drawer.active = this.isOpen;
  }

  close(): void {
    this.setOpen(false);
  }

  private createDrawer(tray: GameNode): void {
    this.drawer = tray.addChild(new GameNode('PeakDrawer')).setSize(420, 854);
    this.drawer.addComponent(BlockInput);
    onEscape(this.drawer, () => this.close());
    picture(this.drawer, `${ART}zhufeng_drawer_bg`, {
      width: 420,
      height: 854,
      fallback: drawing =>
        drawing.roundRect(-210, -427, 420, 854, 18).fill(palette.paper).stroke(palette.gold, 6),
    });
    text(this.drawer, '诸峰', {
      name: 'PeakDrawerTitle',
      x: MIDDLE,
      y: 371,
      width: 230,
      height: 62,
      style: 'heading',

      color: palette.parchment,
    });
    this.nextPeak = text(this.drawer, '', {
      name: 'NextPeak',
      x: MIDDLE,
      y: NEXT_PEAK_Y,
      width: 230,
      size: 28,
      align: 'center',
      color: palette.ink,
    });
    this.buttons = PEAK_ENTRIES.map(
      peak => new PeakButton(this.drawer, peak, () => this.handlePeakTap(peak)),
    );
    const { y, width, height } = CLOSE_BUTTON;
    const close = this.drawer.addChild(new GameNode('PeakDrawerClose'));
    close.setPosition(MIDDLE, y).setSize(width, FINGER_HEIGHT);
    shape(close, drawing =>
      drawing
        .roundRect(-width / 2, -height / 2, width, height, 12)
        .fill(0x3c2d21, 0.96)
        .roundRect(3 - width / 2, 3 - height / 2, width - 6, height - 6, 10)
        .stroke(0xc69d56, 3),
    );
    text(close, '收 回', { width: 150, height: 52, style: 'label', color: palette.parchment });
    onTap(close, () => this.pace.accept() && this.close(), { gapMs: 0 });
  }

  private getX(): number {
    // In a window 1920 wide at scale 0.5, closed is 960 + 82 = 1042 and open is 960 - 71 = 889.
    return View.visibleWidth / 2 + (this.isOpen ? OPEN_X : CLOSED_X) * this.hub.scale;
  }

  private setOpen(isOpen: boolean): void {
    const { tray } = this;
    if (!tray || isOpen === this.isOpen) return;
    this.isOpen = isOpen;
    // Opening needs the drawer visible before it moves; closing leaves it visible until the slide
    // ends.
    if (isOpen) this.drawer.active = true;
    this.refresh();
    // A tap in mid-slide turns the tray round from where it is, instead of having two tweens pull
    // at its x.
    stopTweens(tray);
    tween(tray)
      .to(MOVE_SECONDS, { x: this.getX() }, isOpen ? 'quartOut' : 'quartIn')
      .call(() => {
        this.drawer.active = this.isOpen;
      })
      .start();
  }

  private handlePeakTap(peak: PeakEntry): void {
    // The buttons stay active while the drawer slides shut, so it is `isOpen` that keeps a late
    // tap from acting.
    if (!this.isOpen || this.hub.isLoadingScene) return;
    const state = getState(peak);
    if (state === 'locked') ToastCenter.show(`${peak.title}尚未获得开辟名额`);
    else if (state === 'expandable') void openPeakExpansionConfirm(peak, () => this.refresh());
    else if (peak.scene === this.hub.sceneName) this.close();
    else void this.hub.changeScene(peak.scene, peak.title);
  }
}
