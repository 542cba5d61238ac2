/*
 * Draws the band at the top of the panel: a vertical banner on either side, and between them the
 * edition, the organiser and a strip of three stages. It reads the invitation afresh on each call
 * and keeps nothing, so progress shows only when the panel builds it again.
 */
import type { GameNode } from '../../../engine';
import { column, grow, palette, row, text, wash } from '../../../ui';
import { getOrganizerText } from '../forces';
import { hasArrived, isPlaybackFinished, type KunlunInvitation } from '../KunlunRules';
import { KUNLUN_THEMES } from '../KunlunTable';
import { KunlunTournamentService } from '../KunlunTournamentService';
import { KUNLUN_THEME_ART } from './KunlunThemeArt';

/**
 * Shared by the panel's fixed slot, the middle column and the banners, which therefore end on the
 * same line.
 */
export const HEADER_HEIGHT = 176;
/**
 * The order matters: `stageStrip` compares each index with the stage reached.
 */
const STAGES = ['报名备战', '大比进程', '本届结果'];

/** A dark strip with one character to a line. */
export function verticalBanner(parent: GameNode, words: string): void {
  const style = {
    width: 56,
    height: HEADER_HEIGHT,
    justify: 'center',
    background: wash(palette.jadeDeep, 1),
  } as const;
  // Spreading splits the string by code point, so a character stored as a surrogate pair stays
  // whole.
  column(
    parent,
    style,
    [...words].map(word => slot => text(slot, word, { style: 'detail', color: palette.parchment })),
  );
}

function stageStrip(parent: GameNode, state: KunlunInvitation): void {
  // Adds two flags into an index: neither gives 0, arrival alone 1, and arrival with finished
  // playback 2.
  const current = Number(hasArrived(state)) + Number(isPlaybackFinished(state));
  const stage = (name: string, index: number) =>
    grow(slot => {
      const isCurrent = index === current;
      const background = isCurrent ? wash(palette.jadeDeep, 1) : wash(palette.gold, 0.18);
      const color = isCurrent ? palette.parchment : palette.inkSoft;
      column(
        slot,
        { name: isCurrent ? 'CurrentStage' : 'Stage', height: 60, justify: 'center', background },
        [slot => text(slot, `${index + 1}　${name}`, { style: 'detail', bold: isCurrent, color })],
      );
    });
  row(parent, { gap: 8 }, STAGES.map(stage));
}

/** The mottos, the edition, its organiser and how far the sect has come. */
export function buildHeader(parent: GameNode, state: KunlunInvitation): void {
  // Adds to the parent without emptying it, so the slot must be cleared before a second call.
  const division = KunlunTournamentService.getDivisionName(state.divisionLevel);
  row(parent, { gap: 20 }, [
    slot => verticalBanner(slot, KUNLUN_THEME_ART[state.kind].banner),
    grow(slot =>
      column(slot, { height: HEADER_HEIGHT, justify: 'between' }, [
        slot =>
          text(slot, `第${state.edition}届 · ${KUNLUN_THEMES[state.kind].name} · ${division}`, {
            style: 'heading',
          }),
        slot => text(slot, getOrganizerText(state), { style: 'detail', color: palette.inkSoft }),
        slot => stageStrip(slot, state),
      ]),
    ),
    slot => verticalBanner(slot, '论道求真'),
  ]);
}
