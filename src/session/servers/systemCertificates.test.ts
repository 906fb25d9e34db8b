import { expect, test, vi } from 'vitest';
import { withSystemCertificates } from './systemCertificates.node.ts';

const trusted = vi.hoisted((): string[] => []);
vi.mock('node:tls', () => ({
  default: {
    getCACertificates: (type: string) => [type],
    setDefaultCACertificates: (certificates: string[]) => trusted.push(...certificates),
  },
}));

test('trusts whom the system trusts once a certificate is from somebody unknown', async () => {
  // `fetch` says in `cause` why it has failed.
  const request = (code: string) => async () => {
    if (!trusted.includes('system')) throw new TypeError('fetch failed', { cause: { code } });
    return 'the list';
  };
  await expect(withSystemCertificates(request('CERT_HAS_EXPIRED'))).rejects.toThrow('fetch failed');
  const atOnce = [1, 2].map(() => withSystemCertificates(request('UNABLE_TO_VERIFY_LEAF_SIGNATURE')));
  expect(await Promise.all(atOnce)).toEqual(['the list', 'the list']);
  expect(trusted).toEqual(['default', 'system']);
});
