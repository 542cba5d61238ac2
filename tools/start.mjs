// `npm start`: installs what is missing, serves the game and prints its URL; pictures are drawn on demand.
import { installPackages } from './install.mjs';

installPackages();
await import('tsx');
await import('./serveGame.ts');
