/** Thrown in a window that has joined a server, by what only the server does. */
export class ServerAuthorityError extends Error {}

/** Call before what would otherwise happen on the server and again in each player's window. */
export function requireAuthority({ remote }: { readonly remote?: unknown }, things: string): void {
  if (remote) throw new ServerAuthorityError(`${things} are server authoritative`);
}
