import { isEditableTarget } from '#client/input/editableTarget.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { StudioPage } from './studioPage.ts';

export const isDialogOpen = (): boolean => document.querySelector('dialog[open]') !== null;

/** Such as "Ctrl Shift Z". The letter is the layout's where that is Latin, else the physical key's. */
function chordOf({ ctrlKey, metaKey, altKey, shiftKey, key, code }: KeyboardEvent): string | undefined {
  if (!(ctrlKey || metaKey) || altKey) return undefined;
  const letter = /^[a-z]$/i.test(key) ? key.toUpperCase() : code.replace('Key', '');
  return `Ctrl ${shiftKey ? 'Shift ' : ''}${letter}`;
}

/**
 * Binds the Ctrl (or Cmd) shortcuts of a page's actions. They rest while a dialog is open. A field keeps its own keys,
 * except for the actions in `inFields`, which commit the field first.
 */
export function listenForShortcuts(page: StudioPage, inFields: readonly string[] = []): CleanUp {
  const bound = (chord: string) =>
    Object.keys(page.actions).find((name) => page.actions[name]?.keys?.includes(chord));
  const onKeyDown = (event: KeyboardEvent): void => {
    const chord = chordOf(event);
    const name = chord && (bound(chord) ?? bound(chord.replace('Shift ', '')));
    if (!name || isDialogOpen()) return;
    if (isEditableTarget(event.target)) {
      if (!inFields.includes(name)) return;
      (event.target as HTMLElement).blur();
    }
    event.preventDefault();
    // After the microtasks of the field's commit, so that the busy guard doesn't drop the shortcut.
    setTimeout(() => void page.run(name));
  };
  window.addEventListener('keydown', onKeyDown);
  return () => window.removeEventListener('keydown', onKeyDown);
}
