import { type ActionResult, refuse, succeed } from '../base/ActionResult';
import { ListenerSet } from '../base/ListenerSet';
import { once } from '../base/once';
import { toWholeNumber } from '../base/rounding';
import { perSave } from '../core/save/currentSave';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { DEACON_POSITION, isRegularDiscipleIdentity } from '../members/DiscipleTypes';
import { isLiving } from '../members/membership';
import { getTalentFarmlandYieldBonusPercent } from '../members/talents/TalentEffectService';
import { isPlainDisciple, PeakStewardService } from './peaks/PeakStewardService';
import { type SectState, type SectStewardPost, sectSection } from './SectSection';
import {
  FARMLAND_STEWARD_BONUS_PERCENT,
  SECT_STEWARD_POST_IDS,
  SECT_STEWARD_POSTS,
} from './SectStewardTable';

export interface StewardAppointment {
  member: DiscipleRecord;
  /** The post that the member gave up for this one. */
  transferredFrom?: SectStewardPost;
}

type Posts = SectState['stewardPosts'];

const getBinding = perSave(() => ({ isChecked: false }));

function isCandidate(member: DiscipleRecord): boolean {
  const isSteward = isRegularDiscipleIdentity(member.identity) && member.position?.trim() === DEACON_POSITION;
  return isLiving(member) && (isSteward || isPlainDisciple(member));
}

function moveToMainPeak({ id, peak }: DiscipleRecord): boolean {
  return peak === 'main' || DiscipleRepository.removeDiscipleFromPeak(id, peak) !== null;
}

/** Empties a post and takes the title from its holder, who may have fallen or left. */
function vacate(posts: Posts, post: SectStewardPost): void {
  const holder = DiscipleRepository.getMemberByStableRosterIndex(posts[post]);
  posts[post] = null;
  if (holder?.position === DEACON_POSITION) holder.position = null;
}

/** Makes a loaded game consistent: every holder is alive, on the main peak, titled, and in one post only. */
function repairPosts(posts: Posts): void {
  const seen = new Set<DiscipleRecord>();
  for (const post of SECT_STEWARD_POST_IDS) {
    const holder = DiscipleRepository.getByRosterIndex(posts[post]);
    if (holder && seen.has(holder)) posts[post] = null;
    else if (holder && isLiving(holder) && moveToMainPeak(holder)) {
      seen.add(holder);
      holder.position = DEACON_POSITION;
    } else vacate(posts, post);
  }
}

/** The four steward posts, held by regular disciples of the main peak. */
export class SectStewardService {
  private static readonly changed = new ListenerSet('SectStewardService');

  private static readonly watchLosses = once(() =>
    DiscipleRepository.onMembershipChanged((member, rosterIndex) => {
      const posts = sectSection.state.stewardPosts;
      const post = SECT_STEWARD_POST_IDS.find(each => posts[each] === rosterIndex);
      if (!post || isLiving(member)) return;
      vacate(posts, post);
      SectStewardService.commit();
    }),
  );

  static ensureStarted(): void {
    SectStewardService.getPosts();
  }

  /** Every appointment and dismissal, and the death or defection of a holder. */
  static onChanged(listener: () => void): () => void {
    return SectStewardService.changed.add(listener);
  }

  static getSteward(post: SectStewardPost): DiscipleRecord | null {
    const holder = DiscipleRepository.getByRosterIndex(SectStewardService.getPosts()[post]);
    return holder && isLiving(holder) ? holder : null;
  }

  static hasActiveSteward(post: SectStewardPost): boolean {
    return SectStewardService.getSteward(post) !== null;
  }

  static getPostOfMember(memberId: string): SectStewardPost | null {
    const posts = SectStewardService.getPosts();
    const index = DiscipleRepository.getRosterIndex(memberId);
    return SECT_STEWARD_POST_IDS.find(post => index !== null && posts[post] === index) ?? null;
  }

  /** The current holder first, then the best suited. Disciples of every peak qualify. */
  static listCandidates(post: SectStewardPost): DiscipleRecord[] {
    const holder = SectStewardService.getSteward(post);
    const { skill } = SECT_STEWARD_POSTS[post];
    const others = DiscipleRepository.listLiving().filter(member => member !== holder && isCandidate(member));
    if (skill) others.sort((a, b) => b.skills[skill] - a.skills[skill] || b.realm - a.realm);
    return holder && isCandidate(holder) ? [holder, ...others] : others;
  }

  static appoint(post: SectStewardPost, memberId: string): ActionResult<StewardAppointment> {
    const posts = SectStewardService.getPosts();
    const member = DiscipleRepository.getById(memberId);
    if (!member || !isCandidate(member)) return refuse('该成员当前不能担任执事');
    const index = DiscipleRepository.getRosterIndex(memberId);
    if (index === null) return refuse('成员名册索引不存在');
    if (posts[post] === index) return succeed({ member });
    if (!moveToMainPeak(member)) return refuse('该弟子当前无法调回主峰');

    const transferredFrom = SectStewardService.getPostOfMember(memberId) ?? undefined;
    if (transferredFrom) vacate(posts, transferredFrom);
    vacate(posts, post);
    posts[post] = index;
    member.position = DEACON_POSITION;
    SectStewardService.commit();
    PeakStewardService.processAllEnabledPeaks();
    return succeed({ member, transferredFrom });
  }

  /** Returns the former holder, or null when the post was empty. */
  static dismiss(post: SectStewardPost): DiscipleRecord | null {
    const holder = SectStewardService.getSteward(post);
    if (!holder) return null;
    vacate(SectStewardService.getPosts(), post);
    SectStewardService.commit();
    PeakStewardService.processAllEnabledPeaks();
    return holder;
  }

  static getFarmlandTalentYieldBonusPercent(member = SectStewardService.getSteward('farmland')): number {
    return member ? getTalentFarmlandYieldBonusPercent(member) : 0;
  }

  static getFarmlandYieldBonusPercent(): number {
    const steward = SectStewardService.getSteward('farmland');
    return steward ? FARMLAND_STEWARD_BONUS_PERCENT + getTalentFarmlandYieldBonusPercent(steward) : 0;
  }

  static applyFarmlandYield(amount: number): number {
    const percent = 100 + SectStewardService.getFarmlandYieldBonusPercent();
    return Math.floor((toWholeNumber(amount) * percent) / 100);
  }

  private static getPosts(): Posts {
    SectStewardService.watchLosses();
    const posts = sectSection.state.stewardPosts;
    const binding = getBinding();
    if (!binding.isChecked) {
      // Set first: moving a holder notifies listeners, which may ask for the stewards.
      binding.isChecked = true;
      repairPosts(posts);
    }
    return posts;
  }

  private static commit(): void {
    DiscipleRepository.notifyRuntimeChanged();
    SectStewardService.changed.notify();
  }
}
