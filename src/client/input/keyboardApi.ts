// Not every browser can keep the system's shortcuts from a page in fullscreen.
interface KeyboardApi {
  lock?(codes: readonly string[]): Promise<void>;
  unlock?(): void;
}

const keyboard = (): KeyboardApi | undefined =>
  (globalThis.navigator as { keyboard?: KeyboardApi } | undefined)?.keyboard;

export const holdKeyboard = async (codes: readonly string[]): Promise<void> => keyboard()?.lock?.(codes);

export const releaseKeyboard = (): void => keyboard()?.unlock?.();
