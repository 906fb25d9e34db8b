// Renders a dialog inside its window. External strings are only ever inserted as text, never as HTML.
import latin from '@fontsource/barlow-condensed/files/barlow-condensed-latin-500-normal.woff2?inline';
import latinExtended from '@fontsource/barlow-condensed/files/barlow-condensed-latin-ext-500-normal.woff2?inline';
import tokens from '#client/ui/tokens.css?inline';
import type { DialogReply, DialogRequest, DialogSetup, Listing } from './dialogSetup.ts';

declare const setup: DialogSetup;
declare const dialogMessage: (message: string) => void;

/** The page can't load files, so the colours and the font of the other pages are in here. */
const STYLE = `${tokens}
  @font-face { font-family: "Barlow Condensed"; src: url(${latinExtended}); }
  @font-face { font-family: "Barlow Condensed"; src: url(${latin}); }
  html, body { height: 100%; }
  body { margin: 0; display: flex; flex-direction: column; gap: 16px; padding: 24px; box-sizing: border-box;
    background: var(--panel-solid); color: var(--text); font: 500 18px/1.35 var(--font); overflow: hidden; }
  h1 { margin: 0; font-size: 22px; font-weight: inherit; }
  p { margin: 0; color: var(--text-quiet); white-space: pre-wrap; overflow-wrap: anywhere; }
  button, input { font: inherit; color: inherit; border-radius: var(--radius); border: 0; background: var(--control); }
  button { padding: 7px 16px; cursor: pointer; }
  button:hover { background: var(--control-hover); }
  button.standard { background: var(--accent); color: var(--on-accent); }
  button.standard:hover { background: var(--accent-hover); }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
  input { padding: 7px 10px; flex: 1; min-width: 0; }
  footer, header { display: flex; gap: 8px; align-items: center; }
  footer { margin-top: auto; justify-content: flex-end; }
  main { flex: 1; min-height: 0; display: flex; gap: 16px; }
  nav { display: flex; flex-direction: column; gap: 4px; width: 140px; margin: -4px; padding: 4px; overflow: auto; }
  nav button, ol button { text-align: left; background: none; }
  ol { flex: 1; margin: 0; padding: 4px; list-style: none; overflow: auto; background: var(--control);
    border-radius: var(--radius); }
  ol button { width: 100%; padding: 5px 10px; }
  ol button.chosen { background: var(--control-pressed); }
  ol li.folder button::before { content: '▸ ' / ''; color: var(--accent); }
  .path { flex: 1; color: var(--text-quiet); overflow: hidden; text-overflow: ellipsis; white-space: nowrap;
    direction: rtl; text-align: left; }
  .problem { color: var(--danger); }
`;

const LABELS = { open: 'Open', save: 'Save', folder: 'Choose this folder' } as const;

let lastId = 0;
const waiting = new Map<number, (reply: DialogReply) => void>();
addEventListener('reply', (event) => {
  const { id, reply } = (event as CustomEvent<{ id: number; reply: DialogReply }>).detail;
  waiting.get(id)?.(reply);
  waiting.delete(id);
});
function ask(request: DialogRequest): Promise<DialogReply> {
  return new Promise((done) => {
    const id = ++lastId;
    waiting.set(id, done);
    dialogMessage(JSON.stringify({ id, request }));
  });
}

function make<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  text = '',
  className = '',
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  element.textContent = text;
  element.className = className;
  return element;
}
function makeButton(text: string, pressed: (event: MouseEvent) => void, className = ''): HTMLButtonElement {
  const element = make('button', text, className);
  element.addEventListener('click', pressed);
  return element;
}

// The browser's own shortcuts would open its dialogs and windows, such as Ctrl+S, F1 and Shift+Escape.
addEventListener('keydown', (event) => {
  const { code, altKey, ctrlKey, metaKey, shiftKey } = event;
  if (altKey) return;
  // Where the layout has no Latin letters, they go by the position of the key.
  const key = event.key > '~' && code.startsWith('Key') ? code.slice(3) : event.key;
  const shortcuts = shiftKey ? /^([^avxyz]|Delete|Backspace)$/i : /^[^acvxyz]$/i;
  if (((ctrlKey || metaKey) && shortcuts.test(key)) || /^(F\d+|Browser.+|Escape)$/.test(key))
    event.preventDefault();
});
addEventListener('contextmenu', (event) => event.preventDefault());

// Replaces the placeholder page.
document.documentElement.removeAttribute('style');
document.head.replaceChildren(make('style', STYLE));
document.body.replaceChildren();
document.title = setup.title || 'Zembrick';
if (setup.kind === 'message') showMessage(setup);
else showFiles(setup);

function onEscape(button: number): void {
  addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.isComposing) void ask({ button });
  });
}

function showMessage(message: DialogSetup & { kind: 'message' }): void {
  const footer = make('footer');
  message.buttons.forEach((text, index) => {
    const standard = index === message.defaultButton;
    const element = makeButton(text, () => void ask({ button: index }), standard ? 'standard' : '');
    footer.append(element);
    if (standard) queueMicrotask(() => element.focus());
  });
  const heading = message.title || message.message;
  document.body.append(
    make('h1', heading),
    make('p', message.title ? message.message : message.detail),
    footer,
  );
  onEscape(message.defaultButton);
}

/**
 * Whether a click ends a double click. The first one may have changed what is under the pointer: to another folder's
 * files, or from "Save" to "Replace".
 */
const isSecondClick = ({ detail }: MouseEvent): boolean => detail > 1;

function showFiles(files: Exclude<DialogSetup, { kind: 'message' }>): void {
  // A long path is truncated at its start but still reads left to right.
  const path = make('bdi');
  const pathLine = make('span', '', 'path');
  pathLine.append(path);
  const list = make('ol');
  const problem = make('p', '', 'problem');
  const name = make('input');
  name.value = files.suggested;
  name.placeholder = files.kind === 'folder' ? 'Name of a new folder, or a path' : 'File name';
  name.ariaLabel = name.placeholder;
  let here = files.start;
  let replaces = '';

  const show = (listing: Listing): void => {
    here = listing.path;
    path.textContent = listing.path;
    problem.textContent = listing.problem ?? '';
    up.disabled = listing.parent === undefined;
    up.onclick = () => go(listing.parent ?? here);
    list.replaceChildren(
      ...listing.folders.map((folder) => row(folder, 'folder', () => go(`${here}/${folder}`))),
      ...listing.files.map((file) => row(file, 'file', () => choose(file))),
    );
    list.scrollTop = 0;
    resetOverwrite();
  };
  const onReply = (reply: DialogReply): void => {
    if (!('replaces' in reply)) {
      show(reply);
      return;
    }
    replaces = reply.replaces;
    problem.textContent = `“${replaces}” exists already. Press Replace to write over it.`;
    accept.textContent = 'Replace';
  };
  const go = (folder: string) => void ask({ list: folder }).then(onReply);
  const choose = (file: string) =>
    void ask({ choose: file, inside: here, replace: replaces !== '' }).then(onReply);

  function row(text: string, kind: string, opened: () => void): HTMLLIElement {
    const item = make('li', '', kind);
    const element = makeButton(text, (event) => {
      if (isSecondClick(event)) return;
      if (kind === 'folder') return opened();
      name.value = text;
      resetOverwrite();
      for (const other of list.querySelectorAll('.chosen')) other.classList.remove('chosen');
      element.classList.add('chosen');
    });
    if (kind === 'file' && files.kind === 'open') {
      element.addEventListener('dblclick', () => element.classList.contains('chosen') && opened());
    }
    item.append(element);
    return item;
  }
  /** A changed name or folder needs a new overwrite confirmation. */
  function resetOverwrite(): void {
    replaces = '';
    accept.textContent = LABELS[files.kind];
  }

  const up = makeButton('Up', () => {});
  const accept = makeButton(
    '',
    (event) => {
      if (isSecondClick(event)) return;
      if (files.kind === 'folder') choose(name.value.trim() || '.');
      else if (name.value.trim() !== '') choose(name.value.trim());
    },
    'standard',
  );
  resetOverwrite();
  name.addEventListener('input', resetOverwrite);
  name.addEventListener('keydown', (event) => {
    // While a word is composed, as in Japanese, Enter only accepts the word.
    if (event.key !== 'Enter' || event.repeat || event.isComposing) return;
    (files.kind === 'folder' ? makeFolder : accept).click();
  });
  const makeFolder = makeButton('New folder', () => {
    if (name.value.trim() === '') return name.focus();
    void ask({ makeFolder: name.value.trim(), inside: here }).then((reply) => {
      if (!('problem' in reply) || reply.problem === undefined) name.value = '';
      onReply(reply);
    });
  });

  const header = make('header');
  header.append(up, pathLine);
  const main = make('main');
  const nav = make('nav');
  nav.append(...files.places.map((place) => makeButton(place.name, () => go(place.path))));
  main.append(nav, list);
  const fields = make('header');
  fields.append(name, ...(files.kind === 'folder' ? [makeFolder] : [make('span', files.filter)]));
  const footer = make('footer');
  footer.append(
    makeButton('Cancel', () => void ask({ button: 0 })),
    accept,
  );
  document.body.append(make('h1', files.title), header, main, fields, problem, footer);
  onEscape(0);
  name.focus();
  // Typing replaces the suggested name, but not its extension.
  name.setSelectionRange(0, files.suggested.replace(/\.[^.]+$/, '').length);
  go(here);
}
