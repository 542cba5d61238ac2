import { format } from 'node:util';
import { groupBy } from '../../src/base/groupBy';
import { mulberry32, pickOne, pickWeighted } from '../../src/base/random';
import { getCurrentSave } from '../../src/core/save/currentSave';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { type GameNode, Input, SceneDirector } from '../../src/engine';
import { MerchantSpotTradeService } from '../../src/events/trade/MerchantSpotTradeService';
import { MerchantSpotTradePanel } from '../../src/events/trade/screens/MerchantSpotTradePanel';
import { HUDRootBottomNav } from '../../src/hud/HUDRootBottomNav';
import { PEAK_ENTRIES, type PeakEntry, WORLD_SCENE } from '../../src/hud/PeakTable';
import { PANEL_ROWS, type PanelId } from '../../src/hud/panels/PanelTable';
import { type Finding, lookOver } from '../../src/shell/debug/lookOver';
import { pathOf, texts } from '../../src/shell/debug/screenReader';
import { CELL_KIND_NAMES, listCells, showCell } from '../../src/shell/debug/visitCell';
import { findOpenMap, showTeam } from '../../src/shell/debug/visitTeam';
import { TransitionManager } from '../../src/shell/transition/TransitionManager';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { listEscapable } from '../../src/ui';
import { sectGrounds } from '../../src/ui/places/sectGrounds';
import { listForces } from '../../src/world/forces/ForceCatalog';
import { checkInvariants, formatBrokenInvariant } from '../invariants';
import { RosterWatch } from '../invariants/RosterWatch';
import { chooseGesture, ESCAPE, type GestureContext, TAP } from './gestures';
import { TargetChooser } from './TargetChooser';
import { listOpenWindows, listTargets, type Target } from './targets';

/** Seconds after a gesture. Most let an animation end; the short one interrupts it, the long one lets months pass. */
const PAUSES = [0.05, 0.35, 0.35, 0.35, 0.35, 0.35, 0.45, 0.45, 0.45, 1.5];
/** A finding counts only if it is still there after this time, when animations have ended. */
const CONFIRM_SECONDS = 0.6;
/** The longest that the game may ignore input, or hold a pause without showing why. */
const MAX_BUSY_SECONDS = 20;
/** After this many gestures with a window open the monkey only looks for a way out. */
const MAX_STAY = 80;
const MAX_EXIT_ATTEMPTS = 200;
const CLOCK_RESTART_CHANCE = 0.2;
const PANEL_RETURN_CHANCE = 0.5;
const ENEMY_CHANCE = 0.25;
const NEAREST_CELLS = 12;
const TRAIL_LENGTH = 20;
/** The invariants cost more than a gesture. They are checked often enough for the trail to hold the cause. */
const GESTURES_PER_RECORD_CHECK = 8;
/** On a tour, the chance of a jump to some other place whenever no popup is open. */
const TOUR_JUMP_CHANCE = 0.15;
/** Longer than any window takes to fade out. */
const ESCAPE_SECONDS = 0.3;
/** Words of the windows that the player has to answer. */
const FORCED_CHOICE = /选择覆灭|确认入境|竞 拍 席/;

export interface MonkeyOptions {
  taps: number;
  seed: number;
  /** Panels to return to when the monkey has strayed from them. */
  panels?: readonly PanelId[];
  /** Keeps returning to the world map to open the status panel of a team or of its enemies. */
  visitsTeams?: boolean;
  /** Keeps returning to the world map to open a cell's popup and press one of its buttons. */
  visitsCells?: boolean;
  /** Keeps opening a force's spot market, whether or not the sect knows the force. */
  visitsMarkets?: boolean;
  /** Now and then jumps to any scene, panel, team, cell or market. */
  tours?: boolean;
  /** Runs frames for this much time. */
  play(seconds: number): Promise<void>;
}

export interface Fault {
  kind: 'error' | 'escape' | 'invariant' | 'look-over' | 'pause' | 'stuck';
  message: string;
  /** The last gestures before the fault, oldest first. */
  trail: string[];
}

export interface MonkeyReport {
  /** Look-over findings are collected; any other fault ends the run. */
  faults: Fault[];
  /** Every gesture made, in order. */
  log: string[];
  controlsTried: number;
  reached: Record<'scenes' | 'panels' | 'popups', Set<string>>;
}

const findHub = () => SceneDirector.scene?.getChild('HUDRoot')?.getComponent(HUDRootBottomNav);

/** One finding stands for all rows of a list. */
const keyOf = ({ kind, node }: Finding) => `${kind} ${pathOf(node).replace(/^[^/]*|\d+/g, '')}`;

/** A tour keeps to these, as the player must. */
function listOpenPeaks(): PeakEntry[] {
  return PEAK_ENTRIES.filter(({ id }) => getCurrentSave()?.sect.unlockedPeaks.includes(id));
}

function listReachablePanels(): PanelId[] {
  const openPeaks = listOpenPeaks();
  const closedPeaks = PEAK_ENTRIES.filter(peak => !openPeaks.includes(peak));
  return PANEL_ROWS.map(row => row.id).filter(
    panel => !closedPeaks.some(({ id }) => panel in sectGrounds[id].buildings),
  );
}

/** The window in front, unless it is the hub's panel frame. */
function findFrontPopup(): GameNode | null {
  const front = listOpenWindows().at(-1);
  return front && !front.name.startsWith('PanelPreview') ? front : null;
}

function isPausedWithoutReason(): boolean {
  return (
    GameTimeService.isPauseRequested() &&
    !GameTimeService.isPausedSimulationInProgress() &&
    listOpenWindows().length === 0
  );
}

class Monkey {
  private readonly faults: Fault[] = [];
  private readonly log: string[] = [];
  private readonly reached: MonkeyReport['reached'] = {
    scenes: new Set(),
    panels: new Set(),
    popups: new Set(),
  };
  private readonly knownFindings = new Set<string>();
  private readonly context: GestureContext;
  private readonly chooser: TargetChooser;
  private readonly rosterWatch = new RosterWatch();
  private gesturesInWindow = 0;
  private gesturesWithoutEffect = 0;

  constructor(private readonly options: MonkeyOptions) {
    this.context = { random: mulberry32(options.seed), play: options.play };
    this.chooser = new TargetChooser(this.context.random);
  }

  async run(): Promise<MonkeyReport> {
    const logError = console.error;
    // The engine catches exceptions in handlers and components and logs them, so this sees both.
    console.error = (...parts) => this.fail('error', format(...parts));
    try {
      for (let count = 0; count < this.options.taps && !this.hasFatalFault; count++) {
        await this.step();
        if (count % GESTURES_PER_RECORD_CHECK === 0) this.checkRecord();
      }
      if (!this.hasFatalFault) this.checkRecord(true);
    } catch (error) {
      this.fail('error', format(error));
    } finally {
      console.error = logError;
    }
    const { faults, log, reached } = this;
    return { faults, log, reached, controlsTried: this.chooser.triedCount };
  }

  private get hasFatalFault(): boolean {
    return this.faults.some(({ kind }) => kind !== 'look-over');
  }

  private get isLeaving(): boolean {
    return this.gesturesInWindow > MAX_STAY;
  }

  private fail(kind: Fault['kind'], message: string): void {
    if (!this.hasFatalFault) this.faults.push({ kind, message, trail: this.log.slice(-TRAIL_LENGTH) });
  }

  private async step(): Promise<void> {
    await this.steer();
    let targets: Target[] = [];
    const acceptsInput = await this.waitUntil(() => {
      targets = TransitionManager.isActive() ? [] : listTargets(this.context.random);
      return targets.length > 0;
    });
    if (!acceptsInput) {
      this.fail('stuck', `Nothing can be tapped in ${SceneDirector.sceneName}.`);
      return;
    }
    await this.act(targets);
    this.noteReached();
    await this.checkTexts();
    await this.checkPause();
    this.checkProgress();
  }

  /** Does what random taps would do too rarely: keeps time running and returns to the chosen panels. */
  private async steer(): Promise<void> {
    const { random } = this.context;
    const hub = findHub();
    if (!hub || hub.isLoadingScene || findFrontPopup()) return;
    const { panels = [] } = this.options;
    if (GameTimeService.speed === 0 && random() < CLOCK_RESTART_CHANCE) {
      this.record('start the clock');
      GameTimeService.setSpeed(2);
    }
    if (this.options.visitsTeams && !this.isLeaving && random() < PANEL_RETURN_CHANCE) {
      return this.visitTeam(hub);
    }
    if (this.options.visitsCells && !this.isLeaving && random() < PANEL_RETURN_CHANCE) {
      return this.visitCell(hub);
    }
    if (this.options.visitsMarkets && !this.isLeaving && random() < PANEL_RETURN_CHANCE) {
      return this.visitMarket(hub);
    }
    if (this.options.tours && !this.isLeaving && random() < TOUR_JUMP_CHANCE) return this.jump(hub);
    const isAimed = panels.some(id => id === hub.panels.selected);
    const panel = isAimed || this.isLeaving ? null : pickOne(random, panels);
    if (panel && random() < PANEL_RETURN_CHANCE) await this.visitPanel(hub, panel);
  }

  private jump(hub: HUDRootBottomNav): Promise<void> {
    const { random } = this.context;
    const visitAnyPanel = () => this.visitPanel(hub, pickOne(random, listReachablePanels())!);
    return pickWeighted(random, [
      { weight: 10, value: visitAnyPanel },
      { weight: 4, value: () => this.visitCell(hub) },
      { weight: 2, value: () => this.visitTeam(hub) },
      { weight: 2, value: () => this.visitPeak(hub) },
      { weight: 1, value: () => this.visitMarket(hub) },
    ])!();
  }

  private async visitPanel(hub: HUDRootBottomNav, panel: PanelId): Promise<void> {
    this.record(`open the panel ${panel}`);
    hub.panels.toggle(panel);
    await this.context.play(CONFIRM_SECONDS);
  }

  private async visitPeak(hub: HUDRootBottomNav): Promise<void> {
    const { scene } = pickOne(this.context.random, listOpenPeaks())!;
    this.record(`go to ${scene}`);
    void hub.changeScene(scene);
    await this.context.play(CONFIRM_SECONDS);
  }

  private async visitTeam(hub: HUDRootBottomNav): Promise<void> {
    const { random, play } = this.context;
    const task = pickOne(random, TaskRepository.listActive());
    if (!task) return;
    this.record(`visit the team ${task.id}`);
    const map = findOpenMap();
    if (map) showTeam(map, task, task.status === 'fighting' && random() < ENEMY_CHANCE);
    else void hub.changeScene(WORLD_SCENE);
    await play(CONFIRM_SECONDS);
  }

  private async visitCell(hub: HUDRootBottomNav): Promise<void> {
    const { random, play } = this.context;
    const map = findOpenMap();
    if (!map) {
      this.record('go to the world map');
      void hub.changeScene(WORLD_SCENE);
      return play(CONFIRM_SECONDS);
    }
    const cell = pickOne(random, listCells(map, pickOne(random, CELL_KIND_NAMES)!).slice(0, NEAREST_CELLS));
    if (!cell || !map.canFocus) return;
    this.record(`open the cell ${cell.id}`);
    showCell(map, cell);
    await play(CONFIRM_SECONDS);
    await this.checkTexts();
    // Left to chance, most gestures would land beside the popup and close it.
    const buttons = listTargets(random).filter(({ node }) => node.name.startsWith('WorldCellAction'));
    if (buttons.length > 0) await this.act(buttons);
  }

  /** Picks the kind of market first, so that the rare kinds are seen as often as the common ones. */
  private async visitMarket(hub: HUDRootBottomNav): Promise<void> {
    const { random, play } = this.context;
    const forcesByKind = groupBy(listForces(), ({ id }) => MerchantSpotTradeService.getMarketKind(id));
    forcesByKind.delete(null);
    const force = pickOne(random, pickOne(random, [...forcesByKind.values()])!)!;
    this.record(`open the market of ${force.id}`);
    MerchantSpotTradePanel.open(hub.node, force.id);
    await play(CONFIRM_SECONDS);
  }

  private async act(targets: readonly Target[]): Promise<void> {
    const { random, play } = this.context;
    // Leaving is by taps alone, because a phone has no Escape key.
    const { isLeaving } = this;
    const target = isLeaving ? this.chooser.chooseExit(targets) : this.chooser.choose(targets);
    const gesture = isLeaving ? TAP : chooseGesture(target, random);
    const [windowsBefore, textsBefore] = [listOpenWindows().length, texts().join()];
    this.record(`${gesture.name} ${target.key}`);
    if (gesture === ESCAPE) return this.pressEscape();
    await this.rosterWatch.watch(gesture.name, async () => gesture.perform(target, this.context));
    await play(pickOne(random, PAUSES)!);
    const windows = listOpenWindows().length;
    if (gesture === TAP) this.chooser.noteExit(target, windows < windowsBefore);
    this.gesturesInWindow = windows > 0 ? this.gesturesInWindow + 1 : 0;
    this.gesturesWithoutEffect =
      windows === 0 && texts().join() === textsBefore ? this.gesturesWithoutEffect + 1 : 0;
  }

  /** Escape closes the window in front and no other, or shows why not. */
  private async pressEscape(): Promise<void> {
    // A window that opens or closes doesn't count, and a card that has opened unasked takes no answer at first.
    const [frontBefore] = listEscapable();
    await this.context.play(ESCAPE_SECONDS);
    const [front, ...others] = listEscapable();
    if (front !== frontBefore) return;
    const [name, textsBefore] = [front && pathOf(front), texts().join()];
    Input.keyDown('Escape');
    await this.context.play(ESCAPE_SECONDS);
    const isClosed = (node: GameNode) => !node.isValid || !node.activeInHierarchy;
    if (others.some(isClosed)) this.fail('escape', `Escape also closed what was behind ${name}.`);
    if (!front || isClosed(front) || texts().join() !== textsBefore) return;
    if (!texts(front.parent!).some(line => FORCED_CHOICE.test(line)))
      this.fail('escape', `Escape does nothing in ${name}.`);
  }

  private record(action: string): void {
    this.log.push(`${this.log.length + 1}. ${SceneDirector.sceneName}: ${action}`);
  }

  private async waitUntil(condition: () => boolean): Promise<boolean> {
    for (let waited = 0; waited < MAX_BUSY_SECONDS; waited += CONFIRM_SECONDS) {
      if (condition()) return true;
      await this.context.play(CONFIRM_SECONDS);
    }
    return false;
  }

  private noteReached(): void {
    const { scenes, panels, popups } = this.reached;
    scenes.add(SceneDirector.sceneName);
    const panel = findHub()?.panels.selected;
    if (panel) panels.add(panel);
    const front = findFrontPopup();
    if (!front || TransitionManager.isActive()) return;
    // A popup's backdrop and body are siblings; their parent holds its title.
    const owner = front.children.length > 0 || !front.parent ? front : front.parent;
    popups.add(`${owner.name} "${texts(owner)[0] ?? ''}"`);
  }

  private async checkTexts(): Promise<void> {
    const listNew = () => lookOver().filter(finding => !this.knownFindings.has(keyOf(finding)));
    const suspects = new Set(listNew().map(keyOf));
    if (suspects.size === 0) return;
    await this.context.play(CONFIRM_SECONDS);
    for (const finding of listNew()) {
      const key = keyOf(finding);
      if (!suspects.delete(key)) continue;
      this.knownFindings.add(key);
      this.fail('look-over', `${finding.kind}: ${finding.message}`);
    }
  }

  private async checkPause(): Promise<void> {
    if (!isPausedWithoutReason() || (await this.waitUntil(() => !isPausedWithoutReason()))) return;
    this.fail(
      'pause',
      `Nothing is open, but a pause is held by: ${GameTimeService.listPauseOwners().join(', ')}`,
    );
  }

  private checkRecord(includeSlow = false): void {
    // Work that spans several frames announces its changes only when it ends.
    if (GameTimeService.isMonthSettlementInProgress() || GameTimeService.isPausedSimulationInProgress())
      return;
    const broken = checkInvariants({ includeSlow });
    if (broken.length > 0) this.fail('invariant', broken.map(formatBrokenInvariant).join('\n'));
  }

  private checkProgress(): void {
    if (this.gesturesInWindow > MAX_STAY + MAX_EXIT_ATTEMPTS) {
      this.fail('stuck', `No tap closes ${listOpenWindows().map(pathOf).join(', ')}.`);
    } else if (this.gesturesWithoutEffect > MAX_STAY + MAX_EXIT_ATTEMPTS) {
      this.fail('stuck', `No gesture changes anything in ${SceneDirector.sceneName}.`);
    }
  }
}

/** Makes random gestures on the running game, from the scene that is open, and checks the game after each. */
export function runMonkey(options: MonkeyOptions): Promise<MonkeyReport> {
  return new Monkey(options).run();
}
