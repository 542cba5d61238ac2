/*
 * Shows who the sect is at the left of the top bar: its name, its rank in a seal, and a flag that
 * toggles the sect overview. Building the nodes leaves the rank empty; refresh fills in the texts
 * from the setup and the current save, and runs again whenever the sect advances.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { DEFAULT_SECT_NAME, getSetup } from '../../core/save/StartSetupData';
import { GameNode, type Label, type Sprite } from '../../engine';
import { SectAdvancementService } from '../../sect/SectAdvancementService';
import { getSectLevelDefinition } from '../../sect/SectLevelConfig';
import { getSectFlagPath } from '../../sect/screens/getSectFlagPath';
import { onTap, palette, picture, setPicture, shape, sinkWhilePressed, text } from '../../ui';
import { HudPart } from '../HudPart';
import { getColumnX, topBarText } from './topBarText';

const NAME_SIZE = 42;
const SMALLEST_NAME_SIZE = 24;
const FLAG_SIZE = { width: 229, height: 300 };
const TAP_GAP_MS = 300;
const SEAL = { y: 50, width: 160, height: 52 };

/** Names of up to three characters are written large; every further one makes the writing smaller. */
export function getSectNameSize(name: string): number {
  // Five characters give 42 - 4 * 2 = 34; from eight on the lower limit of 24 holds. Spreading
  // counts code points, so a rare character stored as a surrogate pair counts once.
  return Math.max(SMALLEST_NAME_SIZE, NAME_SIZE - 4 * (Math.max(3, [...name].length) - 3));
}

/** The sect's name, its rank, and the flag that opens the overview. */
export class SectIdentity extends HudPart {
  private name!: Label;
  private level!: Label;
  private flag!: Sprite;

  override create(): void {
    const bar = this.hub.topBar.node;
    this.name = topBarText(bar, { name: 'zongmenName', column: 0, y: 50, size: NAME_SIZE, lineHeight: 54 });
    this.level = this.stamp(bar);

    const button = bar.addChild(new GameNode('SectOverviewButton')).setPosition(-400, -35).setSize(240, 300);
    this.flag = picture(button, getSectFlagPath(getSetup()?.pursuit), {
      name: 'SectFlagArtwork',
      x: -26,
      ...FLAG_SIZE,
    });
    // The tap toggles, so a second one taken right after the first would undo it.
    onTap(button, () => this.hub.panels.toggle('sectOverview'), { gapMs: TAP_GAP_MS });
    sinkWhilePressed(button);
  }

  override bind(): void {
    this.watch(SectAdvancementService.onAdvanced(() => this.refresh()));
  }

  override refresh(): void {
    // A name of nothing but spaces is trimmed to an empty string, which || also replaces with the
    // default; ?? would let it through.
    const name = getSetup()?.sectName?.trim() || DEFAULT_SECT_NAME;
    this.name.fontSize = getSectNameSize(name);
    this.name.text = name;
    this.level.text = getSectLevelDefinition(getCurrentSave()?.sect?.level).title;
    setPicture(this.flag, getSectFlagPath(getSetup()?.pursuit), FLAG_SIZE);
  }

  /** The sect's rank, drawn as a seal. */
  private stamp(bar: GameNode): Label {
    const { width, height, y } = SEAL;
    // The seal is drawn from -80 to 80 around x, so adding half its width puts its left edge on
    // the column.
    const x = getColumnX(1) + width / 2;
    shape(
      bar,
      drawing =>
        drawing
          .roundRect(-width / 2, -height / 2, width, height, 7)
          .fill(palette.cinnabar, 0.07)
          .stroke(palette.cinnabar, 3, 0.85),
      x,
      y,
      'SectSeal',
    );
    return text(bar, '', {
      name: 'zongmenLv',
      x,
      y,
      width: width - 20,
      style: 'label',

      color: palette.cinnabar,
    });
  }
}
