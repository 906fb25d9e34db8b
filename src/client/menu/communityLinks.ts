// Community links. Only these hosts are ever opened in the user's own browser.

export const SOCIAL_HOSTS = [
  'discord.com',
  'discord.gg',
  'youtube.com',
  'www.youtube.com',
  'x.com',
  'www.x.com',
] as const;

/** Returns the normalised URL if its host is allowed, otherwise an empty string. */
export function socialUrl(address: unknown): string {
  if (typeof address !== 'string' || !URL.canParse(address)) return '';
  const { protocol, username, password, host, href } = new URL(address);
  const known = SOCIAL_HOSTS.some((allowed) => allowed === host);
  return protocol === 'https:' && username === '' && password === '' && known ? href : '';
}
