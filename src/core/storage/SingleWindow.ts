const LOCK_NAME = 'vorelune2_saves';
/** Held for a few seconds by a window that changes saves without playing. */
const UPKEEP_LOCK_NAME = 'vorelune2_upkeep';
const UPKEEP_TIMEOUT_MS = 10_000;
/** A page that is being reloaded still holds its lock for a moment. */
const LOCK_TIMEOUT_MS = 1500;
const QUERIES = 4;

let claim: Promise<boolean> | null = null;
let isOwner = false;

function requestLock(locks: LockManager, options: LockOptions): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const holdUntilPageCloses = (lock: Lock | null) => {
      isOwner = lock !== null;
      resolve(isOwner);
      return isOwner ? new Promise<never>(() => {}) : undefined;
    };
    locks.request(LOCK_NAME, options, holdUntilPageCloses).catch(reject);
  });
}

async function isPlayed(locks: LockManager): Promise<boolean> {
  const { held } = await locks.query();
  return held?.some(lock => lock.name === LOCK_NAME) ?? false;
}

async function waitForUpkeep(locks: LockManager): Promise<void> {
  const signal = AbortSignal.timeout(UPKEEP_TIMEOUT_MS);
  await locks.request(UPKEEP_LOCK_NAME, { signal }, () => {}).catch(() => {});
}

async function askForLock(locks: LockManager): Promise<boolean> {
  try {
    return await requestLock(locks, { signal: AbortSignal.timeout(LOCK_TIMEOUT_MS) });
  } catch (error) {
    // Only a lock held by another window counts; a browser that denies locks to this page must not block play.
    if ((error as Error)?.name !== 'TimeoutError') return true;
    // On a busy machine the time can run out although the lock is free.
    return requestLock(locks, { ifAvailable: true }).catch(() => true);
  }
}

/** Two windows would overwrite each other's saves, so the first one to play takes an exclusive lock. */
export const SingleWindow = {
  /** Whether this window may change the saves. Every call retries until the lock is acquired; it is then kept. */
  claim(): Promise<boolean> {
    const locks = globalThis.navigator?.locks;
    if (!locks) return Promise.resolve(true);
    claim ??= askForLock(locks).then(async isClaimed => {
      if (isClaimed) await waitForUpkeep(locks);
      else claim = null;
      return isClaimed;
    });
    return claim;
  },

  /** Whether no other window can play while this one does. Always false where the browser denies locks. */
  isLocked(): boolean {
    return isOwner;
  },

  /**
   * Runs work that changes saves, unless a window plays or the browser can't tell. A window that begins to play
   * meanwhile waits for the work, but none ever sees the game as open elsewhere because of it.
   */
  async runWhileNobodyPlays(work: () => Promise<void>): Promise<void> {
    const locks = globalThis.navigator?.locks;
    if (!locks) return;
    // Not waiting for the lock: a window that was frozen while it held it would block this one's saves for good.
    await locks.request(UPKEEP_LOCK_NAME, { ifAvailable: true }, async lock => {
      if (lock && !(await isPlayed(locks))) await work();
    });
  },

  async isOpenElsewhere(): Promise<boolean> {
    const locks = globalThis.navigator?.locks;
    if (!locks || isOwner) return false;
    for (let query = 1; ; query++) {
      // As in `claim`, assume that there is no other window when the browser denies locks.
      if (!(await isPlayed(locks).catch(() => false))) return false;
      if (query === QUERIES) return true;
      await new Promise(resolve => setTimeout(resolve, LOCK_TIMEOUT_MS / QUERIES));
    }
  },
};
