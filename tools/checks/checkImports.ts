/*
 * Prints every broken import rule and every fault in the import circles of `src/`, and sets exit
 * code 1 if there are any.
 */
import { fileURLToPath } from 'node:url';
import { findCircleFaults } from './importCircles';
import { findImportFaults, readImportGraph } from './importRules';

const root = fileURLToPath(new URL('../../src', import.meta.url));
const faults = [
  ...findImportFaults(root).map(({ file, specifier, rule }) => `src/${file} imports ${specifier}: ${rule}`),
  ...findCircleFaults(readImportGraph(root)),
];
for (const fault of faults) console.error(fault);
if (faults.length > 0) process.exitCode = 1;
else console.log('Import rules hold.');
