/*
 * Builds the material for flat flames drawn as instances, each coloured by a four-part vertex
 * colour whose alpha is its opacity. The vertex stage turns the quad towards the camera and hands
 * its local coordinates to the fragment stage, which draws the flame from them without a texture.
 */
import { ShaderMaterial, UniformsLib, UniformsUtils } from '#scene/three.ts';

/**
 * Only the instance's centre goes through the model-view matrix; the corners are added in view
 * space, so an instance must rotate about z alone or its quad tilts away from the camera.
 */
const VERTEX = /* glsl */ `
varying vec2 vPlace;
varying vec4 vFlame;
#include <fog_pars_vertex>

void main() {
  vPlace = position.xy;
  vFlame = color;
  vec4 mvPosition = modelViewMatrix * instanceMatrix * vec4( 0.0, 0.0, 0.0, 1.0 );
  // The instance's rotation and size apply in the view's plane.
  mvPosition.xyz += mat3( instanceMatrix ) * position;
  gl_Position = projectionMatrix * mvPosition;
  #include <fog_vertex>
}
`;

/**
 * The factor 2.5 under `abs` gives five tongues that join without a seam where `atan` wraps. Heat
 * reaches zero at radius 0.35 between tongues and at 1 at most, inside the quad's edges; at radius
 * 0.35 a full tongue still has 0.65.
 */
const FRAGMENT = /* glsl */ `
varying vec2 vPlace;
varying vec4 vFlame;
#include <common>
#include <fog_pars_fragment>

void main() {
  float angle = atan( vPlace.y, vPlace.x );
  float tongues = pow( abs( cos( 2.5 * angle + 0.7 * sin( angle ) ) ), 4.0 ) * ( 0.65 + 0.35 * cos( 2.0 * angle + 1.0 ) );
  float heat = max( 0.0, 1.0 - length( vPlace ) / mix( 0.35, 1.0, tongues ) );
  // A dim flash has no white core, which would hide the target.
  float core = smoothstep( 0.3, 0.9, heat ) * vFlame.a;
  vec3 flame = mix( vFlame.rgb, vec3( 1.0, 0.85, 0.6 ) * vFlame.r * 2.0, core );
  gl_FragColor = vec4( flame * heat * heat, 0.0 ) * vFlame.a;
  #ifdef USE_FOG
    gl_FragColor.rgb *= 1.0 - smoothstep( fogNear, fogFar, vFogDepth );
  #endif
  // Without this, only what is behind the flash would colour its edges by day.
  gl_FragColor.a = 0.6 * smoothstep( 0.0, 0.5, heat ) * vFlame.a * vFlame.a;
  #include <tonemapping_fragment>
  #include <colorspace_fragment>
}
`;

/** Flames with a bright core that face the camera and add their light to what is behind them. */
export const muzzleFlashMaterial = (): ShaderMaterial =>
  new ShaderMaterial({
    uniforms: UniformsUtils.clone(UniformsLib.fog),
    vertexShader: VERTEX,
    fragmentShader: FRAGMENT,
    vertexColors: true,
    transparent: true,
    premultipliedAlpha: true,
    depthWrite: false,
    fog: true,
  });
