/*
 * Runs the sect's own affairs: unlocking peaks, advancing, setting policies and filling or
 * clearing steward posts. The moves keep no state between plays; each asks the services afresh and
 * passes on whether the attempt was accepted.
 */
import { PROFESSIONAL_PEAK_IDS } from '../../../src/members/peaks';
import { PeakStewardService } from '../../../src/sect/peaks/PeakStewardService';
import { PeakUnlockService } from '../../../src/sect/peaks/PeakUnlockService';
import { SectAdvancementService } from '../../../src/sect/SectAdvancementService';
import { SectPolicyRepository } from '../../../src/sect/SectPolicyRepository';
import { SECT_POLICY_DEFINITIONS } from '../../../src/sect/SectPolicyTable';
import { SectStewardService } from '../../../src/sect/SectStewardService';
import { SECT_STEWARD_POST_IDS } from '../../../src/sect/SectStewardTable';
import { type Move, withEach, withOneOf } from '../Move';

/**
 * Picks among the first three in the order the service lists them, which gives some variety
 * without reaching far down the list.
 */
const STEWARD_SHORTLIST = 3;
const REPLACE_CHANCE = 0.05;
/** Combat arts and weapons raise the sect's power; pills come next. */
const PEAKS_BY_PREFERENCE = ['wu', 'qi', 'dan', 'zhen', 'fu'] as const;

/**
 * Evaluated on each call, so a peak unlocked since the last call is included.
 */
export const listOpenPeaks = () => PROFESSIONAL_PEAK_IDS.filter(peak => PeakUnlockService.isUnlocked(peak));

export const SECT_MOVES: readonly Move[] = [
  {
    name: 'open a peak',
    timesPerYear: 2,
    play() {
      // Only the first locked peak is tried. With 'wu' and 'qi' open that is 'dan', and if it is
      // refused, 'zhen' isn't tried in its place. Null once all five are open.
      const peak = PEAKS_BY_PREFERENCE.find(each => !PeakUnlockService.isUnlocked(each));
      return peak ? PeakUnlockService.tryUnlockPeak(peak).ok : null;
    },
  },
  { name: 'advance the sect', timesPerYear: 2, play: () => SectAdvancementService.tryAdvance().ok },
  {
    name: 'set a policy',
    timesPerYear: 0.5,
    play: random =>
      withOneOf(random, SECT_POLICY_DEFINITIONS, ({ id }) => SectPolicyRepository.setPolicy(id).ok),
  },
  {
    name: 'appoint a steward',
    timesPerYear: 1,
    // A vacant post is always included and draws no random number for it. A filled one is included
    // about once in 20 plays, and its new steward comes from the same shortlist.
    play: random =>
      withEach(
        SECT_STEWARD_POST_IDS.filter(
          post => !SectStewardService.hasActiveSteward(post) || random() < REPLACE_CHANCE,
        ),
        post =>
          withOneOf(
            random,
            SectStewardService.listCandidates(post).slice(0, STEWARD_SHORTLIST),
            ({ id }) => SectStewardService.appoint(post, id).ok,
          ),
      ),
  },
  {
    name: 'dismiss a steward',
    timesPerYear: 0.2,
    // A null from dismiss is turned into false, so it counts as a failed attempt rather than as
    // nothing to do.
    play: random =>
      withOneOf(random, SECT_STEWARD_POST_IDS, post => SectStewardService.dismiss(post) !== null),
  },
  {
    name: 'switch a peak steward',
    timesPerYear: 0.5,
    // Sets a state instead of toggling it, so a peak may be given the state it already has. Four
    // in five draws switch the steward on.
    play: random =>
      withOneOf(random, listOpenPeaks(), peak => PeakStewardService.setEnabled(peak, random() < 0.8)),
  },
];
