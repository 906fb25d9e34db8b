/**
 * Runs in the page, so it has no closure. Enters and leaves the test room `count` times, and returns the sizes of the
 * game's tables and the renderer's after the first time and after the last. Each test has new ids, so leftovers add up.
 */
export async function repeatTests(count: number): Promise<Record<string, number>[]> {
  const { actions } = __npcWorkshop;
  const frames = async (): Promise<void> => {
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  };
  const sizes: Record<string, number>[] = [];
  for (let n = 0; n < count; n++) {
    await actions.test?.();
    const world = __npcWorkshop.runtime?.world;
    if (!world) throw new Error('The test room did not start');
    const { npc, catalog, sandbox } = world.mode.game;
    const tables = {
      roles: npc.roles().length,
      models: catalog.list('models').length,
      spawns: sandbox.list().length,
    };
    await frames();
    await actions['kill-test']?.();
    await actions['reset-test']?.();
    await frames();
    await actions.stop?.();
    await frames();
    const { renderer, scene } = world.stage;
    let nodes = 0;
    scene.traverse(() => nodes++);
    sizes.push({ ...tables, nodes, ...renderer.info.memory, programs: renderer.info.programs?.length ?? 0 });
  }
  return [sizes[0] ?? {}, sizes.at(-1) ?? {}];
}
