/** Returns the map or mode that a host asks for; throws with a list of all if there is none. */
export function installedContent<Content>(
  kind: 'map' | 'mode',
  id: string,
  installed: Readonly<Record<string, Content | undefined>>,
): Content {
  const content = Object.hasOwn(installed, id) ? installed[id] : undefined;
  if (content) return content;
  const title = kind === 'map' ? 'Maps' : 'Modes';
  throw new Error(`Unknown ${kind} "${id}". ${title}: ${Object.keys(installed).join(', ')}`);
}
