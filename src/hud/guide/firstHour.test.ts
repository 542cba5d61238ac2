/*
 * Plays the opening quest through for whole games, from the founding to a named step. Every case
 * founds a sect from a preset and a seed, then lets `playQuestTo` advance while a callback looks
 * at the screen or reloads. Rewards are counted by their toasts, so a reward that is lost or paid
 * twice changes the total. The three groups cover an undisturbed run, reloads on the way and the
 * loss of the disciple whom the quest is following.
 */
import { expect, it } from 'vitest';
import type { GameMode } from '../../core/save/StartSetupData';
import { SceneDirector } from '../../engine';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { lookOver } from '../../shell/debug/lookOver';
import { createPresetStartSetupResult, START_PRESETS } from '../../shell/story/founding/StartPresets';
import { currentSave, enterWorld, findShown, readToasts, reloadGame, startGame } from '../../testing';
import { playQuestTo } from '../../testing/opening/quest';
import { OPENING_MAIN_QUEST_STEPS } from '../services/OpeningMainQuestSection';
import { OpeningMainQuestService } from '../services/OpeningMainQuestService';

/**
 * Five minutes, given to each case separately, since one case plays through many steps.
 */
const LONGEST_MS = 300_000;
const REWARD_COUNT = 13;

/**
 * Presets take turns: the first gets seed 1 and relaxed, the second seed 2 and challenge.
 */
const MODES = ['relaxed', 'challenge'] as const;

/** A recruiting sect's first craft follows from its disciple; with the extra seed it is the herb garden. */
const FOUNDINGS = [
  ...START_PRESETS.map(({ pursuit }, index) => [pursuit, index + 1, MODES[index % 2]] as const),
  ['recruitment', 22, 'challenge'] as const,
];

async function found(pursuit: string, seed: number, mode: GameMode = 'relaxed'): Promise<void> {
  await startGame({ ...createPresetStartSetupResult(pursuit, seed), mode, opening: true });
  await enterWorld();
}

/**
 * Matches only the start of a toast, so a reward text that begins with other words has to be added
 * here or the totals fall short.
 */
const countRewards = () =>
  readToasts().filter(text => /^(已领取|已获得|山下求援完成|开拓山界完成)/.test(text)).length;

it.each(FOUNDINGS)(
  'leads a new %s sect (seed %i, %s) from the founding to the last reward',
  async (pursuit, seed, mode) => {
    await found(pursuit, seed, mode);
    const findings = new Set<string>();
    // The set merges a finding that shows up at several steps, so a failure lists each message
    // once.
    await playQuestTo('complete', () => lookOver().map(({ message }) => findings.add(message)));
    expect([...findings]).toEqual([]);
    expect(countRewards()).toBe(REWARD_COUNT);
    expect(currentSave().openingMainQuest.rewardClaimed).toBe(true);
    expect(findShown('OpeningMainQuestTracker')).toBeNull();
  },
  LONGEST_MS,
);

// Every reload builds the map anew, so a fighting sect is reloaded only in the chapters where its way differs.
it.each([
  ['crafting', 'locked', 'complete', REWARD_COUNT],
  ['demon_slaying', 'renew_legacy', 'territory_expansion_dialogue', 9],
] as const)(
  'goes on after a reload of a %s sect at every step from %s to %s',
  async (pursuit, first, last, rewards) => {
    await found(pursuit, 4);
    await playQuestTo(first);
    const reloadedAt = new Set<string>();
    await playQuestTo(last, async () => {
      const step = OpeningMainQuestService.getStep();
      // The callback can run more than once at a step. The step is noted before the reload, so
      // each is reloaded a single time.
      if (reloadedAt.has(step)) return;
      reloadedAt.add(step);
      SceneDirector.clear();
      await reloadGame();
      await enterWorld();
    });
    const steps = OPENING_MAIN_QUEST_STEPS;
    // A set keeps the order of insertion, so this checks the sequence of steps as well as their
    // presence. The last step is left out because play stops there.
    expect([...reloadedAt]).toEqual(steps.slice(steps.indexOf(first), steps.indexOf(last)));
    expect(countRewards()).toBe(rewards);
  },
  LONGEST_MS,
);

it.each([
  ['dies', 'inspect_first_disciple', 'renew_legacy', DiscipleRepository.markFallen],
  ['is expelled', 'assign_first_disciple', 'renew_legacy', DiscipleRepository.expelDisciple],
  ['dies', 'renew_legacy', 'territory_expansion_dialogue', DiscipleRepository.markFallen],
] as const)(
  'leads on when the disciple %s at %s',
  async (_, step, last, lose) => {
    await found('alchemy', 3);
    await playQuestTo(step);
    const lost = OpeningMainQuestService.getTargetMember()!;
    // `lose` is called without its repository, so neither method may rely on `this`.
    expect(lose(lost.id)).toBe(lost);
    await playQuestTo(last);
    expect(OpeningMainQuestService.getTargetMember()).not.toBe(lost);
    // Four rewards are due by `renew_legacy` and nine by `territory_expansion_dialogue`, the same
    // nine as in the reload test: a loss must neither cost nor repeat one.
    expect(countRewards()).toBe(last === 'renew_legacy' ? 4 : 9);
  },
  LONGEST_MS,
);
