/*
 * Carries out the game's file operations with Node's synchronous calls, so each is finished when
 * it returns. Writing, removing and renaming report failure as `false`; reading and creating a
 * directory throw.
 */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import type { NativeFileUtilities } from '../../../src/core/storage/NativeFileTextDriver';

function succeeds(change: () => void): boolean {
  try {
    change();
    return true;
  } catch {
    return false;
  }
}

/** Real files for a game that runs without a browser: set it as `PlatformStorage.nativeFiles` before the game starts. */
export class NodeFileUtilities implements NativeFileUtilities {
  constructor(readonly writablePath: string) {}

  fileExists(path: string): boolean {
    // `statSync` throws for a missing path, so existence is checked first.
    return existsSync(path) && statSync(path).isFile();
  }

  readText(path: string): string {
    return readFileSync(path, 'utf8');
  }

  writeText(path: string, text: string): boolean {
    // `flush` pushes the data to the disk before the file is closed.
    return succeeds(() => writeFileSync(path, text, { flush: true }));
  }

  removeFile(path: string): boolean {
    // Without `force`, removing a missing file throws, which gives `false` here.
    return succeeds(() => rmSync(path));
  }

  renameFile(from: string, to: string): boolean {
    return succeeds(() => renameSync(from, to));
  }

  directoryExists(path: string): boolean {
    return existsSync(path) && statSync(path).isDirectory();
  }

  createDirectory(path: string): void {
    mkdirSync(path);
  }
}
