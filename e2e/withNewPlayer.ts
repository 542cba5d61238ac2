import { beforeEach } from 'vitest';
import { Player } from './Player';
import { withBrowser } from './withBrowser';

/** Serves the game for one test file, and opens it for a new player before each test. */
export function withNewPlayer(receive: (player: Player) => void): void {
  const served = withBrowser();
  beforeEach(async () => {
    const player = await Player.create(served.browser, served.url);
    await player.open();
    receive(player);
    return () => player.leave();
  });
}
