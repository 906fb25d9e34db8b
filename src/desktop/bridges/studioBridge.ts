// Preload script of Studio pages: exposes the shell's IPC API before the page's own code runs.
import type { StudioBridge } from '#content/projects/studioBridge.ts';
import type { PageIpc } from '../platform/platform.ts';

declare const shell: PageIpc;

const request = <T>(name: keyof StudioBridge, ...values: unknown[]) =>
  shell.request(name, ...values) as Promise<T>;

const studioBridge = Object.freeze<StudioBridge>({
  open: () => request('open'),
  acceptOpen: () => request('acceptOpen'),
  newDocument: () => request('newDocument'),
  save: (text, saveAs) => request('save', text, saveAs === true),
  importBsp: () => request('importBsp'),
  sourceContent: () => request('sourceContent'),
  logicOpen: () => request('logicOpen'),
  logicSave: (text, fileName) => request('logicSave', text, fileName),
  logicExport: (text) => request('logicExport', text),
  npcOpen: () => request('npcOpen'),
  npcSave: (text, fileName) => request('npcSave', text, fileName),
  npcExport: (text) => request('npcExport', text),
  objectOpen: () => request('objectOpen'),
  objectSave: (text, fileName) => request('objectSave', text, fileName),
  objectExport: (text) => request('objectExport', text),
  vehicleOpen: () => request('vehicleOpen'),
  vehicleSave: (text, fileName) => request('vehicleSave', text, fileName),
  vehicleExport: (text) => request('vehicleExport', text),
  weaponOpen: () => request('weaponOpen'),
  weaponSave: (text, fileName) => request('weaponSave', text, fileName),
  weaponExport: (text) => request('weaponExport', text),
  dirty(changed) {
    // Fire and forget.
    request('dirty', changed === true).catch(() => {});
  },
});

Object.defineProperty(globalThis, 'zembrickStudio', { value: studioBridge, enumerable: true });
