/* Writes the duration into a recorded WebM file, without which players show no length and cannot seek. */

/** Element ids of the Matroska format, on which WebM is built. */
const EBML = 0x1a45dfa3;
const SEGMENT = 0x18538067;
const INFO = 0x1549a966;
const CLUSTER = 0x1f43b675;
const TIMECODE_SCALE = 0x2ad7b1;
const DURATION = 0x4489;

const DEFAULT_TIMECODE_SCALE_NS = 1_000_000;
const DURATION_BYTES = 11;

interface Element {
  readonly id: number;
  readonly sizeAt: number;
  readonly sizeLength: number;
  /** Infinity if the recorder left it open. */
  readonly size: number;
  readonly start: number;
  readonly end: number;
}

/** Returns the bytes unchanged if they are not laid out as expected, or have a duration. */
export function withWebmDuration(bytes: Buffer, milliseconds: number): Buffer {
  const header = elementAt(bytes, 0);
  const segment = header?.id === EBML ? elementAt(bytes, header.end) : undefined;
  const info = segment?.id === SEGMENT ? findInfo(bytes, segment) : undefined;
  if (!segment || !info || info.end > bytes.length) return bytes;

  let timecodeScale = DEFAULT_TIMECODE_SCALE_NS;
  for (let at = info.start; at < info.end; ) {
    const child = elementAt(bytes, at);
    if (!child || child.end > info.end || child.id === DURATION) return bytes;
    if (child.id === TIMECODE_SCALE && child.size >= 1 && child.size <= 6) {
      timecodeScale = bytes.readUIntBE(child.start, child.size) || timecodeScale;
    }
    at = child.end;
  }

  const infoSize = grownSize(info);
  const segmentSize = segment.size === Number.POSITIVE_INFINITY ? sizeField(bytes, segment) : grownSize(segment);
  if (!infoSize || !segmentSize) return bytes;
  const duration = Buffer.alloc(DURATION_BYTES);
  duration.writeUInt16BE(DURATION, 0);
  duration.writeUInt8(0x88, 2); // Eight bytes follow.
  duration.writeDoubleBE((Math.max(0, milliseconds) * 1_000_000) / timecodeScale, 3);
  return Buffer.concat([
    bytes.subarray(0, segment.sizeAt),
    segmentSize,
    bytes.subarray(segment.start, info.sizeAt),
    infoSize,
    bytes.subarray(info.start, info.end),
    duration,
    bytes.subarray(info.end),
  ]);
}

function findInfo(bytes: Buffer, segment: Element): Element | undefined {
  for (let at = segment.start; at < segment.end; ) {
    const child = elementAt(bytes, at);
    if (!child || child.id === CLUSTER || child.size === Number.POSITIVE_INFINITY) return undefined;
    if (child.id === INFO) return child;
    at = child.end;
  }
  return undefined;
}

function elementAt(bytes: Buffer, at: number): Element | undefined {
  const idLength = numberLength(bytes, at);
  const sizeAt = at + idLength;
  const sizeLength = numberLength(bytes, sizeAt);
  const start = sizeAt + sizeLength;
  if (!idLength || !sizeLength || idLength > 4 || start > bytes.length) return undefined;
  const value = Number(BigInt(`0x${bytes.toString("hex", sizeAt, start)}`) & (lengthMarker(sizeLength) - 1n));
  const size = value === maxSize(sizeLength) ? Number.POSITIVE_INFINITY : value;
  const end = Math.min(start + size, size === Number.POSITIVE_INFINITY ? bytes.length : Number.MAX_SAFE_INTEGER);
  return { id: bytes.readUIntBE(at, idLength), sizeAt, sizeLength, size, start, end };
}

/** The leading zero bits of the first byte give the length. 0 if no number is there. */
function numberLength(bytes: Buffer, at: number): number {
  const first = bytes[at] ?? 0;
  return first === 0 ? 0 : Math.clz32(first) - 23;
}

function lengthMarker(length: number): bigint {
  return 1n << BigInt(7 * length);
}

/** The value that stands for an unknown size. */
function maxSize(length: number): number {
  return Number(lengthMarker(length) - 1n);
}

function sizeField(bytes: Buffer, { sizeAt, start }: Element): Buffer {
  return bytes.subarray(sizeAt, start);
}

/** The size field of an element that gains a duration. Undefined if the field is too short for it. */
function grownSize({ size, sizeLength }: Element): Buffer | undefined {
  const grown = size + DURATION_BYTES;
  if (grown >= maxSize(sizeLength)) return undefined;
  const hex = (BigInt(grown) | lengthMarker(sizeLength)).toString(16);
  return Buffer.from(hex.padStart(sizeLength * 2, "0"), "hex");
}
