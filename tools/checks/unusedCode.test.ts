/*
 * Runs the search over a small in-memory project in which only the main file varies, and compares
 * the whole list in order of declaration.
 */
import { expect, it } from 'vitest';
import { findUnusedCode } from './unusedCode';

const WALLET = `
  export const LIMIT = 9;
  export class Wallet {
    static pay() {}
    count() {}
  }`;

// In the `Bank.pay()` row, `Wallet` stands only left of a dot, so its static `pay` needs the exact
// pair `Wallet.pay`. The destructured `count` is enough for the instance method.
it.each([
  ['', 'LIMIT Wallet Wallet.pay Wallet.count'],
  [
    "import { LIMIT } from './Wallet'; export { Wallet } from './Wallet';",
    'LIMIT Wallet Wallet.pay Wallet.count',
  ],
  ["import { Wallet as Purse } from './Wallet'; Purse.pay(LIMIT);", 'Wallet.count'],
  ['Wallet.name; Bank.pay(); const { count } = wallet;', 'LIMIT Wallet.pay'],
  ["for (const service of [Wallet]) service.pay(); wallet['count']();", 'LIMIT'],
  ["(await import('./Wallet')).Wallet.pay();", 'LIMIT Wallet.count'],
])('after "%s" finds %s', (main, unused) => {
  const found = findUnusedCode({
    'src/Wallet.ts': WALLET,
    'src/Wallet.test.ts': 'Wallet.pay(LIMIT); new Wallet().count();',
    'src/main.ts': main,
  });
  expect(found).toEqual(unused.split(' ').map(name => `src/Wallet.ts: ${name}`));
});
