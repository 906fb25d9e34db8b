// For packages that bring controls of their own.
export { CONTROL_KEYS as INPUT_BINDINGS } from '#content/definitions/input/inputBindings.ts';

/** Grows when what controllers of packages may rely on changes. */
export const CONTROLS_API_VERSION = 1;
