import { once } from 'node:events';
import type { AddressInfo, Server } from 'node:net';

/** Resolves once the server listens. A failure says in the operator's terms why it can't. */
export async function openPort(server: Server, host: string, port: number): Promise<AddressInfo> {
  try {
    await once(server.listen(port, host), 'listening');
    return server.address() as AddressInfo;
  } catch (failure) {
    const sentences: Readonly<Record<string, string>> = {
      EADDRINUSE: `Port ${port} is in use, perhaps by another server. Close that one, or choose another "port"`,
      EACCES: `The system doesn't let this program use port ${port}. Choose another "port"`,
      EADDRNOTAVAIL: `This computer doesn't have the address of the setting "host", ${host}`,
      ENOTFOUND: `No address belongs to the setting "host", ${host}`,
    };
    const sentence = sentences[(failure as NodeJS.ErrnoException).code ?? ''];
    throw sentence ? new Error(sentence) : failure;
  }
}
