// Runs the canvas views of `views/` in the page, for `main.ts`.
import type { View } from './view.ts';

async function viewsOf(file: string): Promise<readonly View[]> {
  const module: { default: View | View[] } = await import(/* @vite-ignore */ `/tools/look/views/${file}`);
  return [module.default].flat();
}

export const listViews = async (file: string): Promise<string[]> =>
  (await viewsOf(file)).map(({ name }) => name);

/** Makes the view the page's only content, and returns its size. */
export async function drawView(file: string, name: string): Promise<{ width: number; height: number }> {
  const view = (await viewsOf(file)).find((candidate) => candidate.name === name);
  if (!view) throw new Error(`There is no view ${name}`);
  const [width, height] = view.size ?? [960, 540];
  // A canvas keeps its first context, so every view gets a new one.
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  Object.assign(canvas.style, { position: 'fixed', left: '0', top: '0' });
  document.body.replaceChildren(canvas);
  await view.draw(canvas);
  return { width, height };
}
