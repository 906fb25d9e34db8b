import type { ServerRow } from './sampleServers.ts';

export const ServerTags = ({ row }: { readonly row: ServerRow }) => (
  <>
    {row.official && <small class="server-tag official">OFFICIAL</small>}
    {row.sample && <small class="server-tag">SAMPLE</small>}
  </>
);
