// `npm run build`: installs what is missing and makes the static site in `dist/`.
import { installPackages } from './install.mjs';

installPackages();
await import('tsx');
await import('./buildSite.ts');
