import { beforeEach } from 'vitest';
import { type Serve, withBrowser } from '../withBrowser';
import { Player } from './Player';
import { serveSite } from './serveSite';

/** Serves the game for one test file, by default the built site, and opens it for a new player before each test. */
export function withNewPlayer(receive: (player: Player) => void, serve: Serve = serveSite): void {
  const served = withBrowser(serve);
  beforeEach(async () => {
    const player = await Player.create(served.browser, served.url);
    await player.open();
    receive(player);
    return () => player.leave();
  });
}
