import { createFileCache, useCachedFile } from "@/lib/files/file-cache";
import { refusalOf } from "@/lib/local-api/local-api";
import { forgetStoredImage, readStoredImage, storeImage } from "./image-store";

/** What is known of a picture: nothing while it loads. */
export interface AvatarImage {
  readonly src?: string;
  /** Known for pictures of the app's own API. */
  readonly type?: string;
  readonly error?: string;
}

const IMAGES_KEPT = 400;

/** Pictures of the app's own API exist only inside the page. */
const images = createFileCache(IMAGES_KEPT, async (url) => (await readStoredImage(url)) ?? (await fetchImage(url)));

/** An address that an image element can show. */
export async function loadAvatarImage(url: string): Promise<string> {
  return isOwn(url) ? (await images.load(url)).src : url;
}

/** The picture of an address, as soon as it is there. An empty address has none. Count the attempts to ask anew. */
export function useAvatarImage(url: string, attempt = 0): AvatarImage {
  const { file, error } = useCachedFile(images, isOwn(url) ? url : "", attempt);
  if (!isOwn(url)) return url === "" ? {} : { src: url };
  return { ...file, error };
}

/** Has a picture that could not be shown fetched anew by the next attempt. */
export function forgetAvatarImage(url: string): void {
  if (!isOwn(url)) return;
  images.forget(url);
  void forgetStoredImage(url);
}

function isOwn(url: string): boolean {
  return url.startsWith("/api/");
}

async function fetchImage(url: string): Promise<Blob> {
  const response = await fetch(url);
  if (!response.ok) throw new Error((await refusalOf(response)) ?? `Image unavailable (${response.status})`);
  const image = await response.blob();
  if (!image.type.startsWith("image/")) throw new Error("Not an image");
  void storeImage(url, image);
  return image;
}
