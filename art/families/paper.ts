/*
 * Draws the paper surfaces behind the interface: cards, dialogs, a hanging scroll and a talent
 * card. Cards are one plate with a few settings changed, while dialogs go through paperPanel,
 * which lays paper, title band and frame over a plate. The Draw functions here fill the whole
 * picture; paperPanel is exported and takes any box.
 */
import type { Draw } from '../families';
import { rows } from '../ink/brush';
import { css, darker, gold, lighter, paper, type Rgb, wood } from '../ink/palette';
import {
  type Box,
  cloudCurl,
  fretCorners,
  inset,
  type PlateStyle,
  paperPlate,
  plate,
  titleBand,
  tracePlate,
} from '../ink/plate';
import { agedPaper, grain } from '../ink/texture';

const whole = ({ width, height }: { width: number; height: number }): Box => ({ x: 0, y: 0, width, height });

/**
 * The given style is spread last, so it overrides both the paper defaults and the grain.
 */
const card =
  (style: Partial<PlateStyle>): Draw =>
  (ctx, picture) =>
    plate(ctx, whole(picture), { ...paperPlate, grain: 0.18, ...style });

interface PanelStyle {
  /** Vertical centre and height of the dark title band. */
  band: number;
  /**
   * With a band at 59 and a height of 92, the band runs from 13 to 105 below the top of the box.
   */
  bandHeight: number;
  corner?: number;
}

/** A whole dialog: aged paper in a bronze rim, a dark band for the title, frets in the lower corners. */
export function paperPanel(
  ctx: Parameters<Draw>[0],
  box: Box,
  { band, bandHeight, corner = 18 }: PanelStyle,
): void {
  // The plate supplies just the rim and base here. Its line, grain and shade are switched off
  // because the aged paper covers the inside.
  plate(ctx, box, { ...paperPlate, rimWidth: 6, corner, line: undefined, grain: 0, shade: 0 });
  const ground = inset(box, 8);
  ctx.save();
  // Clipping to the plate's own outline keeps the square paper and band from sticking out at the
  // shaped corners.
  tracePlate(ctx, ground, corner);
  ctx.clip();
  agedPaper(ctx, ground);
  const top = box.y + band - bandHeight / 2;
  titleBand(ctx, { x: ground.x, y: top, width: ground.width, height: bandHeight });
  // A band that starts below the paper's top edge leaves a strip above it, in the popup from 8 to
  // 13. It is filled dark, one pixel too tall so that no seam shows.
  if (top > ground.y) {
    ctx.fillStyle = css([52, 40, 34]);
    ctx.fillRect(ground.x, ground.y, ground.width, top - ground.y + 1);
  }
  ctx.restore();
  // The area left under the band; the frame and the frets keep 12 pixels away from its edges.
  const line = { ...ground, y: top + bandHeight, height: ground.y + ground.height - top - bandHeight };
  ctx.strokeStyle = css(gold, 0.55);
  ctx.lineWidth = 1.6;
  const frame = inset(line, 12);
  ctx.strokeRect(frame.x, frame.y, frame.width, frame.height);
  // Small enough to stay clear of the panel's content.
  fretCorners(ctx, frame, 17, gold, 1.6, 0.7);
}

/** An open scroll between two turned rollers. */
const hangingScroll: Draw = (ctx, { width, height }) => {
  const silk = { x: 30, y: 14, width: width - 60, height: height - 28 };
  const sheet = { x: silk.x + 30, y: silk.y + 11, width: silk.width - 60, height: silk.height - 22 };
  // Painted from the outside in. The negative inset enlarges the first box by 1.4, which leaves a
  // thin dark edge round the silk.
  for (const [{ x, y, width: w, height: h }, color] of [
    [inset(silk, -1.4), darker(wood, 0.3)],
    [silk, [186, 162, 120]],
    [sheet, paper],
  ] as [Box, Rgb][]) {
    ctx.fillStyle = css(color);
    ctx.fillRect(x, y, w, h);
  }
  ctx.strokeStyle = css(gold, 0.9);
  ctx.lineWidth = 1.4;
  const line = inset(sheet, 3);
  ctx.strokeRect(line.x, line.y, line.width, line.height);
  // The rollers reach 12 pixels to either side, from 12 to 36 on the left, and so cover the silk's
  // end at 30.
  for (const x of [24, width - 24]) {
    // A round rod with a highlight along it.
    const rod = (half: number, top: number, bottom: number, color: Rgb) => {
      const light = ctx.createLinearGradient(x - half, 0, x + half, 0);
      for (const [at, tone] of [
        [0, darker(color, 0.25)],
        [0.3, lighter(color, 0.35)],
        [0.55, color],
        [1, darker(color, 0.55)],
      ] as const)
        light.addColorStop(at, css(tone));
      ctx.beginPath();
      ctx.roundRect(x - half, top, half * 2, bottom - top, 3);
      ctx.fillStyle = light;
      ctx.fill();
      ctx.strokeStyle = css(darker(wood, 0.7));
      ctx.lineWidth = 1.6;
      ctx.stroke();
    };
    // The thin rod is 9 pixels longer at both ends, so it shows as knobs beyond the roller. The
    // gold rings are slightly wider than the roller and go on last.
    rod(8, 3, height - 3, [168, 126, 80]);
    rod(12, 12, height - 12, wood);
    for (const y of [18, height - 23]) rod(12.4, y, y + 5, gold);
  }
  grain(ctx, 0.3);
};

/**
 * The band's centre moves with the height: at 1600 it lies at 59.2, close to the popup's fixed 59.
 */
const panelCommon: Draw = (ctx, picture) =>
  paperPanel(ctx, whole(picture), { band: picture.height * 0.037, bandHeight: 92 });
const popup: Draw = (ctx, picture) => paperPanel(ctx, whole(picture), { band: 59, bandHeight: 92 });

/** Near white, with only clouds and a line, because the game tints it in the grade's colour. */
const talentCard: Draw = (ctx, picture) => {
  const tone: Rgb = [226, 226, 222];
  plate(ctx, whole(picture), {
    fill: [250, 250, 247],
    rim: [206, 206, 202],
    line: tone,
    corner: 8,
    rimWidth: 3,
    lineGap: 3,
    grain: 0.2,
    shade: 0.1,
  });
  // Clouds alternate between two columns and are mirrored in turn. Their places are fixed and do
  // not follow the card's size.
  for (const [x, y, flip] of rows('30,34,1 50,96,-1 28,162,1 50,226,-1'))
    cloudCurl(ctx, x, y, 17, [214, 214, 210], 1.6, flip);
};

export const draw: Record<string, Draw> = {
  juanzhou: hangingScroll,
  panel1: card({ corner: -8, rimWidth: 3, lineGap: 4, shade: 0.02 }),
  panel_common: panelCommon,
  popup_bg: popup,
  section_panel: card({ fill: [248, 242, 226], corner: 8, rimWidth: 2, lineGap: 3, shade: 0.02 }),
  talent_none: talentCard,
  textBox: card({ fill: [249, 243, 226], corner: 10, rimWidth: 3, lineGap: 4 }),
  world_team_member_detail_drawer_v1: card({ fill: [244, 236, 214], corner: -8, rimWidth: 2, lineGap: 4 }),
};
