/** Makes an element with its properties and children. Texts stay texts: nothing here is read as markup. */
export function makeElement<Tag extends keyof HTMLElementTagNameMap>(
  page: Document,
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]> = {},
  ...children: readonly (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = Object.assign(page.createElement(tag), properties);
  element.append(...children);
  return element;
}
