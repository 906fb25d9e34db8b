import type { IconNode } from 'lucide';
import { h } from 'preact';

/** A decorative icon in the size and colour of the surrounding text: `<Icon icon={Save} />`, with `Save` from `lucide`. */
export function Icon({ icon }: { readonly icon: IconNode }) {
  return (
    <svg
      class="icon"
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      stroke-width="2"
      stroke-linecap="round"
      stroke-linejoin="round"
      aria-hidden="true"
    >
      {icon.map(([tag, attributes]) => h(tag, attributes))}
    </svg>
  );
}
