import { Blocks, Box, Car, Crosshair, type IconNode, Mountain, PersonStanding } from 'lucide';

export interface Workspace {
  /** The value of the page's `workspace` parameter. */
  readonly id: string;
  readonly title: string;
  readonly summary: string;
  readonly icon: IconNode;
  /** Loads the workspace's code, and returns the function that builds its page. */
  load(): Promise<() => Promise<void>>;
}

/** In the order of the chooser. */
export const WORKSPACES: readonly Workspace[] = [
  {
    id: 'map',
    title: 'Map Workshop',
    summary: 'Build worlds, terrain, props and doors.',
    icon: Mountain,
    load: async () => (await import('./map/startMapWorkshop.tsx')).startMapWorkshop,
  },
  {
    id: 'weapons',
    title: 'Weapon Workshop',
    summary: 'Import models, set grips and muzzles, test and export a gun pack.',
    icon: Crosshair,
    load: async () => (await import('./weapons/startWeaponWorkshop.tsx')).startWeaponWorkshop,
  },
  {
    id: 'npcs',
    title: 'NPC Workshop',
    summary: 'Import humanoids, configure animations and equipment, test and export an NPC addon.',
    icon: PersonStanding,
    load: async () => (await import('./npcs/startNpcWorkshop.tsx')).startNpcWorkshop,
  },
  {
    id: 'objects',
    title: 'Object Workshop',
    summary:
      'Create world props, breakaway objects, explosives, doors and linked lights. Test and export your addon.',
    icon: Box,
    load: async () => (await import('./objects/startObjectWorkshop.tsx')).startObjectWorkshop,
  },
  {
    id: 'vehicles',
    title: 'Vehicle Workshop',
    summary: 'Configure parts, handling and seats; drive, fly or float; export a vehicle addon.',
    icon: Car,
    load: async () => (await import('./vehicles/startVehicleWorkshop.tsx')).startVehicleWorkshop,
  },
  {
    id: 'logic',
    title: 'Logic Workshop',
    summary: 'Build gameplay with blocks, test your scripts, and export a game mode or addon.',
    icon: Blocks,
    load: async () => (await import('./logic/startLogicWorkshop.tsx')).startLogicWorkshop,
  },
];
