// The Find Servers page, with one LAN server beside the samples.
import type { Game } from '#testing/browser/openGame.ts';
import { screenViewsWithTouch } from '../screenView.ts';

/** Runs in the page. */
function fakeShell(): void {
  const server = {
    name: 'A server with a name as long as any name can be',
    address: '192.168.1.20:27500',
    mode: 'war',
    map: 'city',
    mapLabel: 'City',
    players: 12,
    maxPlayers: 16,
    ping: 3,
    password: true,
    motd: 'Be nice.',
    version: '0.1.8',
    banner: 'https://play.example/banner.png',
  };
  localStorage.setItem('zembrick.serverBrowser.samples.v1', '1');
  localStorage.setItem(
    'zembrick.servers.v1',
    '{"name":"Ann","recent":["192.168.1.20","play.example:27510"]}',
  );
  Object.assign(globalThis, {
    zembrickDesktop: {
      discoverServers: async () => ({ servers: [server], warnings: [] }),
      serverBanner: async () => 'assets/ui/player-avatar.svg',
      newWindow: async () => {},
      getInfo: () => new Promise(() => {}),
      onUpdate: () => () => {},
    },
  });
}

const modes = ({ page }: Game) => page.getByRole('button', { name: 'Find Servers' }).click();

async function table(game: Game): Promise<void> {
  await modes(game);
  await game.page.locator('[data-mode="war"]').click();
  await game.page.locator('[data-address^="192"]').click();
}

async function password(game: Game): Promise<void> {
  await table(game);
  await game.page.locator('[data-address^="192"]').dblclick();
}

export default [
  ...screenViewsWithTouch(
    { 'servers-modes': modes, 'servers-table': table },
    { beforeLoad: fakeShell, preferences: { theme: 'dark' } },
  ),
  ...screenViewsWithTouch(
    { 'servers-password': password },
    { beforeLoad: fakeShell, preferences: { theme: 'light' } },
  ),
];
