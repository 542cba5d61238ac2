// `npm test`: installs what is missing, then types, style, import rules, unit tests and browser tests.
import { installPackages } from './install.mjs';

installPackages();
await import('tsx');
await import('./runTests.ts');
