/*
 * Checks the opening story without a screen: the way through the root pages, the names, the
 * ready-made foundings and the breaking of long lines. The hooks clear the saved setup data and
 * build a new story on seed 7 before each test. The story tests then jump to a step, answer it and
 * read the result back through the public methods.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { StartSetupData } from '../../core/save/StartSetupData';
import { breakAtPauses } from './breakAtPauses';
import { createPresetStartSetupResult, START_PRESETS } from './founding/StartPresets';
import { StartStory } from './StartStory';
import { START_STORY_STEPS, type StartStoryStep } from './StartStoryPages';

let story: StartStory;

/**
 * Sets the index directly, so the rules of `goNext` are skipped and `choosingVariantRoot` stays as
 * it was.
 */
function goTo(step: StartStoryStep): void {
  story.stepIndex = START_STORY_STEPS.indexOf(step);
}

/**
 * An unknown id gives index -1, which `selectOption` ignores, so a misspelt id shows up only in
 * the expectations that follow.
 */
function choose(id: string): void {
  story.selectOption(story.getCurrentOptions().findIndex(option => option.id === id));
}

beforeEach(() => {
  StartSetupData.clear();
  story = new StartStory(7);
});

describe('the rarer roots', () => {
  beforeEach(() => goTo('spiritualRoot'));

  it('have a page of their own, which can be left without a choice', () => {
    choose('variant');
    expect([story.choosingVariantRoot, story.getCurrentOptions().length, story.canGoNext()]).toEqual([
      true,
      12,
      false,
    ]);
    story.goBack();
    expect([story.step, story.getNextButtonText(), story.canGoNext()]).toEqual([
      'spiritualRoot',
      '选择异灵根',
      true,
    ]);
    story.goNext();
    choose('ice');
    expect(story.getNextButtonText()).toBe('确认灵根');
    story.goNext();
    // Confirming ice closed the variant page but not the step. The sixth card still answers
    // `variant`, and now carries the title and benefit of ice.
    const sixth = story.getCurrentOptions()[5]!;
    expect([story.getSelectedValueForStep(), sixth.id, sixth.title]).toEqual([
      'variant',
      'variant',
      '异灵根·冰',
    ]);
    expect(sixth.benefit).toBe('倾向：寒法、封禁、控场。\n七项技艺先在 20～50 随机，再叠加冰灵根修正。');
    story.goNext();
    expect(story.step).toBe('talent');
  });

  it('count only while that card is chosen', () => {
    choose('variant');
    choose('ice');
    story.goNext();
    // Both names fall back to their defaults, so the last open answer, `pursuit`, is what turns
    // `canStartGame` true.
    for (const step of ['identity', 'motive', 'talent', 'token', 'pursuit'] as const) {
      goTo(step);
      expect(story.canStartGame()).toBe(false);
      story.selectOption(0);
    }
    expect(story.canStartGame()).toBe(true);
    const rest = ['fallen_heir', 'fortune', 'ice', 'sword', 'fallen_legacy', 'path_formation'];
    expect(story.createSelectedStartSetupResult()).toMatchObject({
      spiritualRoot: 'ice',
      initialTags: rest,
      seed: 7,
    });
    // Ice stays remembered in the story, yet metal must win, because the variant is read only
    // while its card is the chosen root.
    goTo('spiritualRoot');
    choose('metal');
    expect(story.createSelectedStartSetupResult().spiritualRoot).toBe('metal');
  });
});

// An empty field takes the default name. Three spaces count as written text, are trimmed to
// nothing and fail.
it.each([
  ['', true, '沈无尘'],
  ['   ', false, ''],
  [' 阿宁 ', true, '阿宁'],
  ['欧阳无敌手', true, '欧阳无敌手'],
])('takes the name "%s": %s', (written, isValid, name) => {
  goTo('rulerName');
  story.rulerNameText = written;
  expect([story.canGoNext(), story.getRulerName()]).toEqual([isValid, name]);
});

describe('ready foundings', () => {
  it.each([
    [1, 'male', '顾忘机', '碧落府'],
    [2147483646, 'female', '霍琼华', '太微宗'],
  ])('draw the same people from seed %i', (seed, rulerGender, rulerName, sectName) => {
    StartSetupData.pendingGameMode = 'challenge';
    // `alchemy` stands twice in the tags, once as talent and once as pursuit: duplicates are kept,
    // and their order matters to `toEqual`.
    expect(createPresetStartSetupResult('alchemy', seed)).toEqual({
      rulerName,
      rulerGender,
      sectName,
      rulerIdentity: 'hidden_disciple',
      rulerMotive: 'spiritual_sense',
      spiritualRoot: 'fire',
      talent: 'alchemy',
      foundingToken: 'mortal_foundation',
      origin: 'mortal_foundation',
      pursuit: 'alchemy',
      seed,
      initialTags: [
        'preset_start',
        'hidden_disciple',
        'spiritual_sense',
        'fire',
        'alchemy',
        'mortal_foundation',
        'alchemy',
      ],
      mode: 'challenge',
    });
  });

  it('say what they choose', () => {
    expect(START_PRESETS.map(({ summary }) => summary)).toContain(
      '乱军归客 · 百折之骨 · 金灵根\n武道根基 · 边荒开拓令',
    );
  });
});

// The last row shows that a full stop goes before a comma: it breaks into 3 and 13 characters,
// although the comma would give 8 and 8.
it.each([
  ['获得：灵石×8100。', 300, ['获得：灵石×8100。']],
  ['探灵符×10、神行符×10、补血丹×10、润脉丹×5。', 160, ['探灵符×10、神行符×10、', '补血丹×10、润脉丹×5。']],
  [
    '往后人一多，吃颗丹、破个关都来问，队要排到山脚去。',
    190,
    ['往后人一多，吃颗丹、破个关都来问，', '队要排到山脚去。'],
  ],
  ['别急。先进山门，看看眼下都有谁。', 150, ['别急。', '先进山门，看看眼下都有谁。']],
])('breaks the long line %s where a reader pauses', (line, widest, pieces) => {
  expect(breakAtPauses(line, 10, widest)).toBe(pieces.join('\n'));
});
