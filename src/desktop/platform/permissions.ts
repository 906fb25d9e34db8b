// The browser asks nobody when a page wants something: it is told beforehand what an origin may do, and refuses the
// rest. So the shell's rule is asked here once for everything that it could allow.
import type { PermissionRequest, PermissionRule } from './platform.ts';

type Question = Omit<PermissionRequest, 'page'>;

const GRANTS: readonly (readonly [name: string, question: Question])[] = [
  ['pointerLock', { permission: 'pointerLock' }],
  ['keyboardLock', { permission: 'keyboardLock' }],
  ['audioCapture', { permission: 'media', media: ['audio'] }],
  ['videoCapture', { permission: 'media', media: ['video'] }],
];

export const granted = (page: string, permits: PermissionRule): string[] =>
  GRANTS.filter(([, question]) => permits({ page, ...question })).map(([name]) => name);
