import { validControlKey } from '#content/definitions/input/inputBindings.ts';

const BUTTONS: Readonly<Record<number, string>> = { 0: 'MouseLeft', 2: 'MouseRight' };

const stop = (event: Event): void => {
  event.preventDefault();
  event.stopPropagation();
};

/** The code of the next key, button or notch that can be bound; nothing when the player thinks better of it. */
export function nextPress(page: Window): Promise<string | undefined> {
  return new Promise((resolve) => {
    const end = new AbortController();
    const options = { capture: true, passive: false, signal: end.signal };
    const take = (event: Event, code: string | undefined): void => {
      stop(event);
      if (code !== 'Escape' && !validControlKey(code)) return;
      end.abort();
      resolve(code === 'Escape' ? undefined : code);
    };
    page.addEventListener('keydown', (event) => take(event, event.code), options);
    page.addEventListener(
      'wheel',
      (event) => take(event, event.deltaY < 0 ? 'WheelUp' : 'WheelDown'),
      options,
    );
    page.addEventListener(
      'mousedown',
      (event) => {
        // The click that this press ends in is no click on the page.
        if (event.button === 0) page.addEventListener('click', stop, { capture: true, once: true });
        take(event, BUTTONS[event.button]);
      },
      options,
    );
    page.addEventListener('blur', (event) => take(event, 'Escape'), options);
  });
}
