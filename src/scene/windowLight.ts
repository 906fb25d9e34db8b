// The windows of a town at night. Models paint their panes in eight shades that stand side by side in the palette;
// a pane's shade says how late its light burns. The shades after them are rooms that one looks into, such as behind
// a shop window: they have a light of their own, most of it at night.
import type { MeshStandardMaterial } from './three.ts';

/** The fraction of windows that are lit, 0 to 1. Set by the day-night cycle. */
export const windowLight = { value: 0 };

/** The palette's columns, and the first of the eight panes among them; the rooms follow the panes. */
export const PALETTE_COLUMNS = 128;
export const FIRST_PANE = 1;
export const PANES = 8;
export const ROOMS = 2;

const PARAMETERS = /* glsl */ `
uniform float windowLight;
varying vec2 vPane;
`;

const LIGHT = /* glsl */ `
  float pane = floor( vPane.x * ${PALETTE_COLUMNS}.0 ) - ${FIRST_PANE}.0;
  if ( pane >= 0.0 && pane < ${PANES}.0 ) {
    // Two in five panes burn at full night, each from its own hour on.
    float lit = smoothstep( 0.0, 0.15, windowLight * 0.45 - ( ${PANES - 1}.0 - pane ) / ${PANES}.0 );
    vec3 lamp = mix( vec3( 1.0, 0.42, 0.1 ), vec3( 1.0, 0.62, 0.27 ), fract( pane * 0.37 ) );
    totalEmissiveRadiance += lamp * lit * mix( 0.6, 1.0, fract( pane * 0.61 ) ) * mix( 1.2, 0.5, vPane.y );
  } else if ( pane >= ${PANES}.0 && pane < ${PANES + ROOMS}.0 ) {
    totalEmissiveRadiance += diffuseColor.rgb * vec3( 1.0, 0.78, 0.52 ) * mix( 0.35, 1.0, smoothstep( 0.0, 0.2, windowLight ) );
  }
`;

/** Lets a material's panes light up at night. */
export function lightWindows<Pane extends MeshStandardMaterial>(material: Pane): Pane {
  material.onBeforeCompile = addLight;
  return material;
}

const addLight: MeshStandardMaterial['onBeforeCompile'] = (shader) => {
  shader.uniforms.windowLight = windowLight;
  shader.vertexShader = shader.vertexShader
    .replace('#include <common>', `#include <common>\nvarying vec2 vPane;`)
    .replace('#include <uv_vertex>', `#include <uv_vertex>\n  vPane = uv;`);
  shader.fragmentShader = shader.fragmentShader
    .replace('#include <common>', `#include <common>\n${PARAMETERS}`)
    .replace('#include <emissivemap_fragment>', `#include <emissivemap_fragment>\n${LIGHT}`);
};
