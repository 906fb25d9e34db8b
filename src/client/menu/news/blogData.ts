// The news feed's format. A feed is accepted or refused as a whole.
import { isRecord } from '#core/plainData.ts';

export const MAX_FEED_BYTES = 512 * 1024;
export const TOO_LARGE = 'Blog feed is too large';
const MAX_POSTS = 100;
const MAX_LIST_ITEMS = 40;

export interface BlogPost {
  readonly id: string;
  /** YYYY-MM-DD. */
  readonly date: string;
  /** Empty for a post about no particular version. */
  readonly version: string;
  readonly title: string;
  /** The summary. */
  readonly body: string;
  readonly paragraphs: readonly string[];
  readonly highlights: readonly string[];
}

function must(holds: boolean, message: string): asserts holds {
  if (!holds) throw new Error(message);
}

function text(value: unknown, maxLength: number): string {
  must(typeof value === 'string' && value.length <= maxLength && value.trim() !== '', 'Invalid blog text');
  return value.trim();
}

function texts(value: unknown, maxLength: number): string[] {
  if (value === undefined) return [];
  must(Array.isArray(value) && value.length <= MAX_LIST_ITEMS, 'Invalid blog content');
  return value.map((item) => text(item, maxLength));
}

/** `Date` rolls 30 February over into March, which the round trip detects. */
const isCalendarDate = (date: string): boolean =>
  /^\d{4}-\d\d-\d\d$/.test(date) && new Date(date).toJSON()?.startsWith(date) === true;

function blogPost(entry: unknown, index: number, ids: Set<string>): BlogPost {
  must(isRecord(entry), 'Invalid blog entries');
  const id = entry.id ?? `post-${entry.date}-${index}`;
  must(
    typeof id === 'string' && /^[a-z\d][a-z\d-]{0,95}$/.test(id) && !ids.has(id),
    'Invalid or duplicate blog ID',
  );
  ids.add(id);
  const date = text(entry.date, 10);
  must(isCalendarDate(date), 'Invalid blog date');
  const version = entry.version === undefined ? '' : text(entry.version, 40);
  must(/^(?:\d+\.\d+\.\d+(?:-[A-Za-z\d.-]+)?)?$/.test(version), 'Invalid post version');
  return {
    id,
    date,
    version,
    title: text(entry.title, 200),
    body: text(entry.body, 1200),
    paragraphs: texts(entry.paragraphs, 12_000),
    highlights: texts(entry.highlights, 1200),
  };
}

/** Returns the validated posts of a parsed feed; throws on the first error. */
export function blogData(feed: unknown): BlogPost[] {
  const { formatVersion = 1, entries } = isRecord(feed) ? feed : { entries: undefined, formatVersion: 1 };
  must(formatVersion === 1, 'Unsupported blog format');
  must(Array.isArray(entries) && entries.length <= MAX_POSTS, 'Invalid blog entries');
  const ids = new Set<string>();
  return entries.map((entry, index) => blogPost(entry, index, ids));
}

export function parseBlog(source: unknown): BlogPost[] {
  must(typeof source === 'string' && source.length <= MAX_FEED_BYTES, TOO_LARGE);
  return blogData(JSON.parse(source.replace(/^\uFEFF/, '')));
}
