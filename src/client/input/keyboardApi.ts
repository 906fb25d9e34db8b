// Wraps the Keyboard Lock API, which not every browser has.
interface KeyboardApi {
  lock?(codes: readonly string[]): Promise<void>;
  unlock?(): void;
}

const keyboard = (): KeyboardApi | undefined =>
  (globalThis.navigator as { keyboard?: KeyboardApi } | undefined)?.keyboard;

export const lockKeyboard = async (codes: readonly string[]): Promise<void> => keyboard()?.lock?.(codes);

export const releaseKeyboard = (): void => keyboard()?.unlock?.();
