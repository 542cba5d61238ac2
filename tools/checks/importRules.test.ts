/*
 * Tests the import rules on real files, because the checker reads and resolves paths on disk. Each
 * test writes a small valid source tree to a temporary folder, adds at most one offending file,
 * and compares the faults found. Since the tree alone gives no faults, whatever is reported comes
 * from the added file.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { findImportFaults } from './importRules';

/** A small source tree that keeps every rule. */
const FIXTURE: Record<string, string> = {
  'main.ts': "import './engine'; await import('./hud/Hub');",
  'base/random.ts': "// import '../ui';\nconst text = \"import '../ui'\";",
  'engine/index.ts': "export * from './Time';",
  'engine/Time.ts': "import '../base/random';",
  'engine/render/Renderer.ts': "import 'pixi.js';",
  'ui/index.ts': "import '../engine';",
  'core/time/Clock.ts': "import '../../engine/Time';",
  'core/save/migration/migrate.ts': "import '../../../sect/Wallet';",
  'core/log/screens/LogPanel.ts': "import '../../../sect/Wallet'; import '../../../ui';",
  'sect/Wallet.ts': "import '../core/time/Clock'; import '../hud/services/Guide';",
  'sect/Wallet.test.ts': "import '../testing/startGame'; import '../ui';",
  'sect/screens/hall/rows.ts': "import '../../Wallet'; import '../../../ui';",
  'hud/Hub.ts': "import '../sect/screens/hall/rows';",
  'hud/services/Guide.ts': "import '../../sect/Wallet';",
  'testing/startGame.ts': "import '../hud/Hub'; import '../engine';",
};

/**
 * An extra file with the path of a fixture file would replace it, because the extra files are
 * spread last.
 */
function checkFixtureWith(extraFiles: Record<string, string>) {
  const root = mkdtempSync(join(tmpdir(), 'import-rules-'));
  // Registered before anything is written, so the folder goes away even if writing or checking
  // throws.
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const [file, code] of Object.entries({ ...FIXTURE, ...extraFiles })) {
    mkdirSync(dirname(join(root, file)), { recursive: true });
    writeFileSync(join(root, file), code);
  }
  return findImportFaults(root);
}

// Also covers what must not be reported: imports inside a comment or a string, a test file that
// uses `testing/` and `ui`, and a logic file that imports from `hud/services/`.
it('accepts a tree that keeps the rules', () => {
  expect(checkFixtureWith({})).toEqual([]);
});

// Each row holds the file to add, its code and a part of the expected rule. Between them they use
// static, type-only, lazy and re-exporting imports, since all of these count. `../engine` is
// refused to logic because it resolves to `engine/index.ts`, which is not among the headless
// files, while `engine/Time.ts` is.
it.each([
  ['base/bad.ts', "import { Time } from '../engine';", 'nothing above'],
  ['engine/bad.ts', "export * from '../ui';", 'nothing above'],
  ['ui/bad.ts', "import type { Wallet } from '../sect/Wallet';", 'nothing above'],
  ['ui/bad.ts', "type Clock = import('../core/time/Clock').Clock;", 'nothing above'],
  ['engine/bad.ts', "import 'pixi.js/events';", 'PixiJS'],
  ['core/time/bad.ts', "import '../../sect/Wallet';", 'know no feature'],
  ['core/storage/bad.ts', "import '../../sect/Wallet';", 'know no feature'],
  ['core/log/bad.ts', "import '../../sect/Wallet';", 'assemble a record'],
  ['sect/bad.ts', "import { Hub } from '../hud/Hub';", 'no screen'],
  ['sect/bad.ts', "export { rows } from './screens/hall/rows';", 'no screen'],
  ['sect/BadPanelView.ts', "import {\n  button,\n} from '../ui';", 'no screen'],
  ['hud/services/bad.ts', "const load = () => import('../Hub');", 'no screen'],
  ['sect/bad.ts', "import { Time } from '../engine';", 'headless'],
  ['hud/bad.ts', "await import('../testing/startGame');", 'test code'],
  ['sect/bad.ts', "import './Wallet.test';", 'test code'],
  ['sect/bad.ts', "import './Missing';", 'cannot be resolved'],
  ['sect/bad.ts', 'await import(path);', 'cannot be resolved'],
])('rejects %s with %j', (file, code, rule) => {
  // The array must match in length, so exactly one fault is expected. An import is reported under
  // the first rule it breaks: `core/time/bad.ts` also breaks the later rule about features in
  // core, but gives only the one about `core/time`.
  expect(checkFixtureWith({ [file]: code })).toMatchObject([{ file, rule: expect.stringContaining(rule) }]);
});
