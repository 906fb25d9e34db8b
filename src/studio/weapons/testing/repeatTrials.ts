/** Runs in the page: enters the test room, fires and leaves, `count` times. Returns what is left after the first and the last. */
export async function repeatTrials(count: number) {
  const { actions, renderer, camera, tableIds } = __weaponWorkshop;
  const frames = async (): Promise<void> => {
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  };
  const left = [];
  for (let trial = 0; trial < count; trial++) {
    await actions.test?.();
    if (!__weaponWorkshop.runtime) throw new Error(document.querySelector('#status')?.textContent);
    await frames();
    await actions.shoot?.();
    await frames();
    await actions.stop?.();
    await frames();
    let nodes = 0;
    camera.parent?.traverse(() => nodes++);
    const ids = tableIds();
    left.push({
      ...{ ...renderer.info.memory, programs: renderer.info.programs?.length ?? 0, nodes, rows: ids.length },
      previewRows: ids.filter((id) => id.includes('studio-preview')),
    });
  }
  return [left[0], left.at(-1)];
}
