// The server's side of the console commands. The command registry has checked the caller's permission.
import type { PasswordLogin } from '#core/passwordLogin.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Participant } from '#game/world/participant.ts';
import type { ConsoleHost } from '#session/console/consoleHost.ts';
import { CLOSE } from '#session/protocol/protocol.ts';
import type { Client } from './client.ts';
import { nameInLog } from './log.ts';
import { startRound } from './rounds.ts';
import type { ServerState } from './serverState.ts';
import { serverLoad } from './status.ts';

/** The administrators' login as one player uses it: every attempt is logged. */
export function loggedLogin(
  { adminLogin, log }: ServerState,
  participant: Participant,
): Pick<PasswordLogin, 'enabled' | 'check'> {
  return {
    enabled: adminLogin.enabled,
    check(address, password) {
      try {
        adminLogin.check(address, password);
      } catch (failure) {
        log(`${nameInLog(participant)} could not log in as administrator: ${reasonOf(failure)}`);
        throw failure;
      }
      log(`${nameInLog(participant)} logged in as administrator`);
    },
  };
}

/** What the player reads after "Disconnected: ", and the operator in the log. */
const withReason = (action: string, reason: string): string => (reason ? `${action}: ${reason}` : action);

/** The console operations of one player. */
export function consoleHost(
  server: ServerState,
  own: Client,
  participant: Participant,
): Partial<ConsoleHost> {
  const { world, players, bans, departures, reconnectTokens } = server;
  const log = (action: string): void => server.log(`${nameInLog(participant)} ${action}`);

  /** Also those who are gone: nobody else could remove what waits for them. */
  const everyone = (): Participant[] => [...players.keys(), ...world.absent];
  function byId<Person extends Pick<Participant, 'id'>>(people: readonly Person[], id: number): Person {
    const person = people.find((one) => one.id === id);
    if (!person) throw new Error(`No player ${id}`);
    return person;
  }

  return {
    restart() {
      log('restarted the round');
      startRound(server);
      return 'Round restarted';
    },
    perf: () => serverLoad(server),
    kick(id, reason) {
      const target = byId(everyone(), id);
      log(`kicked ${nameInLog(target)}`);
      players.get(target)?.client.close(CLOSE.kicked, withReason('Kicked', reason));
      reconnectTokens.forget(target);
      world.leave(target);
      return `Kicked ${target.name}`;
    },
    ban(id, reason) {
      const target = byId([...everyone(), ...departures], id);
      const { name } = target;
      const hasLeft = 'address' in target;
      const address = hasLeft ? target.address : reconnectTokens.addressOf(target);
      // They could no longer join to remove the ban.
      if (address === own.address) {
        const advice = hasLeft ? '' : ' Use kick instead.';
        throw new Error(`${name} has your own address, so the ban would hit you too.${advice}`);
      }
      if (bans.has(address)) throw new Error(`${name}'s address is already banned`);
      const ban = bans.add({ address, name, reason });
      log(`banned ${nameInLog(target)} and the address ${address} (ban ${ban})`);
      for (const other of server.clients) {
        if (other.address === address) other.close(CLOSE.kicked, withReason('Banned', reason));
      }
      reconnectTokens.ban(address);
      return `Banned ${name} (ban ${ban})`;
    },
    unban(id) {
      if (!bans.remove(id)) throw new Error(`No ban ${id}`);
      log(`removed ban ${id}`);
      return `Removed ban ${id}`;
    },
    bans: () => bans.list(),
    say(text) {
      log(`announced ${JSON.stringify(text)}`);
      for (const { client } of players.values()) client.send({ t: 'notice', text });
      return 'Announcement sent';
    },
  };
}
