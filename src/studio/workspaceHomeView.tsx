import type { ComponentChildren } from 'preact';
import { Icon } from '#client/ui/icon.tsx';
import { Wordmark } from './shared/page/wordmark.tsx';
import { WORKSPACES } from './workspaces.ts';

const Home = ({ children }: { readonly children: ComponentChildren }) => (
  <div class="studio studio-home">
    <header class="studio-header">
      <Wordmark title="Orrindel" />
    </header>
    <main>{children}</main>
  </div>
);

/** The workspace chooser. */
export const WorkspaceHome = () => (
  <Home>
    <h1>What would you like to create?</h1>
    <p>Choose a workspace. Each one produces content through the same public package API.</p>
    <div class="workspace-choices">
      {WORKSPACES.map(({ id, title, summary, icon }) => (
        <a key={id} href={`?workspace=${id}`}>
          <Icon icon={icon} />
          <strong>{title}</strong>
          <span>{summary}</span>
        </a>
      ))}
      <button type="button" disabled>
        Game Setup · planned
      </button>
    </div>
  </Home>
);

export const StartFailure = ({ title, reason }: { readonly title: string; readonly reason: string }) => (
  <Home>
    <h1>The {title} could not start</h1>
    <p role="alert">{reason}</p>
    <a href={location.pathname}>Choose workspace…</a>
  </Home>
);
