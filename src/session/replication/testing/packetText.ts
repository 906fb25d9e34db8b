import type { PacketPart } from '../trackedEntity.ts';

const decoder = new TextDecoder();

/** The JSON of a packet. */
export const packetText = (parts: readonly PacketPart[]): string =>
  parts.map((part) => (typeof part === 'string' ? part : decoder.decode(part))).join('');
