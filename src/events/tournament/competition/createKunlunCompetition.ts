import { linearCongruential } from '../../../base/random';
import type { GameSave } from '../../../core/save/GameSave';
import { getSectName } from '../../../core/save/StartSetupData';
import type { Steps } from '../../../core/time/steps';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { ForceRosterMember } from '../../../world/rosters/ForceRosterMember';
import { isAvailable, iterateRivalSects } from '../forces';
import type { KunlunCompetition, KunlunMemberSnapshot, KunlunTheme } from '../KunlunEdition';
import type { KunlunInvitation } from '../KunlunRules';
import { KUNLUN_MAX_REPRESENTATIVES, KUNLUN_MINIMUM_AGE, KUNLUN_PLAYER_ID } from '../KunlunTable';
import { getScore, snapshotKunlunMember } from '../representatives';
import { playCompetition } from './bracket';

const EDITION_SEED_FACTOR = 73244475;

/** The best of a force; of two with the same score, the earlier on the roster. */
function* selectTeam(
  roster: readonly ForceRosterMember[],
  theme: KunlunTheme,
): Steps<KunlunMemberSnapshot[]> {
  const scored: { member: DiscipleRecord; score: number }[] = [];
  for (const { disciple: member } of roster) {
    if (member.age < KUNLUN_MINIMUM_AGE || !isAvailable(member)) continue;
    yield;
    scored.push({ member, score: getScore(member, theme) });
  }
  return scored
    .sort((a, b) => b.score - a.score)
    .slice(0, KUNLUN_MAX_REPRESENTATIVES)
    .map(({ member, score }) => snapshotKunlunMember(member, score));
}

/** Decides the whole tournament. The same save and edition always give the same result. */
export function* createKunlunCompetition(save: GameSave, state: KunlunInvitation): Steps<KunlunCompetition> {
  const members = (state.representatives ?? []).map(member => ({ ...member }));
  const own = { id: KUNLUN_PLAYER_ID, name: getSectName(), members };
  if (members.length === 0) {
    return {
      teams: [{ ...own, qualifyingScore: 0 }],
      qualifyingOrder: [own.id],
      matches: [],
      playerMatchIds: [],
      placement: 0,
      championId: '',
      cursor: { match: 0, round: 0, line: 0, finished: true },
    };
  }
  const teams = [own];
  const level = state.divisionLevel ?? save.sect.level;
  for (const { id, name } of iterateRivalSects(save, level, () => teams.length)) {
    const best = yield* selectTeam(save.world.forceRosters?.[id] ?? [], state.kind);
    if (best.length > 0) teams.push({ id, name, members: best });
  }
  const seed = (save.setup?.seed ?? 0) ^ Math.imul(state.edition, EDITION_SEED_FACTOR);
  return playCompetition(state.kind, teams, linearCongruential(seed));
}
