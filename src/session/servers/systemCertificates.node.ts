import tls from 'node:tls';

/** Node has these since 22.19. */
interface CertificateStore {
  getCACertificates?(type: 'default' | 'system'): string[];
  setDefaultCACertificates?(certificates: readonly string[]): void;
}

const UNKNOWN_AUTHORITY =
  /^(UNABLE_TO_VERIFY_LEAF_SIGNATURE|UNABLE_TO_GET_ISSUER_CERT.*|SELF_SIGNED_CERT_IN_CHAIN)$/;
let trustsSystem = false;

/**
 * Repeats an https request that failed because Node doesn't know who signed the certificate, now with the authorities that
 * the system trusts. Virus scanners and companies' proxies read encrypted connections, and add their own there.
 */
export async function withSystemCertificates<Result>(request: () => Promise<Result>): Promise<Result> {
  try {
    return await request();
  } catch (failure) {
    const { code = '' } = ((failure as Error).cause ?? failure) as NodeJS.ErrnoException;
    const { getCACertificates, setDefaultCACertificates } = tls as typeof tls & CertificateStore;
    if (!UNKNOWN_AUTHORITY.test(code) || !getCACertificates) throw failure;
    // Another request that failed at the same time may have done it.
    if (!trustsSystem)
      setDefaultCACertificates?.([...getCACertificates('default'), ...getCACertificates('system')]);
    trustsSystem = true;
    return request();
  }
}
