import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { packageMetadata } from '#content/packages/packageMetadata.ts';
import { Disclosure } from '../../ui/disclosure.tsx';
import { guarded } from '../pageParts.tsx';
import { PackageDetails } from './packageDetails.tsx';

interface Props {
  readonly manifest: CatalogRecord | undefined;
  /** The mode class, map definition or addon. */
  readonly legacy: object | undefined;
}

/** Draws nothing for a package that has neither a description nor an author. */
export const AboutPackage = ({ manifest, legacy }: Props) =>
  manifest &&
  guarded(() => {
    const { description, author } = packageMetadata(manifest, legacy);
    if (!description && !author) return null;
    return (
      <Disclosure summary="About this package" class="package-about">
        <PackageDetails manifest={manifest} legacy={legacy} />
      </Disclosure>
    );
  });
