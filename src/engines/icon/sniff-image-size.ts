export interface ImageSize {
  readonly width: number;
  readonly height: number;
}

const PNG_SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
/** The type and checksum of the IEND chunk, which is always empty. */
const PNG_END = [...ascii("IEND"), 174, 66, 96, 130];

/** JPEG markers without a length field: TEM, SOI, EOI and the restart markers. */
const isBareMarker = (marker: number) => marker === 1 || (marker >= 208 && marker <= 217);
/** Start-of-frame markers. The range also holds three markers of other segments: DHT, JPG and DAC. */
const isFrameMarker = (marker: number) => marker >= 192 && marker <= 207 && ![196, 200, 204].includes(marker);

/**
 * Reads the pixel size from the header of a PNG, JPEG or WebP file, without decoding the picture. Returns undefined if
 * the file is incomplete or not of the given MIME type.
 */
export function sniffImageSize(bytes: Uint8Array, type: string): ImageSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  switch (type) {
    case "image/png":
      return pngSize(bytes, view);
    case "image/jpeg":
      return jpegSize(bytes, view);
    default:
      return webpSize(bytes, view);
  }
}

function pngSize(bytes: Uint8Array, view: DataView): ImageSize | undefined {
  const isComplete =
    bytes.length >= 33 &&
    hasBytes(bytes, 0, PNG_SIGNATURE) &&
    hasBytes(bytes, 12, ascii("IHDR")) &&
    hasBytes(bytes, bytes.length - PNG_END.length, PNG_END);
  return isComplete ? { width: view.getUint32(16), height: view.getUint32(20) } : undefined;
}

function jpegSize(bytes: Uint8Array, view: DataView): ImageSize | undefined {
  const isComplete =
    bytes.length >= 12 && hasBytes(bytes, 0, [255, 216]) && hasBytes(bytes, bytes.length - 2, [255, 217]);
  if (!isComplete) return undefined;
  let at = 2;
  while (at + 8 < bytes.length) {
    const marker = view.getUint8(at + 1);
    // Any number of bytes 255 may precede a marker.
    if (view.getUint8(at) !== 255 || marker === 255) at += 1;
    else if (isFrameMarker(marker)) return { height: view.getUint16(at + 5), width: view.getUint16(at + 7) };
    else if (isBareMarker(marker)) at += 2;
    else {
      const length = view.getUint16(at + 2);
      if (length < 2) return undefined;
      at += length + 2;
    }
  }
  return undefined;
}

function webpSize(bytes: Uint8Array, view: DataView): ImageSize | undefined {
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
