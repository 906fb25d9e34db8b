const MAX_CAPTION_LENGTH = 23;

function placeholderUrl(label: string | undefined): string {
  // By code point: half of a surrogate pair can't be URI-encoded.
  const characters = [...(label || 'Object').replace(/[<>&"'\p{Cc}\p{Cs}]/gu, '')];
  const caption = characters.slice(0, MAX_CAPTION_LENGTH).join('');
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="160" height="120" viewBox="0 0 160 120">
<rect width="160" height="120" rx="8" fill="#233747"/>
<path d="M55 28 80 15 105 28V62L80 77 55 62ZM55 28 80 43 105 28M80 43V77" fill="#80c8bb" stroke="#e5fff4"/>
<text x="80" y="101" fill="white" font-family="sans-serif" font-size="11" text-anchor="middle">${caption}</text>
</svg>`;
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
}

/** Shows a placeholder while the image has no source, and after its first load error. Returns the image. */
export function thumbnailFallback(
  image: HTMLImageElement,
  { label }: { readonly label?: string },
): HTMLImageElement {
  const showPlaceholder = (): void => {
    image.src = placeholderUrl(label);
  };
  image.addEventListener('error', showPlaceholder, { once: true });
  if (!image.getAttribute('src')) showPlaceholder();
  return image;
}
