import { setTimeout as wait } from "node:timers/promises";
import { tryParseJson } from "@shared/values/try-parse-json";
import { Audio, PeerConnection, RtcpReceivingSession } from "node-datachannel";
import { OpusDecoder } from "opus-decoder";
import OpusScript from "opusscript";
import { SAMPLE_RATE } from "../speech/read-sound";
import { type CallOptions, CallSession } from "./call-session";

const FRAME_MS = 20;
const FRAME_SAMPLES = (SAMPLE_RATE * FRAME_MS) / 1000;
/** RTP counts Opus samples at 48 kHz, regardless of the recording's sample rate. */
const RTP_TICKS_PER_MS = 48;
const RTP_HEADER_BYTES = 12;
const GATHERING_MAX_MS = 2000;
const CONNECT_MAX_MS = 30_000;
const SPEAKER = 1;

export interface Connection {
  /** The session description that answers the offer. */
  readonly answer: string;
  close(): void;
}

/** Accepts a WebRTC offer with one microphone track and one data channel, and runs a call over this connection. */
export async function openConnection(offer: string, options: CallOptions, onClosed: () => void): Promise<Connection> {
  const sound = offer.split(/^(?=m=)/m).find((media) => media.startsWith("m=audio ")) ?? "";
  const microphone = /^a=mid:(\S+)/m.exec(sound)?.[1];
  const payload = /^a=rtpmap:(\d+) opus\//im.exec(sound)?.[1];
  if (!microphone || !payload) throw new Error("The offer has no Opus sound");
  const payloadType = Number(payload);
  const peer = new PeerConnection("call", {
    iceServers: [],
    bindAddress: "127.0.0.1",
    disableAutoNegotiation: true,
  });
  const decoder = new OpusDecoder({ sampleRate: SAMPLE_RATE, channels: 1 });
  const encoder = new OpusScript(SAMPLE_RATE, 1, OpusScript.Application.VOIP);
  await decoder.ready;

  const media = new Audio(microphone, "SendRecv");
  media.addOpusCodec(payloadType);
  media.addSSRC(SPEAKER, "sonvik", "sonvik", "voice");
  const track = peer.addTrack(media);
  track.setMediaHandler(new RtcpReceivingSession());

  let sendEvent = (_event: object) => {};
  let sequence = 0;
  const openedAt = performance.now();
  const session = new CallSession(
    {
      send: (event) => sendEvent(event),
      async play(sound, signal) {
        const startedAt = performance.now();
        for (let start = 0; start < sound.length; start += FRAME_SAMPLES) {
          const dueAt = startedAt + (start / SAMPLE_RATE) * 1000;
          // On a busy machine the timer fires late; the frames that are due by then are sent together.
          if (dueAt > performance.now()) await wait(dueAt - performance.now());
          if (signal.aborted) return;
          const frame = new Int16Array(FRAME_SAMPLES);
          frame.set(sound.subarray(start, start + FRAME_SAMPLES));
          const packet = rtpPacket(encoder.encode(Buffer.from(frame.buffer), FRAME_SAMPLES), {
            payloadType,
            sequence: sequence++,
            timestamp: Math.round(dueAt - openedAt) * RTP_TICKS_PER_MS,
            isFirst: start === 0,
          });
          if (track.isOpen()) track.sendMessageBinary(packet);
        }
      },
    },
    options,
  );

  let isClosed = false;
  const close = () => {
    if (isClosed) return;
    isClosed = true;
    clearTimeout(connectTimer);
    sendEvent = () => {};
    session.end();
    peer.close();
    decoder.free();
    encoder.delete();
    onClosed();
  };
  const connectTimer = setTimeout(close, CONNECT_MAX_MS);

  track.onMessage((packet) => {
    const sound = isClosed ? undefined : opusPayload(packet, payloadType);
    if (sound) session.receiveAudio(toInt16(decoder.decodeFrame(sound).channelData[0]));
  });
  peer.onDataChannel((channel) => {
    clearTimeout(connectTimer);
    sendEvent = (event) => {
      try {
        if (channel.isOpen()) channel.sendMessage(JSON.stringify(event));
      } catch {
        // Ignore the error: the client has just hung up, and `isOpen` returns true for a moment longer.
      }
    };
    channel.onMessage((message) => session.receive(tryParseJson(String(message))));
    channel.onClosed(close);
    session.start();
  });
  peer.onStateChange((state) => ["closed", "failed", "disconnected"].includes(state) && close());
  const gathered = new Promise<void>((resolve) => {
    peer.onGatheringStateChange((state) => state === "complete" && resolve());
  });
  try {
    peer.setRemoteDescription(offer, "offer");
    peer.setLocalDescription("answer");
    await Promise.race([gathered, wait(GATHERING_MAX_MS)]);
    const answer = peer.localDescription()?.sdp;
    if (!answer) throw new Error("The offer could not be answered");
    return { answer, close };
  } catch (error) {
    close();
    throw error;
  }
}

interface RtpFields {
  readonly payloadType: number;
  readonly sequence: number;
  readonly timestamp: number;
  /** Whether this is the first packet after a silence. */
  readonly isFirst: boolean;
}

function rtpPacket(payload: Buffer, { payloadType, sequence, timestamp, isFirst }: RtpFields): Buffer {
  const header = Buffer.alloc(RTP_HEADER_BYTES);
  header[0] = 0x80; // RTP version 2
  header[1] = payloadType | (isFirst ? 0x80 : 0);
  header.writeUInt16BE(sequence % 2 ** 16, 2);
  header.writeUInt32BE(timestamp % 2 ** 32, 4);
  header.writeUInt32BE(SPEAKER, 8);
  return Buffer.concat([header, payload]);
}

/** Returns the audio data of an RTP packet, or undefined if the packet has none. */
function opusPayload(packet: Buffer, payloadType: number): Uint8Array | undefined {
  if (packet.length <= RTP_HEADER_BYTES || ((packet[1] ?? 0) & 0x7f) !== payloadType) return undefined;
  const flags = packet[0] ?? 0;
  let start = RTP_HEADER_BYTES + (flags & 0x0f) * 4;
  if (flags & 0x10) start += 4 + packet.readUInt16BE(start + 2) * 4;
  const end = packet.length - (flags & 0x20 ? (packet.at(-1) ?? 0) : 0);
  return end > start ? new Uint8Array(packet.subarray(start, end)) : undefined;
}

function toInt16(samples: Float32Array = new Float32Array()): Int16Array {
  return Int16Array.from(samples, (sample) => Math.max(-1, Math.min(1, sample)) * 0x7fff);
}
