/*
 * Runs the save writer in a worker thread: messages from the parent are its requests, `workerData`
 * names its folder, and answers are posted back.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { NativeFileTextDriver } from '../../src/core/NativeFileTextDriver';
import { createSaveWriter } from '../../src/core/saveWriter';
import { NodeFileUtilities } from '../NodeFileUtilities';

const driver = new NativeFileTextDriver(new NodeFileUtilities(workerData as string));
const write = createSaveWriter(driver, answer => parentPort!.postMessage(answer));
parentPort!.on('message', write);
