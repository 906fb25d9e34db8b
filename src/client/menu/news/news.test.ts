import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { activeSocials } from '../communityLinks.ts';
import { blogData, MAX_FEED_BYTES, parseBlog } from './blogData.ts';
import { BlogReader } from './blogReader.ts';
import { LOCAL_NEWS, loadBlog } from './loadBlog.ts';

const post = (changes: object = {}) => ({ date: '2028-02-29', title: ' Title ', body: 'Body', ...changes });
const feed = (...ids: string[]) => ({ entries: ids.map((id) => post({ id })) });
const answering = (body: BodyInit, init?: ResponseInit) => async () => new Response(body, init);

test('posts are trimmed, and get ids of their own', () => {
  const text = JSON.stringify({ entries: [post({ id: null }), post({ version: '0.2.0-beta.1' })] });
  expect(parseBlog(`\uFEFF${text}`)).toMatchObject([
    { id: 'post-2028-02-29-0', title: 'Title', version: '', paragraphs: [] },
    { id: 'post-2028-02-29-1', version: '0.2.0-beta.1' },
  ]);
});

test.each([
  [null, 'Invalid blog entries'],
  [{ formatVersion: 2, entries: [] }, 'Unsupported blog format'],
  [{ entries: Array(101).fill(post()) }, 'Invalid blog entries'],
  [feed('a', 'a'), 'Invalid or duplicate blog ID'],
  [{ entries: [post({ date: '2026/01/01' })] }, 'Invalid or duplicate blog ID'],
  [{ entries: [post({ date: '2026-02-29' })] }, 'Invalid blog date'],
  [{ entries: [post({ date: '2026-13-01' })] }, 'Invalid blog date'],
  [{ entries: [post({ id: 'a', date: ' 2026-01-01' })] }, 'Invalid blog text'],
  [{ entries: [post({ version: 'v1.2.3' })] }, 'Invalid post version'],
  [{ entries: [post({ paragraphs: null })] }, 'Invalid blog content'],
  [{ entries: [post({ highlights: [' '] })] }, 'Invalid blog text'],
])('feed %# is refused', (given, message) => {
  expect(() => blogData(given)).toThrow(message);
});

test('an endless feed is cut off', async () => {
  let isCancelled = false;
  const endless = new ReadableStream({
    pull: (stream) => stream.enqueue(new Uint8Array(MAX_FEED_BYTES / 4)),
    cancel() {
      isCancelled = true;
    },
  });
  await expect(loadBlog('feed', { fetch: answering(endless) })).rejects.toThrow('Blog feed is too large');
  expect(isCancelled).toBe(true);
});

test('the reader keeps its posts while offline, and the chosen one when newer posts arrive', async () => {
  const reader = new BlogReader(blogData(feed('a', 'b')));
  reader.choose('b');
  const refresh = async (request: typeof fetch) => {
    await reader.refresh('feed', request);
    return [reader.status, reader.selected?.id];
  };
  const publishing = (...ids: string[]) => answering(JSON.stringify(feed(...ids)));
  expect(await refresh(answering('', { status: 404 }))).toEqual(['Offline · showing bundled posts', 'b']);
  expect(await refresh(publishing('c', 'b'))).toEqual(['Latest published posts', 'b']);
  expect(await refresh(publishing('d', 'c'))).toEqual(['Latest published posts', 'd']);
  reader.dispose();
  expect((await refresh(publishing('e')))[1]).toBe('d');
});

test('the bundled news is a valid feed, newest first', () => {
  const dates = parseBlog(readFileSync(`dist/${LOCAL_NEWS}`, 'utf8')).map(({ date }) => date);
  expect(dates.length).toBeGreaterThan(0);
  expect(dates).toEqual(dates.toSorted().reverse());
});

test('only safe community links are offered', () => {
  const urls = ['', 'http://x.com/a', 'https://me@x.com/', 'https://example.com/', 'https://X.com/a'];
  expect(activeSocials(urls.map((url) => ({ label: 'X', url })))).toEqual([
    { label: 'X', url: 'https://x.com/a' },
  ]);
});
