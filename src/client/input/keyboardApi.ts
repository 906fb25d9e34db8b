// Wraps the Keyboard Lock and Keyboard Map APIs, which not every browser has.
interface KeyboardApi {
  getLayoutMap?(): Promise<ReadonlyMap<string, string>>;
  lock?(codes: readonly string[]): Promise<void>;
  unlock?(): void;
}

const keyboard = (): KeyboardApi | undefined =>
  (globalThis.navigator as { keyboard?: KeyboardApi } | undefined)?.keyboard;

export const lockKeyboard = async (codes: readonly string[]): Promise<void> => keyboard()?.lock?.(codes);

export const releaseKeyboard = (): void => keyboard()?.unlock?.();

/** What the writing keys type, by their codes. Empty where the browser doesn't tell. */
export async function keyboardLayout(): Promise<ReadonlyMap<string, string>> {
  const layout = await keyboard()
    ?.getLayoutMap?.()
    .catch(() => undefined);
  return layout ?? new Map();
}
