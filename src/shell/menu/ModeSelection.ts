/*
 * Shows the page on which the player picks a game mode, in a tall or a wide version. After prepare
 * has loaded the paintings, choose builds the page and returns a promise that a tap, Escape or
 * finish resolves; hide then fades the page out. The painting is cut into a content part, scaled
 * to fit, and edge strips, stretched over the rest of the window. Without a painting the same
 * places are filled with drawn pieces. A change between tall and wide rebuilds the page but keeps
 * the pending choice.
 */
import type { GameMode } from '../../core/save/StartSetupData';
import { Assets, BlockInput, type Frame, GameNode, Graphics, Sprite, tween, View } from '../../engine';
import { isWideWindow, onEscape, onTap, palette, plate, shape, text } from '../../ui';
import { FontManager } from '../../ui/FontManager';
import { type ModePage, modeSelection, modeSelectionWide } from '../../ui/places/modeSelection';

/**
 * Measured in page units from the top left corner, with y running down; put converts it for nodes.
 */
type Place = readonly [x: number, y: number, width: number, height: number];
type CutName = keyof ModePage['cuts'];

/**
 * Both versions are loaded in advance, so a resized window can switch without waiting.
 */
const PAGES = [modeSelection, modeSelectionWide];
const GROUND = 0x312f27;
const COLORS: Record<GameMode, number> = { relaxed: 0x48624e, challenge: 0x8a4230 };

const INTRODUCTIONS: Readonly<Record<GameMode, { tagline: string; description: string }>> = {
  relaxed: {
    tagline: '闲看云起 · 静养仙门',
    description: '择一处青山，育几代门人。\n炼丹授业，静候宗门渐兴。',
  },
  challenge: {
    tagline: '群宗环伺 · 旧怨日深',
    description: '仙途纷争难避，\n欲守一方山门，\n须有迎战群雄的底气。',
  },
};

const choosePage = () => (isWideWindow() ? modeSelectionWide : modeSelection);

/** The first page of a new game: the choice of game mode. */
export class ModeSelection {
  /**
   * Holds null for a painting that could not be loaded; the page is then drawn instead.
   */
  private readonly arts = new Map<ModePage, Frame | null>();
  private page = choosePage();
  private root: GameNode | null = null;
  private picture: GameNode | null = null;
  /**
   * The edge strips by name. Empty when the page is drawn, so layout has nothing to stretch.
   */
  private margins: Partial<Record<CutName, GameNode>> = {};
  /**
   * Resolves the promise of choose; null when no choice is pending.
   */
  private answer: ((mode: GameMode | null) => void) | null = null;

  constructor(private readonly parent: GameNode) {}

  get isPrepared(): boolean {
    // A null entry counts as not prepared, so a failed painting is asked for again next time.
    return PAGES.every(page => this.arts.get(page));
  }

  async prepare(): Promise<void> {
    const load = async (page: ModePage) => this.arts.set(page, await Assets.loadFrame(page.picture));
    await Promise.all([...PAGES.map(load), FontManager.ensureLoaded()]);
  }

  private get art(): Frame | null {
    return this.arts.get(this.page) ?? null;
  }

  /** Resolves with the tapped mode, or with null when the player goes back. */
  choose(): Promise<GameMode | null> {
    // The menu may have been destroyed while the paintings loaded. Null ends the caller as if the
    // player had gone back.
    if (!this.parent.isValid) return Promise.resolve(null);
    this.root?.destroy();
    const root = this.build();
    root.opacity = 0;
    tween(root).to(0.24, { opacity: 255 }, 'quadOut').start();
    return new Promise(resolve => {
      this.answer = resolve;
    });
  }

  /** Only the first call counts. The page stays visible until it is hidden, so that the transition can cover it. */
  finish(mode: GameMode | null): void {
    const { answer } = this;
    // Cleared before the call, so a second tap during the scene change finds no answer to give.
    this.answer = null;
    answer?.(mode);
  }

  hide(): void {
    const { root } = this;
    // Forgotten at once, so that layout leaves the fading page alone and a new choose can build
    // its own beside it.
    this.root = null;
    // The page may have been destroyed together with the menu.
    if (!root?.isValid) return;
    tween(root)
      .to(0.16, { opacity: 0 }, 'quadIn')
      .call(() => root.destroy())
      .start();
  }

  /** Centres the painted page and stretches its plain edges over the rest of the window. */
  layout(): void {
    if (!this.root?.isValid || !this.picture) return;
    // Build calls layout again, but the page then matches the window, so this happens once. The
    // answer is not touched, and the new buttons resolve the same promise.
    if (this.page !== choosePage()) {
      this.root.destroy();
      this.build();
      return;
    }
    const { visibleWidth: width, visibleHeight: height } = View;
    const [pageWidth, pageHeight] = this.page.size;
    // Fits the whole page into the window. A page of 1000 by 2000 in a window of 1500 by 2000 gets
    // scale 1, which leaves a strip of 250 on each side.
    const scale = Math.min(width / pageWidth, height / pageHeight);
    this.root.setSize(width, height);
    this.root.getComponent(Graphics)!.cover(width, height, this.art ? GROUND : palette.paperShade);
    this.picture.setScale(scale);

    const [, bodyY, , bodyHeight] = this.page.cuts.ModeSelectionContent;
    // Cuts count y down from the top, nodes count it up from the centre, hence the subtraction
    // from half the height.
    const top = (pageHeight / 2 - bodyY) * scale;
    const bottom = top - bodyHeight * scale;
    const side = (pageWidth / 2) * scale;
    const stretch = (name: CutName, left: number, right: number, from: number, to: number) => {
      const node = this.margins[name];
      if (!node) return;
      // Hides a strip that has practically no room, as when the page fills the window in that
      // direction.
      node.active = right - left > 0.5 && to - from > 0.5;
      // One unit larger all round, so that no seam shows.
      node.setPosition((left + right) / 2, (from + to) / 2).setSize(right - left + 1, to - from + 1);
    };
    // The top and bottom strips take the full width, and the side strips only the height between
    // them, so the corners are covered once.
    stretch('ModeBackdropTop', -width / 2, width / 2, top, height / 2);
    stretch('ModeBackdropBottom', -width / 2, width / 2, -height / 2, bottom);
    stretch('ModeBackdropLeft', -width / 2, -side, bottom, top);
    stretch('ModeBackdropRight', side, width / 2, bottom, top);
  }

  private build(): GameNode {
    // Has to come first: the art, cuts, texts and buttons below are all read from the current
    // page.
    this.page = choosePage();
    const { art } = this;
    const root = this.parent.addChild(new GameNode('GameModeSelection'));
    this.root = root;
    // Keeps taps beside the buttons from reaching the menu behind the page.
    root.addComponent(BlockInput);
    onEscape(root, () => this.finish(null));
    root.addComponent(Graphics);
    // The old strips belonged to a destroyed root and must not be stretched again.
    this.margins = {};
    this.picture = new GameNode('ModeSelectionArtwork').setSize(...this.page.size);
    if (art) this.cutPage(art, root, this.picture);
    else this.drawPage(this.picture);
    root.addChild(this.picture);

    const { texts, buttons } = this.page;
    this.writeIntroduction('relaxed', texts.relaxedTagline, texts.relaxedText);
    this.writeIntroduction('challenge', texts.challengeTagline, texts.challengeText);
    this.addButton('RelaxedMode', '踏入此途', buttons.relaxed, 'relaxed');
    this.addButton('ChallengeMode', '踏入此途', buttons.challenge, 'challenge');
    this.addButton('ReturnToMainMenu', '返回', buttons.return, null);
    this.layout();
    return root;
  }

  private cutPage(art: Frame, root: GameNode, picture: GameNode): void {
    const { size, cuts } = this.page;
    // The painting may have another resolution than the page. If it is 2000 wide for a page of
    // 1000, a cut at x 100 with width 50 is taken from 200 to 300.
    const [zoomX, zoomY] = [art.width / size[0], art.height / size[1]];
    for (const [name, place] of Object.entries(cuts) as [CutName, Place][]) {
      const [x, y, width, height] = place;
      const isContent = name === 'ModeSelectionContent';
      // The content goes under the scaled picture node. The strips go directly under the root,
      // because layout sizes them in window units.
      const node = (isContent ? picture : root).addChild(new GameNode(name));
      node.addComponent(Sprite).frame = art.cut(x * zoomX, y * zoomY, width * zoomX, height * zoomY);
      if (isContent) this.put(node, place);
      else this.margins[name] = node;
    }
  }

  /** Builds the page from kit pieces while its painting is missing. */
  private drawPage(picture: GameNode): void {
    const { size, titleY, cards, buttons } = this.page;
    text(picture, '仙途抉择', { y: size[1] / 2 - titleY, size: 96, bold: true });
    const card = (mode: GameMode, caption: string) => {
      const { node } = plate(picture, 'section', cards[mode][2], cards[mode][3]);
      this.put(node, cards[mode]);
      // Centres the caption over the button of its mode, not over the card. A button at x 100 with
      // width 300 on a page of 1000 gives 100 + 150 - 500 = -250.
      const x = buttons[mode][0] + buttons[mode][2] / 2 - size[0] / 2;
      // 92 units below the upper edge of the card.
      const y = size[1] / 2 - cards[mode][1] - 92;
      text(picture, caption, { x, y, size: 64, color: COLORS[mode], bold: true });
    };
    card('relaxed', '养老模式');
    card('challenge', '挑战模式');
  }

  private writeIntroduction(mode: GameMode, taglinePlace: Place, textPlace: Place): void {
    const { tagline, description } = INTRODUCTIONS[mode];
    const picture = this.picture!;
    const line = text(picture, tagline, {
      width: taglinePlace[2],
      height: taglinePlace[3],
      style: 'label',
      color: COLORS[mode],
    });
    this.put(line.node, taglinePlace);
    const [x, , width, height] = textPlace;
    const words = text(picture, description, {
      width,
      height,
      style: 'detail',
      lineHeight: 39,
      wrap: true,
      align: 'left',
      verticalAlign: 'top',
    });
    // Put sets x to the centre of the place; this left-aligned text needs its left edge instead.
    // For x 100 on a page of 1000 that is -400.
    this.put(words.node, textPlace).x = x - this.page.size[0] / 2;
  }

  /** The button is part of the painting; this adds only its tap area and pressed shade. */
  private addButton(name: string, caption: string, place: Place, mode: GameMode | null): void {
    const [, , width, height] = place;
    const node = this.put(this.picture!.addChild(new GameNode(name)), place);
    // Without a painting there is no button to see, so a plate and a caption are drawn.
    if (!this.art) {
      plate(node, 'dark', width, height);
      text(node, caption, { size: 40, bold: true, color: palette.parchment });
    }
    const shade = shape(node, drawing =>
      drawing.roundRect(-width / 2, -height / 2, width, height, 14).fill(palette.black, 0.18),
    );
    const showShade = (isPressed: boolean) => () => {
      shade.node.active = isPressed;
    };
    shade.node.active = false;
    node.on('pressStart', showShade(true));
    node.on('pressEnd', showShade(false));
    // A press that is cancelled never ends normally, and the shade would stay without this.
    node.on('pressCancel', showShade(false));
    // The return button passes null, which choose reports as going back.
    onTap(node, () => this.finish(mode));
  }

  /** Converts from picture coordinates (origin top left) to node coordinates (origin in the centre). */
  private put(node: GameNode, [x, y, width, height]: Place): GameNode {
    const [pageWidth, pageHeight] = this.page.size;
    // On a page of 1000 by 2000, a place at (100, 200) sized 300 by 400 gets x = 100 + 150 - 500 =
    // -250 and y = 1000 - 200 - 200 = 600.
    return node
      .setPosition(x + width / 2 - pageWidth / 2, pageHeight / 2 - y - height / 2)
      .setSize(width, height);
  }
}
