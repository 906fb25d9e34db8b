import { useMemo } from 'preact/hooks';
import { packageMetadata } from '#content/packages/packageMetadata.ts';
import type { DescriptionOwner } from '#content/packages/parseDescription.ts';
import { ElementHost } from '../../ui/elementHost.tsx';
import { renderPackageDescription } from './renderDescription.ts';

interface PackageDetailsProps {
  readonly manifest: DescriptionOwner;
  /** Supplies a label or summary that the manifest lacks: a mode class, map definition or addon. */
  readonly legacy?: object;
  /** Resolves the description's relative links and images. Defaults to the page's. */
  readonly baseURL?: string;
}

/** A package's label, summary, author and formatted description. It loads none of the package's scripts. */
export function PackageDetails({ manifest, legacy, baseURL }: PackageDetailsProps) {
  const { label, summary, author, description } = packageMetadata(manifest, legacy);
  const formatted = useMemo(() => {
    const block = document.createElement('div');
    renderPackageDescription(block, description, manifest, { baseURL });
    return block;
  }, [description, manifest, baseURL]);
  return (
    <div class="package-details">
      <h3>{label}</h3>
      <p>{summary}</p>
      <small>{author && `By ${author}`}</small>
      <ElementHost element={formatted} />
    </div>
  );
}
