import type { ChassisKind, VehicleController, VehicleHint } from '../vehicleController.ts';
import { boatLaw } from './boatLaw.ts';
import { carLaw } from './carLaw.ts';
import { fixedWingLaw } from './fixedWingLaw.ts';
import { helicopterLaw } from './helicopterLaw.ts';
import { fixedWingLook, pilotLook } from './lookLaws.ts';
import { tankLaw } from './tankLaw.ts';

const hint = (keys: string, label: string): VehicleHint => ({ keys, label });
const turnHint = (label: string): VehicleHint => ({ keys: 'A/D', label, action: 'moveX' });

const CLIMB_HINT = hint('Space/Ctrl', 'Climb / descend');
const FIXED_WING_HINTS = [hint('W/S', 'Throttle'), hint('Mouse / A/D', 'Steer'), CLIMB_HINT];
const COMMON = { apiVersion: 1, input: 'vehicle', look: pilotLook } as const;

/** The default controller of each chassis kind. */
export const BUILTIN_VEHICLE_CONTROLLERS: Readonly<Record<ChassisKind, VehicleController>> = {
  car: {
    ...COMMON,
    label: 'Wheeled vehicle',
    kinds: ['car'],
    hints: [hint('W/S', 'Accelerate / brake / reverse'), turnHint('Steer')],
    step: carLaw,
  },
  plane: {
    ...COMMON,
    label: 'Propeller aircraft',
    kinds: ['plane'],
    hints: FIXED_WING_HINTS,
    step: fixedWingLaw,
    look: fixedWingLook,
  },
  tank: {
    ...COMMON,
    label: 'Tracked vehicle',
    kinds: ['tank'],
    hints: [hint('W/S', 'Drive'), turnHint('Turn')],
    step: tankLaw,
  },
  heli: {
    ...COMMON,
    label: 'Helicopter',
    kinds: ['heli'],
    hints: [hint('WASD', 'Fly'), CLIMB_HINT],
    step: helicopterLaw,
  },
  jet: {
    ...COMMON,
    label: 'Fighter jet',
    kinds: ['jet'],
    hints: [...FIXED_WING_HINTS, hint('Right click', 'Bomb')],
    groundedHint: hint('W', 'Hold for assisted takeoff'),
    step: fixedWingLaw,
    look: fixedWingLook,
  },
  boat: {
    apiVersion: 1,
    label: 'Boat',
    kinds: ['boat'],
    input: 'shooter',
    hints: [hint('W/S', 'Forward / back'), turnHint('Steer')],
    step: boatLaw,
  },
};

const BUILTIN_LAWS = new Set<unknown>(Object.values(BUILTIN_VEHICLE_CONTROLLERS).map(({ step }) => step));

/** Built-in laws neither keep their context nor change what they read, so their host needn't copy anything for them. */
export const isBuiltinLaw = (callback: unknown): boolean => BUILTIN_LAWS.has(callback);
