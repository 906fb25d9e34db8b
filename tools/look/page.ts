// Offers the views to the command that takes the pictures.
import type { View } from './view.ts';

const modules = import.meta.glob<{ default: View | readonly View[] }>('./views/*.ts');

async function views(file: string): Promise<readonly View[]> {
  const module = await modules[`./views/${file}`]?.();
  if (!module) throw new Error(`There is no file of views ${file}`);
  return Array.isArray(module.default) ? module.default : [module.default as View];
}

Object.assign(globalThis, {
  look: {
    async list(file: string) {
      return (await views(file)).map(({ name, size = [960, 540] }) => ({ name, size }));
    },
    async draw(file: string, name: string) {
      const view = (await views(file)).find((candidate) => candidate.name === name);
      if (!view) throw new Error(`There is no view ${name}`);
      // A canvas keeps the settings of its first drawing context, so every view gets its own.
      const canvas = document.createElement('canvas');
      document.querySelector('canvas')?.replaceWith(canvas);
      const [width, height] = view.size ?? [960, 540];
      canvas.width = width;
      canvas.height = height;
      canvas.style.width = `${width}px`;
      canvas.style.height = `${height}px`;
      await view.draw(canvas);
    },
  },
});
