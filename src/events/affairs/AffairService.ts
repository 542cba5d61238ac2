import { afterCurrentWork } from '../../base/afterCurrentWork';
import { callGuarded, reportError } from '../../base/guard';
import { ListenerSet } from '../../base/ListenerSet';
import { once } from '../../base/once';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { CaveIncident } from '../caves/CaveIncident';
import { findCave } from '../caves/caveRecords';
import { AffairRepository } from './AffairRepository';
import type { AffairEntry } from './AffairSection';
import type { AffairSource, AffairViewEntry } from './AffairSource';
import { AFFAIR_SOURCES } from './affairSources';

const NAME = 'AffairService';

const listeners = new ListenerSet(NAME);
let isSyncing = false;
let isRefreshQueued = false;

/** A source that throws is logged and skipped, and keeps the entries it had. */
function forEachSource(work: (source: AffairSource) => void): void {
  for (const source of AFFAIR_SOURCES) callGuarded(`${NAME}:${source.kind}`, work, source);
}

/** Returns whether the list has changed. The repository's listeners may read the list meanwhile. */
function syncAllSources(): boolean {
  if (isSyncing || !getCurrentSave()) return false;
  isSyncing = true;
  const changes: boolean[] = [];
  forEachSource(source => {
    const open = source.listOpen();
    for (const affair of open) changes.push(AffairRepository.upsertSource(source.kind, affair));
    changes.push(AffairRepository.removeSourcesExcept(source.kind, new Set(open.map(each => each.sourceId))));
  });
  isSyncing = false;
  return changes.includes(true);
}

function sync(): void {
  if (syncAllSources()) listeners.notify();
}

/** Any number of requests end in one pass, which never runs inside a source's own update. */
function requestSourceRefresh(): void {
  if (isRefreshQueued) return;
  isRefreshQueued = true;
  afterCurrentWork(NAME, () => {
    isRefreshQueued = false;
    sync();
  });
}

const subscribe = once(() => {
  forEachSource(source => source.watch(requestSourceRefresh));
  GameTimeService.onMonthPassed(requestSourceRefresh, NAME);
  // Deferred, so that it comes after the start of the services that need the land.
  WorldMapCellData.onSharedReady(requestSourceRefresh);
});

/** Keeps the affairs list in step with the world's events, each of which is an `AffairSource`. */
export class AffairService {
  /** Also brings the list up to date; every read begins with it. */
  static ensureStarted(): void {
    subscribe();
    sync();
  }

  /** Called after a pass that has changed the list. */
  static onChanged(listener: () => void): () => void {
    return listeners.add(listener);
  }

  static hasReminder(): boolean {
    AffairService.ensureStarted();
    return AffairRepository.hasReminder();
  }

  static countPending(): number {
    AffairService.ensureStarted();
    return AffairRepository.countPending();
  }

  /** The cave behind an affair, or null for any other kind. */
  static getIncident({ sourceType, sourceId }: AffairEntry): CaveIncident | null {
    return sourceType === 'world_cave' ? findCave(sourceId) : null;
  }

  /** The stage of the event that a commission belongs to, in the words of its card. Null when it has none. */
  static findStageText(taskId: string): string | null {
    const entry = AffairRepository.list().find(each => each.taskId === taskId);
    return (entry && describe(entry)?.stageText) ?? null;
  }

  /** In display order, without the entries whose record is gone. */
  static list(): AffairViewEntry[] {
    AffairService.ensureStarted();
    return AffairRepository.list().flatMap(entry => describe(entry) ?? []);
  }
}

/** A record that can't be described is logged, and costs only its own card. */
function describe(entry: AffairEntry): AffairViewEntry | null {
  const kind = entry.sourceType;
  try {
    const description = AFFAIR_SOURCES.find(source => source.kind === kind)?.describe(entry);
    return description ? ({ ...description, kind, save: entry } as AffairViewEntry) : null;
  } catch (error) {
    reportError(`${NAME}:${kind}`, error);
    return null;
  }
}
