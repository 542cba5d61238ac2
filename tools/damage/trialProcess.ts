// The process of a `TrialRunner`: answers each trial with its verdict.
import { playDamaged, type Trial } from './playDamaged';

process.on('uncaughtException', error => console.error(error));
process.on('message', async (trial: Trial) => process.send!(await playDamaged(trial)));
process.on('disconnect', () => process.exit());
