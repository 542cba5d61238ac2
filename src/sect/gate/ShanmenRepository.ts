import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { readWhole } from '../../base/fields';
import { ListenerSet } from '../../base/ListenerSet';
import { once } from '../../base/once';
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Time } from '../../engine/Time';
import type { OffspringChild } from '../../growth/kinship/OffspringChild';
import { offspringSection } from '../../growth/kinship/OffspringSection';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { YOUNGEST_MEMBER_AGE } from '../../members/roster/RecruitedMembers';
import { adOrGift } from '../../shell/services/RewardedAdService';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId } from '../../world/WorldState';
import { BuildingRepository } from '../buildings/BuildingRepository';
import { normalizeSectLevel } from '../SectLevelConfig';
import { getSteward } from '../stewardPosts';
import {
  compareCandidates,
  matchesAutoRecruitSettings,
  normalizeAutoRecruitSettings,
  type ShanmenAutoRecruitSettings,
} from './AutoRecruitRules';
import {
  buildCandidatePreview,
  createCandidate,
  drawCandidateRoot,
  drawOpeningRoot,
  getBatchSize,
  getOpeningTargetSkill,
  isOpeningSpecialtyMatch,
} from './CandidateRules';
import type { RecruitEntry } from './RecruitEntry';
import {
  type RecruitCandidate,
  SHANMEN_REFRESH_GRANT_SIZE,
  type ShanmenState,
  shanmenSection,
} from './ShanmenSection';

/** The main quest asks for a member who reaches Foundation. */
const OPENING_REALM_CEILING = 10;
const OPENING_SEARCH_ATTEMPTS = 1024;

export interface RecruitEvent {
  member: DiscipleRecord;
  /** The profile's id when the recruit is a wandering cultivator. */
  candidateId: string;
  /** Absent for a wandering cultivator. */
  automatic?: boolean;
}

const getBinding = perSave(() => ({ isInitialized: false }));
const previews = new WeakMap<RecruitCandidate, DiscipleRecord>();

function getPreview(candidate: RecruitCandidate): DiscipleRecord {
  if (!previews.has(candidate)) previews.set(candidate, buildCandidatePreview(candidate));
  return previews.get(candidate)!;
}

/** The sect gate: the yearly candidates, the residence's free places, and the only way to join after the founding. */
export class ShanmenRepository {
  private static readonly recruitListeners = new ListenerSet<RecruitEvent>('ShanmenRepository');

  static readonly ensureStarted = once(() => {
    GameTimeService.onMonthPassed(months => {
      if (months > 0) ShanmenRepository.ensureBatch();
    }, 'ShanmenRepository');
  });

  /** The first call for a loaded game draws the current year's batch, if that is still due. */
  static ensureInitialized(): void {
    if (!getBinding().isInitialized) this.ensureBatch();
  }

  /** Called after the member has joined the roster. A grown child raises no event. */
  static onRecruited(listener: (event: RecruitEvent) => void): () => void {
    return this.recruitListeners.add(listener);
  }

  // Candidates

  /** The previews are shared and read-only; the list is the caller's. */
  static getCandidates(): DiscipleRecord[] {
    return this.state.candidates.map(getPreview);
  }

  static recruit(candidateId: string, automatic = false): ActionResult<DiscipleRecord> {
    const { candidates } = this.state;
    const index = candidates.findIndex(({ id }) => id === candidateId);
    if (index < 0) return refuse('这位求道者已离开山门');
    const reason = this.getCapacityBlockReason();
    if (reason) return refuse(reason);
    const [{ id, ...entry }] = candidates.splice(index, 1);
    const member = this.admit(entry);
    this.recruitListeners.notify({ member, candidateId: id, automatic });
    return succeed(member);
  }

  static getManualRefreshesRemaining(): number {
    return this.state.manualRefreshesRemaining;
  }

  static grantManualRefreshes(count = SHANMEN_REFRESH_GRANT_SIZE): void {
    this.state.manualRefreshesRemaining += toWholeNumber(count);
    shanmenSection.commit();
  }

  /** Unlike the yearly batch, a refreshed one is not recruited automatically. */
  static replaceBatchUsingManualRefresh(): ActionResult {
    const { state } = this;
    if (state.manualRefreshesRemaining < 1)
      return refuse(adOrGift('刷新次数不足，请观看广告后再试', '刷新次数不足，请先领取今日赠礼'));
    state.manualRefreshesRemaining--;
    this.generateBatch();
    return succeed();
  }

  /** Returns a candidate who suits the main quest's first step, putting one first in the batch if there is none. */
  static ensureOpeningCandidateForPursuit(pursuit: string): DiscipleRecord | null {
    const target = getOpeningTargetSkill(pursuit);
    const present = this.getCandidates().find(
      preview => preview.realmCeiling >= OPENING_REALM_CEILING && isOpeningSpecialtyMatch(preview, target),
    );
    if (present) return present;
    const candidate = target
      ? { ...this.drawCandidate(drawOpeningRoot), guidedSpecialty: target }
      : this.searchSpecialist();
    if (candidate) this.state.candidates[0] = candidate;
    shanmenSection.commit();
    return candidate && getPreview(candidate);
  }

  // Automatic recruitment

  /** A copy that the caller may edit. */
  static getAutoRecruitSettings(): ShanmenAutoRecruitSettings {
    return normalizeAutoRecruitSettings(this.state.autoRecruit);
  }

  /** Recruits nobody now: the settings act on the next yearly batch. */
  static setAutoRecruitSettings(settings: ShanmenAutoRecruitSettings): void {
    this.state.autoRecruit = normalizeAutoRecruitSettings(settings);
    shanmenSection.commit();
  }

  /** Empty while automatic recruitment is off. */
  static getAutoRecruitMatches(): DiscipleRecord[] {
    const { autoRecruit } = this.state;
    if (!autoRecruit.enabled) return [];
    return this.getCandidates().filter(preview => matchesAutoRecruitSettings(preview, autoRecruit));
  }

  // Places and population

  static getCapacity(): number {
    return BuildingRepository.getLevelConfig('jusuo')?.discipleCapacity ?? 0;
  }

  /** Living members, and the children who haven't joined yet. */
  static getMemberCount(): number {
    return DiscipleRepository.getLivingGrowthSnapshot().length + offspringSection.state.children.length;
  }

  /** The places taken, including those held for unborn children. */
  static getReservedCapacityCount(): number {
    return this.getMemberCount() + offspringSection.state.pregnancies.length;
  }

  /** Why nobody can be recruited now; null while a place is free. */
  static getCapacityBlockReason(): string | null {
    const capacity = this.getCapacity();
    if (this.getReservedCapacityCount() < capacity) return null;
    return this.getMemberCount() < capacity ? '居所余席已为待诞子嗣预留，暂不可再收徒' : '居所已满，无法收徒';
  }

  static getSectLevel(): number {
    return normalizeSectLevel(getCurrentSave()?.sect?.level);
  }

  /** The stored figure, else that of the headquarters' cell; null when neither is known. */
  static getTerritoryPopulation(): number | null {
    const world = getCurrentSave()?.world;
    const stored = readWhole(world?.territoryPopulation, null);
    if (stored !== null) return stored;
    const cells = WorldMapCellData.shared;
    const cell = cells?.getCellById(getPlayerHeadquartersCellId(world));
    return cells && cell ? cells.getResourcePreview(cell).population : null;
  }

  // Other ways of joining

  /** Null when no place is free. */
  static registerWanderingCultivator(profile: DiscipleRecord): DiscipleRecord | null {
    this.ensureInitialized();
    if (this.getCapacityBlockReason()) return null;
    const { generationSeed: seed = 0, spiritRootId, age } = profile;
    const member = this.admit({ seed, spiritRootId, age, wanderingCultivator: profile });
    this.recruitListeners.notify({ member, candidateId: profile.id });
    return member;
  }

  /** Needs no free place, because the child has held one since conception. */
  static registerGrownOffspring(child: OffspringChild): DiscipleRecord {
    const { seed, spiritRootId } = child;
    return this.admit({ seed, spiritRootId, age: YOUNGEST_MEMBER_AGE, offspring: child });
  }

  private static get state(): ShanmenState {
    this.ensureInitialized();
    return shanmenSection.state;
  }

  private static admit(entry: RecruitEntry): DiscipleRecord {
    const { recruits } = this.state;
    const people = [...DiscipleRepository.getRuntimeRosterView(), ...offspringSection.state.children];
    const member = DiscipleRepository.buildRecruitedMember(entry, new Set(people.map(({ name }) => name)));
    // Before the roster calls its listeners, so that list and roster agree whatever they do.
    recruits.push(entry);
    shanmenSection.commit();
    DiscipleRepository.addRecruitedMember(member);
    return member;
  }

  /** Draws one batch, however many years have passed. */
  private static ensureBatch(): void {
    getBinding().isInitialized = true;
    const { state } = this;
    const { year } = GameTimeService.getDate();
    if (year <= state.batchYear) return;
    state.batchYear = year;
    this.generateBatch();
    this.recruitAnnualMatches();
  }

  private static generateBatch(): void {
    const { state } = this;
    const quest = getCurrentSave()?.openingMainQuest;
    const keptId = quest?.step === 'recruit_first_disciple' ? quest.targetCandidateId : null;
    const hasSteward = getSteward('shanmen') !== null;
    const size = getBatchSize(this.getTerritoryPopulation() ?? 0, hasSteward);
    state.candidates = state.candidates.filter(({ id }) => id === keptId);
    while (state.candidates.length < size) state.candidates.push(this.drawCandidate());
    shanmenSection.commit();
  }

  private static recruitAnnualMatches(): void {
    for (const { id } of this.getAutoRecruitMatches().sort(compareCandidates)) this.recruit(id, true);
  }

  private static drawCandidate(drawRoot = drawCandidateRoot): RecruitCandidate {
    const root = drawRoot(Time.random, BuildingRepository.getLevel('shanmen'));
    return createCandidate(Time.random, this.state.seedCounter++, root.id);
  }

  private static searchSpecialist(): RecruitCandidate | null {
    for (let attempt = 0; attempt < OPENING_SEARCH_ATTEMPTS; attempt++) {
      const candidate = this.drawCandidate();
      if (isOpeningSpecialtyMatch(getPreview(candidate), null)) return candidate;
    }
    return null;
  }
}
