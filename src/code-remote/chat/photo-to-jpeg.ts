/** A photo that is ready to be sent. */
export interface IdePhoto {
  /** The JPEG data as base64. */
  readonly data: string;
  readonly mime: "image/jpeg";
  /** The same photo as a data URL. */
  readonly preview: string;
}

const MAX_SIDE = 1600;
const QUALITY = 0.82;

/** Scales a picked image down and converts it to JPEG. Throws a user-facing error. */
export async function photoToJpeg(file: File): Promise<IdePhoto> {
  const address = URL.createObjectURL(file);
  try {
    const image = new Image();
    image.src = address;
    await image.decode();
    return photoFromDataUrl(encodeJpeg(image));
  } catch {
    throw new Error("That photo couldn't be read");
  } finally {
    URL.revokeObjectURL(address);
  }
}

export function photoFromDataUrl(preview: string): IdePhoto {
  return { data: preview.slice(preview.indexOf(",") + 1), mime: "image/jpeg", preview };
}

function encodeJpeg(image: HTMLImageElement): string {
  const { naturalWidth, naturalHeight } = image;
  const scale = Math.min(1, MAX_SIDE / Math.max(naturalWidth, naturalHeight));
  const canvas = document.createElement("canvas");
  canvas.width = Math.round(naturalWidth * scale);
  canvas.height = Math.round(naturalHeight * scale);
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No canvas");
  context.fillStyle = "white"; // a JPEG has no transparency: transparent areas would turn black
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL("image/jpeg", QUALITY);
}
