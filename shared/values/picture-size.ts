export interface PictureSize {
  readonly mime: "image/png" | "image/jpeg";
  readonly width: number;
  readonly height: number;
}

const PNG_SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
/** The type "IHDR" of a PNG's first chunk, which holds the size. */
const IHDR = 0x49484452;
/** The length of the signature and the first chunk. */
const PNG_HEADER_BYTES = 33;

/** JPEG markers without a length field: TEM, SOI, EOI and the restart markers. */
const isBareMarker = (marker: number) => marker === 1 || (marker >= 208 && marker <= 217);
/** Start-of-frame markers. The range also holds three markers of other segments: DHT, JPG and DAC. */
const isFrameMarker = (marker: number) => marker >= 192 && marker <= 207 && ![196, 200, 204].includes(marker);

/**
 * Reads the size of a PNG or JPEG picture from its header, without decoding the picture. Returns undefined for anything
 * else.
 */
export function pictureSize(bytes: Uint8Array): PictureSize | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (PNG_SIGNATURE.every((byte, index) => bytes[index] === byte)) {
    if (bytes.length < PNG_HEADER_BYTES || view.getUint32(12) !== IHDR) return undefined;
    return { mime: "image/png", width: view.getUint32(16), height: view.getUint32(20) };
  }
  if (bytes[0] !== 255 || bytes[1] !== 216) return undefined;
  let at = 2;
  while (at + 8 < bytes.length) {
    const marker = view.getUint8(at + 1);
    // Any number of bytes 255 may precede a marker.
    if (view.getUint8(at) !== 255 || marker === 255) at += 1;
    else if (isFrameMarker(marker)) {
      return { mime: "image/jpeg", height: view.getUint16(at + 5), width: view.getUint16(at + 7) };
    } else if (isBareMarker(marker)) at += 2;
    else {
      const length = view.getUint16(at + 2);
      if (length < 2) return undefined;
      at += length + 2;
    }
  }
  return undefined;
}
