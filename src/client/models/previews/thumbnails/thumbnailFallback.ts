const MAX_CAPTION_LENGTH = 23;
const CUBE = 'M55 28 80 15 105 28V62L80 77 55 62ZM55 28 80 43 105 28M80 43V77';

const svgUrl = (content: string): string =>
  `data:image/svg+xml;charset=utf-8,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="120" viewBox="0 0 160 120">${content}</svg>`,
  )}`;

/** Shown until a picture is ready. All tiles share it: the browser builds a whole document for each distinct SVG. */
const PENDING_PICTURE = svgUrl(
  `<path d="${CUBE}" transform="translate(0 14)" fill="none" stroke="#e5fff4" stroke-width="2" stroke-linejoin="round" opacity="0.25"/>`,
);

/** Shown in place of a picture that can't be drawn or loaded. */
export function placeholderPicture(label: string | undefined): string {
  // By code point: half of a surrogate pair can't be URI-encoded.
  const characters = [...(label || 'Object').replace(/[<>&"'\p{Cc}\p{Cs}]/gu, '')];
  const caption = characters.slice(0, MAX_CAPTION_LENGTH).join('');
  return svgUrl(`<rect width="160" height="120" rx="8" fill="#233747"/>
<path d="${CUBE}" fill="#80c8bb" stroke="#e5fff4"/>
<text x="80" y="101" fill="white" font-family="sans-serif" font-size="11" text-anchor="middle">${caption}</text>`);
}

/** Shows a stand-in while the image has no source, and the placeholder after its first load error. Returns the image. */
export function thumbnailFallback(
  image: HTMLImageElement,
  { label }: { readonly label?: string },
): HTMLImageElement {
  image.addEventListener('error', () => (image.src = placeholderPicture(label)), { once: true });
  if (!image.getAttribute('src')) image.src = PENDING_PICTURE;
  return image;
}
