import { Assets, type Frame, GameNode, type Label, Sprite } from '../../engine';
import { palette, shape, text } from '../../ui';
import type { StartStoryPage } from './StartStoryPages';

const WIDTH = 900;
const HEIGHT = 675;
/** Where the painted stone is left blank for the name of the sect. */
const STONE = { x: -8, y: -66, width: 100, height: 300, size: 76, lineHeight: 80 };
const STONE_RED = 0x8e2a1e;

/** The picture above the text. All pictures are preloaded, so that no page turn has to wait. */
export class StoryIllustration {
  readonly node: GameNode;
  private readonly sprite: Sprite;
  private readonly carving: Label;
  private readonly placeholder: GameNode;
  private readonly brief: Label;
  private readonly loads = new Map<string, Promise<Frame | null>>();
  private currentIllustrationPath = '';

  constructor(parent: GameNode) {
    this.node = parent.addChild(new GameNode('StoryIllustration')).setSize(WIDTH, HEIGHT);
    this.sprite = this.node.addChild(new GameNode('Picture')).setSize(WIDTH, HEIGHT).addComponent(Sprite);
    this.carving = text(this.node, '', { ...STONE, bold: true, color: STONE_RED, name: 'CarvedName' });
    this.placeholder = this.node.addChild(new GameNode('Placeholder'));
    shape(this.placeholder, drawing =>
      drawing
        .roundRect(-WIDTH / 2, -HEIGHT / 2, WIDTH, HEIGHT, 22)
        .fill(palette.paperShade)
        .stroke(palette.gold, 3)
        .moveTo(-WIDTH / 2 + 40, HEIGHT / 2 - 40)
        .lineTo(WIDTH / 2 - 40, HEIGHT / 2 - 40)
        .stroke(palette.gold, 1),
    );
    this.brief = text(this.placeholder, '', {
      style: 'heading',
      bold: false,
      width: WIDTH - 160,
      wrap: true,
      color: palette.inkSoft,
      name: 'IllustrationBrief',
    });
  }

  /** Resolves when every picture has loaded or failed. */
  async preloadStoryIllustrations(pages: readonly StartStoryPage[]): Promise<void> {
    await Promise.all(pages.map(page => this.load(this.pathOf(page))));
  }

  /** Does nothing when the previous page had the same picture. */
  async refreshIllustration(page: StartStoryPage): Promise<void> {
    const path = this.pathOf(page);
    if (path === this.currentIllustrationPath) return;
    this.currentIllustrationPath = path;
    this.brief.text = `插图占位\n${page.imagePrompt}`;
    this.showFrame(Assets.getFrame(path));
    const frame = await this.load(path);
    if (this.node.isValid && path === this.currentIllustrationPath) this.showFrame(frame);
  }

  /** Writes on the stone in the picture, from top to bottom. */
  carve(name: string): void {
    this.carving.text = [...name].join('\n');
  }

  private showFrame(frame: Frame | null): void {
    this.sprite.frame = frame;
    this.placeholder.active = frame === null;
  }

  /** A failed picture is not requested again during the story. */
  private load(path: string): Promise<Frame | null> {
    const load = this.loads.get(path) ?? Assets.loadFrame(path);
    this.loads.set(path, load);
    return load;
  }

  private pathOf(page: StartStoryPage): string {
    return `textures/start/story/${page.imageKey}`;
  }
}
