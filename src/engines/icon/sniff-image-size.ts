import { pictureSize } from "@shared/values/picture-size";

export interface ImageSize {
  readonly width: number;
  readonly height: number;
}

/** How complete files end: with the IEND chunk of a PNG, which is always empty, or the EOI marker of a JPEG. */
const FILE_ENDS = {
  "image/png": [...ascii("IEND"), 174, 66, 96, 130],
  "image/jpeg": [255, 217],
};

/**
 * Reads the pixel size from the header of a PNG, JPEG or WebP file, without decoding the picture. Returns undefined if
 * the file is incomplete or not of the given MIME type.
 */
export function sniffImageSize(bytes: Uint8Array, type: string): ImageSize | undefined {
  if (type === "image/webp") return webpSize(bytes);
  const size = pictureSize(bytes);
  if (size?.mime !== type) return undefined;
  const { mime, width, height } = size;
  const end = FILE_ENDS[mime];
  return hasBytes(bytes, bytes.length - end.length, end) ? { width, height } : undefined;
}

function webpSize(bytes: Uint8Array): ImageSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const isComplete =
    bytes.length >= 30 &&
    hasBytes(bytes, 0, ascii("RIFF")) &&
    hasBytes(bytes, 8, ascii("WEBP")) &&
    view.getUint32(4, true) + 8 === bytes.length;
  if (!isComplete) return undefined;
  if (hasBytes(bytes, 12, ascii("VP8X"))) {
    return { width: uint24(view, 24) + 1, height: uint24(view, 27) + 1 };
  }
  if (hasBytes(bytes, 12, ascii("VP8L")) && bytes[20] === 47) {
    const packed = view.getUint32(21, true);
    return { width: (packed & 0x3fff) + 1, height: ((packed >>> 14) & 0x3fff) + 1 };
  }
  if (hasBytes(bytes, 12, ascii("VP8 ")) && hasBytes(bytes, 23, [157, 1, 42])) {
    return { width: view.getUint16(26, true) & 0x3fff, height: view.getUint16(28, true) & 0x3fff };
  }
  return undefined;
}

/** Reads a little-endian 24-bit integer. */
function uint24(view: DataView, at: number): number {
  return view.getUint16(at, true) | (view.getUint8(at + 2) << 16);
}

function hasBytes(bytes: Uint8Array, at: number, expected: readonly number[]): boolean {
  return expected.every((byte, index) => bytes[at + index] === byte);
}

function ascii(text: string): number[] {
  return Array.from(text, (letter) => letter.charCodeAt(0));
}
