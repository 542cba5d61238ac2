/*
 * Runs save requests against IndexedDB on a worker thread and posts back each answer.
 */
import { IndexedDbTextDriver } from '../../storage/IndexedDbTextDriver';
import { createSaveWriter, type SaveWriterRequest } from './saveWriter';

const write = createSaveWriter(new IndexedDbTextDriver(), (message, options) =>
  postMessage(message, options),
);
// Nothing is awaited here, so requests can overlap.
addEventListener('message', (event: MessageEvent<SaveWriterRequest>) => void write(event.data));
