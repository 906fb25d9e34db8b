import type { BuildingStyle } from '../openBuilding/buildingStyle.ts';
import { BARE } from './bare.ts';

export const CUSTOMS_HOUSE: BuildingStyle = BARE;
