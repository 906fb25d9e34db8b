// The light or dark colours of every page. The choice stays on this device.
import { savedChoice } from './savedValues.ts';

export const THEMES = Object.freeze(['system', 'light', 'dark'] as const);
export type Theme = (typeof THEMES)[number];
type ResolvedTheme = Exclude<Theme, 'system'>;

export const themeValue = (value: unknown): Theme => savedChoice(THEMES, value, 'system');

/** The operating system's preference: looked up once, absent where it can't be known. */
let system: MediaQueryList | undefined | null = null;
let stopFollowing = (): void => {};

/** Colours a page by its `data-theme`, from now on also when the operating system's preference changes. */
export function applyTheme(
  choice: unknown,
  root: Pick<HTMLElement, 'dataset'> | undefined = globalThis.document?.documentElement,
): ResolvedTheme {
  if (!root) return 'light';
  const theme = themeValue(choice);
  if (system === null) system = globalThis.matchMedia?.('(prefers-color-scheme: dark)');
  stopFollowing();
  stopFollowing = () => {};

  const apply = (): ResolvedTheme => {
    const resolved = theme === 'system' ? (system?.matches ? 'dark' : 'light') : theme;
    root.dataset.themePreference = theme;
    root.dataset.theme = resolved;
    return resolved;
  };
  if (theme === 'system' && system) {
    const followed = system;
    followed.addEventListener('change', apply);
    stopFollowing = () => followed.removeEventListener('change', apply);
  }
  return apply();
}
