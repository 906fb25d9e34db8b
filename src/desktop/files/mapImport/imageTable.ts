import { createHash } from 'node:crypto';
import { type EmbeddedImage, MAX_IMAGES, MAX_TOTAL_BASE64_LENGTH } from '#content/documents/meshGeometry.ts';

const base64Length = (bytes: Uint8Array): number => Math.ceil(bytes.length / 3) * 4;

/** The images to embed in a map, deduplicated by content and kept within the document's limits. */
export class ImageTable {
  readonly images = new Map<string, EmbeddedImage>();
  /** The size of the stored PNG files. */
  bytes = 0;
  /** Why the map's own textures are refused, once one has not fitted. */
  #overflow: string | undefined;
  #freeImages: number;
  #freeBase64: number;

  /** Keeps room for the `reserved` images, so that a full table can still take them. */
  constructor(reserved: readonly Uint8Array[]) {
    this.#freeImages = MAX_IMAGES - reserved.length;
    this.#freeBase64 = reserved.reduce((free, png) => free - base64Length(png), MAX_TOTAL_BASE64_LENGTH);
  }

  /** Returns the image's id, or throws if it doesn't fit. After that, `encode` isn't even called. */
  add(encode: () => Uint8Array): string {
    if (this.#overflow) throw new Error(this.#overflow);
    const png = encode();
    const id = imageId(png);
    if (this.images.has(id)) return id;
    this.#freeImages--;
    this.#freeBase64 -= base64Length(png);
    if (this.#freeImages < 0) this.#overflow = `Map textures exceed ${MAX_IMAGES} images`;
    if (this.#freeBase64 < 0) this.#overflow = 'Map textures exceed 24 MiB';
    if (this.#overflow) throw new Error(this.#overflow);
    return this.#store(id, png);
  }

  addReserved(png: Uint8Array): string {
    const id = imageId(png);
    return this.images.has(id) ? id : this.#store(id, png);
  }

  #store(id: string, png: Uint8Array): string {
    this.images.set(id, { mime: 'image/png', data: Buffer.from(png).toString('base64') });
    this.bytes += png.length;
    return id;
  }
}

const imageId = (png: Uint8Array): string =>
  `image-${createHash('sha256').update(png).digest('hex').slice(0, 24)}`;
