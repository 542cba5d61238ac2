import type { TextStorageDriver } from '../../storage/TextStorageDriver';
import { SaveLoadError } from '../SaveLoadError';
import { foldDelta } from './foldDelta';
import { decodeText, EncodedText } from './SaveText';
import { type StoreOptions, storeText } from './storeText';
import { DeltaBase } from './TextDelta';

export type WriterOptions = Pick<StoreOptions, 'keepsBackup' | 'ownMarks'>;

type Bytes = Uint8Array<ArrayBuffer>;

/** The thread borrows the bytes, and returns them with its answer. */
interface StoreRequest extends WriterOptions {
  path: string;
  bytes: Bytes;
}

interface FoldRequest {
  slotId: string;
  /** See `foldDelta`. */
  delta: string;
}

export type SaveWriterRequest = StoreRequest | FoldRequest;

export interface SaveWriterAnswer {
  bytes?: Bytes;
  /** The index of the stored text; see `EncodedText`. */
  offsets?: Int32Array<ArrayBuffer>;
  isFolded?: boolean;
  error?: string;
  /** The error's message is meant for the player. */
  isForPlayer?: boolean;
  /** The current file has no checksum, so only the main thread can validate it. */
  needsValidation?: boolean;
}

/** Some of the browser's errors carry a name and no message. */
function describeError(error: unknown): Pick<SaveWriterAnswer, 'error' | 'isForPlayer'> {
  const text = error instanceof Error ? error.message || error.name : String(error);
  return { error: text, isForPlayer: error instanceof SaveLoadError };
}

async function store(
  driver: TextStorageDriver,
  { path, bytes, ...options }: StoreRequest,
): Promise<SaveWriterAnswer> {
  const text = new EncodedText(bytes);
  let needsValidation = false;
  const isValidWithoutChecksum = () => {
    needsValidation = true;
    throw new Error('needs validation');
  };
  try {
    await storeText(driver, path, decodeText(text), { ...options, isValidWithoutChecksum });
    return { bytes, offsets: new DeltaBase(text).getOffsets() };
  } catch (error) {
    return { bytes, needsValidation, ...describeError(error) };
  }
}

async function fold(driver: TextStorageDriver, { slotId, delta }: FoldRequest): Promise<SaveWriterAnswer> {
  try {
    return { isFolded: await foldDelta(driver, slotId, delta) };
  } catch (error) {
    return describeError(error);
  }
}

/** Stores texts on a worker thread, because decoding, checking and copying ten megabytes would block several frames. */
export function createSaveWriter(
  driver: TextStorageDriver,
  answer: (message: SaveWriterAnswer, options: { transfer: ArrayBuffer[] }) => void,
): (request: SaveWriterRequest) => Promise<void> {
  return async request => {
    const message = await ('delta' in request ? fold(driver, request) : store(driver, request));
    const transfer = [message.bytes, message.offsets].flatMap(array => (array ? [array.buffer] : []));
    answer(message, { transfer });
  };
}
