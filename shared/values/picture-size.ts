export interface PictureSize {
  readonly mime: "image/png" | "image/jpeg";
  readonly width: number;
  readonly height: number;
}

const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];

/** Reads the size of a PNG or JPEG picture from its headers; undefined for anything else. */
export function pictureSize(bytes: Uint8Array): PictureSize | undefined {
  const data = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (bytes.length >= 24 && PNG_SIGNATURE.every((byte, place) => bytes[place] === byte)) {
    return { mime: "image/png", width: data.getUint32(16), height: data.getUint32(20) };
  }
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8) return undefined;
  for (let place = 2; place + 9 <= bytes.length; ) {
    const marker = bytes[place + 1] ?? 0;
    if (bytes[place] !== 0xff || marker === 0xff) place += 1;
    else if (marker >= 0xc0 && marker <= 0xc2) {
      return { mime: "image/jpeg", height: data.getUint16(place + 5), width: data.getUint16(place + 7) };
    } else place += 2 + data.getUint16(place + 2);
  }
  return undefined;
}
