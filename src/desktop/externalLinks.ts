import { socialUrl } from '#client/menu/communityLinks.ts';

/** Opens a community link in the system browser. Returns false if the URL is not on the allowlist. */
export async function openSocialLink(
  url: unknown,
  openExternal: (url: string) => Promise<void>,
): Promise<boolean> {
  const allowed = socialUrl(url);
  if (allowed === '') return false;
  await openExternal(allowed);
  return true;
}
