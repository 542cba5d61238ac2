/*
 * Runs a save writer on a worker thread: messages from the parent go straight to the writer, and
 * its answers are posted back with their transfer lists.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { createSaveWriter } from '../../../src/core/save/files/saveWriter';
import { NativeFileTextDriver } from '../../../src/core/storage/NativeFileTextDriver';
import { NodeFileUtilities } from './NodeFileUtilities';

const driver = new NativeFileTextDriver(new NodeFileUtilities(workerData as string));
const write = createSaveWriter(driver, (answer, { transfer }) => parentPort!.postMessage(answer, transfer));
parentPort!.on('message', write);
