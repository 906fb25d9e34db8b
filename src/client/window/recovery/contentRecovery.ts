// What the window shows when no game can start: which content is wrong, and why. It needs nothing of the game.
import { makeElement } from '#client/ui/makeElement.ts';
import { type CatalogRecord, packageKey } from '#content/packages/catalogRecord.ts';

interface ContentRecovery {
  readonly title?: string;
  /** What the player can do. */
  readonly advice?: string;
  /** One sentence each. */
  readonly issues?: readonly unknown[];
  /** The packages that are in order. */
  readonly installed?: readonly CatalogRecord[];
  readonly retry?: () => void;
  /** Without it there is no "Settings" button. */
  readonly settings?: () => void;
}

/** Replaces what the element shows; returns the function that removes the panel again. */
export function showContentRecovery(
  element: HTMLElement,
  {
    title = 'Content needs attention',
    advice = 'No compatible game is ready to play. Install a compatible map and game mode, or repair the packages listed below, then restart.',
    issues = [],
    installed = [],
    retry = () => location.reload(),
    settings,
  }: ContentRecovery = {},
): () => void {
  const page = element.ownerDocument;
  const lists = makeElement(
    page,
    'div',
    { className: 'lists' },
    makeElement(page, 'ul', {}, ...issues.map((issue) => makeElement(page, 'li', {}, String(issue)))),
  );
  if (installed.length > 0) lists.append(installedPackages(page, installed));
  const actions = makeElement(
    page,
    'div',
    { className: 'actions' },
    makeElement(page, 'button', { className: 'main', onclick: () => retry() }, 'Retry'),
  );
  if (settings) actions.append(makeElement(page, 'button', { onclick: () => settings() }, 'Settings'));
  const panel = makeElement(
    page,
    'section',
    { className: 'recovery panel', role: 'alert' },
    makeElement(page, 'h1', {}, title),
    makeElement(page, 'p', {}, advice),
    lists,
    actions,
  );
  element.hidden = false;
  element.replaceChildren(panel);
  return () => panel.remove();
}

const typeNames = { mode: 'Game mode', map: 'Map', addon: 'Addon', assets: 'Asset pack' } as const;

function installedPackages(page: Document, installed: readonly CatalogRecord[]): HTMLElement {
  const table = makeElement(page, 'table', {}, makeElement(page, 'caption', {}, 'Ready to use'));
  for (const record of installed) {
    const row = table.insertRow();
    row.title = packageKey(record);
    row.insertCell().append(record.label || record.id);
    row.insertCell().append(`${typeNames[record.type]} ${record.version}`);
  }
  return table;
}
