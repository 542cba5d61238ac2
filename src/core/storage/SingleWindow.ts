const LOCK_NAME = 'vorelune2_saves';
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
    claim ??= askForLock(locks).then(isClaimed => {
      if (!isClaimed) claim = null;
      return isClaimed;
    });
    return claim;
  },

  async isOpenElsewhere(): Promise<boolean> {
    const locks = globalThis.navigator?.locks;
    if (!locks || isOwner) return false;
    for (let query = 1; ; query++) {
      // As in `claim`, assume that there is no other window when the browser denies locks.
      const { held } = await locks.query().catch((): LockManagerSnapshot => ({}));
      if (!held?.some(lock => lock.name === LOCK_NAME)) return false;
      if (query === QUERIES) return true;
      await new Promise(resolve => setTimeout(resolve, LOCK_TIMEOUT_MS / QUERIES));
    }
  },
};
