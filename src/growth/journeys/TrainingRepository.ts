import { fnv1a32, mulberry32 } from '../../base/random';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { createProgress, rebindSavedMembers } from './saving/rebindSavedMembers';
import type { TrainingJourney, TrainingLogEntry } from './TrainingJourney';
import { type TrainingProgress, type TrainingState, trainingSection } from './TrainingSection';

const MAX_LOG_ENTRIES = 60;

export type LogDetails = Partial<Omit<TrainingLogEntry, 'month' | 'title' | 'text'>>;

interface Binding {
  readonly state: TrainingState;
  activeList: readonly TrainingJourney[] | null;
  hasChanged: boolean;
  isNoticeQueued: boolean;
}

const getSaveBinding = perSave((save): Binding => {
  const { state } = trainingSection;
  trainingSection.replace(state);
  if (save) rebindSavedMembers(state, GameTimeService.totalMonths);
  return { state, activeList: null, hasChanged: false, isNoticeQueued: false };
});

function getBinding(): Binding {
  // First, because building the roster may itself ask about journeys.
  DiscipleRepository.ensureInitialized();
  return getSaveBinding();
}

/** The journeys of the loaded game, filed under the current member ids. */
export class TrainingRepository {
  static get state(): TrainingState {
    return getBinding().state;
  }

  static getJourney(memberId: string): TrainingJourney | null {
    return getBinding().state.active[memberId] ?? null;
  }

  static isActive(journey: TrainingJourney): boolean {
    return TrainingRepository.getJourney(journey.memberId) === journey;
  }

  /** In the order of departure. The same list is returned until a journey starts or ends. */
  static listActive(): readonly TrainingJourney[] {
    const binding = getBinding();
    return (binding.activeList ??= Object.values(binding.state.active));
  }

  static add(journey: TrainingJourney): void {
    const binding = getBinding();
    binding.state.active[journey.memberId] = journey;
    binding.activeList = null;
  }

  static remove(journey: TrainingJourney): void {
    const binding = getBinding();
    delete binding.state.active[journey.memberId];
    binding.activeList = null;
  }

  static getProgress(memberId: string): TrainingProgress {
    const { members } = getBinding().state;
    return (members[memberId] ??= createProgress(DiscipleRepository.getRosterIndex(memberId) ?? undefined));
  }

  static log(journey: TrainingJourney, title: string, text: string, details: LogDetails = {}): void {
    const month = GameTimeService.totalMonths;
    journey.logs.push({ month, title, text, cellId: journey.cellId, ...details });
    journey.logs.splice(0, journey.logs.length - MAX_LOG_ENTRIES);
    journey.mapNotice = { sequence: (journey.mapNotice?.sequence ?? 0) + 1, title, month };
    TrainingRepository.markChanged();
  }

  /** The journey's next seeded generator. Its counter is saved, so a reloaded journey makes the same draws. */
  static createRandom(
    journey: TrainingJourney,
    purpose: 'ordinary-growth' | 'route' | 'event',
  ): () => number {
    return mulberry32(fnv1a32(`${getCurrentSave()?.slotId}|${journey.id}|${journey.sequence++}|${purpose}`));
  }

  static markChanged(): void {
    getBinding().hasChanged = true;
  }

  static notifyIfChanged(): void {
    if (getBinding().hasChanged) TrainingRepository.notifyChanged();
  }

  /** Tells the member screens and the listeners: once at the end of an open settlement, otherwise at once. */
  static notifyChanged(): void {
    const binding = getBinding();
    if (binding.isNoticeQueued) return;
    binding.isNoticeQueued = true;
    GameTimeService.deferMonthUiTask(() => {
      binding.isNoticeQueued = false;
      binding.hasChanged = false;
      DiscipleRepository.notifyRuntimeChanged();
      trainingSection.commit();
    }, 'training-changed');
  }
}
