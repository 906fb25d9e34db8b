import { PacketEncoder } from '../packetEncoder.ts';
import type { WirePacket } from '../packets.ts';

const utf8 = new TextDecoder();

export const packetText = (packet: WirePacket, encoder = new PacketEncoder()): string =>
  encoder
    .encode(packet)
    .map((piece) => utf8.decode(piece))
    .join('');
