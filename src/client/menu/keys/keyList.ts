/*
 * Builds the page section that lists the key bindings and lets the player change them. Each key
 * button registers a function that writes its label, and show() runs them all and then updates the
 * line about conflicts. A click waits for the next press, stores the changed preferences through
 * `choices` and calls show() again.
 */
import { conflictText, controlConflicts } from '#client/bindings/controlConflicts.ts';
import type { InputProfile } from '#content/definitions/input/inputProfile.ts';
import type { ClientPreferences } from '../../settings/clientPreferences.ts';
import { makeElement } from '../../ui/makeElement.ts';
import { KEY_ROWS, keyOf, withKey } from './keyRows.ts';
import { nextPress } from './nextPress.ts';

interface Choices {
  get(): ClientPreferences;
  change(changes: Partial<ClientPreferences>): void;
}

export interface Profiles {
  readonly body: InputProfile;
  readonly interface: InputProfile;
}

/** The keys and what they do. A click on one lets the next press take its place. */
export function keyList(page: Document, profiles: Profiles, choices: Choices): HTMLElement {
  const clashes = makeElement(page, 'p', { className: 'clashes', role: 'status' });
  // One writer for each key button. All run after a change, so that every label matches the
  // current preferences.
  const shown: (() => void)[] = [];
  function show(): void {
    for (const write of shown) write();
    const preferences = choices.get();
    clashes.textContent = conflictText(controlConflicts(profiles.body, profiles.interface, preferences));
    clashes.hidden = clashes.textContent === '';
  }

  const rows = KEY_ROWS.map(({ label, profile: owner, ways }) => {
    const profile = profiles[owner];
    const keys = ways.map((way) => {
      const key = makeElement(page, 'button', { className: 'key' });
      shown.push(() => {
        key.textContent = keyOf(profile, way, choices.get());
      });
      key.onclick = async () => {
        key.textContent = '…';
        key.classList.add('listening');
        // The button shows its waiting state until a press arrives or the player cancels, which
        // gives undefined.
        const code = await nextPress(window);
        key.classList.remove('listening');
        // The preferences are read again after the wait, so changes made in the meantime are kept.
        // change() must take effect before it returns, because show() reads them next.
        if (code !== undefined) choices.change(withKey(choices.get(), profile, way, code));
        // Needed after a cancelled press too, to put the old label back in place of the dots.
        show();
      };
      return key;
    });
    return makeElement(page, 'li', {}, label, makeElement(page, 'span', {}, ...keys));
  });
  show();
  return makeElement(
    page,
    'section',
    { className: 'keys' },
    makeElement(
      page,
      'header',
      {},
      makeElement(page, 'h2', {}, 'Keys'),
      makeElement(page, 'p', {}, 'Click one to change it.'),
    ),
    makeElement(page, 'ul', {}, ...rows),
    clashes,
  );
}
