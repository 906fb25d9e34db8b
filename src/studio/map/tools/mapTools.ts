import type { MapWorkshop } from '../mapWorkshop.ts';
import { GravityTool } from './gravityTool.ts';
import type { MapTools } from './mapTool.ts';
import { PropertiesTool } from './propertiesTool.ts';
import { SpawnTool } from './spawnTool.ts';
import { TerrainTool } from './terrainTool.ts';

export const createMapTools = (workshop: MapWorkshop): MapTools => ({
  spawn: new SpawnTool(workshop),
  manipulate: new GravityTool(workshop),
  configure: new PropertiesTool(workshop),
  terrain: new TerrainTool(workshop),
});
