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

interface SocialLink {
  readonly label: string;
  readonly url: string;
}

/** A link without an address is not shown. */
const SOCIALS: readonly SocialLink[] = [
  { label: 'Discord', url: '' },
  { label: 'YouTube', url: '' },
  { label: 'X', url: '' },
];

/** The links that may be opened, with normalised addresses. */
export const activeSocials = (links = SOCIALS): SocialLink[] =>
  links.map(({ label, url }) => ({ label, url: socialUrl(url) })).filter(({ url }) => url !== '');
