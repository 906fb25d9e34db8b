// Parses the Markdown subset of package descriptions. Anything else stays plain text: raw HTML, rejected links and
// unclosed delimiters.
import type { CatalogRecord } from './catalogRecord.ts';
import { MAX_DESCRIPTION_LENGTH } from './packageMetadata.ts';
import { packagePath, safeRelativePath } from './packagePaths.ts';
import { type DescriptionNode, parseInline } from './parseInline.ts';

/** The package that relative links and images resolve against. */
export type DescriptionOwner = Pick<CatalogRecord, 'directory' | 'folder'>;

/** Any character from U+0000 to U+001F, and U+007F. */
const CONTROL = /[^ -~\u0080-\uffff]/;
const HEADING_TAGS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6'] as const;
const HEADING = /^(#{1,6})\s+(.+)$/s;
const LIST_ITEM = /^\s*(?:[-*]|(\d+)\.)\s+(.+)$/s;

/** Parses a description into blocks: headings, paragraphs and flat lists. */
export function parsePackageDescription(
  text: unknown,
  record: DescriptionOwner,
  baseUrl: string,
): DescriptionNode[] {
  if (typeof text !== 'string' || text.length > MAX_DESCRIPTION_LENGTH) {
    throw new Error('Description must be text of at most 256 KiB');
  }
  const inline = (line: string) => parseInline(line, (target) => descriptionURL(target, record, baseUrl));
  const blocks: DescriptionNode[] = [];
  let paragraph: string[] = [];
  let list: { readonly tag: 'ol' | 'ul'; readonly children: DescriptionNode[] } | undefined;
  const endParagraph = () => {
    if (paragraph.length > 0) blocks.push({ tag: 'p', children: inline(paragraph.join(' ')) });
    paragraph = [];
  };

  for (const line of text.split(/\r?\n/)) {
    const heading = HEADING.exec(line);
    const item = LIST_ITEM.exec(line);
    if (heading) {
      endParagraph();
      list = undefined;
      const [, marks = '', title = ''] = heading;
      blocks.push({ tag: HEADING_TAGS[marks.length - 1] ?? 'h6', children: inline(title) });
    } else if (item) {
      endParagraph();
      const [, number, content = ''] = item;
      const tag = number === undefined ? 'ul' : 'ol';
      if (list?.tag !== tag) {
        list = { tag, children: [] };
        blocks.push(list);
      }
      list.children.push({ tag: 'li', children: inline(content) });
    } else {
      list = undefined;
      if (line.trim() === '') endParagraph();
      else paragraph.push(line);
    }
  }
  endParagraph();
  return blocks;
}

/** Resolves a link or image target. Only HTTPS URLs and the package's own files are allowed. */
export function descriptionURL(
  value: unknown,
  record: DescriptionOwner,
  baseUrl: string,
): string | undefined {
  if (typeof value !== 'string' || CONTROL.test(value)) return undefined;
  try {
    if (safeRelativePath(value)) return new URL(packagePath(record, value), baseUrl).href;
    const url = /^https:\/\//i.test(value) ? new URL(value) : undefined;
    return url?.username || url?.password ? undefined : url?.href;
  } catch {
    return undefined;
  }
}
