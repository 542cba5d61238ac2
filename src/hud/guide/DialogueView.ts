import { Assets, BlockInput, GameNode, type Graphics, Input, tween, View } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getPortraitPath } from '../../members/generation/DisciplePortraits';
import { breakAtPauses } from '../../shell/story/breakAtPauses';
import {
  audibleTaps,
  backdrop,
  findAnchorX,
  getHubScale,
  palette,
  picture,
  plate,
  shape,
  text,
} from '../../ui';
import { fitNodeToVisibleSize } from '../../ui/ScreenAdapter';
import type { GuideDialogueLine, GuideSpeaker } from '../services/GuideDialogueLine';
import type { GuideView } from './GuideView';
import { Spotlight } from './Spotlight';

/** Lighter than a spotlight's, since the speakers talk about what lies behind them. */
const DIM = { plain: 0.24, withHighlight: 0.46 };
/** Ink that deepens towards the window's lower edge, hiding the bottom bar behind the panel. */
const SHADE = { height: 900, steps: 150, darkest: 0.94 };
const PANEL = { width: 1020, height: 330, margin: 30 };
/** The gap between the panel and the window's lower edge. */
const LIFT = 64;
const WORDS = { width: 900, height: 190, y: 2, size: 40, lineHeight: 62 };
const OBJECTIVE = { width: 900, height: 104, y: -36, size: 36, lineHeight: 50 };
const PORTRAIT = { size: 460, x: -290, sink: 8, moon: 176 };
const PLATE = { height: 84, padding: 44, gap: 18 };
/** The tap that brought the dialogue up must not also dismiss its first line. */
const GUARD_SECONDS = 0.3;

export interface Dialogue {
  readonly lines: readonly GuideDialogueLine[];
  getSpeakerMember(speaker: GuideSpeaker): DiscipleRecord | null;
  /** A node that stays lit while the dialogue runs. */
  findHighlight?(): GameNode | null;
  finish(): void;
}

/** A conversation over the dimmed screen: the speaker stands on a paper panel, and a tap anywhere goes on. */
export class DialogueView implements GuideView {
  private readonly spotlight: Spotlight;
  private readonly shade: GameNode;
  private readonly blocker: GameNode;
  /** Its origin is the middle of the panel. */
  private readonly stage: GameNode;
  private readonly portrait: GameNode;
  private readonly identity: GameNode;
  private readonly words: GameNode;
  private readonly continueHint: GameNode;
  private lineIndex = 0;
  private seconds = 0;

  constructor(
    parent: GameNode,
    private readonly dialogue: Dialogue,
  ) {
    this.spotlight = new Spotlight(parent, dialogue.findHighlight?.() ? DIM.withHighlight : DIM.plain);
    this.shade = shape(parent, drawShade, 0, 0, 'DialogueShade').node;
    this.blocker = parent.addChild(new GameNode('DialogueBlocker'));
    this.blocker.addComponent(BlockInput);
    Input.addControl(this.blocker);
    // As a backdrop it takes Escape too, which would otherwise close the panel that is being talked about.
    backdrop(this.blocker, () => this.advance());
    this.stage = this.blocker.addChild(new GameNode('DialoguePanel'));
    this.portrait = this.stage.addChild(new GameNode('SpeakerPortrait'));
    plate(this.stage, 'dialogue', PANEL.width, PANEL.height);
    this.identity = this.stage.addChild(new GameNode('SpeakerIdentity'));
    this.words = this.stage.addChild(new GameNode('DialogueWords'));
    this.continueHint = this.stage.addChild(new GameNode('DialogueFooter'));
    for (const line of dialogue.lines) {
      const path = this.getPortraitPath(line);
      if (path) void Assets.loadFrame(path);
    }
    if (dialogue.lines.length > 0) this.showLine();
  }

  update(deltaSeconds: number): void {
    if (this.lineIndex >= this.dialogue.lines.length) this.dialogue.finish();
    this.seconds += deltaSeconds;
    const node = this.dialogue.findHighlight?.();
    this.spotlight.follow(node ? { node, margin: 12 } : null, deltaSeconds);
    if (this.blocker.width !== View.visibleWidth || this.blocker.height !== View.visibleHeight) this.layout();
    this.continueHint.opacity = 215 + 40 * Math.cos(this.seconds * 4);
  }

  /** In a wide window an open panel stands off centre, and the dialogue goes with it. */
  private layout(): void {
    fitNodeToVisibleSize(this.blocker);
    const scale = Math.min(getHubScale(), View.visibleWidth / (PANEL.width + 2 * PANEL.margin));
    this.shade.setScale(View.visibleWidth, scale).setPosition(0, -View.visibleHeight / 2);
    const reach = Math.max(0, (View.visibleWidth - PANEL.width * scale) / 2 - PANEL.margin);
    const x = Math.min(reach, findAnchorX());
    this.stage.setScale(scale).setPosition(x, (LIFT + PANEL.height / 2) * scale - View.visibleHeight / 2);
  }

  private advance(): void {
    if (this.seconds < GUARD_SECONDS) return;
    audibleTaps.notify(this.blocker);
    if (++this.lineIndex < this.dialogue.lines.length) this.showLine();
  }

  private getPortraitPath({ speaker }: GuideDialogueLine): string | null {
    const member = this.dialogue.getSpeakerMember(speaker);
    return member && getPortraitPath(member);
  }

  private showLine(): void {
    const { lines } = this.dialogue;
    const line = lines[this.lineIndex];
    if (line.speakerName !== lines[this.lineIndex - 1]?.speakerName) this.showSpeaker(line);

    this.words.destroyChildren();
    slideIn(writeWords(this.words, line), 0, -10);

    this.continueHint.destroyChildren();
    text(this.continueHint, `${this.lineIndex + 1}/${lines.length}\u3000点击继续 ›`, {
      name: 'ContinueHint',
      style: 'label',
      color: palette.accent,
      align: 'right',
      x: WORDS.width / 2,
      y: 48 - PANEL.height / 2,
    });
  }

  private showSpeaker(line: GuideDialogueLine): void {
    const path = this.getPortraitPath(line);
    this.portrait.destroyChildren();
    if (path) slideIn(speakerPortrait(this.portrait, path), -28, 0);

    this.identity.destroyChildren();
    const namePlate = speakerPlate(this.identity, line.speakerName);
    const left = path ? PORTRAIT.x + PORTRAIT.moon + 16 : -WORDS.width / 2 - 16;
    namePlate.setPosition(line.speaker === 'narrator' ? 0 : left + namePlate.width / 2, PANEL.height / 2);
  }
}

/** One unit wide, to be stretched over the window. */
function drawShade(drawing: Graphics): void {
  const { height, steps, darkest } = SHADE;
  for (let step = 0; step < steps; step++) {
    const strength = Math.cos((Math.PI * step) / steps / 2) ** 2;
    drawing.rect(-0.5, (step * height) / steps, 1, height / steps).fill(palette.inkDeep, darkest * strength);
  }
}

function slideIn(node: GameNode, fromX: number, fromY: number): void {
  const { x, y } = node;
  node.setPosition(x + fromX, y + fromY).opacity = 0;
  tween(node).to(0.24, { x, y, opacity: 255 }, 'quadOut').start();
}

/** Narration is centred, and a chapter's name in brackets at its start becomes a heading. */
function writeWords(parent: GameNode, line: GuideDialogueLine): GameNode {
  const node = parent.addChild(new GameNode('Line'));
  const [, chapter, words = line.text] = /^【(.+?)】(.*)$/s.exec(line.text) ?? [];
  if (chapter) {
    text(node, chapter, { name: 'ChapterName', size: 56, bold: true, color: palette.cinnabar, y: 62 });
  }
  const style = chapter ? OBJECTIVE : WORDS;
  const isNarration = line.speaker === 'narrator';
  text(node, breakAtPauses(words, style.size, style.width), {
    ...style,
    name: 'DialogueText',
    x: isNarration ? 0 : -style.width / 2,
    align: isNarration ? 'center' : 'left',
    color: palette.inkDeep,
    wrap: true,
  });
  return node;
}

/** The bust rises from behind the panel. A moon behind the head sets dark hair off against the dimmed screen. */
function speakerPortrait(parent: GameNode, path: string): GameNode {
  const { size, x, sink, moon } = PORTRAIT;
  const node = parent.addChild(new GameNode('Speaker')).setPosition(x, (PANEL.height + size) / 2 - sink);
  const disc = shape(
    node,
    drawing =>
      drawing
        .circle(0, 0, moon)
        .fill(palette.paperShade)
        .stroke(palette.gold, 4)
        .circle(0, 0, moon + 12)
        .stroke(palette.goldBright, 2, 0.7),
    0,
    12,
  );
  picture(node, path, { width: size, height: size, onMissing: () => disc.node.destroy() });
  return node;
}

/** A plaque with the name and, after the "·" of a member's label, the title. */
function speakerPlate(parent: GameNode, speakerName: string): GameNode {
  const [name, ...titles] = speakerName.split(/\s*·\s*/).filter(Boolean);
  const node = parent.addChild(new GameNode('SpeakerPlate'));
  const labels = [
    text(node, name ?? '', { name: 'SpeakerName', style: 'heading', color: palette.paper }).node,
  ];
  if (titles.length > 0) {
    labels.push(
      text(node, titles.join(' · '), { name: 'SpeakerTitle', style: 'body', color: palette.goldBright }).node,
    );
  }
  const width = labels.reduce((sum, label) => sum + label.width + PLATE.gap, -PLATE.gap);
  let left = -width / 2;
  for (const label of labels) {
    label.x = left + label.width / 2;
    left += label.width + PLATE.gap;
  }
  node.setSize(width + 2 * PLATE.padding, PLATE.height);
  plate(node, 'dark', node.width, node.height).node.setSiblingIndex(0);
  return node;
}
