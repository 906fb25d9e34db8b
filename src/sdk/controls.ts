// The SDK module for packages that define their own controls.
export { CONTROL_KEYS as INPUT_BINDINGS } from '#content/definitions/input/inputBindings.ts';

/** Incremented when the contract of package controllers changes. */
export const CONTROLS_API_VERSION = 1;
