/*
 * Opens the record panel in a started game and checks the texts on screen: filtering and order,
 * drawing of long lists, and refreshing after being hidden. The last test checks the card heights
 * directly.
 */
import { beforeEach, expect, it } from 'vitest';
import { ScrollView } from '../../../engine';
import { findNode, openPanel, play, readScreen, startGame, tap } from '../../../testing';
import { RecordRepository } from '../RecordRepository';
import { getRecordCardHeight } from './RecordPanelView';

beforeEach(() => startGame());

it('lists by tab and category, newest first, and resets the category when the tab changes', async () => {
  RecordRepository.addRecent('force', 'sect_defense_ended', ['甲']);
  RecordRepository.addRecent('shanmen', 'disciple_joined', ['外门弟子', '乙']);
  await openPanel('jilu');
  const texts = readScreen();
  expect(texts).toContain('近期动态 2');
  expect(texts.indexOf('外门弟子 · 乙 正式入宗')).toBeLessThan(texts.indexOf('宗门防守战结束：甲'));

  expect(await tap('势力')).not.toContain('外门弟子 · 乙 正式入宗');
  expect(await tap('经济')).toContain('此类记录尚未留下');
  // The empty economy filter was active before, so seeing the founding entry proves that the
  // filter went back to "全部".
  expect(await tap('宗门大事 1')).toContain('玄云宗正式开宗立派');
});

it('draws only the cards in view of a long list, down to its oldest', async () => {
  // The texts grow with the number, so the cards differ in height and the scroll range has to add
  // up over uneven rows.
  for (let month = 1; month <= 150; month++) {
    RecordRepository.addRecent('force', 'sect_defense_ended', [month + '战'.repeat(month)]);
  }
  const panel = await openPanel('jilu');
  findNode('Scroller', panel)!.getComponent(ScrollView)!.scrollToBottom();
  const texts = readScreen().filter(text => text.startsWith('宗门防守战结束'));
  expect(texts.at(-1)).toBe('宗门防守战结束：1战');
  expect(texts.length).toBeLessThan(20);
});

it('shows what happened while it was hidden', async () => {
  await openPanel('jilu');
  const node = findNode('RecordPanelView')!;
  node.active = false;
  RecordRepository.addRecent('force', 'sect_defense_ended', ['甲']);
  await play();
  node.active = true;
  await play();
  expect(readScreen()).toEqual(expect.arrayContaining(['近期动态 1', '宗门防守战结束：甲']));
});

// A width of 762 leaves 456 for the text. One line would need 62 and gets the minimum of 94; two
// need 96 and three 130.
it('gives every text the height that it needs', () => {
  const heights = [16, 17, 40].map(length => getRecordCardHeight('山'.repeat(length), 762));
  expect(heights).toEqual([94, 96, 130]);
});
