/*
 * Runs the shared storage driver cases on real files, each in a new folder under one temporary
 * root that is removed at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, it } from 'vitest';
import { NativeFileTextDriver } from '../../../src/core/storage/NativeFileTextDriver';
import { storageDriverCases } from '../../../src/testing/fakes/storageDriverCases';
import { NodeFileUtilities } from './NodeFileUtilities';

const root = mkdtempSync(join(tmpdir(), 'saves-'));
afterAll(() => rmSync(root, { recursive: true }));

describe('real files', () => {
  it.each(storageDriverCases())('$name', ({ run }) => {
    const folder = mkdtempSync(join(root, 'store-'));
    // Each call makes a new driver on the same folder, so reopening has to find what was stored
    // there.
    const open = () => new NativeFileTextDriver(new NodeFileUtilities(folder));
    return run({ open, reopen: open });
  });
});
