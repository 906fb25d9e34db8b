const THOUSANDS = /(?<!\d)[1-9]\d{0,2},\d{3}(?!\d)/;

/** Turns "0,5" into "0.5". Text with thousands, such as "1,400", stays as it is. */
export const withDecimalPoint = (text: string): string =>
  THOUSANDS.test(text) ? text : text.replace(/\.(?=.*,)/g, '').replace(',', '.');

/** For number fields' `beforeinput`. Browsers may drop the comma there, which would turn "0,5" into 5. */
export function takeDecimalComma(event: InputEvent): void {
  const { data } = event;
  const text = data && withDecimalPoint(data);
  if (!text || text === data) return;
  event.preventDefault();
  // The only way to insert text that the field's own undo takes back.
  document.execCommand('insertText', false, text);
}
