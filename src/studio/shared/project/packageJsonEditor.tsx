import { h, render } from 'preact';
import { useId, useLayoutEffect, useRef, useState } from 'preact/hooks';
import {
  packageJsonValue,
  packageMetadataStatus,
  validatePackageJson,
} from '#content/projects/packageDetails.ts';
import type { ProjectMetadata, WorkshopProject } from '#content/projects/projectMetadata.ts';
import { sameData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { CodeField } from '../forms/fields.tsx';
import { Note, Section } from '../forms/panels.tsx';
import type { Drafts } from '../page/drafts.ts';
import { chordOf } from '../page/shortcuts.ts';
import { useFormDraft } from '../page/useDraft.ts';

interface PackageJsonOptions {
  /** The page's. */
  readonly drafts: Drafts;
  getProject(): WorkshopProject;
  /** Merges valid details into the project (see `applyPackageDetails`) and redraws. A failure shows in the dialog. */
  onApply(details: ProjectMetadata): unknown;
}

interface PackageJsonEditor {
  open(): void;
  close(): void;
  /** Whether the project's details allow an export. */
  status(): { ok: boolean; reason: string };
  dispose(): void;
}

/** Copies validated details into a project, and removes the fields that they lack. */
export function applyPackageDetails(project: WorkshopProject, details: ProjectMetadata): void {
  project.packageConfigured = true;
  // The dialog shows absent fields as empty ones.
  if (sameData(packageJsonValue(project), packageJsonValue({ ...project, ...details }))) return;
  Object.assign(project, details);
  for (const [key, value] of Object.entries(details)) {
    if (value === undefined) Reflect.deleteProperty(project, key);
  }
}

/** The "Edit package JSON" dialog. Create it after `mountPage`, which replaces the document's body. */
export function createPackageJsonEditor(options: PackageJsonOptions): PackageJsonEditor {
  const host = Object.assign(document.createElement('div'), { className: 'studio dialog-host' });
  const close = (): void => render(null, host);
  return {
    open() {
      if (!host.isConnected) document.body.append(host);
      render(h(PackageJsonDialog, { ...options, close }), host);
      host.querySelector('textarea')?.focus();
    },
    close,
    status: () => packageMetadataStatus(options.getProject()),
    dispose() {
      close();
      host.remove();
    },
  };
}

const HELP: Readonly<Record<string, string>> = {
  'id — required': 'A stable unique folder ID, like my-props. Lowercase letters, numbers and hyphens.',
  'label — required': 'The name people see in game.',
  'version — required': 'The package version, such as 1.0.0.',
  'summary / author — optional': 'A short description (up to 200 characters) and creator name.',
  'description — optional': 'A full Markdown description. Use \\n inside the JSON string for a new line.',
};

function readDetails(text: string, project: WorkshopProject): { details?: ProjectMetadata; error?: string } {
  try {
    return { details: validatePackageJson(JSON.parse(text), project) };
  } catch (failure) {
    return { error: `${failure instanceof SyntaxError ? 'JSON syntax: ' : ''}${reasonOf(failure)}` };
  }
}

function PackageJsonDialog({ drafts, getProject, onApply, close }: PackageJsonOptions & { close(): void }) {
  const dialog = useRef<HTMLDialogElement>(null);
  const form = useRef<HTMLFormElement>(null);
  const titleId = useId();
  const [text, setText] = useState(() => JSON.stringify(packageJsonValue(getProject()), null, 2));
  const [failure, setFailure] = useState<string>();
  const [busy, setBusy] = useState(false);
  const { details, error = failure } = readDetails(text, getProject());
  useFormDraft(drafts, form, 'the package details', () => error);
  useLayoutEffect(() => {
    const element = dialog.current;
    element?.showModal();
    return () => element?.close();
  }, []);

  async function save(event: Event): Promise<void> {
    event.preventDefault();
    if (!details || busy) return;
    setBusy(true);
    try {
      await onApply(details);
      close();
    } catch (thrown) {
      setFailure(reasonOf(thrown));
      setBusy(false);
    }
  }
  function onKeyDown(event: KeyboardEvent): void {
    if (!chordOf(event)?.endsWith(' S')) return;
    event.stopPropagation();
    void save(event);
  }
  function onType(typed: string): void {
    setText(typed);
    setFailure(undefined);
  }

  return (
    <dialog
      ref={dialog}
      class="panel package-json"
      aria-labelledby={titleId}
      onCancel={close}
      onKeyDown={onKeyDown}
    >
      <form ref={form} class="stack" onSubmit={save}>
        <header>
          <h1 id={titleId}>Edit package JSON</h1>
          <button type="button" aria-label="Close package details" onClick={close}>
            Close
          </button>
        </header>
        <Note>
          These details describe the whole addon. Save your project at any time; fill in these details before
          exporting.
        </Note>
        <CodeField label="Package details" rows={15} value={text} onChange={onType} disabled={busy} />
        <Section title="What do these fields mean?">
          <dl>
            {Object.entries(HELP).map(([term, explanation]) => (
              <div key={term}>
                <dt>{term}</dt>
                <dd>{explanation}</dd>
              </div>
            ))}
          </dl>
          <Note>
            For a packaged Markdown file, replace description with descriptionFile (for example
            DESCRIPTION.md) and descriptionContent containing its text. The exporter creates that file. Entry
            files and dependencies are generated from your items.
          </Note>
        </Section>
        <footer>
          <Note live error={error !== undefined}>
            {error ?? 'Package details are valid. Save to enable export once your items are ready.'}
          </Note>
          <button type="button" onClick={close}>
            Cancel
          </button>
          <button type="submit" class="main" disabled={!details || busy}>
            Save package details
          </button>
        </footer>
      </form>
    </dialog>
  );
}
