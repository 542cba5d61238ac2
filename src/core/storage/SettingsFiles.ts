import { createTextDriver, type TextStorageDriver } from './PlatformStorage';

/** Small files beside the saves; writes reach the storage one after another, in the order asked. */
export class SettingsFiles {
  private driver: TextStorageDriver | null = null;
  private lastWrite: Promise<void> = Promise.resolve();

  /** What the log says when a write fails; the settings in memory hold all the same. */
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
