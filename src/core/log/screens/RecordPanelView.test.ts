import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Assets, Engine, GameNode, SceneDirector, ScrollView } from '../../../engine';
import { createTestSetup } from '../../../testing/createTestSetup';
import { readScreen, tapOn } from '../../../testing/testScreen';
import { FontManager } from '../../../ui/FontManager';
import { createInitialGameSave } from '../../save/GameSave';
import { GameSaveService } from '../../save/GameSaveService';
import { RecordRepository } from '../RecordRepository';
import { getRecordCardHeight, RecordPanelView } from './RecordPanelView';

beforeEach(() => {
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
  vi.spyOn(Assets, 'loadSound').mockResolvedValue(null);
  vi.spyOn(FontManager, 'ensureLoaded').mockResolvedValue(null);
  Engine.bootHeadless();
  GameSaveService.replaceCurrentSave(createInitialGameSave(createTestSetup(), 'slot_1'));
});
afterEach(() => {
  SceneDirector.clear();
  GameSaveService.replaceCurrentSave(null);
  vi.restoreAllMocks();
});

async function openPanel(): Promise<GameNode> {
  const node = SceneDirector.overlay.addChild(new GameNode('RecordPanelView'));
  await node.addComponent(RecordPanelView).init(900, 1600);
  return node;
}

function tap(what: string): string[] {
  tapOn(what);
  Engine.step();
  return readScreen();
}

it('lists by tab and category, newest first, and begins every tab with all of it', async () => {
  RecordRepository.addRecent('force', 'sect_defense_ended', ['甲']);
  RecordRepository.addRecent('shanmen', 'disciple_joined', ['外门弟子', '乙']);
  await openPanel();
  const texts = readScreen();
  expect(texts).toContain('近期动态 2');
  expect(texts.indexOf('外门弟子 · 乙 正式入宗')).toBeLessThan(texts.indexOf('宗门防守战结束：甲'));

  expect(tap('势力')).not.toContain('外门弟子 · 乙 正式入宗');
  expect(tap('经济')).toContain('此类记录尚未留下');
  expect(tap('宗门大事 1')).toContain('玄云宗正式开宗立派');
});

it('draws only the cards in view of a long list, down to its oldest', async () => {
  for (let month = 1; month <= 150; month++) {
    RecordRepository.addRecent('force', 'sect_defense_ended', [month + '战'.repeat(month)]);
  }
  const node = await openPanel();
  node.getChild('Scroller')!.getComponent(ScrollView)!.scrollToBottom();
  const texts = readScreen().filter(text => text.startsWith('宗门防守战结束'));
  expect(texts.at(-1)).toBe('宗门防守战结束：1战');
  expect(texts.length).toBeLessThan(20);
});

it('shows what happened while it was hidden', async () => {
  const node = await openPanel();
  node.active = false;
  RecordRepository.addRecent('force', 'sect_defense_ended', ['甲']);
  Engine.step();
  node.active = true;
  Engine.step();
  expect(readScreen()).toEqual(expect.arrayContaining(['近期动态 1', '宗门防守战结束：甲']));
});

it('gives every text the height that it needs', () => {
  const heights = [16, 17, 40].map(length => getRecordCardHeight('山'.repeat(length), 762));
  expect(heights).toEqual([94, 96, 130]);
});
