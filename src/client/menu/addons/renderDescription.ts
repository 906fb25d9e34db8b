import { type DescriptionOwner, parsePackageDescription } from '#content/packages/parseDescription.ts';
import type { DescriptionNode, ElementNode } from '#content/packages/parseInline.ts';

/** Replaces the container's content with a rendered description. Text is never interpreted as HTML. */
export function renderPackageDescription(
  container: Element,
  text: unknown,
  record: DescriptionOwner,
  { baseURL = container.baseURI }: { readonly baseURL?: string } = {},
): void {
  const page = container.ownerDocument;
  const blocks = parsePackageDescription(text, record, baseURL);
  container.replaceChildren(...blocks.map((block) => pageNode(page, block)));
}

function pageNode(page: Document, node: DescriptionNode): Node {
  if ('text' in node) return page.createTextNode(node.text);
  if (node.tag === 'img') return imageElement(page, node);
  const element = page.createElement(node.tag);
  if (node.href !== undefined) {
    element.setAttribute('href', node.href);
    element.setAttribute('target', '_blank');
    element.setAttribute('rel', 'noopener noreferrer');
  }
  element.append(...node.children.map((child) => pageNode(page, child)));
  return element;
}

function imageElement(page: Document, { src = '', alt = '' }: ElementNode): HTMLImageElement {
  const image = page.createElement('img');
  image.alt = alt;
  image.loading = 'lazy';
  image.referrerPolicy = 'no-referrer';
  image.style.maxWidth = '100%';
  image.style.height = 'auto';
  image.addEventListener('error', () => image.replaceWith(alt || 'Image unavailable'), { once: true });
  image.src = src;
  return image;
}
