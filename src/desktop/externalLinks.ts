import { socialUrl } from '#client/menu/communityLinks.ts';

/** Opens a community link in the person's own browser; false when the address is no such link. */
export async function openSocialLink(
  url: unknown,
  openExternal: (url: string) => Promise<void>,
): Promise<boolean> {
  const allowed = socialUrl(url);
  if (allowed === '') return false;
  await openExternal(allowed);
  return true;
}
