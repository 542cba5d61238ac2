import { type GameNode, type Sprite, View } from '../../engine';
import { GameAudioService } from '../../shell/GameAudioService';
import { isWideWindow, onTap, palette, picture, setPicture, sinkWhilePressed } from '../../ui';
import { getBarPlace } from '../barPlace';
import { HudPart } from '../HudPart';
import { hudBar } from '../hudBar';
import { PANEL_NAV_IDS, type PanelId, type PanelNavId } from '../panels/PanelTable';
import { drawMedal } from './drawMedal';

const WIDTH = 1080;
const HEIGHT = 210;
/** The middle of the bar above the window's lower edge. */
const MIDDLE = 104.371;
const TIME_PLATE = { width: 320, height: 96, gap: 7 };
const BUTTON_SIZE = 152;
const BUTTON_DISTANCE = 208;
/** Two on either side of the world button, which is the largest and lies in the middle. */
const BUTTON_PLACES: Readonly<Record<PanelNavId, number>> = { chengyuan: -2, shiwu: -1, shili: 1, jilu: 2 };

const buttonPath = (id: PanelNavId, isOn: boolean) => `textures/sect_base/mud/${id}_${isOn ? 'on' : 'off'}`;

/** The lowest y that stays clear of the bar, for something whose left edge is at `left`. */
export function getFloor(left: number): number {
  const { scale, right } = getBarPlace();
  return (left < right ? HEIGHT * scale : 0) - View.visibleHeight / 2;
}

/** The bar at the bottom, within a thumb's reach: members, affairs, forces, records. */
export class BottomBar extends HudPart {
  node!: GameNode;
  private ends!: GameNode;
  /** The time control stands on the bar, or beside it where there is room. */
  private carriesTime = true;
  private readonly buttons = new Map<PanelNavId, Sprite>();

  /** The height that the bar takes from the window, with or without the time control on it. */
  getDepth(withTime: boolean): number {
    const carried = withTime && this.carriesTime ? TIME_PLATE.height + 2 * TIME_PLATE.gap : 0;
    return (HEIGHT + carried) * getBarPlace().scale;
  }

  override create(): void {
    const bar = hudBar(this.hub.root, {
      name: 'BottomNav',
      picture: 'textures/sect_base/mud/bottom_nav',
      width: WIDTH,
      height: HEIGHT,
      fill: palette.bark,
      lineY: HEIGHT / 2 - 10,
    });
    this.node = bar.node;
    this.ends = bar.ends;
    for (const id of PANEL_NAV_IDS) this.buttons.set(id, this.createButton(id));
  }

  override bind(): void {
    this.watch(this.hub.panels.onSelected(panel => this.light(panel)));
  }

  override layout(width: number, height: number): void {
    const { scale, x } = getBarPlace();
    this.node.setScale(scale).setPosition(x, MIDDLE * scale - height / 2);
    this.ends.active = width > WIDTH * scale;
    const besideX = -(WIDTH + TIME_PLATE.width) / 2 - TIME_PLATE.gap;
    this.carriesTime = isWideWindow() || width / scale < TIME_PLATE.width - 2 * besideX;
    const plate = this.node.getChild('timi_bg');
    if (this.carriesTime) plate?.setPosition(-368, (HEIGHT + TIME_PLATE.height) / 2 + TIME_PLATE.gap);
    else plate?.setPosition(besideX, 0);
  }

  /** The button of a panel, for badges and the guide. */
  getButton(id: PanelNavId): GameNode {
    return this.buttons.get(id)!.node;
  }

  private createButton(id: PanelNavId): Sprite {
    const button = picture(this.node, buttonPath(id, false), {
      name: id,
      x: BUTTON_PLACES[id] * BUTTON_DISTANCE,
      y: -2,
      width: BUTTON_SIZE,
      height: BUTTON_SIZE,
      fallback: drawMedal,
    });
    const tap = () => {
      this.hub.peaks.close();
      if (!this.hub.panels.consumePanelAction()) return;
      GameAudioService.playUiClickActionFeedback(button.node);
      this.hub.panels.toggle(id);
    };
    onTap(button.node, tap, { gapMs: 0, sound: false });
    sinkWhilePressed(button.node);
    return button;
  }

  private light(panel: PanelId | null): void {
    for (const [id, button] of this.buttons) {
      setPicture(button, buttonPath(id, id === panel), { width: BUTTON_SIZE, height: BUTTON_SIZE });
    }
  }
}
