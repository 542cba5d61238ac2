// Who holds a steward's post. Appointments are made by `SectStewardService`.
import { ListenerSet } from '../base/ListenerSet';
import { once } from '../base/once';
import { ToastCenter } from '../core/log/ToastCenter';
import { perSave } from '../core/save/currentSave';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { DEACON_POSITION } from '../members/DiscipleTypes';
import { isFallen, isLiving } from '../members/membership';
import { type SectState, type SectStewardPost, sectSection } from './SectSection';
import { SECT_STEWARD_POST_IDS, SECT_STEWARD_POSTS } from './SectStewardTable';

type Posts = SectState['stewardPosts'];

const getBinding = perSave(() => ({ isChecked: false }));

export const stewardsChanged = new ListenerSet('SectStewardService');

export function moveToMainPeak({ id, peak }: DiscipleRecord): boolean {
  return peak === 'main' || DiscipleRepository.removeDiscipleFromPeak(id, peak) !== null;
}

/** Empties a post and takes the title from its holder, who may have fallen or left. */
export function vacate(posts: Posts, post: SectStewardPost): void {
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

export function commitPosts(): void {
  DiscipleRepository.notifyRuntimeChanged();
  stewardsChanged.notify();
}

const watchLosses = once(() =>
  DiscipleRepository.onMembershipChanged((member, rosterIndex) => {
    const posts = sectSection.state.stewardPosts;
    const post = SECT_STEWARD_POST_IDS.find(each => posts[each] === rosterIndex);
    if (!post || isLiving(member)) return;
    vacate(posts, post);
    commitPosts();
    const { title, vacancy } = SECT_STEWARD_POSTS[post];
    ToastCenter.show(
      `${title}${member.name}${isFallen(member) ? '陨落' : '离宗'}，职位空缺，${vacancy}`,
      true,
    );
  }),
);

export function getPosts(): Posts {
  watchLosses();
  const posts = sectSection.state.stewardPosts;
  const binding = getBinding();
  if (!binding.isChecked) {
    // Set first: moving a holder notifies listeners, which may ask for the stewards.
    binding.isChecked = true;
    repairPosts(posts);
  }
  return posts;
}

export function getSteward(post: SectStewardPost): DiscipleRecord | null {
  const holder = DiscipleRepository.getByRosterIndex(getPosts()[post]);
  return holder && isLiving(holder) ? holder : null;
}
