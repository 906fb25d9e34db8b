// Re-exports every stock table, for code that reads them all, such as the content fingerprint that client and server
// compare.
export { ATTACHMENT_SLOTS, MOUNT_LABELS, MOUNT_PROPS } from './attachmentSlots.ts';
export { BOAT_TYPES } from './boats.ts';
export { CHARACTER } from './character.ts';
export { DAYLIGHT } from './daylight.ts';
export { HIT_ZONES } from './hitZones.ts';
export { INVENTORY } from './inventory.ts';
export { ITEMS } from './items.ts';
export { MATCH } from './match.ts';
export { MODELS } from './models.ts';
export { AI } from './npcCombat.ts';
export { OUTFITS } from './outfits.ts';
export { PALETTE } from './palette.ts';
export { PHYSICS } from './physics.ts';
export { PROPS } from './props.ts';
export { SOUNDS } from './sounds.ts';
export { STEALTH } from './stealth.ts';
export { VEHICLE_RIGS } from './vehicleRigs.ts';
export { VEHICLES } from './vehicles.ts';
export { VEHICLE_WEAPONS } from './vehicleWeapons.ts';
