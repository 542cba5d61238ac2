/*
 * Loads the font, pictures, folders and JSON that a scene needs, so that they are cached when it
 * opens. `listTasks` picks the tasks for a scene without starting them, and `preloadForScene` runs
 * them one after another under a shared time budget; several loads within one task run in
 * parallel. `runWithin` turns a failed task into a warning, after which the next task follows,
 * whereas a slow task ends the whole preload. Each task owns an equal slice of the overall
 * progress, however much it loads.
 */
import { clamp } from '../../base/rounding';
import { withDeadline } from '../../base/withDeadline';
import { Assets, Time } from '../../engine';
import { BUILDING_ENTRIES } from '../../hud/BuildingTable';
import { isSectOrPeakScene, SECT_SCENE, STORY_SCENE, WORLD_SCENE } from '../../hud/PeakTable';
import { FontManager } from '../../ui/FontManager';
import { sectGrounds } from '../../ui/places/sectGrounds';

export interface PreloadOptions {
  /** Extra pictures to preload, such as the portraits of a loaded game. */
  additionalSpritePaths?: readonly string[];
  additionalSpriteStatus?: string;
}

type Report = (fraction: number, status: string) => void;
type Progress = (fraction: number) => void;

interface PreloadTask {
  status: string;
  run(progress: Progress): Promise<void>;
}

/**
 * Shared by the tasks of a scene, not granted to each: if three tasks take 1000 ms apiece, the
 * fourth has 500 ms left.
 */
const BUDGET_MS = 3500;

const inFolder = (folder: string, names: readonly string[]) => names.map(name => `${folder}/${name}`);

const COMMON_UI_SPRITES = inFolder('textures/common', [
  'panel_common',
  'tab_on',
  'tab_off',
  'tab_chosen',
  'tab_danger',
  'tab_disabled',
  'section_panel',
  'mubian',
  'icons/shengwang',
  'icons/qiyun',
  'icons/daoyi',
  'icons/jiangyu',
  'icons/dizi',
  'icons/zhanglao',
]);
const TRAINING_SPRITES = ['textures/alchemy/alchemy_summary_frame', 'textures/common/popup_bg'];
const WORLD_DOCUMENTS = ['map_tiles/lod256/manifest', 'cells/world_cells'];
const WORLD_MARKERS = ['sect', 'family', 'escort', 'dynasty', 'merchant', 'spirit_vein_mine'];

/** Runs the loads in parallel and reports progress. It fails as soon as one asset is missing. */
async function loadAll(
  loads: readonly (() => Promise<readonly [what: string, found: unknown]>)[],
  progress: Progress,
): Promise<void> {
  let done = 0;
  // With no loads nothing below would report, so an empty list counts as finished here.
  if (loads.length === 0) progress(1);
  await Promise.all(
    loads.map(async load => {
      const [what, found] = await load();
      // Rejects `Promise.all` at once, but the other loads are not cancelled and go on in the
      // background.
      if (!found) throw new Error(`无法加载 ${what}`);
      progress(++done / loads.length);
    }),
  );
}

/**
 * Returns a function rather than a promise, so that loading starts when `loadAll` calls it and not
 * while the tasks are being listed.
 */
const sprite = (path: string, bundle?: string) => async () =>
  [path, await Assets.loadFrame(path, bundle)] as const;

/**
 * Repeated paths are dropped first, which also keeps the progress steps right: `a, b, a` makes two
 * loads of one half each.
 */
function sprites(status: string, paths: readonly string[]): PreloadTask {
  return {
    status,
    run: progress =>
      loadAll(
        [...new Set(paths)].map(path => sprite(path)),
        progress,
      ),
  };
}

function optionalSprites(status: string, paths: readonly string[]): PreloadTask {
  const loadOne = (path: string) => async () => {
    const frame = await Assets.loadFrame(path);
    if (!frame) console.warn(`[GameResourcePreloader] 可选资源加载失败，稍后按需重试: ${path}`);
    // Returns `true` whatever was found, so that `loadAll` does not take a missing picture for a
    // failure.
    return [path, true] as const;
  };
  return { status, run: progress => loadAll(paths.map(loadOne), progress) };
}

function folder(status: string, path: string): PreloadTask {
  return {
    status,
    async run(progress) {
      await Assets.loadFolder(path, (done, total) => progress(done / total));
      // Brings the task to 1 even when the loader gave no report of its own.
      progress(1);
    },
  };
}

const gameFont: PreloadTask = {
  status: '加载游戏字体',
  async run(progress) {
    await FontManager.ensureLoaded();
    progress(1);
  },
};

const worldData: PreloadTask = {
  status: '准备大世界数据',
  run(progress) {
    progress(0.2);
    const documents = WORLD_DOCUMENTS.map(
      path => async () => [path, await Assets.loadJson(path, 'world_map')] as const,
    );
    const markers = WORLD_MARKERS.map(kind => sprite(`textures/markers/${kind}_marker`, 'world_map'));
    // The first fifth is reported before anything has loaded; after 4 of the 8 files the share is
    // 0.6.
    return loadAll([...documents, ...markers], done => progress(0.2 + 0.8 * done));
  },
};

function listTasks(sceneName: string, options: PreloadOptions): PreloadTask[] {
  const tasks = [gameFont];
  if (sceneName === STORY_SCENE) {
    tasks.push(
      sprites('加载开局界面', ['textures/start/textBox']),
      folder('加载开局剧情', 'textures/start/story'),
    );
  }
  // Scenes other than the world map, the sect and its peaks end here, the menu among them.
  if (sceneName !== WORLD_SCENE && !isSectOrPeakScene(sceneName)) return tasks;

  tasks.push(sprites('加载公共界面', COMMON_UI_SPRITES), folder('加载宗门导航', 'textures/sect_base/mud'));
  if (options.additionalSpritePaths?.length) {
    // `||` lets an empty status fall back to the default as well.
    tasks.push(sprites(options.additionalSpriteStatus || '加载场景资源', options.additionalSpritePaths));
  }
  if (isSectOrPeakScene(sceneName)) {
    tasks.push(folder('加载诸峰导航', 'textures/sect_base/peak_nav'));
  }
  if (sceneName === 'FuFengScene') tasks.push(folder('加载制符堂符案', 'textures/talisman/desks'));
  if (sceneName === 'WuFengScene') tasks.push(optionalSprites('加载演武堂界面', TRAINING_SPRITES));
  if (sceneName === WORLD_SCENE) tasks.push(worldData);
  if (sceneName === SECT_SCENE) {
    const { picture, buildings } = sectGrounds.main;
    // Takes the signs of buildings that stand on the main grounds and leaves out the table's other
    // entries.
    const signs = BUILDING_ENTRIES.filter(({ id }) => id in buildings).map(({ sign }) => sign);
    tasks.push(
      sprites('加载宗门驻地', [picture]),
      sprites('加载宗门建筑', inFolder('textures/sect_base/buildings', Object.keys(buildings))),
      sprites('加载建筑标识', signs),
    );
  }
  return tasks;
}

/** Whether the task ended in time. After a timeout it continues to fill the cache but reports no more progress. */
async function runWithin(task: PreloadTask, milliseconds: number, progress: Progress): Promise<boolean> {
  let isOver = false;
  // Because `catch` comes before `then`, a failed task also yields `true` and the next one gets
  // its turn; `false` comes from the deadline alone.
  const work = task
    .run(fraction => isOver || progress(clamp(fraction, 0, 1)))
    .catch(error => {
      if (!isOver) console.warn(`[GameResourcePreloader] 资源预热失败，继续进入场景: ${task.status}`, error);
    })
    .then(() => true);
  try {
    return await withDeadline(work, Math.max(1, milliseconds), () => false);
  } finally {
    // From here on, a late report would pull the progress back behind that of the next task.
    isOver = true;
  }
}

/**
 * Preloads the next scene's assets during the transition. It is best effort: it never fails, and leaves slow assets to
 * the scene.
 */
export class GameResourcePreloader {
  static async preloadForScene(
    sceneName: string,
    onProgress: Report = () => {},
    options: PreloadOptions = {},
  ): Promise<void> {
    const tasks = listTasks(sceneName, options);
    const deadline = Time.now() + BUDGET_MS;
    for (const [index, task] of tasks.entries()) {
      const { status } = task;
      // With five tasks the fourth starts at 0.6, and half of it brings the total to 0.7.
      onProgress(index / tasks.length, status);
      const remaining = deadline - Time.now();
      if (remaining <= 0) {
        console.warn(`[GameResourcePreloader] 预热预算已用尽，跳过剩余任务: ${status}`);
      } else if (
        await runWithin(task, remaining, fraction => onProgress((index + fraction) / tasks.length, status))
      ) {
        continue;
      } else {
        console.warn(`[GameResourcePreloader] 资源预热超时，降级进入场景: ${status}`);
      }
      // Reached when the budget was already spent and when a task ran over it: the progress jumps
      // to full and the remaining tasks are dropped.
      onProgress(1, '跳过慢资源，进入场景');
      return;
    }
    onProgress(1, '资源准备完成');
  }
}
