/*
 * Decides who may hold a steward post, carries out appointments and dismissals, and turns the
 * farmland's steward into a yield bonus. The posts are stored as roster indices and reached
 * through the helpers of `stewardPosts`, while the holder's title stands on the member, so both
 * must change together. After a change the posts are committed first, and then the enabled peaks
 * are processed.
 */
import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { toWholeNumber } from '../base/rounding';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { DEACON_POSITION, isRegularDiscipleIdentity } from '../members/DiscipleTypes';
import { isLiving, isPlainDisciple } from '../members/membership';
import { getTalentFarmlandYieldBonusPercent } from '../members/talents/TalentEffectService';
import { PeakStewardService } from './peaks/PeakStewardService';
import type { SectStewardPost } from './SectSection';
import {
  FARMLAND_STEWARD_BONUS_PERCENT,
  SECT_STEWARD_POST_IDS,
  SECT_STEWARD_POSTS,
} from './SectStewardTable';
import { commitPosts, getPosts, getSteward, moveToMainPeak, stewardsChanged, vacate } from './stewardPosts';

export interface StewardAppointment {
  member: DiscipleRecord;
  /** The post that the member gave up for this one. */
  transferredFrom?: SectStewardPost;
}

/**
 * A present steward qualifies as well, which allows a direct transfer from one post to another.
 * The title alone isn't enough: the identity must also be a regular disciple's.
 */
function isCandidate(member: DiscipleRecord): boolean {
  const isSteward = isRegularDiscipleIdentity(member.identity) && member.position?.trim() === DEACON_POSITION;
  return isLiving(member) && (isSteward || isPlainDisciple(member));
}

/** The four steward posts, held by regular disciples of the main peak. */
export class SectStewardService {
  static ensureStarted(): void {
    getPosts();
  }

  /** Every appointment and dismissal, and the death or defection of a holder. */
  static onChanged(listener: () => void): () => void {
    return stewardsChanged.add(listener);
  }

  static getSteward(post: SectStewardPost): DiscipleRecord | null {
    // Calls the imported function and not this method, since a bare name never refers to a static
    // member.
    return getSteward(post);
  }

  static hasActiveSteward(post: SectStewardPost): boolean {
    return SectStewardService.getSteward(post) !== null;
  }

  static getPostOfMember(memberId: string): SectStewardPost | null {
    const posts = getPosts();
    const index = DiscipleRepository.getRosterIndex(memberId);
    // An empty post and a member without a roster index both give null. Without the test for null,
    // such a member would seem to hold the first empty post.
    return SECT_STEWARD_POST_IDS.find(post => index !== null && posts[post] === index) ?? null;
  }

  /** The current holder first, then the best suited. Disciples of every peak qualify. */
  static listCandidates(post: SectStewardPost): DiscipleRecord[] {
    const holder = SectStewardService.getSteward(post);
    const { skill } = SECT_STEWARD_POSTS[post];
    const others = DiscipleRepository.listLiving().filter(member => member !== holder && isCandidate(member));
    // Higher skill first, and higher realm between equals. A post without a skill keeps the order
    // of the living members. `filter` has made a new array, so sorting leaves the repository's
    // list alone.
    if (skill) others.sort((a, b) => b.skills[skill] - a.skills[skill] || b.realm - a.realm);
    // A holder who no longer qualifies is left out altogether.
    return holder && isCandidate(holder) ? [holder, ...others] : others;
  }

  static appoint(post: SectStewardPost, memberId: string): ActionResult<StewardAppointment> {
    const posts = getPosts();
    const member = DiscipleRepository.getById(memberId);
    if (!member || !isCandidate(member)) return refuse('该成员当前不能担任执事');
    const index = DiscipleRepository.getRosterIndex(memberId);
    if (index === null) return refuse('成员名册索引不存在');
    // Appointing the present holder again succeeds without writing or committing anything.
    if (posts[post] === index) return succeed({ member });
    // The last step that can refuse. It comes before any post is emptied, so a refusal leaves the
    // holders in place.
    if (!moveToMainPeak(member)) return refuse('该弟子当前无法调回主峰');

    // Can't be the requested post, as that case has already returned.
    const transferredFrom = SectStewardService.getPostOfMember(memberId) ?? undefined;
    if (transferredFrom) vacate(posts, transferredFrom);
    vacate(posts, post);
    posts[post] = index;
    // Must follow both calls of `vacate`, which takes the title from a holder: set earlier, it
    // would be lost again when the member's old post is emptied.
    member.position = DEACON_POSITION;
    commitPosts();
    PeakStewardService.processAllEnabledPeaks();
    return succeed({ member, transferredFrom });
  }

  /** Returns the former holder, or null when the post was empty. */
  static dismiss(post: SectStewardPost): DiscipleRecord | null {
    // Read before the post is emptied, because afterwards nobody could be found to return.
    const holder = SectStewardService.getSteward(post);
    if (!holder) return null;
    vacate(getPosts(), post);
    commitPosts();
    PeakStewardService.processAllEnabledPeaks();
    return holder;
  }

  /**
   * The default applies to undefined only. An explicit null gives 0, even while the farmland has a
   * steward.
   */
  static getFarmlandTalentYieldBonusPercent(member = SectStewardService.getSteward('farmland')): number {
    return member ? getTalentFarmlandYieldBonusPercent(member) : 0;
  }

  static getFarmlandYieldBonusPercent(): number {
    const steward = SectStewardService.getSteward('farmland');
    // The fixed bonus and the talents' bonus are added, not multiplied; an empty post gives
    // neither.
    return steward ? FARMLAND_STEWARD_BONUS_PERCENT + getTalentFarmlandYieldBonusPercent(steward) : 0;
  }

  static applyFarmlandYield(amount: number): number {
    const percent = 100 + SectStewardService.getFarmlandYieldBonusPercent();
    // The amount is made whole first and the product floored last, so a fraction of a unit is
    // dropped: 1005 at 110 percent gives 1105.
    return Math.floor((toWholeNumber(amount) * percent) / 100);
  }
}
