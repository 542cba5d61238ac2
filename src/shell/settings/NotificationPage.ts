/*
 * Builds the settings page where a player switches whole groups of notices on or off and picks how
 * a single notice is announced. The groups are stacked as folding cards, and `expanded` holds the
 * id of the one open card, or null. A control hands its new value to NotificationSettingsService
 * and then runs the page's `refresh`, which reads the settings back and redraws the cards from
 * them. The controls therefore keep no settings of their own. Nothing is laid out until the owner
 * of the page calls `refresh` for the first time.
 */
import {
  NOTIFICATION_GROUPS,
  type NotificationGroupId,
  type NotificationItemId,
  type NotificationSettings,
} from '../../core/log/NotificationSettingsSection';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { GameNode, stopTweens, tween } from '../../engine';
import { onTap, palette, plate, setPlate, shape, tabs, text, toggle } from '../../ui';
import { CONTENT_WIDTH, PAGE_TOP, pageHints, type SettingsPage } from './settingsCard';

const HEADER_HEIGHT = 100;
const ROW_HEIGHT = 100;
const GAP = 12;
/**
 * The origin lies in the middle of the page, so with a content width of 850 the edges are at -425
 * and 425. Y grows upwards, which is why things further down get smaller values.
 */
const LEFT = -CONTENT_WIDTH / 2;
const RIGHT = CONTENT_WIDTH / 2;

const MODES = [
  { id: 'popup', label: '弹窗' },
  { id: 'toast', label: '右下提示' },
  { id: 'record', label: '不提示' },
] as const;

/** The character on each group's seal. */
const SEALS: Readonly<Record<NotificationGroupId, string>> = {
  worldThreat: '战',
  worldChange: '世',
  diplomacy: '使',
  opportunity: '缘',
  taskDeath: '员',
};

type Group = (typeof NOTIFICATION_GROUPS)[number];

interface GroupCard {
  readonly id: NotificationGroupId;
  readonly node: GameNode;
  readonly height: number;
  expand(open: boolean): void;
  refresh(settings: NotificationSettings, editable: boolean): void;
}

/**
 * A switched-off group hides the count, since its items keep their modes but are not in force.
 * Otherwise items in any mode but 'record' count: modes popup, toast and record give "2/3项通知开启".
 */
function describe({ id, items }: Group, { categoryEnabled, itemModes }: NotificationSettings): string {
  if (!categoryEnabled[id]) return '整类已关闭';
  const announced = items.filter(item => itemModes[item.id] !== 'record').length;
  return `${announced}/${items.length}项通知开启`;
}

function drawSeal(parent: GameNode, sign: string): void {
  const x = LEFT + 74;
  shape(parent, drawing => drawing.roundRect(-33, -33, 66, 66, 12).fill(palette.cinnabar, 0.92), x, 0);
  text(parent, sign, { x, size: 40, color: palette.paper, bold: true });
}

/**
 * Points down while the card is closed; `expand` turns it by 180 degrees to point up.
 */
function buildArrow(parent: GameNode): GameNode {
  const node = parent.addChild(new GameNode('Arrow')).setPosition(RIGHT - 52, 0);
  shape(node, drawing => drawing.moveTo(-13, 7).lineTo(0, -7).lineTo(13, 7).stroke(palette.gold, 5));
  return node;
}

/** One row for each notice of a group, with its three modes. */
function buildRows(parent: GameNode, group: Group, changed: () => void): GroupCard['refresh'] {
  const rows = group.items.map((item: { id: NotificationItemId; title: string }, index) => {
    // Centre of the row, measured from the lower edge of the header: -50 for the first row, -150
    // for the second. The line is drawn half a row higher, on the boundary to whatever stands
    // above.
    const y = -index * ROW_HEIGHT - ROW_HEIGHT / 2;
    shape(parent, drawing =>
      drawing
        .moveTo(LEFT + 40, y + ROW_HEIGHT / 2)
        .lineTo(RIGHT - 40, y + ROW_HEIGHT / 2)
        .stroke(palette.gold, 1.5, 0.4),
    );
    text(parent, item.title, { x: LEFT + 44, y, align: 'left', style: 'detail', width: 232 });
    // 264 is half the width of 528, so the tabs end 36 short of the right edge. 'popup' is just a
    // starting value; the returned function puts the stored mode in its place.
    const modes = tabs(
      parent,
      MODES,
      'popup',
      mode => {
        void NotificationSettingsService.setItemMode(item.id, mode);
        changed();
      },
      { x: RIGHT - 36 - 264, y, width: 528, style: 'detail', isTicked: true },
    );
    return { id: item.id, modes };
  });
  return ({ categoryEnabled, itemModes }, editable) => {
    for (const { id, modes } of rows) {
      modes.show(itemModes[id]);
      // The stored mode stays visible in a switched-off group, but can't be changed until the
      // group is on again.
      modes.setEnabled(editable && categoryEnabled[group.id]);
    }
  };
}

function buildGroupCard(
  parent: GameNode,
  group: Group,
  turn: (id: NotificationGroupId) => void,
  changed: () => void,
): GroupCard {
  const node = parent.addChild(new GameNode(`Group_${group.id}`));
  const ground = plate(node, 'card', CONTENT_WIDTH, HEADER_HEIGHT, 0, -HEADER_HEIGHT / 2);
  const header = node.addChild(new GameNode('Header')).setPosition(0, -HEADER_HEIGHT / 2);
  header.setSize(CONTENT_WIDTH, HEADER_HEIGHT);
  drawSeal(header, SEALS[group.id]);
  text(header, group.title, { x: LEFT + 128, y: 20, align: 'left', style: 'label' });
  const summary = text(header, '', {
    x: LEFT + 128,
    y: -24,
    align: 'left',
    style: 'caption',
    color: palette.inkSoft,
  });
  const arrow = buildArrow(header);
  onTap(header, () => turn(group.id));
  const power = toggle(
    header,
    true,
    on => {
      void NotificationSettingsService.setCategoryEnabled(group.id, on);
      changed();
    },
    { x: RIGHT - 156 },
  );
  // Null means closed. `height` and `expand` both read this, and `refreshRows` does nothing in
  // that state.
  let rows: GameNode | null = null;
  let refreshRows: GroupCard['refresh'] = () => {};
  return {
    id: group.id,
    node,
    get height() {
      // A closed card is 100 high; an open one with three items is 100 + 300 + 8 = 408.
      return HEADER_HEIGHT + (rows ? group.items.length * ROW_HEIGHT + 8 : 0);
    },
    expand(open) {
      // `refresh` calls this for each card after each change, so a card already in the right state
      // must leave here. Otherwise the rows would be destroyed and rebuilt under the finger that
      // has just tapped a tab.
      if (open === (rows !== null)) return;
      rows?.destroy();
      rows = open ? node.addChild(new GameNode('Rows')).setPosition(0, -HEADER_HEIGHT) : null;
      refreshRows = rows ? buildRows(rows, group, changed) : () => {};
      // `height` depends on `rows`, so the plate can be resized only after `rows` has been
      // replaced.
      setPlate(ground, 'card', CONTENT_WIDTH, this.height);
      ground.node.setPosition(0, -this.height / 2);
      // A second tap within 0.15 seconds would otherwise leave two tweens pulling at the same
      // angle.
      stopTweens(arrow);
      tween(arrow)
        .to(0.15, { angle: open ? 180 : 0 }, 'quadOut')
        .start();
    },
    refresh(settings, editable) {
      summary.text = describe(group, settings);
      power.set(settings.categoryEnabled[group.id]);
      power.setEnabled(editable);
      refreshRows(settings, editable);
    },
  };
}

/** The notification page; editable only while a game is running. */
export function buildNotificationPage(parent: GameNode, isEditable: () => boolean): SettingsPage {
  const node = parent.addChild(new GameNode('NotificationPage'));
  let expanded: NotificationGroupId | null = 'worldThreat';
  const cards: GroupCard[] = [];
  const showHints = pageHints(node);

  const refresh = () => {
    const editable = isEditable();
    const settings = NotificationSettingsService.getSettings();
    let top = PAGE_TOP;
    for (const card of cards) {
      // Expanding comes first: it creates the rows that `refresh` fills and settles the height
      // that places the next card. With all cards closed the tops are 540, 428, 316 and so on; an
      // open first card of height 408 moves the second to 120.
      card.expand(card.id === expanded);
      card.refresh(settings, editable);
      card.node.setPosition(0, top);
      top -= card.height + GAP;
    }
    showHints([
      '关闭分类后保留单项设置，重新开启即可恢复。',
      editable
        ? '不提示仍保留事务记录，必须决策的事件照常弹窗。'
        : '进入存档后可调整通知，设置仅对当前存档生效。',
    ]);
  };
  // Tapping the open card closes it and leaves none open; tapping another one moves the opening
  // there.
  const turn = (id: NotificationGroupId) => {
    expanded = expanded === id ? null : id;
    refresh();
  };
  cards.push(...NOTIFICATION_GROUPS.map(group => buildGroupCard(node, group, turn, refresh)));
  return { node, refresh };
}
