import { Store } from '../../ui/store.ts';
import type { BlogPost } from './blogData.ts';
import { loadBlog } from './loadBlog.ts';

const FEED_TIMEOUT_MS = 4000;

/** The state of the blog dialog: the bundled posts, until the published ones arrive. */
export class BlogReader extends Store {
  posts: readonly BlogPost[];
  status = 'Bundled posts';
  #chosenId: string | undefined;
  readonly #closed = new AbortController();

  constructor(bundled: readonly BlogPost[]) {
    super();
    this.posts = bundled;
  }

  get selected(): BlogPost | undefined {
    return this.posts.find(({ id }) => id === this.#chosenId) ?? this.posts[0];
  }

  choose(id: string): void {
    this.#chosenId = id;
    this.notify();
  }

  /** Replaces the posts with those of a feed. It never rejects. */
  async refresh(feed: string, request?: typeof fetch): Promise<void> {
    this.status = 'Bundled posts · checking for newer posts…';
    this.notify();
    const signal = AbortSignal.any([this.#closed.signal, AbortSignal.timeout(FEED_TIMEOUT_MS)]);
    const published = await loadBlog(feed, { signal, fetch: request }).catch(() => undefined);
    if (this.#closed.signal.aborted) return;
    if (published) {
      this.posts = published;
      this.status = 'Latest published posts';
    } else if (this.posts.length > 0) this.status = 'Offline · showing bundled posts';
    else this.status = 'Posts unavailable. Please try again later.';
    this.notify();
  }

  dispose(): void {
    this.#closed.abort();
  }
}
