// The one rebindable key of older saves. It still binds "prone" in every profile without a saved override for it.
import { fieldsOf } from '#core/plainData.ts';

export const BINDINGS = Object.freeze([
  { id: 'prone', label: 'Prone (toggle)', default: 'KeyP' },
] as const satisfies readonly { id: string; label: string; default: string }[]);

type LegacyBinding = (typeof BINDINGS)[number]['id'];
export type LegacyBindings = Readonly<Record<LegacyBinding, string>>;

/** Keys that the game uses on foot. */
export const RESERVED_KEYS: readonly string[] = Object.freeze([
  ...[...'CWASDQERFIVXBGZ'].map((letter) => `Key${letter}`),
  'Space',
  'ShiftLeft',
  'ShiftRight',
  'ControlLeft',
  'ControlRight',
  'Tab',
  'Escape',
  'Enter',
  'F3',
  'F4',
  ...[...'1234567890'].map((digit) => `Digit${digit}`),
]);

const reserved = new Set<string>(RESERVED_KEYS);
const bindable =
  /^(?:Key[A-Z]|Digit\d|F(?:[1-9]|1[0-2])|Numpad\d|Backquote|Minus|Equal|Bracket(?:Left|Right)|Semicolon|Quote|Comma|Period|Slash|Backslash|CapsLock|Alt(?:Left|Right))$/;

export function bindingValues(value: unknown = {}): LegacyBindings {
  const saved = fieldsOf(value);
  const taken = new Set<string>();
  const keys = BINDINGS.map(({ id, default: standard }) => {
    const code = saved[id];
    const free = typeof code === 'string' && bindable.test(code) && !reserved.has(code) && !taken.has(code);
    const key = free ? code : standard;
    taken.add(key);
    return [id, key] as const;
  });
  return Object.fromEntries(keys) as Record<LegacyBinding, string>;
}

/** The saved key of a binding, or its default. */
export const keyFor = (
  { bindings }: { readonly bindings?: Partial<LegacyBindings> },
  id: LegacyBinding,
): string => bindings?.[id] ?? bindingValues()[id];
