// The package details as a form: an alternative to the JSON dialog that no workshop shows at present.
import { render } from 'preact';
import { PackageDetails } from '#client/menu/addons/packageDetails.tsx';
import { type ProjectMetadata, validateProjectMetadata } from '#content/projects/projectMetadata.ts';
import { cloneData } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { Note } from '../forms/panels.tsx';

/** Finds one of the form's elements by id. */
export type Lookup = (id: string) => HTMLElement;

const DEFAULT_FILE = 'DESCRIPTION.md';
const control = (lookup: Lookup, id: string) => lookup(`pack-${id}`) as HTMLInputElement;
const usesFile = (lookup: Lookup): boolean => control(lookup, 'description-source').value === 'file';

export const packageMetadataMarkup = () => (
  <div class="stack">
    <label class="field stacked">
      <span>
        Short description <span id="pack-summary-count">0 / 200</span>
      </span>
      <input
        id="pack-summary"
        type="text"
        maxLength={200}
        placeholder="A short description for package cards"
      />
    </label>
    <label class="field stacked">
      Author
      <input id="pack-author" type="text" maxLength={200} placeholder="Creator or team name" />
    </label>
    <label class="field stacked">
      Description storage
      <select id="pack-description-source">
        <option value="inline">Inside manifest.json</option>
        <option value="file">Packaged Markdown file</option>
      </select>
    </label>
    <label id="pack-description-file-label" class="field stacked" hidden>
      Markdown filename
      <input id="pack-description-file" type="text" defaultValue={DEFAULT_FILE} placeholder={DEFAULT_FILE} />
    </label>
    <label class="field stacked">
      Full description (Markdown)
      <textarea
        id="pack-description"
        rows={5}
        maxLength={262_144}
        placeholder="Describe your pack. Supports headings, lists, links, images and GIFs."
      />
    </label>
    <Note>
      Media links refer to files inside the exported pack or HTTPS URLs. Copy local screenshots/GIFs into the
      exported folder.
    </Note>
    <details id="pack-description-preview" class="disclosure section">
      <summary>Preview package details</summary>
      <div id="pack-description-preview-body" />
    </details>
  </div>
);

export function populatePackageMetadata(project: ProjectMetadata, lookup: Lookup): void {
  const { summary = '', author = '', descriptionFile, description, descriptionContent } = project;
  const values = {
    summary,
    author,
    description: description ?? descriptionContent ?? '',
    'description-source': descriptionFile === undefined ? 'inline' : 'file',
    'description-file': descriptionFile ?? DEFAULT_FILE,
  };
  for (const [id, value] of Object.entries(values)) control(lookup, id).value = value;
  refreshPackageMetadataForm(lookup);
}

export function refreshPackageMetadataForm(lookup: Lookup): void {
  control(lookup, 'summary-count').textContent = `${control(lookup, 'summary').value.length} / 200`;
  control(lookup, 'description-file-label').hidden = !usesFile(lookup);
}

/** Writes the form into the project, then throws if the details are invalid. */
export function readPackageMetadata<Project extends ProjectMetadata>(
  project: Project,
  lookup: Lookup,
): Project {
  const value = (id: string): string => control(lookup, id).value;
  delete project.description;
  delete project.descriptionFile;
  delete project.descriptionContent;
  const text = usesFile(lookup)
    ? { descriptionFile: value('description-file').trim(), descriptionContent: value('description') }
    : { description: value('description') };
  validateProjectMetadata(
    Object.assign(project, { summary: value('summary'), author: value('author') }, text),
  );
  return project;
}

/** While the preview section is open, it shows the form's details as the game's Addons page would. */
export function bindPackageMetadataPreview(
  getProject: () => ProjectMetadata,
  lookup: Lookup,
  onError: (message: string) => void,
): void {
  const section = lookup('pack-description-preview') as HTMLDetailsElement;
  const body = lookup('pack-description-preview-body');
  section.addEventListener('toggle', () => {
    render(null, body);
    if (!section.open) return;
    try {
      const details = readPackageMetadata(cloneData(getProject()), lookup);
      render(<PackageDetails manifest={{ ...details, directory: 'addons', folder: details.id }} />, body);
    } catch (failure) {
      render(null, body);
      onError(reasonOf(failure));
    }
  });
}
