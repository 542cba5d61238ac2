import { fileURLToPath } from 'node:url';
import { findImportFaults } from './importRules';

const faults = findImportFaults(fileURLToPath(new URL('../../src', import.meta.url)));
for (const { file, specifier, rule } of faults) console.error(`src/${file} imports ${specifier}: ${rule}`);
if (faults.length > 0) process.exitCode = 1;
else console.log('Import rules hold.');
