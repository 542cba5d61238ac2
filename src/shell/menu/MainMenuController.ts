/*
 * Builds the main menu, reads the save slots and leads the player into a stored or a new game. On
 * start it shows the menu once the assets are ready or a deadline has passed, and the buttons once
 * the slots are known. Continue and New game run through runAlone, so a second action is dropped
 * while one is under way. Both pass the login gate, put their choice into StartSetupData and then
 * change the scene. Failures end as a text in the hint, which is shared with the slot panel.
 */
import { withDeadline } from '../../base/withDeadline';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { StartSetupData } from '../../core/save/StartSetupData';
import type { SaveSlotEntry } from '../../core/save/slots/listSlots';
import { Assets, Component, GameNode, type Label, tween, View } from '../../engine';
import { STORY_SCENE, WORLD_SCENE } from '../../hud/PeakTable';
import {
  type Button,
  button,
  getPageScale,
  getWindowGrowth,
  isWideWindow,
  palette,
  picture,
  text,
} from '../../ui';
import { FontManager } from '../../ui/FontManager';
import { GAME_TITLE } from '../../ui/gameTitle';
import { applyFullscreenNoBorder } from '../../ui/ScreenAdapter';
import { GameAudioService } from '../GameAudioService';
import { PaintedGround } from '../PaintedGround';
import { NativeApplication } from '../services/native/NativeBridge';
import { TapTapAntiAddictionService } from '../services/TapTapAntiAddictionService';
import { AudioSettingsPanelView } from '../settings/AudioSettingsPanelView';
import { TransitionManager } from '../transition/TransitionManager';
import { listPortraitPaths } from './listPortraitPaths';
import { ModeSelection } from './ModeSelection';
import { PlayLimitOverlay } from './PlayLimitOverlay';
import { SaveSlotPanel } from './SaveSlotPanel';

const LOGO_PATH = 'textures/start/logo_name';
const STARTUP_PICTURES = [
  LOGO_PATH,
  'textures/start/menu_buttons/main_button_secondary',
  'textures/common/panel_common',
  'textures/common/section_panel',
  'textures/common/mubian',
];
/** The menu is shown after this time even if assets are still loading. */
const MAX_WAIT_MS = 4000;
/** The buttons wait longer for the slot list, because they move when Continue is added. */
const MAX_WAIT_FOR_SLOTS_MS = 15_000;
/** Later than most players choose to continue, as loading a game waits while the file of one is being written. */
const SECONDS_UNTIL_FOLDING = 3;
/** The area from the title to the hint, with margins. */
const CONTENT = { width: 860, height: 1600 };
/**
 * Limits the growth in windows that are not wide; wide ones are limited only by what fits.
 */
const LARGEST_SCALE_ON_TABLET = 1.35;

/** Positions of the four buttons and the hint, with and without stored games. */
const PLACES = {
  saved: { start: -310, load: -440, exit: -570, hint: -730 },
  fresh: { start: -270, load: -405, exit: -540, hint: -680 },
};

/**
 * A constant because showButtons compares the hint with it to tell whether the reading text is
 * still shown.
 */
const READING = '正在读取存档…';

/**
 * The keys are the stages of enterSavedGame; the stage reached when an error is thrown selects the
 * text.
 */
const FAILURES = {
  gate: '登录检查失败，请重试。',
  save: '读取存档失败，原文件已保留。',
  people: '恢复人物资料失败，请重试。',
  scene: '场景加载失败，请重试。',
};

/** The main menu: Continue, New game, Load and Quit. It runs one action at a time. */
export class MainMenuController extends Component {
  menuRoot!: GameNode;
  /**
   * Replaced as a whole by readSlots, and empty until the first list arrives.
   */
  currentSlots: readonly SaveSlotEntry[] = [];
  isBusy = false;

  private content!: GameNode;
  private buttons!: GameNode;
  private continueButton!: Button;
  private startButton!: Button;
  private loadButton!: Button;
  private exitButton!: Button;
  private hintLabel!: Label;
  /**
   * Empty when storage works. It serves as the resting text of the hint.
   */
  private storageWarning = '';
  private settingsButton!: GameNode;
  private modes!: ModeSelection;
  private savePanel!: SaveSlotPanel;
  private stopResizing: (() => void) | null = null;

  protected override async start(): Promise<void> {
    applyFullscreenNoBorder();
    GameAudioService.playMainTheme();
    PlayLimitOverlay.watchLimit();
    TapTapAntiAddictionService.initialize();
    const ground = this.node.addComponent(PaintedGround);
    this.buildMenu();
    this.layout();
    this.stopResizing = View.onResized(() => this.layout());
    // Hidden until playMenuEnter, so that the player does not watch the parts appear one by one.
    this.menuRoot.active = false;
    this.buttons.active = false;
    // Runs beside the loading of assets. If the list takes 6 seconds, the menu appears after 4
    // with the reading hint, and the buttons follow at 6. After 15 seconds they appear without the
    // list, and a late one still moves them.
    const slots = withDeadline(this.refreshSaveState(), MAX_WAIT_FOR_SLOTS_MS, () => {}).then(() =>
      this.showButtons(),
    );
    const pictures = STARTUP_PICTURES.map(path => Assets.loadFrame(path));
    await withDeadline(
      Promise.all([ground.ready, FontManager.ensureLoaded(), slots, ...pictures]),
      MAX_WAIT_MS,
      () => {},
    );
    // The scene may have been left during the wait, and its nodes must not be touched then.
    if (!this.isValid) return;
    if (!this.buttons.active) this.showHint(READING);
    this.playMenuEnter();
    this.scheduleOnce(() => void GameSaveService.foldDeltas(), SECONDS_UNTIL_FOLDING);
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
    // Answers a choice that is still open with null, so that onStartGameClick can end. The field
    // is unset if the menu is destroyed before it was built.
    this.modes?.finish(null);
  }

  // Shared with the slot panel

  /** An empty message brings back the warning that nothing can be saved, if there is one. */
  showHint(message: string): void {
    if (!this.isValid) return;
    // An empty message therefore clears the hint only when there is no storage warning.
    const shown = message || this.storageWarning;
    this.hintLabel.text = shown;
    // Compares the text, so the warning is red also when refreshSaveState passes it in as a
    // message.
    this.hintLabel.color = shown === this.storageWarning ? palette.cinnabar : palette.ink;
    this.savePanel.showHint(shown);
  }

  /** Runs the action unless another one is under way. */
  async runAlone(action: () => Promise<void>): Promise<void> {
    if (this.isBusy) return;
    // Set before the first await, so two taps in quick succession cannot both get through.
    this.isBusy = true;
    // The clouds load while the player chooses, not with the menu.
    TransitionManager.init();
    this.setMainButtonsInteractable(false);
    try {
      await action();
    } finally {
      // Released even when the action throws. The error itself goes on to the caller.
      this.isBusy = false;
      if (this.isValid) this.setMainButtonsInteractable(true);
    }
  }

  async readSlots(): Promise<void> {
    this.currentSlots = await GameSaveService.listSaveSlots();
    // The list decides whether Continue is shown, so the buttons are placed again after each
    // reading.
    if (this.isValid) this.layoutMainButtons();
  }

  async refreshSaveState(): Promise<void> {
    try {
      await this.readSlots();
      const notice = GameSaveService.consumeRecoveryNotice();
      const isUnreadable = this.currentSlots.some(slot => slot.error !== undefined);
      // One error shared by every slot is shown itself, as it explains more than the general text
      // about some unreadable saves.
      const trouble = isUnreadable
        ? (this.findCommonError() ?? '部分存档读取失败，已保留原文件，可在载入存档中查看。')
        : null;
      // Set before showHint, which needs it to choose the colour.
      this.storageWarning = GameSaveService.getStorageWarning() ?? '';
      // One text fits in the hint: the recovery notice goes first, then unreadable slots, then the
      // storage warning.
      const message = notice ?? trouble ?? this.storageWarning;
      if (message) this.showHint(message);
    } catch (error) {
      console.warn('[MainMenuController] 检查存档失败。', error);
      this.showHint('检查存档失败。');
    }
  }

  /** Whether the login gate lets the player in; if not, the hint shows why. */
  async ensureTapTapAccess(): Promise<boolean> {
    // Where no login is required, the hint stays as it is.
    if (!TapTapAntiAddictionService.isRequired()) return true;
    this.showHint('正在登录 TapTap 并进行实名认证…');
    const { allowed, message } = await TapTapAntiAddictionService.ensureAuthorized();
    if (!allowed) this.showHint(message || '登录或实名认证未完成，暂时无法进入游戏。');
    return allowed;
  }

  /** Loads a game and changes to the world map. A failure is shown in the hint. */
  async enterSavedGame(
    action: string,
    load: () => Promise<GameSave | null>,
  ): Promise<'entered' | 'missing' | 'failed'> {
    // Moved on before each step, so that the catch below can tell which one failed.
    let stage: keyof typeof FAILURES = 'gate';
    try {
      if (!(await this.ensureTapTapAccess())) return 'failed';
      stage = 'save';
      this.showHint(READING);
      const save = await load();
      // Leaves StartSetupData untouched and shows no text; the caller has to explain the missing
      // game.
      if (!save) return 'missing';
      // Filled before the portraits are listed and the scene changes, since neither step is handed
      // the save.
      StartSetupData.result = save.setup;
      StartSetupData.pendingSaveSlotId = save.slotId;
      stage = 'people';
      const options = { additionalSpritePaths: listPortraitPaths(), additionalSpriteStatus: '加载成员头像' };
      stage = 'scene';
      await changeScene(WORLD_SCENE, options);
      // A toast is used because the hint belongs to the menu, which has been left by now.
      const notice = GameSaveService.consumeRecoveryNotice();
      if (notice) ToastCenter.show(notice, true);
      return 'entered';
    } catch (error) {
      console.warn(`[MainMenuController] ${action}失败。`, error);
      this.showHint(GameSaveService.getLoadErrorMessage(error, FAILURES[stage]));
      return 'failed';
    }
  }

  // The four buttons

  private onContinueGameClick(): Promise<void> {
    return this.runAlone(async () => {
      // Passed as a function, so the game is read only after the login gate has let the player in.
      const load = () => GameSaveService.loadRecentSave({ syncTime: true });
      // After a failure the hint already shows the reason, so only a missing game needs more here.
      if ((await this.enterSavedGame('继续游戏', load)) !== 'missing') return;
      this.showHint('没有可继续的存档。');
      // The buttons no longer match the stored games, so the slots are read again.
      await this.refreshSaveState();
    });
  }

  private onStartGameClick(): Promise<void> {
    return this.runAlone(async () => {
      // Names the step under way, like the stage in enterSavedGame, and is changed before each new
      // one.
      let failure = '模式界面未能加载，请重试。';
      try {
        await this.prepareModes();
        const mode = await this.modes.choose();
        if (!mode) return;
        failure = '检查存档失败。';
        const slotId = await GameSaveService.getNextEmptySlotId();
        if (!slotId) {
          // The slots may be unreadable rather than full. If they share one error, that is the
          // true reason and is shown instead.
          this.showHint(this.findCommonError() ?? '存档已满，无法开始新游戏。请先在载入存档中删除一个存档。');
          return;
        }
        failure = FAILURES.gate;
        if (!(await this.ensureTapTapAccess())) return;
        // Comes after the gate, so a refused login leaves the earlier setup in place. Clearing
        // also removes the result of a game loaded before.
        StartSetupData.clear();
        StartSetupData.pendingGameMode = mode;
        StartSetupData.pendingSaveSlotId = slotId;
        failure = FAILURES.scene;
        await changeScene(STORY_SCENE);
      } catch (error) {
        console.warn('[MainMenuController] 开始新游戏失败。', error);
        this.showHint(GameSaveService.getLoadErrorMessage(error, failure));
      } finally {
        // Reached on every way out: going back, no free slot, a refusal, an error and success.
        // After a successful change the page may be gone, which hide allows for.
        this.modes.hide();
      }
    });
  }

  private async prepareModes(): Promise<void> {
    // Stays false while a painting is missing, so each new attempt tries to load it again.
    if (this.modes.isPrepared) return;
    this.showHint('正在加载模式界面…');
    await this.modes.prepare();
    this.showHint('');
  }

  private async onLoadGameClick(): Promise<void> {
    // Checks the lock but does not take it, so opening the list leaves the buttons usable.
    if (this.isBusy) return;
    try {
      await this.savePanel.show();
    } catch (error) {
      console.warn('[MainMenuController] 打开存档列表失败。', error);
      this.showHint(GameSaveService.getLoadErrorMessage(error, '存档列表读取失败，请重试。'));
    }
  }

  private onExitGameClick(): void {
    if (NativeApplication.quit) {
      NativeApplication.quit();
      return;
    }
    // Browsers close only windows that a page has opened itself.
    globalThis.close?.();
    // Reached only without a native quit, and seen if the browser has kept the window open.
    this.showHint('浏览器预览无法直接关闭游戏，请关闭当前预览页。');
  }

  // The screen

  private buildMenu(): void {
    this.menuRoot = this.node.addChild(new GameNode('MainMenuRoot'));
    this.content = this.menuRoot.addChild(new GameNode('MenuContent'));
    picture(this.content, LOGO_PATH, {
      name: 'GameLogo',
      y: 675,
      width: 700,
      height: 180,
      // Writes the title as text when the logo picture cannot be shown.
      fallback: drawing =>
        text(drawing.node, GAME_TITLE, { size: 110, bold: true, width: 680, color: palette.inkDeep }),
    });
    text(this.content, '一枚开山令，一座新宗门', { name: 'GameSubtitle', y: 545, style: 'label' });
    this.buttons = this.content.addChild(new GameNode('MenuButtons'));
    // The promise of an action is dropped here, so each action has to catch its own errors.
    const add = (name: string, caption: string, action: () => unknown) =>
      button(this.buttons, caption, () => void action(), {
        name,
        width: 430,
        height: 100,
        size: 33,
        kind: 'menu',
      });
    this.continueButton = add('ContinueGameButton', '继续游戏', () => this.onContinueGameClick());
    this.startButton = add('StartGameButton', '开始游戏', () => this.onStartGameClick());
    this.loadButton = add('LoadGameButton', '载入存档', () => this.onLoadGameClick());
    this.exitButton = add('ExitGameButton', '退出游戏', () => this.onExitGameClick());
    this.hintLabel = text(this.content, '', {
      name: 'MenuHint',
      width: 820,
      height: 72,
      size: 28,
      wrap: true,
      bold: true,
    });
    this.settingsButton = AudioSettingsPanelView.attachLauncher(this.menuRoot, 440, 1080, 108, this.menuRoot);
    this.modes = new ModeSelection(this.menuRoot);
    this.savePanel = new SaveSlotPanel(this);
    // No slots are known yet, so this gives the layout without Continue; readSlots corrects it
    // later.
    this.layoutMainButtons();
  }

  private layout(): void {
    const { visibleWidth, visibleHeight } = View;
    this.menuRoot.setSize(visibleWidth, visibleHeight);
    this.content.setScale(this.getContentScale());
    // Keeps the launcher 100 from the right edge and 120 from the top. In a window of 1080 by 2400
    // that is (440, 1080), since the origin is in the centre.
    this.settingsButton.setPosition(visibleWidth / 2 - 100, visibleHeight / 2 - 120);
    this.modes.layout();
  }

  private getContentScale(): number {
    // With a growth of 1.6 the limit is 1.35; if the page fits only at 1.2, the next line returns
    // 1.2.
    const largest = isWideWindow() ? Infinity : Math.min(getWindowGrowth(), LARGEST_SCALE_ON_TABLET);
    return Math.min(largest, getPageScale(CONTENT.width, CONTENT.height));
  }

  private layoutMainButtons(): void {
    // A damaged slot has an error but no save, so it does not bring up Continue.
    const hasSave = this.currentSlots.some(slot => slot.save);
    const places = hasSave ? PLACES.saved : PLACES.fresh;
    this.continueButton.node.active = hasSave;
    this.continueButton.node.y = -180;
    this.startButton.node.y = places.start;
    this.loadButton.node.y = places.load;
    this.exitButton.node.y = places.exit;
    this.hintLabel.node.y = places.hint;
  }

  private showButtons(): void {
    if (!this.isValid) return;
    this.buttons.active = true;
    // Clears nothing but the reading text; a notice or warning from refreshSaveState has to stay.
    if (this.hintLabel.text === READING) this.showHint('');
  }

  private setMainButtonsInteractable(enabled: boolean): void {
    for (const { node } of [this.continueButton, this.startButton, this.loadButton, this.exitButton]) {
      // This only dims the buttons. What stops a second action is the isBusy check.
      node.opacity = enabled ? 255 : 150;
    }
  }

  private playMenuEnter(): void {
    const { content, menuRoot } = this;
    const scale = this.getContentScale();
    menuRoot.active = true;
    menuRoot.opacity = 0;
    // Starts slightly smaller and grows to the computed scale, for instance from 1.182 to 1.2.
    content.setScale(scale * 0.985);
    tween(menuRoot).to(0.36, { opacity: 255 }, 'quadOut').start();
    tween(content).to(0.42, { scaleX: scale, scaleY: scale }, 'quadOut').start();
  }

  /** The error that all slots share, if any; for instance that the game is open in another window. */
  private findCommonError(): string | null {
    // A slot without an error adds undefined to the set. One healthy slot among failing ones thus
    // makes the size 2 and the result null, and an empty list gives size 0.
    const errors = new Set(this.currentSlots.map(slot => slot.error));
    const [error] = errors;
    return errors.size === 1 && error ? error : null;
  }
}

/** Throws when the change is refused, so that the player sees a message. */
async function changeScene(...to: Parameters<typeof TransitionManager.closeThenLoadScene>): Promise<void> {
  // A refusal resolves with false instead of rejecting; as an error it reaches the same catch as a
  // broken change.
  if (!(await TransitionManager.closeThenLoadScene(...to))) throw new Error(`the way to ${to[0]} is closed`);
}
