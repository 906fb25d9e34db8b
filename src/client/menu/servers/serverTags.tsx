import { Lock } from 'lucide';
import { Icon } from '../../ui/icon.tsx';
import type { ServerRow } from './serverRows.ts';

export const ServerTags = ({ row }: { readonly row: ServerRow }) => (
  <>
    {row.official && <small class="server-tag official">OFFICIAL</small>}
    {row.sample && <small class="server-tag">SAMPLE</small>}
  </>
);

/** An icon, because not every system has a font with the emoji. */
export const LockIcon = () => (
  <span class="server-lock" role="img" aria-label="🔒">
    <Icon icon={Lock} />
  </span>
);
