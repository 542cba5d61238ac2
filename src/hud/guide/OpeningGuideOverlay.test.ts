import { describe, expect, it, vi } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Input, Label, View } from '../../engine';
import { MemberPanelView } from '../../member_screens/MemberPanelView';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { lookOver } from '../../shell/debug/lookOver';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import {
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  loadScene,
  passMonths,
  play,
  readScreen,
  readToasts,
  reloadGame,
  startGame,
  tap,
} from '../../testing';
import { followGuide, tapSpotlight } from '../../testing/opening/guide';
import { TileLayer } from '../../worldmap/layers/TileLayer';
import { WORLD_SCENE } from '../PeakTable';
import { OPENING_GUIDE_STEPS, type OpeningGuideStep } from '../services/OpeningGuideSection';
import { OpeningGuideService } from '../services/OpeningGuideService';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';

const { getStep } = OpeningGuideService;
const readLabel = (name: string) => findShown(name)?.getComponent(Label)?.text;

function startAt(step: OpeningGuideStep, pursuit = 'alchemy') {
  return startGame({ opening: true, pursuit, edit: save => Object.assign(save.openingGuide, { step }) });
}

describe('the way through the guide', () => {
  it.each([
    ['crafting', 'phone', 1080, 2400],
    ['recruitment', 'tablet', 1536, 2048],
    ['path_formation', 'desktop', 1440, 900],
  ])('leads a %s sect on a %s to the main quest, with the clock held', async (pursuit, _, width, height) => {
    await startAt('world_intro', pursuit);
    View.setWindowSize(width, height);
    await enterWorld(0.5);
    await expect(tap('shijie')).rejects.toThrow('GuideCinematicInputBlocker');
    const steps: string[] = [];
    await followGuide(() => {
      steps.push(getStep());
      expect(GameTimeService.isPauseRequested()).toBe(true);
      expect(lookOver()).toEqual([]);
      if (getStep() === 'member_intro') expect(findShown('GuideHighlight')).not.toBeNull();
    });
    const taps = OPENING_GUIDE_STEPS.map(step => steps.filter(each => each === step).length);
    expect(taps).toEqual([5, 1, 2, 1, 1, 4, 0]);
    expect(OpeningMainQuestService.getStep()).toBe('recruit_first_disciple');
    await tap('CloseButton');
    await passMonths(1);
  });

  it.each(OPENING_GUIDE_STEPS.slice(0, -1))('goes on from the map after a reload at %s', async step => {
    await startAt(step);
    await reloadGame();
    await enterWorld();
    expect(getStep()).toBe(step);
    await followGuide();
    expect(OpeningMainQuestService.getStep()).toBe('recruit_first_disciple');
  });

  it('leaves a game alone that was played before there was a guide', async () => {
    await startGame({ opening: true, month: 30 });
    await reloadGame();
    await enterScene();
    expect(getStep()).toBe('complete');
    expect(OpeningMainQuestService.areRoutineCommissionsUnlocked()).toBe(true);
    await passMonths(1);
  });

  it('takes no drag for a tap, keeps its line through a resize, and needs no pictures', async () => {
    await startGame({ opening: true, pictures: false });
    await enterScene();
    Input.press(0, 0);
    Input.release(0, 40);
    expect(readLabel('ContinueHint')).toBe('1/2\u3000点击继续 ›');
    expect(readLabel('SpeakerTitle')).toMatch(/^.峰峰主$/);
    await tap('DialogueBlocker');
    View.setWindowSize(1440, 900);
    await play();
    expect(readLabel('ContinueHint')).toBe('2/2\u3000点击继续 ›');
    expect(readLabel('SpeakerName')).toBe(DiscipleRepository.getSectMaster()!.name);
    await followGuide();
  });
});

describe('when something goes wrong', () => {
  it.each([
    ['再试一次', 'GuideDialogue_world_intro'],
    ['shijie', 'GuideDialogue_sect_intro'],
  ])('leads on by %s when the map fails to load', async (way, dialogue) => {
    await startAt('world_intro');
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const load = vi.spyOn(TileLayer.prototype, 'load').mockRejectedValue(new Error('offline'));
    await loadScene(WORLD_SCENE);
    await play();
    expect(readScreen()).toContain('天下舆图未能展开');
    load.mockRestore();
    await tap(way);
    await play(8);
    expect(findShown(dialogue)).not.toBeNull();
    await followGuide();
  });

  it('hides an offer that it covers, while the painting of the map is fetched again', async () => {
    await startAt('world_intro');
    const load = vi.spyOn(TileLayer.prototype, 'load').mockResolvedValue(false);
    await enterWorld();
    await play(4);
    expect(load.mock.calls.length).toBeGreaterThan(1);
    expect(findShown('LoadFailure')).toBeNull();
    Object.assign(currentSave().openingGuide, { step: 'complete' });
    await play(4);
    expect(findShown('LoadFailure')).not.toBeNull();
  });

  it('keeps pointing at the way in when the scene change is refused', async () => {
    await startAt('enter_sect');
    await enterWorld();
    vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValueOnce(false);
    await tapSpotlight();
    expect(readToasts()).toContain('前往宗门的路暂时不通，请再试一次');
    expect(getStep()).toBe('enter_sect');
    await followGuide();
  });

  it('points at the members button again when their screen is closed or fails', async () => {
    await startAt('open_members');
    await enterScene();
    await expect(tap('shiwu')).rejects.toThrow('GuideDim');
    vi.spyOn(console, 'error').mockImplementation(() => {});
    vi.spyOn(MemberPanelView.prototype, 'init').mockRejectedValueOnce(new Error('broken'));
    await tapSpotlight();
    expect(readLabel('HintLabel')).toBe('点击“成员”，清点门中人手');
    await tapSpotlight();
    expect(getStep()).toBe('choose_peak_master');
    Input.keyDown('Escape');
    await play();
    expect(getStep()).toBe('open_members');
    await followGuide();
  });

  it.each([
    ['never finishes loading', 'open_members', 'init', new Promise(() => {})],
    ['does not list the peak master', 'member_intro', 'prepareOpeningGuideMemberTarget', null],
  ] as const)('stops waiting for a member screen that %s', async (_, next, method, answer) => {
    await startAt('open_members');
    await enterScene();
    vi.spyOn(MemberPanelView.prototype, method).mockReturnValue(answer as never);
    await tapSpotlight();
    await play(1);
    expect(readScreen()).toContain('正在整理门中名册……');
    await play(8);
    expect(getStep()).toBe(next);
    expect(readScreen()).not.toContain('正在整理门中名册……');
  });

  it('speaks without a portrait and skips the choice when there is no peak master', async () => {
    await startAt('sect_intro');
    vi.spyOn(DiscipleRepository, 'getPeakMaster').mockReturnValue(null);
    vi.spyOn(DiscipleRepository, 'listPeakMasters').mockReturnValue([]);
    await enterScene();
    expect(readLabel('SpeakerName')).toBe('门中峰主');
    expect(findShown('Speaker')).toBeNull();
    await followGuide();
  });
});
