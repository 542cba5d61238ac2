/*
 * Builds a panel over the whole window: a dark veil that closes it, a paper with three tabs, and a
 * footer whose status and reset button follow the chosen tab. A tap on the gear button leads to
 * `open`, which builds the panel once per host and later only shows it again. `build` has to run
 * before `show`, because it creates the nodes and text setters that the other methods use. Every
 * change of page ends in `refresh`, which brings the texts and the reset button in line with the
 * page and the game.
 */
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Assets, BlockInput, Component, GameNode, Graphics, stopTweens, tween, View } from '../../engine';
import {
  type Button,
  backdrop,
  button,
  closeButton,
  getPageScale,
  onTap,
  palette,
  picture,
  plate,
  releaseWith,
  shape,
  type Tabs,
  tabs,
  text,
} from '../../ui';
import { GameAudioService } from '../GameAudioService';
import { buildNotificationPage } from './NotificationPage';
import { buildSavePage } from './SavePage';
import { buildSoundPage } from './SoundPage';
import { CONTENT_WIDTH, type SettingsPage } from './settingsCard';

type PageId = 'audio' | 'notification' | 'save';

const PAPER_WIDTH = 948;
const PAPER_HEIGHT = 1659;
/**
 * Measured from the middle of the paper, whose lower edge is at -829.5, so the footer sits about
 * 100 units above that edge.
 */
const FOOTER_Y = -728;
const OPEN_SECONDS = 0.2;
const OPEN_FROM_SCALE = 0.97;
const BUTTON_NAME = 'AudioSettingsButton';
const PANEL_NAME = 'AudioSettingsPanel';
const GEAR = 'textures/common/settings_icon';
const PANEL_PICTURES = ['panel_common', 'panel1', 'tab_on', 'tab_off', 'tab_chosen'].map(
  name => `textures/common/${name}`,
);

const PAGES = [
  { id: 'audio', label: '声音' },
  { id: 'notification', label: '通知' },
  { id: 'save', label: '存档' },
] as const;

const DESCRIPTIONS: Readonly<Record<PageId, string>> = {
  audio: '听音随心，静修自在',
  notification: '分类管理，按需提醒',
  save: '留存修行，安心启程',
};

function drawGear(drawing: Graphics, size: number): void {
  const radius = size / 2;
  drawing
    .circle(0, 0, radius * 0.92)
    .fill(palette.bark)
    .stroke(palette.gold, 4);
  for (let tooth = 0; tooth < 8; tooth++) {
    const angle = (tooth * Math.PI) / 4;
    const [x, y] = [Math.cos(angle) * radius, Math.sin(angle) * radius];
    // Eight spokes at steps of 45 degrees. For a size of 136 the radius is 68, and each spoke runs
    // from about 26 to 42 units from the centre.
    drawing.moveTo(x * 0.38, y * 0.38).lineTo(x * 0.62, y * 0.62);
  }
  drawing.stroke(palette.goldBright, size * 0.1);
  drawing.circle(0, 0, radius * 0.36).stroke(palette.goldBright, size * 0.09);
}

/**
 * The settings screen of the main menu and the running game: sound, notices and saving. Per-game settings can be
 * changed only in a game. It opens at once, without waiting for its pictures.
 */
export class AudioSettingsPanelView extends Component {
  private isInGame = false;
  private page: PageId = 'audio';
  /**
   * Filled at the first visit to a tab and kept while the panel is closed.
   */
  private readonly pages = new Map<PageId, SettingsPage>();
  private paper!: GameNode;
  private veil!: GameNode;
  private pageTabs!: Tabs<PageId>;
  private resetButton!: Button;
  private showDescription!: (value: string) => void;
  private showStatus!: (value: string) => void;

  /** Adds the gear button to a screen, or moves the existing one. */
  static attachLauncher(
    parent: GameNode,
    x: number,
    y: number,
    size = 104,
    panelHost = parent,
    inGame = false,
  ): GameNode {
    const known = parent.getChild(BUTTON_NAME);
    // An existing button gets the new position only; its size, panel host and game mode remain
    // those of the first call.
    if (known) return known.setPosition(x, y);
    const side = size + 28;
    const node = parent.addChild(new GameNode(BUTTON_NAME)).setPosition(x, y).setSize(side, side);
    picture(node, GEAR, { width: side, height: side, fallback: drawing => drawGear(drawing, side) });
    // The running tween is stopped first, so that a quick press and release do not pull the scale
    // in two directions.
    const scaleTo = (scale: number) => () => {
      stopTweens(node);
      tween(node).to(0.08, { scaleX: scale, scaleY: scale }).start();
    };
    node.on('pressStart', scaleTo(0.9));
    node.on('pressEnd', scaleTo(1));
    // A press that is cancelled must restore the size as well, or the button would stay at 0.9.
    node.on('pressCancel', scaleTo(1));
    onTap(node, () => AudioSettingsPanelView.open(panelHost, inGame));
    for (const path of PANEL_PICTURES) void Assets.loadFrame(path);
    return node;
  }

  static open(host: GameNode, inGame = false): void {
    const known = host.getChild(PANEL_NAME);
    if (known) {
      host.addChild(known);
      // A panel that is already visible is not shown again, since `show` would take another pause
      // and throw the player back to the sound page.
      if (!known.active) known.getComponent(AudioSettingsPanelView)?.show(inGame);
      return;
    }
    const panel = host.addChild(new GameNode(PANEL_NAME)).addComponent(AudioSettingsPanelView);
    panel.build();
    panel.show(inGame);
  }

  close(): void {
    stopTweens(this.paper);
    // Stops an opening animation that is still running. The node is hidden, not destroyed, so the
    // pages are there for the next opening.
    this.node.active = false;
  }

  private show(inGame: boolean): void {
    this.isInGame = inGame;
    this.node.active = true;
    // The pause and the resize listener are tied to the node and end when it is hidden, so each
    // opening has to acquire them anew.
    releaseWith(this.node, GameTimeService.acquirePause('AudioSettingsPanelView'));
    releaseWith(
      this.node,
      View.onResized(() => this.fit()),
    );
    this.pageTabs.show('audio');
    this.showPage('audio');
    // Right after launch the stored volumes may still be loading.
    void GameAudioService.ready().then(() => this.isValid && this.refresh());
    const scale = this.fit();
    // `fit` has just stopped older tweens and set the full scale, so the animation must be set up
    // after it. A fitting scale of 0.8 starts at 0.776 and grows back to 0.8.
    this.paper.setScale(scale * OPEN_FROM_SCALE);
    tween(this.paper).to(OPEN_SECONDS, { scaleX: scale, scaleY: scale }, 'quadOut').start();
  }

  /** Covers the whole window wherever the parent is, and returns the scale at which the panel fits. */
  private fit(): number {
    const { visibleWidth: width, visibleHeight: height } = View;
    this.node.setSize(width, height);
    this.veil.setSize(width, height);
    this.veil.getComponent(Graphics)!.cover(width, height, palette.inkDeep, 0.66);
    const scale = getPageScale(PAPER_WIDTH, PAPER_HEIGHT);
    // A window resized during the opening would otherwise let the tween carry on to the scale of
    // the old window.
    stopTweens(this.paper);
    this.paper.setScale(scale);
    return scale;
  }

  private build(): void {
    this.node.addComponent(BlockInput);
    this.veil = this.node.addChild(new GameNode('Backdrop'));
    this.veil.addComponent(Graphics);
    backdrop(this.veil, () => this.close());

    this.paper = this.node.addChild(new GameNode('Paper')).setSize(PAPER_WIDTH, PAPER_HEIGHT);
    // Keeps a press on the paper from reaching the veil behind it, where a tap closes the panel.
    this.paper.addComponent(BlockInput);
    plate(this.paper, 'page', PAPER_WIDTH, PAPER_HEIGHT);
    text(this.paper, '设 置', { y: 768, style: 'title', color: palette.parchment, name: 'Title' });
    closeButton(this.paper, () => this.close(), PAPER_WIDTH / 2 - 65, 768);
    const description = text(this.paper, '', { y: 680, style: 'detail', color: palette.inkSoft });
    this.showDescription = value => {
      description.text = value;
    };
    this.pageTabs = tabs(this.paper, PAGES, 'audio', page => this.showPage(page), {
      y: 606,
      width: CONTENT_WIDTH,
    });
    this.buildFooter();
  }

  private buildFooter(): void {
    const edge = CONTENT_WIDTH / 2;
    shape(this.paper, drawing => drawing.moveTo(-edge, -676).lineTo(edge, -676).stroke(palette.gold, 2, 0.6));
    shape(this.paper, drawing => drawing.circle(0, 0, 7).fill(palette.jade), -edge + 14, FOOTER_Y);
    const status = text(this.paper, '', {
      x: -edge + 36,
      y: FOOTER_Y,
      align: 'left',
      style: 'detail',
      name: 'Status',
    });
    this.showStatus = value => {
      status.text = value;
    };
    // Half of the 260 units of width is 130, so the button's right side ends flush with the footer
    // line at `edge`.
    this.resetButton = button(this.paper, '恢复默认', () => this.resetDefaults(), {
      x: edge - 130,
      y: FOOTER_Y,
      width: 260,
      size: 32,
      kind: 'plain',
    });
  }

  /** Whether the per-game settings are available. */
  private readonly hasGame = (): boolean => this.isInGame && getCurrentSave() !== null;

  private createPage(id: PageId): SettingsPage {
    if (id === 'audio') return buildSoundPage(this.paper);
    // The pages receive the function, not its current answer, because they outlive one opening and
    // the panel may next be shown in the other mode.
    return (id === 'notification' ? buildNotificationPage : buildSavePage)(this.paper, this.hasGame);
  }

  private showPage(id: PageId): void {
    this.page = id;
    if (!this.pages.has(id)) this.pages.set(id, this.createPage(id));
    for (const [own, page] of this.pages) page.node.active = own === id;
    this.refresh();
  }

  private refresh(): void {
    const { page } = this;
    this.pages.get(page)?.refresh();
    this.showDescription(DESCRIPTIONS[page]);
    const noticeStatus = this.hasGame() ? '已生效' : '进入存档设置';
    this.showStatus({ audio: '已自动保存', notification: noticeStatus, save: '安心修行' }[page]);
    // The save page has nothing to reset, so the button disappears there. Sound can be reset
    // anywhere, notifications only with a game, so in the menu the button stays visible but
    // disabled on that page.
    this.resetButton.node.active = page !== 'save';
    this.resetButton.setEnabled(page === 'audio' || this.hasGame());
  }

  private resetDefaults(): void {
    if (this.page === 'audio') GameAudioService.resetDefaults();
    else if (this.hasGame()) void NotificationSettingsService.resetDefaults();
    this.refresh();
  }
}
