import type { TargetedMouseEvent } from 'preact';
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { useStore } from '../../ui/store.ts';
import type { BlogPost } from './blogData.ts';
import { BlogReader } from './blogReader.ts';
import { BLOG_FEED } from './loadBlog.ts';
import { SocialLinks } from './socialLinks.tsx';

interface Props {
  readonly version: string;
  /** The posts to show first. */
  readonly entries: readonly BlogPost[];
  onClose(): void;
}

const dateLine = ({ date, version }: BlogPost): string => (version ? `${date} · v${version}` : date);

/** The blog reader: a modal dialog, open while it is rendered. */
export function BlogDialog({ version, entries, onClose }: Props) {
  const [reader] = useState(() => new BlogReader(entries));
  const element = useRef<HTMLDialogElement>(null);
  useStore(reader);
  useLayoutEffect(() => {
    const dialog = element.current;
    // It focuses its first button, "Close".
    dialog?.showModal();
    if (BLOG_FEED) void reader.refresh(BLOG_FEED);
    return () => {
      reader.dispose();
      dialog?.close();
    };
  }, [reader]);
  // The content covers the whole box, so only clicks on the backdrop target the dialog itself; and drags that select
  // text and end there.
  const pressed = useRef<EventTarget>(null);
  const onClick = ({ target, currentTarget }: TargetedMouseEvent<HTMLDialogElement>): void => {
    if (target === currentTarget && target === pressed.current) onClose();
  };
  const { posts, selected, status } = reader;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape arrives as `cancel`.
    <dialog
      ref={element}
      class="panel blog"
      aria-label="Development blog"
      onCancel={onClose}
      onPointerDown={({ target }) => {
        pressed.current = target;
      }}
      onClick={onClick}
    >
      <header>
        <hgroup>
          <p>{`Zembrick · v${version}`}</p>
          <h1>Development blog</h1>
        </hgroup>
        <button type="button" aria-label="Close development blog" onClick={onClose}>
          Close
        </button>
      </header>
      <nav aria-label="Blog posts">
        {posts.map((post) => (
          <button
            key={post.id}
            type="button"
            aria-current={post === selected}
            onClick={() => reader.choose(post.id)}
          >
            <strong>{post.title}</strong>
            <small>{dateLine(post)}</small>
          </button>
        ))}
      </nav>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard. */}
      <article key={selected?.id} tabIndex={0}>
        {selected ? (
          <Post post={selected} />
        ) : (
          <>
            <h2>No posts yet</h2>
            <p>Check back for news from Zembrick.</p>
          </>
        )}
      </article>
      <footer>
        <p role="status">{status}</p>
        <SocialLinks />
      </footer>
    </dialog>
  );
}

const Post = ({ post }: { readonly post: BlogPost }) => (
  <>
    <time dateTime={post.date}>{dateLine(post)}</time>
    <h2>{post.title}</h2>
    <p class="blog-summary">{post.body}</p>
    {post.paragraphs.map((paragraph, index) => (
      <p key={index}>{paragraph}</p>
    ))}
    {post.highlights.length > 0 && (
      <ul>
        {post.highlights.map((highlight, index) => (
          <li key={index}>{highlight}</li>
        ))}
      </ul>
    )}
  </>
);
