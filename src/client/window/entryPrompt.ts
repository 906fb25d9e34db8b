import { makeElement } from '#client/ui/makeElement.ts';

/** Asks for the click that browsers want before they give the mouse to a game. */
export function createEntryPrompt(page: Document, enter: () => void): (isShown: boolean) => void {
  const prompt = makeElement(
    page,
    'button',
    { id: 'entryPrompt', className: 'panel', hidden: true, onclick: () => enter() },
    makeElement(page, 'strong', {}, 'Click to enter'),
    makeElement(page, 'span', {}, 'Your browser needs a click to capture the mouse · Esc for the menu'),
  );
  page.body.append(prompt);
  return (isShown) => {
    if (prompt.hidden === isShown) prompt.hidden = !isShown;
  };
}
