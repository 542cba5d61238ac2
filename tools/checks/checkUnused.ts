/*
 * Prints each export or class member that at most tests use, and sets exit code 1 if there are
 * any.
 */
import { fileURLToPath } from 'node:url';
import { findUnusedCode, readSources } from './unusedCode';

const unused = findUnusedCode(readSources(fileURLToPath(new URL('../..', import.meta.url))));
for (const each of unused) console.error(`${each} is used by tests at most`);
if (unused.length > 0) process.exitCode = 1;
else console.log('Every export and class member is used.');
