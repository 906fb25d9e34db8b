const ENTITIES = new Map([
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&#39;'],
]);

/** Escapes a value for HTML text and attributes. */
export const esc = (value: unknown): string =>
  String(value ?? '').replace(/[&<>"']/g, (character) => ENTITIES.get(character) ?? '');

/** Converts 0xRRGGBB to a CSS colour: "#rrggbb". */
export const hex = (color: number): string => `#${color.toString(16).padStart(6, '0')}`;
