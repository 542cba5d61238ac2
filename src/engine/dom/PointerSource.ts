import { Input } from '../input/Input';
import type { Point } from '../Point';
import { View } from '../View';

const LINE_PIXELS = 40;
const LEFT_BUTTON = 0;

/**
 * Feeds the browser's pointer, wheel and key events into the engine's input stream. The emulated mouse events that
 * follow a touch are never listened to, so no tap arrives twice.
 */
export function listenToPointers(canvas: HTMLCanvasElement): void {
  const world = (event: MouseEvent): Point => {
    const box = canvas.getBoundingClientRect();
    return {
      x: (event.clientX - box.left - box.width / 2) / View.scale,
      y: -(event.clientY - box.top - box.height / 2) / View.scale,
    };
  };

  canvas.addEventListener('pointerdown', event => {
    if (event.pointerType === 'mouse' && event.button !== LEFT_BUTTON) return;
    // Keep receiving move events when the pointer leaves the window.
    canvas.setPointerCapture(event.pointerId);
    const { x, y } = world(event);
    Input.press(x, y, event.pointerId);
  });
  canvas.addEventListener('pointermove', event => {
    const { x, y } = world(event);
    Input.move(x, y, event.pointerId);
    if (event.pointerType === 'mouse' && event.buttons === 0) {
      canvas.style.cursor = Input.isControlAt(x, y) ? 'pointer' : '';
    }
  });
  canvas.addEventListener('pointerup', event => {
    if (event.pointerType === 'mouse' && event.button !== LEFT_BUTTON) return;
    const { x, y } = world(event);
    Input.release(x, y, event.pointerId);
  });
  canvas.addEventListener('pointercancel', event => Input.cancel(event.pointerId));
  canvas.addEventListener('contextmenu', event => event.preventDefault());
  canvas.addEventListener(
    'wheel',
    event => {
      event.preventDefault();
      const { x, y } = world(event);
      const unit = event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? 1 : LINE_PIXELS;
      Input.wheel(x, y, (-event.deltaY * unit) / View.scale);
    },
    { passive: false },
  );
  window.addEventListener('keydown', event => {
    const isTyping = event.target instanceof HTMLInputElement || event.target instanceof HTMLTextAreaElement;
    // A key that is held down would close one window after the other.
    if (!isTyping && !event.repeat) Input.keyDown(event.key);
  });
  window.addEventListener('blur', () => Input.cancel());
  document.addEventListener('visibilitychange', () => document.hidden && Input.cancel());
}
