/*
 * Checks that members look different from one another and keep their look. The first two cases run
 * on real saves and compare portrait paths from the gate, the sect and a reload; the last one
 * feeds bare ids to the path function and counts the results.
 */
import { afterEach, expect, it } from 'vitest';
import { GameSaveService } from '../../core/save/GameSaveService';
import { START_PURSUIT_NAMES } from '../../core/save/StartSetupData';
import { buildCandidatePreview } from '../../sect/gate/CandidateRules';
import { addRecruit, createTestMember, loadNewSave, reloadSave } from '../../testing';
import { DiscipleRepository } from '../DiscipleRepository';
import { getPortraitPath, PORTRAIT_LOOK_COUNT } from './DisciplePortraits';

// The saves loaded here are global state and would otherwise leak into the next case.
afterEach(() => GameSaveService.replaceCurrentSave(null));

/** Without the age stage. */
const listFaces = () =>
  DiscipleRepository.listLiving().map(member => getPortraitPath({ ...member, age: 30, lifespan: 100 }));

it('gives the first fourteen members of nearly every sect fourteen faces', () => {
  let sects = 0;
  let withTwins = 0;
  for (const pursuit of Object.keys(START_PURSUIT_NAMES)) {
    for (let seed = 1; seed <= 20; seed++) {
      loadNewSave({ pursuit, seed: seed * 48271 });
      // The player takes every third candidate.
      while (DiscipleRepository.listLiving().length < 14) {
        // The seed rises by 3 with each member who joins: in the first sect, five living members
        // give 1 + 1 + 15 = 17, and six give 20.
        addRecruit({ seed: 1 + (seed % 7) + 3 * DiscipleRepository.listLiving().length });
      }
      sects++;
      // A set drops equal paths, so fewer than 14 entries means that at least two members share a
      // face.
      if (new Set(listFaces()).size < 14) withTwins++;
    }
  }
  expect(withTwins / sects).toBeLessThan(0.03);
});

it('keeps the face from the gate into the sect and through a reload, and the master as chosen', () => {
  loadNewSave({ pursuit: 'recruitment', rulerGender: 'female', rulerPortraitSetId: 'f007' });
  const candidate = { id: 'cand_1b', seed: 47, spiritRootId: 'fire', age: 12 };
  const atGate = getPortraitPath(buildCandidatePreview(candidate));
  expect(getPortraitPath(addRecruit(candidate))).toBe(atGate);
  const before = listFaces();
  // The master is first in the list and has the portrait chosen at the start.
  expect(before[0]).toBe('textures/common/member_portraits/female/f007/adult');
  reloadSave();
  expect(listFaces()).toEqual(before);
});

it.each(['member', 'npc_force_12', 'offspring', 'wandering'])(
  'spreads ids like %s over all other looks',
  kind => {
    const looks = new Map<string, number>();
    // In base 36 the numbers run from `0` to `b3`, so the ids differ in no more than their last
    // two characters.
    for (let number = 0; number < 400; number++) {
      const path = getPortraitPath(
        createTestMember({
          id: `${kind}_${number.toString(36)}`,
          portraitSetId: 'm004',
          portraitLook: undefined,
        }),
      )!;
      looks.set(path, (looks.get(path) ?? 0) + 1);
    }
    expect(looks.size).toBe(PORTRAIT_LOOK_COUNT - 1);
    // An evenness check: more than 60 of 400 ids for every look is possible with at most six
    // looks, so adding looks may require a lower bound.
    expect(Math.min(...looks.values())).toBeGreaterThan(60);
  },
);
