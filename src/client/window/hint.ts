import { actionKeys } from '#client/bindings/keyNames.ts';
import { makeElement } from '#client/ui/makeElement.ts';
import { profileFor } from '#simulation/playerInput/inputProfiles.ts';
import { continuableDeath } from './continueAfterDeath.ts';
import type { GameWindow } from './gameWindow.ts';

/** A dot in the middle of the picture, and below it what the interact key would do now. */
export function createHint(page: Document, game: GameWindow): (isShown: boolean) => void {
  const key = makeElement(page, 'kbd');
  const text = makeElement(page, 'span');
  const offer = makeElement(page, 'p', { hidden: true }, key, text);
  const element = makeElement(page, 'div', { id: 'hint', hidden: true }, offer);
  page.body.append(element);
  let shown: string | undefined;
  return (isShown) => {
    if (element.hidden === isShown) element.hidden = !isShown;
    const { driver, world } = game;
    const mayContinue = continuableDeath(world) !== undefined;
    const label = mayContinue ? 'Click to continue' : driver?.interaction?.label;
    if (label === shown) return;
    shown = label;
    offer.hidden = label === undefined;
    key.hidden = mayContinue;
    if (driver) key.textContent = actionKeys(profileFor(driver.c), 'interact', world.preferences);
    text.textContent = label ?? '';
  };
}
