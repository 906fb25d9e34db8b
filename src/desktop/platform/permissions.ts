// The browser has no permission callback: permissions are granted per origin up front and the rest denied. So the
// shell's rule is evaluated once for each grantable permission.
import type { Connection } from './devToolsProtocol.ts';
import type { PermissionRequest, PermissionRule } from './platform.ts';
import { toBrowserUrl } from './privateAddress.ts';

type Question = Omit<PermissionRequest, 'page'>;

const GRANTS: readonly (readonly [name: string, question: Question])[] = [
  ['pointerLock', { permission: 'pointerLock' }],
  ['keyboardLock', { permission: 'keyboardLock' }],
  ['audioCapture', { permission: 'media', media: ['audio'] }],
  ['videoCapture', { permission: 'media', media: ['video'] }],
];

/** Grants the origin of `page` the permissions that the rule allows. */
export async function grant(connection: Connection, page: string, permits: PermissionRule): Promise<void> {
  const { origin } = new URL(toBrowserUrl(page));
  const permissions = GRANTS.filter(([, question]) => permits({ page, ...question })).map(([name]) => name);
  const sendGrant = (names: readonly string[]) =>
    connection.send('Browser.grantPermissions', { origin, permissions: names });
  // Older browsers don't know the lock permissions and always allow those locks.
  await sendGrant(permissions).catch(() => sendGrant(permissions.filter((name) => !name.endsWith('Lock'))));
}
