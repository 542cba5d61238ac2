import { spawn } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Workshop } from '../art/Workshop';
import { findChromium } from '../e2e/browser';

interface Result {
  passed: number;
  failed: number;
}

const root = fileURLToPath(new URL('../', import.meta.url));
const CHECKS: Record<string, string[]> = {
  Types: ['tsc', '--noEmit'],
  Style: ['biome', 'check', '--error-on-warnings', '.'],
  'Import rules': ['tsx', 'tools/checks/checkImports.ts'],
  'Unused code': ['knip'],
  'Code that only tests use': ['tsx', 'tools/checks/checkUnused.ts'],
};

/** Runs a program of the installed packages; answers with what it printed when it failed. */
function run([program, ...args]: string[], isShown = false): Promise<string | null> {
  const child = spawn('npx', ['--no-install', program!, ...args], {
    cwd: root,
    shell: process.platform === 'win32',
    env: process.stdout.isTTY ? process.env : { ...process.env, NO_COLOR: '1' },
    stdio: ['ignore', isShown ? 'inherit' : 'pipe', isShown ? 'inherit' : 'pipe'],
  });
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  }
  return new Promise(resolve => child.on('close', code => resolve(code === 0 ? null : output)));
}

async function runChecks(): Promise<Result> {
  const names = Object.keys(CHECKS);
  const outputs = await Promise.all(names.map(name => run(CHECKS[name]!)));
  for (const [i, output] of outputs.entries()) {
    console.log(output === null ? `${names[i]}: in order` : `${names[i]}: FAILED\n${output}`);
  }
  const failed = outputs.filter(output => output !== null).length;
  return { passed: names.length - failed, failed };
}

async function runVitest(name: string, ...options: string[]): Promise<Result> {
  const reportFile = join(root, 'build', `${name}-tests.json`);
  rmSync(reportFile, { force: true });
  const reporters = ['--reporter=dot', '--reporter=json', `--outputFile.json=${reportFile}`];
  const output = await run(['vitest', 'run', '--silent=passed-only', ...reporters, ...options], true);
  try {
    const report = JSON.parse(readFileSync(reportFile, 'utf8'));
    // A file that can't even be loaded has no tests to count.
    const broken = report.testResults.filter(
      (file: { status: string; assertionResults: unknown[] }) =>
        file.status === 'failed' && file.assertionResults.length === 0,
    ).length;
    const failed = report.numFailedTests + broken;
    return { passed: report.numPassedTests, failed: output === null ? failed : Math.max(1, failed) };
  } catch {
    return { passed: 0, failed: 1 };
  }
}

/** A tester without a browser may go on; the project's own checks must not. */
async function runBrowserTests(): Promise<Result> {
  try {
    findChromium();
  } catch (error) {
    console.log(`The browser tests did not run. ${error instanceof Error ? error.message : error}`);
    return { passed: 0, failed: process.env.CI ? 1 : 0 };
  }
  return runVitest('browser', '--config', 'vitest.e2e.config.ts');
}

// Tests without a screen read the lists of pictures.
new Workshop();
// One after the other: the game's deadlines for loading a scene run in real time, and a busy machine misses them.
const results = [await runChecks(), await runVitest('unit'), await runBrowserTests()];
const sum = (key: keyof Result) => results.reduce((total, result) => total + result[key], 0);
console.log(`${sum('passed')} passed, ${sum('failed')} failed`);
process.exitCode = sum('failed') > 0 ? 1 : 0;
