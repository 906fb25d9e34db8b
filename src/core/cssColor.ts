/** Converts 0xRRGGBB to "#rrggbb", as CSS and colour inputs take it. */
export const cssColor = (color: number): string => `#${color.toString(16).padStart(6, '0')}`;

/** Converts "#rrggbb" to 0xRRGGBB. */
export const parseCssColor = (text: string): number => Number.parseInt(text.slice(1), 16);
