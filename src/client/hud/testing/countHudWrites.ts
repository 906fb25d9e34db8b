/** Runs in the page: redraws a world that stands still, and counts the page's mutations and the statuses built. */
export function countHudWrites(): { writes: number; statusesPerFrame: number } {
  const frames = 5;
  const { mode } = __qv.world;
  const status = mode?.status?.bind(mode);
  if (!mode || !status) throw new Error('No mode is running');
  // The camera may still be settling.
  for (let n = 0; n < 120; n++) __qv.step(0, 0);
  let statuses = 0;
  mode.status = (viewer) => {
    statuses++;
    return status(viewer);
  };
  const observer = new MutationObserver(() => {});
  observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  for (let n = 0; n < frames; n++) __qv.step(0, 0);
  const writes = observer.takeRecords().length;
  observer.disconnect();
  mode.status = status;
  return { writes, statusesPerFrame: statuses / frames };
}
