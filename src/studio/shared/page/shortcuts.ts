import { input } from '#client/input/deviceInput.ts';
import { isTextTarget } from '#client/input/editableTarget.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { StudioPage } from './studioPage.ts';

export const isDialogOpen = (): boolean => document.querySelector('dialog[open]') !== null;

/** Whether a held key repeats. What it changes belongs to the undo step of its first press. */
export const isKeyRepeating = (): boolean => (globalThis.event as KeyboardEvent | undefined)?.repeat === true;

export type KeyPress = Pick<KeyboardEvent, 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey' | 'key' | 'code'>;

/** Such as "Ctrl Shift Z". The letter is the layout's where that is Latin, else the physical key's. */
export function chordOf({ ctrlKey, metaKey, altKey, shiftKey, key, code }: KeyPress): string | undefined {
  if (!(ctrlKey || metaKey) || altKey) return undefined;
  const letter = /^[a-z]$/i.test(key) ? key.toUpperCase() : code.replace('Key', '');
  return `Ctrl ${shiftKey ? 'Shift ' : ''}${letter}`;
}

/** The name of the action whose Ctrl (or Cmd) shortcut was pressed. */
export function shortcutAction({ actions }: StudioPage, press: KeyPress): string | undefined {
  const bound = (chord: string) => Object.keys(actions).find((name) => actions[name]?.keys?.includes(chord));
  const chord = chordOf(press);
  return chord && (bound(chord) ?? bound(chord.replace('Shift ', '')));
}

/** Whether a field holds text that it has not committed. A search never commits, and may have been emptied. */
const isTyped = ({ type, value, defaultValue }: HTMLInputElement): boolean =>
  type === 'search' || value !== defaultValue;

/**
 * Binds the Ctrl (or Cmd) shortcuts of a page's actions. They rest while a dialog is open, except that Save also saves what
 * was typed there. A text field keeps its own keys, except for Save and the actions in `inFields`, which commit the
 * field first. A text area keeps its undo, since it holds more than one step. The actions in `inUntypedFields` also run
 * from a field that has committed its text: the browser's undo would go on in the fields left before, and scramble them.
 */
export function listenForShortcuts(
  page: StudioPage,
  inFields: readonly string[] = [],
  inUntypedFields: readonly string[] = [],
): CleanUp {
  const onKeyDown = (event: KeyboardEvent): void => {
    const name = shortcutAction(page, event);
    // In a test room, Ctrl+S crouches and steps back.
    if (name === 'save' && event.ctrlKey && input.looking) return;
    if (!name || (isDialogOpen() && !(name === 'save' && page.drafts.edited))) return;
    if (isTextTarget(event.target)) {
      const acting = isTyped(event.target as HTMLInputElement) ? inFields : [...inFields, ...inUntypedFields];
      const isKept = event.target instanceof HTMLTextAreaElement || !acting.includes(name);
      // Where nothing can be saved, as in a test room, the field stays focused.
      if (name === 'save' ? page.why(name) : isKept) return;
      (event.target as HTMLElement).blur();
    }
    event.preventDefault();
    // After the microtasks of the field's commit, so that the busy guard doesn't drop the shortcut.
    setTimeout(() => void page.run(name));
  };
  window.addEventListener('keydown', onKeyDown);
  return () => window.removeEventListener('keydown', onKeyDown);
}
