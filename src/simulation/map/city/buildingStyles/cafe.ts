import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { BARE } from './bare.ts';

export const CAFE: BuildingStyle = BARE;
