// The sample save `opening`: a sect just founded, with the opening guide and the main quest still ahead.
import { bootHeadless, startNewGame } from '../../../src/testing/headless';
import { writeSample } from './largeSect';

bootHeadless();
await startNewGame({ opening: true });
writeSample();
