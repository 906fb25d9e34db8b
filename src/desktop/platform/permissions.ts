// The browser asks nobody when a page wants something: it is told beforehand what an origin may do, and refuses the
// rest. So the shell's rule is asked here once for everything that it could allow.
import type { PermissionRequest, PermissionRule } from './platform.ts';
import { toBrowser } from './privateAddress.ts';
import type { Connection } from './protocol.ts';

type Question = Omit<PermissionRequest, 'page'>;

const GRANTS: readonly (readonly [name: string, question: Question])[] = [
  ['pointerLock', { permission: 'pointerLock' }],
  ['keyboardLock', { permission: 'keyboardLock' }],
  ['audioCapture', { permission: 'media', media: ['audio'] }],
  ['videoCapture', { permission: 'media', media: ['video'] }],
];

/** Tells the browser what the pages at `page` may do. */
export async function grant(connection: Connection, page: string, permits: PermissionRule): Promise<void> {
  const { origin } = new URL(toBrowser(page));
  const permissions = GRANTS.filter(([, question]) => permits({ page, ...question })).map(([name]) => name);
  const tell = (names: readonly string[]) =>
    connection.send('Browser.grantPermissions', { origin, permissions: names });
  // Older browsers know no permission for locks: there, pages simply have them.
  await tell(permissions).catch(() => tell(permissions.filter((name) => !name.endsWith('Lock'))));
}
