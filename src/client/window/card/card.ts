// What stands in front of the game while nobody plays: the way in, the keys, and a few settings.
import { makeElement } from '#client/ui/makeElement.ts';
import type { Choices } from '../preferences.ts';
import { keyList, type Profiles } from './keyList.ts';
import { settingsPanel } from './settingsPanel.ts';

export interface CardContent {
  /** The name of the map. */
  readonly place: string;
  readonly profiles: Profiles;
  readonly choices: Choices;
  play(): void;
}

export function createCard(page: Document, { place, profiles, choices, play }: CardContent): HTMLElement {
  return makeElement(
    page,
    'section',
    { className: 'card panel' },
    makeElement(
      page,
      'header',
      {},
      makeElement(page, 'h1', {}, 'Zembrick'),
      makeElement(page, 'p', {}, place),
      makeElement(page, 'button', { className: 'main', onclick: () => play() }, 'Play'),
      makeElement(page, 'p', {}, 'Esc gives the mouse back.'),
    ),
    keyList(page, profiles, choices),
    settingsPanel(page, choices),
  );
}
