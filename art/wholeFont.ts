import { fileURLToPath } from 'node:url';

/** The file that the game's fonts are cut from. The package names it "latin", but it holds the whole Chinese font. */
export function findWholeFont(): string {
  return fileURLToPath(
    import.meta.resolve('@fontsource/lxgw-wenkai/files/lxgw-wenkai-latin-500-normal.woff2'),
  );
}
