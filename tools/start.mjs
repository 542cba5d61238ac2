// `npm start`: installs what is missing, serves the game and says where; pictures are drawn as they are needed.
import { installPackages } from './install.mjs';

installPackages();
await import('tsx');
await import('./serveGame.ts');
