import { unavailableReason } from '#content/packages/installedPackages.ts';
import { ownValue } from '#core/plainData.ts';

/** Returns the map or mode that a host asks for; throws if there is none, or if it failed to load. */
export function installedContent<Content>(
  kind: 'map' | 'mode',
  id: string,
  installed: Readonly<Record<string, Content | undefined>>,
): Content {
  const content = ownValue(installed, id);
  if (content) return content;
  const reason = unavailableReason(kind, id);
  if (reason !== undefined) throw new Error(`The ${kind} "${id}" could not be loaded: ${reason}`);
  const title = kind === 'map' ? 'Maps' : 'Modes';
  throw new Error(`Unknown ${kind} "${id}". ${title}: ${Object.keys(installed).join(', ')}`);
}
