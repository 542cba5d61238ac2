import { createTextDriver } from './PlatformStorage';
import type { TextStorageDriver } from './TextStorageDriver';

/** Small files stored beside the saves. Writes run one at a time, in request order. */
export class SettingsFiles {
  private driver: TextStorageDriver | null = null;
  private lastWrite: Promise<void> = Promise.resolve();

  /** `failure` is logged when a write fails; the settings in memory stay in effect. */
  constructor(private readonly failure: string) {}

  async read(path: string): Promise<string | null> {
    return this.storage().readText(path);
  }

  write(path: string, text: string): Promise<void> {
    this.lastWrite = this.lastWrite.then(async () => {
      try {
        await this.storage().writeText(path, text);
      } catch (error) {
        console.warn(this.failure, error);
      }
    });
    return this.lastWrite;
  }

  private storage(): TextStorageDriver {
    this.driver ??= createTextDriver();
    return this.driver;
  }
}
