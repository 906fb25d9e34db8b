import { makeElement } from '#client/ui/makeElement.ts';

/** A line near the top of the window that shows one text at a time. */
export function createBanner(page: Document): (text: string, milliseconds?: number) => void {
  const line = makeElement(page, 'p', { id: 'banner', role: 'status', hidden: true });
  page.body.append(line);
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (text, milliseconds = 3500) => {
    clearTimeout(timer);
    line.textContent = text;
    line.hidden = false;
    timer = setTimeout(() => {
      line.hidden = true;
    }, milliseconds);
  };
}
