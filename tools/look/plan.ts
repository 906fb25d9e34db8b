// Top-down plans of a built city: ground regions and obstacles.
import type { Bounds } from '#core/bounds.ts';
import { cssColor } from '#core/cssColor.ts';
import type { OrientedRect } from '#core/orientedRect.ts';
import type { SpatialHash } from '#core/spatialHash.ts';
import { regionSettings } from '#simulation/map/city/cityMap.ts';
import type { MapRecord } from '#simulation/map/mapRecord.ts';
import { CITY } from '#testing/browser/cityAssets.ts';

const SEA = '#4f8fa8';
const DECK = '#8f6a42';
const POST = '#b9b2a4';

/**
 * An item can be listed in several cells that it touches; the set makes sure that it's drawn once.
 */
const itemsOf = <Item>({ cells }: SpatialHash<Item>) => new Set([...cells.values()].flat());

function fillRect(context: CanvasRenderingContext2D, rect: OrientedRect, color: string): void {
  context.save();
  context.translate(rect.cx, rect.cz);
  // Negative because canvas angles turn from x towards z, while yaw turns the other way. `save`
  // and `restore` keep this transform from piling up on the next shape.
  context.rotate(-rect.yaw);
  context.fillStyle = color;
  context.fillRect(-rect.halfWid, -rect.halfLen, rect.halfWid * 2, rect.halfLen * 2);
  context.restore();
}

export function fillDots(
  context: CanvasRenderingContext2D,
  spots: readonly { x: number; z: number }[],
  radius: number,
  color: string,
): void {
  context.fillStyle = color;
  for (const { x, z } of spots) {
    context.beginPath();
    // An angle of 7 is more than 2π, so the arc closes to a full circle.
    context.arc(x, z, radius, 0, 7);
    context.fill();
  }
}

/** Draws the area and returns the context, transformed to map coordinates in metres. */
export function drawPlan(
  canvas: HTMLCanvasElement,
  { grid, solidIndex, platformIndex, colliderIndex, bounds }: MapRecord,
  area: Bounds = bounds,
): CanvasRenderingContext2D {
  const context = canvas.getContext('2d');
  if (!context) throw new Error('This page cannot draw a plan');
  context.fillStyle = SEA;
  context.fillRect(0, 0, canvas.width, canvas.height);
  // The smaller ratio fits the whole area without distortion. An area of 200 by 200 m on a canvas
  // of 1000 by 500 gets 2.5 pixels per metre, and the rest of the width stays sea.
  const scale = Math.min(canvas.width / (area.maxX - area.minX), canvas.height / (area.maxZ - area.minZ));
  context.scale(scale, scale);
  // Called after `scale`, so the offset is in metres and the area's minimum corner lands in the
  // canvas corner.
  context.translate(-area.minX, -area.minZ);

  const grounds = regionSettings(CITY);
  const cell = CITY.cell;
  // Without a grid the loop ends at once, and the obstacles are drawn straight onto the sea.
  for (let j = 0; grid && j < grid.h; j++) {
    for (let i = 0; i < grid.w; i++) {
      // From cell to id, from id to region name, from name to settings. A cell whose region has no
      // ground colour keeps the sea beneath it.
      const ground = grounds.get(grid.names[grid.ids[j * grid.w + i] ?? 0] ?? '')?.ground;
      if (ground === undefined) continue;
      context.fillStyle = cssColor(ground);
      // Neighbours overlap by 0.1 m, so that no thin seams of sea show between cells.
      context.fillRect(grid.centerX(i) - cell / 2, grid.centerZ(j) - cell / 2, cell + 0.1, cell + 0.1);
    }
  }
  // Later layers cover earlier ones: solids over ground, platforms over solids, posts on top.
  for (const { rect, minY, maxY } of itemsOf(solidIndex)) {
    const height = maxY - minY;
    // Coloured by the solid's own height, not its altitude: 20 m is blue, 18 m still brown, 4 m
    // still dark grey.
    fillRect(context, rect, height > 18 ? '#2b3a55' : height > 4 ? '#7a4a3a' : '#333333');
  }
  for (const { rect } of itemsOf(platformIndex)) fillRect(context, rect, DECK);
  for (const post of itemsOf(colliderIndex)) fillDots(context, [post], post.r, POST);
  return context;
}
