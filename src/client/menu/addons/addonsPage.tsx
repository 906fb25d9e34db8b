import { type CatalogRecord, packageKey } from '#content/packages/catalogRecord.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { packageMetadata } from '#content/packages/packageMetadata.ts';
import { packageIssues } from '#game/packages/packageIssues.ts';
import type { MenuProps, MenuState } from '../menuState.ts';
import { guarded, Heading, Note, Section, Warning } from '../pageParts.tsx';
import { AboutPackage } from './aboutPackage.tsx';
import { PackageList } from './packageList.tsx';

const UNAVAILABLE = [
  ['Browse addons', 'An online addon catalog is not implemented yet'],
  [
    'Install package',
    'Copy a package folder into the game and restart; an in-app installer is not implemented yet',
  ],
  ['Upload / publish', 'Package publishing is not implemented yet'],
] as const;

export function AddonsPage({ menu }: MenuProps) {
  const canImportCharacters = Object.values(menu.modes).some((Mode) => Mode?.spawnMenu);
  return (
    <>
      <Heading
        title="Installed addons"
        text="Packages provide content, NPC behaviors, gameplay systems and UI. Activation below applies to the mode selected in Start Game."
      />
      <section class="launcher-section">
        <div class="launcher-row">
          {UNAVAILABLE.map(([label, reason]) => (
            <button key={label} type="button" disabled title={reason}>
              {label}
            </button>
          ))}
        </div>
        <Note>
          Install content by copying package folders into the game and restarting. Online browsing, an in-app
          installer and publishing are not available yet.
          {canImportCharacters && ' Free Mode also supports local GLB character imports.'}
        </Note>
        <PackageList menu={menu} />
      </section>
      <Section
        title="Installed content"
        note="Content is discovered from package folders at startup. Remove a folder or set enabled to false in its manifest, then restart."
      >
        <div class="launcher-cards">
          {INSTALLED_PACKAGES.map((record) => (
            <ContentCard key={packageKey(record)} record={record} legacy={exportOf(record, menu)} />
          ))}
        </div>
        {packageIssues(menu.world.packages).map((issue) => (
          <Warning key={issue}>{issue}</Warning>
        ))}
      </Section>
    </>
  );
}

/** What the package's entry script exported. */
function exportOf({ type, id }: CatalogRecord, { modes, maps, world }: MenuState): object | undefined {
  if (type === 'mode') return modes[id];
  return type === 'map' ? maps[id] : world.packages.packages.get(id);
}

const ContentCard = ({
  record,
  legacy,
}: {
  readonly record: CatalogRecord;
  readonly legacy: object | undefined;
}) =>
  guarded(() => {
    const { label, summary } = packageMetadata(record, legacy);
    return (
      <article class="package-card">
        <header>
          <h3>{label}</h3>
          <small>{`${record.type} · v${record.version}`}</small>
        </header>
        <p>{summary || 'Installed content'}</p>
        <small>{`${record.directory}/${record.folder}`}</small>
        <AboutPackage manifest={record} legacy={legacy} />
      </article>
    );
  });
