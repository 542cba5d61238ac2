import { Assets, Input, Label, SceneDirector } from '../engine';

const FONT_PATH = 'fonts/game_kai';
/** Characters that only typed names need. Every loaded font is a fallback for the game's own. */
const RARE_FONT_PATH = 'fonts/game_kai_rare';
const MAX_LOAD_ATTEMPTS = 3;
const RETRY_DELAYS_MS = [250, 750];

/** Loads the game's font once and applies it to every label, including those created before it arrived. */
export class FontManager {
  private static gameFont: FontFace | null = null;
  private static loadingPromise: Promise<FontFace | null> | null = null;
  private static runtimeGuardInstalled = false;
  private static readonly pendingLabels = new Set<Label>();

  static init(): void {
    this.installRuntimeGuard();
    void this.ensureLoaded();
    // No name is shown before the first tap, so the menu doesn't wait for these.
    const stop = Input.on('pressStart', () => {
      stop();
      void Assets.loadFont(RARE_FONT_PATH);
    });
  }

  /** Resolves with the font, or with null when all attempts have failed; never rejects. */
  static ensureLoaded(): Promise<FontFace | null> {
    if (this.gameFont) return Promise.resolve(this.gameFont);
    this.loadingPromise ??= this.loadFontWithRetry(1).then(font => {
      if (font) {
        this.gameFont = font;
        this.applyToPendingLabels();
        this.applyToCurrentScene();
      } else {
        this.loadingPromise = null;
        this.forgetDestroyedLabels();
      }
      return font;
    });
    return this.loadingPromise;
  }

  static apply(label: Label): void {
    if (this.gameFont) {
      label.font = this.gameFont.family;
      return;
    }
    this.pendingLabels.add(label);
    void this.ensureLoaded();
  }

  static installRuntimeGuard(): void {
    if (this.runtimeGuardInstalled) return;
    this.runtimeGuardInstalled = true;
    SceneDirector.onLaunched(() => this.onSceneLaunched());
  }

  static onSceneLaunched(): void {
    this.applyToCurrentScene();
  }

  static applyToPendingLabels(): void {
    for (const label of this.pendingLabels) {
      if (label.isValid && this.gameFont) label.font = this.gameFont.family;
    }
    this.pendingLabels.clear();
  }

  /** Without the font the queue would otherwise keep every label of the whole run. */
  private static forgetDestroyedLabels(): void {
    for (const label of this.pendingLabels) if (!label.isValid) this.pendingLabels.delete(label);
  }

  static applyToCurrentScene(): void {
    if (!this.gameFont || !SceneDirector.scene) return;
    for (const label of SceneDirector.scene.getComponentsInChildren(Label)) {
      if (label.isValid) label.font = this.gameFont.family;
    }
  }

  private static async loadFontWithRetry(attempt: number): Promise<FontFace | null> {
    let reason: unknown = '未返回字体';
    try {
      const font = await Assets.loadFont(FONT_PATH);
      if (font) return font;
    } catch (error) {
      reason = error;
    }
    if (attempt >= MAX_LOAD_ATTEMPTS) {
      console.error(`[FontManager] 游戏字体连续 ${attempt} 次加载失败: ${FONT_PATH}`, reason);
      return null;
    }
    const delay = RETRY_DELAYS_MS[Math.min(attempt - 1, 1)]!;
    console.warn(`[FontManager] 游戏字体第 ${attempt} 次加载失败，${delay}ms 后重试。`, reason);
    await new Promise(resolve => setTimeout(resolve, delay));
    return this.loadFontWithRetry(attempt + 1);
  }
}
