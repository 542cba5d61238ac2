const LOCK_NAME = 'vorelune2_saves';
/** A page that is being reloaded still holds its lock for a moment. */
const LONGEST_WAIT_MS = 1500;
const QUERIES = 4;

let claim: Promise<boolean> | null = null;
let isOwner = false;

function askForLock(locks: LockManager): Promise<boolean> {
  return new Promise(resolve => {
    const holdUntilPageCloses = () => {
      isOwner = true;
      resolve(true);
      return new Promise<never>(() => {});
    };
    locks
      .request(LOCK_NAME, { signal: AbortSignal.timeout(LONGEST_WAIT_MS) }, holdUntilPageCloses)
      .catch(error => {
        // Only a lock that is taken counts; a browser that knows no locks for this page must not keep anyone from playing.
        resolve((error as Error)?.name !== 'TimeoutError');
      });
  });
}

/** Two windows that play on the same saves would overwrite each other: the first one that plays keeps them to itself. */
export const SingleWindow = {
  /** Whether this window may change the saves. It tries again at every call until it may, and then keeps the right. */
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
      // As in a claim: where the browser refuses all this, there is no other window to mind.
      const { held } = await locks.query().catch((): LockManagerSnapshot => ({}));
      if (!held?.some(lock => lock.name === LOCK_NAME)) return false;
      if (query === QUERIES) return true;
      await new Promise(resolve => setTimeout(resolve, LONGEST_WAIT_MS / QUERIES));
    }
  },
};
