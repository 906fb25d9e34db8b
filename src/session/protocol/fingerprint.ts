// The content fingerprint, by which a server refuses clients with other content. It finds mismatches, not cheats.

/** Returns a text that is equal for equal content, whatever the order of keys. Functions count by their source. */
export function canonicalContent(value: unknown, ancestors = new Set<unknown>()): string {
  if (value === null) return 'null';
  if (typeof value !== 'object' && typeof value !== 'function') {
    return `${typeof value}:${JSON.stringify(String(normalized(value)))}`;
  }
  if (ancestors.has(value)) throw new Error('Cyclic content definition');
  ancestors.add(value);
  const text = compoundText(value, (member) => canonicalContent(member, ancestors));
  ancestors.delete(value);
  return text;
}

/**
 * Node and browsers differ in the last digits of what `Math.sin`, `exp` and `pow` return, and in the address of a package's
 * files.
 */
function normalized(value: unknown): unknown {
  if (typeof value === 'string') return value.replace(/^(file|https?):.*\//, '');
  return typeof value === 'number' && !Number.isInteger(value) ? Math.round(value * 1e6) / 1e6 : value;
}

/** A package's folder may have another name on every computer, such as "guns (1)". The digest tells whether it differs. */
const isPackageRecord = (value: object): boolean => Object.hasOwn(value, 'sha256');

function compoundText(value: object, textOf: (member: unknown) => string): string {
  if (Array.isArray(value)) return `[${value.map(textOf).join()}]`;
  const fields = Object.keys(value)
    .filter((key) => key !== 'folder' || !isPackageRecord(value))
    .sort()
    .map((key) => `${JSON.stringify(key)}:${textOf(Reflect.get(value, key))}`);
  if (typeof value !== 'function') return `object{${fields.join()}}`;
  const source = Function.prototype.toString.call(value).replaceAll('\r\n', '\n');
  return `function:${JSON.stringify(source)}{${fields.join()}}`;
}

interface ContentDefinitions {
  readonly build?: { readonly sha256?: string };
  readonly [name: string]: unknown;
}

/** Returns the build digest, followed by the FNV-1a and djb2 hashes of the canonical text. */
export function contentFingerprint(definitions: ContentDefinitions): string {
  const text = canonicalContent(definitions);
  let fnv = 2166136261;
  let djb = 5381;
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index);
    fnv = Math.imul(fnv ^ unit, 16777619);
    djb = Math.imul(djb, 33) ^ unit;
  }
  const hashes = [fnv, djb].map((hash) => (hash >>> 0).toString(36));
  return [definitions.build?.sha256 || 'definitions', ...hashes].join('-');
}
