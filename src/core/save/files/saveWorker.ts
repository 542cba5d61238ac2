import { IndexedDbTextDriver } from '../../storage/IndexedDbTextDriver';
import { createSaveWriter, type SaveWriterRequest } from './saveWriter';

const write = createSaveWriter(new IndexedDbTextDriver(), message => postMessage(message));
addEventListener('message', (event: MessageEvent<SaveWriterRequest>) => void write(event.data));
