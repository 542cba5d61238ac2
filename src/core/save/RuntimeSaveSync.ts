import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { Time } from '../../engine/Time';
import { AffairRepository } from '../../events/AffairRepository';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { PeakGongfaResolver } from '../../members/techniques/PeakGongfaResolver';
import { AlchemyRoomRepository } from '../../production/alchemy/AlchemyRoomRepository';
import { FormationHallRepository } from '../../production/formations/FormationHallRepository';
import { MountainGuardArrayNexusRepository } from '../../production/formations/MountainGuardArrayNexusRepository';
import { HerbGardenRepository } from '../../production/herbs/HerbGardenRepository';
import { RefiningRoomRepository } from '../../production/refining/RefiningRoomRepository';
import { TalismanHallRepository } from '../../production/talismans/TalismanHallRepository';
import { TalismanSacrificePlatformRepository } from '../../production/talismans/TalismanSacrificePlatformRepository';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { TaskRepository } from '../../tasks/TaskRepository';
import { DianjiangPlatformRepository } from '../../training/DianjiangPlatformRepository';
import { TrainingGroundRepository } from '../../training/TrainingGroundRepository';
import { RecordRepository } from '../log/RecordRepository';
import { ToastCenter } from '../log/ToastCenter';
import { FrameSlices } from '../time/FrameSlices';
import { GameTimeService } from '../time/GameTimeService';
import { onPageVisibilityChanged } from '../time/PageVisibility';
import type { GameSave } from './GameSave';
import { GameSaveService } from './GameSaveService';

const AUTOSAVE_INTERVAL_MS = 60_000;

type Source = { toSaveStateIfBound(): object | null | undefined };

/** Where the states live that are kept outside the record, in the order in which they are copied into it. */
const getSectionSources = (): readonly (readonly [keyof GameSave, Source])[] => [
  ['warehouse', InventoryRepository],
  ['equipmentInstances', EquipmentInstanceRepository],
  ['arrayPlateInstances', ArrayPlateInstanceRepository],
  ['formationHall', FormationHallRepository],
  ['mountainGuardArrayNexus', MountainGuardArrayNexusRepository],
  ['scriptures', ScriptureRepository],
  ['disciples', { toSaveStateIfBound: () => DiscipleRepository.collectProgressState() }],
  ['economy', EconomyRepository],
  ['buildings', BuildingRepository],
  ['alchemyRoom', AlchemyRoomRepository],
  ['refiningRoom', RefiningRoomRepository],
  ['talismanHall', TalismanHallRepository],
  ['talismanSacrificePlatform', TalismanSacrificePlatformRepository],
  ['herbGarden', HerbGardenRepository],
  ['trainingGround', TrainingGroundRepository],
  ['dianjiangPlatform', DianjiangPlatformRepository],
  ['shanmen', ShanmenRepository],
  ['tasks', TaskRepository],
  ['affairs', AffairRepository],
  ['records', RecordRepository],
];

/** Requests for one kind of write: those that come before it begins share it, later ones share the next. */
class WriteRequests {
  private isRequested = false;
  private requiresSync = false;
  private running: Promise<void> | null = null;

  constructor(private readonly serve: (takeRequiresSync: () => boolean) => Promise<void>) {}

  request(requiresSync: boolean): Promise<void> {
    this.isRequested = true;
    this.requiresSync ||= requiresSync;
    this.running ??= this.drain();
    return this.running;
  }

  private async drain(): Promise<void> {
    // Never within the step that asks: it may still be changing the game.
    await null;
    try {
      while (this.isRequested) await this.serve(this.take);
    } finally {
      this.running = null;
    }
  }

  private readonly take = (): boolean => {
    const { requiresSync } = this;
    this.isRequested = false;
    this.requiresSync = false;
    return requiresSync;
  };
}

/** Writes the running game: every minute, when the page is hidden, and whenever somebody asks for it. */
export class RuntimeSaveSync {
  private static started = false;
  private static isFailureTold = false;

  private static readonly writes = new WriteRequests(async takeRequiresSync => {
    await GameTimeService.waitForMonthSettlementComplete();
    const sync = takeRequiresSync() ? RuntimeSaveSync.syncToCachedSave : () => {};
    await GameSaveService.persistCurrentSave(sync, { atWrittenMoment: true });
    RuntimeSaveSync.isFailureTold = false;
  });

  private static readonly writesAfterFrame = new WriteRequests(async takeRequiresSync => {
    await Time.drawn();
    await RuntimeSaveSync.writes.request(takeRequiresSync());
  });

  static ensureStarted(): void {
    if (RuntimeSaveSync.started) return;
    DiscipleRepository.configurePeakGongfaResolver(PeakGongfaResolver.resolve);
    ScriptureRepository.onChanged(({ newlyCollectedIds }) => {
      PeakGongfaResolver.forgetLibrary();
      const gongfaIds = newlyCollectedIds.filter(id => getGongfaDefinition(id));
      if (gongfaIds.length > 0) DiscipleRepository.refreshAutomaticGongfaAssignments(gongfaIds);
    });
    RuntimeSaveSync.started = true;
    const timer: { unref?: () => void } | number = setInterval(
      RuntimeSaveSync.saveOnTimer,
      AUTOSAVE_INTERVAL_MS,
    );
    // A tool that has played its years may end.
    if (typeof timer === 'object') timer.unref?.();
    onPageVisibilityChanged(isHidden => {
      FrameSlices.setHurried(isHidden);
      if (isHidden) RuntimeSaveSync.saveAtOnce();
    });
    // Whoever shows toasts is only being built.
    void Time.drawn().then(RuntimeSaveSync.tellIfNothingIsKept);
  }

  /** Brings into the record what the repositories keep outside it: the state objects themselves, no copies. */
  static syncToCachedSave(): void {
    const save = GameSaveService.getCachedCurrentSave();
    if (!save) return;
    // The clock may not have been set to this game yet.
    if (GameTimeService.isClockOf(save)) save.time = GameTimeService.toSaveState();
    for (const [section, source] of getSectionSources()) {
      const state = source.toSaveStateIfBound();
      if (state) Object.assign(save, { [section]: state });
    }
  }

  /** Called after every change, and does nothing: changes reach storage with the next write. */
  static flushToDisk(): Promise<void> {
    return Promise.resolve();
  }

  /** As `flushToDisk`. */
  static flushToDiskAfterFrame(_requiresSync = true): Promise<void> {
    return Promise.resolve();
  }

  /** Ends when everything up to now is stored. */
  static flushToDiskImmediately(): Promise<void> {
    return RuntimeSaveSync.writes.request(true);
  }

  /** The same, but the frame is drawn first, so that the player sees the answer to his tap at once. */
  static flushToDiskAfterFrameImmediately(requiresSync = true): Promise<void> {
    return RuntimeSaveSync.writesAfterFrame.request(requiresSync);
  }

  /** Tells the player once in a row of failures, not every minute. */
  static reportAutomaticSaveFailure(error: unknown): void {
    console.warn('[RuntimeSaveSync] 自动保存未完成，当前内存进度保留，后续保存重试。', error);
    if (RuntimeSaveSync.isFailureTold) return;
    RuntimeSaveSync.isFailureTold = true;
    ToastCenter.show('保存未完成，请检查存储空间并手动保存后再退出。', true);
  }

  private static tellIfNothingIsKept(): void {
    const notice = GameSaveService.consumeStorageNotice();
    if (notice) ToastCenter.show(notice, true);
  }

  private static readonly saveOnTimer = (): void => {
    if (!GameSaveService.getCachedCurrentSave()) return;
    RuntimeSaveSync.flushToDiskAfterFrameImmediately().catch(RuntimeSaveSync.reportAutomaticSaveFailure);
  };

  /** A hidden page may be ended without another word, so everything is done at once: the open month and the write. */
  private static saveAtOnce(): void {
    if (!GameSaveService.getCachedCurrentSave()) return;
    GameTimeService.finishMonthSettlementImmediately();
    if (GameSaveService.persistOnLeaving(RuntimeSaveSync.syncToCachedSave)) return;
    RuntimeSaveSync.flushToDiskImmediately().catch(RuntimeSaveSync.reportAutomaticSaveFailure);
  }
}
