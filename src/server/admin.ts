// The server's side of the console commands. The command registry has checked the caller's permission.
import type { ConsoleHost } from '#session/console/consoleHost.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import type { Client } from './client.ts';
import { startRound } from './rounds.ts';
import type { Player, ServerState } from './serverState.ts';
import { serverLoad } from './status.ts';

/** The console operations of one player. */
export function consoleHost(server: ServerState, own: Client): Partial<ConsoleHost> {
  const { players, bans, log } = server;

  function playerById(id: number): Player {
    const player = [...players.values()].find(({ participant }) => participant.id === id);
    if (!player) throw new Error(`No player ${id}`);
    return player;
  }

  return {
    restart() {
      startRound(server);
      return 'Round restarted';
    },
    perf: () => serverLoad(server),
    kick(id, reason) {
      const { client, participant } = playerById(id);
      client.close(CLOSE.kicked, reason || 'Kicked');
      return `Kicked ${participant.name}`;
    },
    ban(id, reason) {
      const { client, participant } = playerById(id);
      const { name } = participant;
      // They could no longer join to remove the ban.
      if (client.address === own.address) {
        throw new Error(`${name} has your own address, so the ban would hit you too. Use kick instead.`);
      }
      const ban = bans.add({ address: client.address, name, reason });
      for (const other of server.clients) {
        if (other.address === client.address) other.close(CLOSE.kicked, reason || 'Banned');
      }
      return `Banned ${name} (ban ${ban})`;
    },
    unban(id) {
      if (!bans.remove(id)) throw new Error(`No ban ${id}`);
      return `Removed ban ${id}`;
    },
    bans: () => bans.list(),
    say(text) {
      log(`Announcement: ${JSON.stringify(text)}`);
      for (const { client } of players.values()) client.send({ t: 'notice', text });
      return 'Announcement sent';
    },
  };
}
