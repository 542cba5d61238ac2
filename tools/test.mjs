// `npm test`: installs, then types, style, import rules, unit tests and browser tests, in this order.
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { installPackages, run } from './install.mjs';

installPackages();
run('npm', ['run', '--silent', 'check']);
run('npm', ['run', '--silent', 'assets']);
run('npx', ['vitest', 'run']);

const names = ['chromium', 'chromium-browser', 'google-chrome', 'chrome', 'msedge'];
const onPath = (process.env.PATH ?? '')
  .split(delimiter)
  .some(folder => names.some(name => existsSync(join(folder, name))));
if (process.env.CHROMIUM_PATH || onPath) {
  run('npx', ['vitest', 'run', '--config', 'vitest.e2e.config.ts']);
} else {
  console.error(
    'No Chromium was found, so the browser tests did not run.\n' +
      'Install one (Debian: apt-get install chromium) or name it in CHROMIUM_PATH, and run npm test again.',
  );
  // A tester without a browser may go on; the project's own checks must not.
  process.exitCode = process.env.CI ? 1 : 0;
}
