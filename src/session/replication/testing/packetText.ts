import type { EntityChange } from '../entityChange.ts';
import { PacketEncoder } from '../packetEncoder.ts';
import type { SnapshotPacket } from '../packets.ts';

const utf8 = new TextDecoder();

export const packetText = (packet: SnapshotPacket<EntityChange>, encoder = new PacketEncoder()): string =>
  encoder
    .encode(packet)
    .map((piece) => utf8.decode(piece))
    .join('');
