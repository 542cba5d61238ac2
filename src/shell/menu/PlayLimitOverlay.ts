/*
 * Blocks the whole screen with a dark veil and a message panel while a play-time limit is in
 * force. watchLimit subscribes once to the anti-addiction service: a message that isn't empty
 * shows the overlay, an empty one hides it. The overlay hangs under the scene director's own
 * overlay node and is found there by name, so at most one is built at a time. The resize
 * subscription lives and ends with it.
 */
import { BlockInput, GameNode, Graphics, Label, SceneDirector, View } from '../../engine';
import { getPageScale, onTap, palette, shape, text } from '../../ui';
import { NativeApplication } from '../services/native/NativeBridge';
import { TapTapAntiAddictionService } from '../services/TapTapAntiAddictionService';

const NAME = 'TapTapAntiAddictionLimitMask';
const WIDTH = 820;
const HEIGHT = 520;
const PAPER = 0xf5ebdc;
const LINE = 0xb4a082;
const BUTTON = 0xdac8aa;

/**
 * Line height follows the font size: 42 gives 63 for the title, 30 gives 45 for the message. The
 * title is 740 wide, the message 720.
 */
function addText(panel: GameNode, name: string, value: string, size: number, y: number, height: number) {
  const width = WIDTH - (name === 'Title' ? 80 : 100);
  return text(panel, value, { name, y, width, height, size, wrap: true, lineHeight: Math.round(size * 1.5) });
}

function buildPanel(parent: GameNode, message: string): GameNode {
  const panel = parent.addChild(new GameNode('Panel')).setSize(WIDTH, HEIGHT);
  shape(panel, drawing =>
    drawing
      .roundRect(-WIDTH / 2, -HEIGHT / 2, WIDTH, HEIGHT, 20)
      .fill(PAPER)
      .stroke(LINE, 3),
  );
  addText(panel, 'Title', '健康系统提示', 42, 170, 70);
  addText(panel, 'Message', message, 30, 30, 220);

  const exit = panel.addChild(new GameNode('ExitButton')).setPosition(0, -170).setSize(260, 82);
  shape(exit, drawing => drawing.roundRect(-130, -41, 260, 82, 12).fill(BUTTON).stroke(LINE, 2));
  text(exit, '退出游戏', { name: 'Label', style: 'body', width: 220, height: 64 });
  // Where the platform offers no quit, the tap does nothing.
  onTap(exit, () => NativeApplication.quit?.());
  return panel;
}

/** Covers the screen when the play-time limit is reached; its only action is to quit. */
export class PlayLimitOverlay {
  /**
   * Ends the resize subscription of the overlay now shown; null while there is none.
   */
  private static stopResizing: (() => void) | null = null;
  private static isWatching = false;

  /** From now on the overlay follows the play-time limit, in every scene. */
  static watchLimit(): void {
    // A second call would register both listeners again, as neither is ever removed.
    if (PlayLimitOverlay.isWatching) return;
    PlayLimitOverlay.isWatching = true;
    // Kept so that the launch listener can show a limit that was announced earlier. Empty means no
    // limit.
    let limitMessage = '';
    TapTapAntiAddictionService.onRestrictionChanged(message => {
      limitMessage = message;
      if (message) PlayLimitOverlay.show(message);
      else PlayLimitOverlay.hide();
    });
    SceneDirector.onLaunched(() => {
      if (limitMessage) PlayLimitOverlay.show(limitMessage);
    });
  }

  /** The overlay lies above all scenes and popups, and survives scene changes. */
  private static show(message: string): void {
    const shown = SceneDirector.overlay.getChild(NAME);
    // Reuses the node, so that a new message adds neither a second veil nor a second resize
    // listener.
    if (shown) {
      const label = shown.find('Panel/Message')?.getComponent(Label);
      if (label) label.text = message;
      SceneDirector.overlay.addChild(shown);
      return;
    }
    const overlay = SceneDirector.overlay.addChild(new GameNode(NAME));
    overlay.addComponent(BlockInput);
    const veil = overlay.addComponent(Graphics);
    const panel = buildPanel(overlay, message);
    // The veil takes the new screen size, but the panel is only scaled, because its children are
    // placed in units of 820 by 520.
    const fit = () => {
      if (!overlay.isValid) return;
      const { visibleWidth: width, visibleHeight: height } = View;
      overlay.setSize(width, height);
      veil.cover(width, height, palette.black, 220 / 255);
      panel.setScale(getPageScale(WIDTH, HEIGHT));
    };
    fit();
    PlayLimitOverlay.stopResizing = View.onResized(fit);
  }

  private static hide(): void {
    // Unsubscribes before the node is destroyed. With nothing shown, each step is skipped, so
    // hiding twice does no harm.
    PlayLimitOverlay.stopResizing?.();
    PlayLimitOverlay.stopResizing = null;
    SceneDirector.overlay.getChild(NAME)?.destroy();
  }
}
