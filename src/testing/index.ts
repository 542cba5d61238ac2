// The one import of a test; `harness.test.ts` shows the usage. Tools run without vitest and import the files directly.
export { createTestSetup } from './createTestSetup';
export { play, readToasts, startEngine } from './engine';
export { enterScene, enterWorld, openPanel, startGame } from './game';
export { addCultivator } from './growth';
export { loadScene, passMonths, reloadGame, runUntilDone } from './headless';
export { addRecruit, createTestMember, loadBareSect } from './members';
export { createTestSave, currentSave, loadNewSave, reloadSave } from './saves';
export { findNode, findShown, readScreen, tap, typeInto } from './screen';
