import { smoothstep } from '#core/math.ts';
import { LIGHTING_DEFAULTS } from './lighting.ts';

/** A keyframe of the day cycle. Colours are linear 0xRRGGBB, without sRGB conversion. */
export interface DaylightKey {
  /** The hour, 0 to 24. */
  readonly h: number;
  /** Sky and fog colour. */
  readonly sky: number;
  /** Sun colour by day, moon colour by night. */
  readonly light: number;
  /** Sun or moon intensity, relative to the sun of the default lighting. */
  readonly lightI: number;
  readonly hemiSky: number;
  readonly hemiGround: number;
  /** Hemisphere light intensity, relative to that of the default lighting. */
  readonly hemiI: number;
  /** The street lamps, 0 off to 1 full. */
  readonly lamps: number;
}

export interface StreetLightSettings {
  /** 0xRRGGBB of the light, the glow and the light pools on the ground. */
  readonly color: number;
  /** Number of lamps near the camera that get a real light; the others only glow. */
  readonly realLights: number;
  /** Metres. */
  readonly lightRange: number;
  /** At full lamp level. */
  readonly lightIntensity: number;
  /** Metres. */
  readonly poolRadius: number;
  /** At full lamp level. */
  readonly poolOpacity: number;
  /** Metres. */
  readonly glowSize: number;
}

interface DaylightSettings {
  /** Real minutes per game day. */
  readonly dayMinutes: number;
  /** The hour at which the sun starts crossing the sky. */
  readonly sunrise: number;
  /** The hour at which the moon takes over. */
  readonly sunset: number;
  /** Sorted by hour. The first and last are equal, so the cycle is continuous at midnight. */
  readonly keys: readonly [DaylightKey, DaylightKey, ...DaylightKey[]];
  readonly streetLights: StreetLightSettings;
}

const NIGHT = {
  light: 0x8aa2d4,
  lightI: 0.2,
  hemiSky: 0x34476b,
  hemiGround: 0x121816,
  hemiI: 0.28,
  lamps: 1,
};
const DAY = {
  sky: 0xa7cbd6,
  light: 0xfff1dd,
  lightI: LIGHTING_DEFAULTS.sun,
  hemiSky: LIGHTING_DEFAULTS.skyColor,
  hemiGround: LIGHTING_DEFAULTS.groundColor,
  hemiI: LIGHTING_DEFAULTS.sky,
  lamps: 0,
};

/** The day/night cycle: duration, keyframes and street lights. */
export const DAYLIGHT: DaylightSettings = {
  dayMinutes: 24,
  sunrise: 6,
  sunset: 19,
  keys: [
    { h: 0, sky: 0x0b1322, ...NIGHT },
    { h: 5, sky: 0x0d1626, ...NIGHT },
    {
      h: 6.2,
      sky: 0xd59a7c,
      light: 0xffb27a,
      lightI: 0.35,
      hemiSky: 0x9fb0c8,
      hemiGround: 0x2a3a30,
      hemiI: 0.32,
      lamps: 0.5,
    },
    { h: 8, ...DAY },
    { h: 17, ...DAY },
    {
      h: 18.8,
      sky: 0xc77d5c,
      light: 0xff9a5a,
      lightI: 0.38,
      hemiSky: 0x8a7f9a,
      hemiGround: 0x2a2a2a,
      hemiI: 0.3,
      lamps: 0.6,
    },
    { h: 20.2, sky: 0x111a2c, ...NIGHT },
    { h: 24, sky: 0x0b1322, ...NIGHT },
  ],
  streetLights: {
    color: 0xffd59a,
    realLights: 8,
    lightRange: 30,
    lightIntensity: 2.6,
    poolRadius: 8,
    poolOpacity: 0.8,
    glowSize: 2.6,
  },
};

/** The keyframes around an hour; `share` is the smoothstepped blend factor between them. */
export interface DaylightBlend {
  from: DaylightKey;
  to: DaylightKey;
  share: number;
}

/** Finds the keyframes around an hour. Fills and returns `blend`, so per-frame callers don't allocate. */
export function daylightAt(hour: number, blend = {} as DaylightBlend): DaylightBlend {
  let [from, to] = DAYLIGHT.keys;
  for (let next = 2; next < DAYLIGHT.keys.length && to.h <= hour; next++) {
    from = to;
    to = DAYLIGHT.keys[next] ?? to;
  }
  blend.from = from;
  blend.to = to;
  blend.share = smoothstep(from.h, to.h, hour);
  return blend;
}
