import { useLayoutEffect, useState } from 'preact/hooks';
import { APP_VERSION } from '#core/buildVersion.ts';
import { desktopBridge } from '../desktop/desktopBridge.ts';
import type { BlogPost } from './blogData.ts';
import { BlogDialog } from './blogDialog.tsx';
import { BLOG_URL, LOCAL_NEWS, loadBlog } from './loadBlog.ts';
import { SocialLinks } from './socialLinks.tsx';

type News = readonly BlogPost[] | 'loading' | 'failed';

/** In a browser, the blog's own page; empty where the dialog takes its place. */
function blogPage(): string {
  if (desktopBridge()) return '';
  return location.pathname.startsWith('/play/') ? '/blog/' : BLOG_URL;
}

/** The news card of the Home page. */
export function Devlog() {
  const [news, setNews] = useState<News>('loading');
  const [version, setVersion] = useState(APP_VERSION);
  const [isReading, setReading] = useState(false);
  useLayoutEffect(() => {
    loadBlog(LOCAL_NEWS).then(setNews, () => setNews('failed'));
    desktopBridge()
      ?.getInfo()
      .then(
        (info) => setVersion(info.version),
        () => {},
      );
  }, []);
  const page = blogPage();
  return (
    <>
      <section class="panel devlog">
        <header>
          <h2>Devlog</h2>
          <small class="launcher-tag">{`v${version}`}</small>
        </header>
        <Summary news={news} />
        {page ? (
          <a href={page} target="_blank" rel="noopener noreferrer">
            Read blog
          </a>
        ) : (
          <button type="button" disabled={news === 'loading'} onClick={() => setReading(true)}>
            Read blog
          </button>
        )}
      </section>
      <SocialLinks />
      {isReading && (
        <BlogDialog
          version={version}
          entries={typeof news === 'string' ? [] : news}
          onClose={() => setReading(false)}
        />
      )}
    </>
  );
}

function Summary({ news }: { readonly news: News }) {
  if (news === 'loading') return <p>News from Zembrick.</p>;
  if (news === 'failed') return <p>News will be available here soon.</p>;
  const [latest] = news;
  if (!latest) return <p>No devlog entries yet.</p>;
  return (
    <>
      <h3>{latest.title}</h3>
      <p>{latest.body}</p>
    </>
  );
}
