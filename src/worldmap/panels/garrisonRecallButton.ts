import { clamp } from '../../base/rounding';
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { BlockInput, GameNode, Input, type Point, type PointerInput, View } from '../../engine';
import { getFloor } from '../../hud/bottombar/BottomBar';
import { drawMedal } from '../../hud/bottombar/drawMedal';
import { getCeiling } from '../../hud/topbar/TopBar';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { audibleTaps, getHubScale, palette, picture, releaseWith, text } from '../../ui';

const PICTURE = 'textures/world/world_garrison_recall_button_v1';
const SIZE = 176;
/** The least distance from the button's centre to the window's edges and to the bars. */
const BORDER = 100;
/** From the lower left corner, above the time control. On the right it would lie under the toasts. */
const DEFAULT_PLACE = { left: 135, bottom: 440 };
/** A shorter press is a tap, a longer one a drag. */
const HOLD_MS = 200;
const TAP_LIMIT = 12;

function recallGarrisons(): void {
  if (TaskDispatchService.listRecallableHeadquartersGarrisons().length === 0) {
    ToastCenter.show('当前无可被召回成员', true);
    return;
  }
  try {
    const result = TaskDispatchService.recallAllHeadquartersGarrisons();
    if (!succeededOrToast(result, { highlight: true })) return;
    const { recalledTeamCount, recalledMemberCount, longestReturnMonths, failedTeamCount, reason } =
      result.value;
    const way =
      longestReturnMonths > 0
        ? `，最迟约${Math.ceil(longestReturnMonths)}个月返回总驻地`
        : '，成员已返回总驻地';
    const failures = failedTeamCount > 0 ? `；另有${failedTeamCount}支队伍未能召回：${reason}` : '';
    ToastCenter.show(
      `已召回${recalledTeamCount}支驻守队伍、${recalledMemberCount}名成员${way}${failures}`,
      failedTeamCount > 0,
    );
  } catch (error) {
    console.error('[WorldMapTilePreview] 一键召回驻守队伍失败', error);
    ToastCenter.show('一键召回发生异常，请稍后重试', true);
  }
}

/** Tells a quick tap from a drag, which begins only after a hold. A quick flick is neither. */
function onTapOrDrag(node: GameNode, tap: () => void, dragTo: (point: Point) => void): void {
  let press: { readonly id: number; readonly time: number; readonly origin: Point } | null = null;
  node.on('pressStart', ({ id, time }) => {
    press = Input.pressesOn(node).length > 1 ? null : { id, time, origin: { x: node.x, y: node.y } };
  });
  node.on('pressMove', ({ id, time, x, y, startX, startY }: PointerInput) => {
    if (press?.id !== id) return;
    const [deltaX, deltaY] = [x - startX, y - startY];
    if (time - press.time >= HOLD_MS) dragTo({ x: press.origin.x + deltaX, y: press.origin.y + deltaY });
    else if (Math.hypot(deltaX, deltaY) > TAP_LIMIT) press = null;
  });
  node.on('pressEnd', ({ id, time }) => {
    if (press?.id !== id || time - press.time >= HOLD_MS) return;
    audibleTaps.notify(node);
    tap();
  });
}

/** The floating button that recalls all garrisons of the headquarters. It keeps its relative place in the window. */
export function addGarrisonRecallButton(parent: GameNode): void {
  const node = parent.addChild(new GameNode('WorldGarrisonRecallButton')).setSize(SIZE, SIZE);
  picture(node, PICTURE, { width: SIZE, height: SIZE, fallback: drawMedal });
  text(node, '一键\n召回', { size: 31, lineHeight: 35, bold: true, color: palette.parchment });
  node.addComponent(BlockInput);
  Input.addControl(node);

  /** As fractions of the window's size. Null until the button has been dragged. */
  let place: Point | null = null;
  const layout = () => {
    const { visibleWidth: width, visibleHeight: height } = View;
    const scale = getHubScale();
    const border = BORDER * scale;
    const wishX = place ? place.x * width : DEFAULT_PLACE.left * scale - width / 2;
    const wishY = place ? place.y * height : DEFAULT_PLACE.bottom * scale - height / 2;
    const x = clamp(wishX, border - width / 2, width / 2 - border);
    const y = clamp(wishY, getFloor(x - border) + border, getCeiling(x - border) - border);
    node.setScale(scale).setPosition(x, y);
  };
  onTapOrDrag(node, recallGarrisons, ({ x, y }) => {
    place = { x: x / View.visibleWidth, y: y / View.visibleHeight };
    layout();
  });
  releaseWith(node, View.onResized(layout));
  layout();
}
