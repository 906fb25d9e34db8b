// Writes the update feed beside the installers. The folder's content is what the feed's address has to serve.
import { createHash, createPrivateKey, createPublicKey, sign } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { FEED_FILE, type PublishedRelease, type SignedRelease } from '#desktop/platform/updateFeed.ts';

/** `installers` has their file names by system; `privateKey` is an Ed25519 key as PEM text. */
export function writeFeed(
  folder: string,
  version: string,
  installers: Readonly<Record<string, string>>,
  privateKey: string,
): void {
  const entries = Object.entries(installers).map(([system, file]) => {
    const content = readFileSync(join(folder, file));
    return [
      system,
      { file, size: content.length, sha256: createHash('sha256').update(content).digest('hex') },
    ];
  });
  const published: PublishedRelease = { version, installers: Object.fromEntries(entries) };
  const release = JSON.stringify(published);
  const signature = sign(null, Buffer.from(release), createPrivateKey(privateKey)).toString('base64');
  const signed: SignedRelease = { release, signature };
  writeFileSync(join(folder, FEED_FILE), `${JSON.stringify(signed, null, 2)}\n`);
}

/** Returns the PEM text that `release.ts` names. */
export const publicKeyOf = (privateKey: string): string =>
  createPublicKey(privateKey).export({ type: 'spki', format: 'pem' }).toString().trim();
