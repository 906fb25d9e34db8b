// Where the community of the game meets. Only these hosts are ever opened in the person's own browser.

export const SOCIAL_HOSTS = [
  'discord.com',
  'discord.gg',
  'youtube.com',
  'www.youtube.com',
  'x.com',
  'www.x.com',
] as const;

/** The normalised address when it leads to one of the hosts, else the empty text. */
export function socialUrl(address: unknown): string {
  if (typeof address !== 'string' || !URL.canParse(address)) return '';
  const { protocol, username, password, host, href } = new URL(address);
  const known = SOCIAL_HOSTS.some((allowed) => allowed === host);
  return protocol === 'https:' && username === '' && password === '' && known ? href : '';
}
