const ENTITIES = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&#39;'],
]);

/** Any value as text that markup can hold, between tags and in attributes. */
export const esc = (value: unknown): string =>
  String(value ?? '').replace(/[&<>"']/g, (character) => ENTITIES.get(character) ?? '');

/** A colour 0xRRGGBB as pages write it: "#rrggbb". */
export const hex = (color: number): string => `#${color.toString(16).padStart(6, '0')}`;
