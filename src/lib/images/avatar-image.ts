import { createFileCache, useCachedFile } from "@/lib/files/file-cache";
import { responseErrorText } from "@/lib/local-api/local-api";
import { deleteStoredImage, readStoredImage, storeImage } from "./image-store";

/** The load state of an image; all fields are missing while it loads. */
export interface AvatarImage {
  readonly src?: string;
  /** The image's MIME type; set only for `/api/` images. */
  readonly type?: string;
  readonly error?: string;
}

const OBJECT_URL_CACHE_LIMIT = 400;

/** Caches fetched images. `/api/` URLs are served inside the page, so an `<img>` cannot load them directly. */
const images = createFileCache(
  OBJECT_URL_CACHE_LIMIT,
  async (url) => (await readStoredImage(url)) ?? (await fetchImage(url)),
);

/** URLs that the user has asked to load again. Only such a fetch may wake the computer that holds the image. */
const retried = new Set<string>();

/** Loads an image and resolves to a URL that an `<img>` can display. */
export async function loadAvatarImage(url: string): Promise<string> {
  return isApiUrl(url) ? (await images.load(url)).src : url;
}

/** Loads an image for display. An empty URL loads nothing. Increment `attempt` to retry. */
export function useAvatarImage(url: string, attempt = 0): AvatarImage {
  const { file, error } = useCachedFile(images, isApiUrl(url) ? url : "", attempt);
  if (!isApiUrl(url)) return url === "" ? {} : { src: url };
  return { ...file, error };
}

/** Evicts an image that failed to display, so that the user's retry fetches it again. */
export function forgetAvatarImage(url: string): void {
  if (!isApiUrl(url)) return;
  retried.add(url);
  images.invalidate(url);
  void deleteStoredImage(url);
}

function isApiUrl(url: string): boolean {
  return url.startsWith("/api/");
}

async function fetchImage(url: string): Promise<Blob> {
  const response = await fetch(retried.delete(url) ? url : `${url}${url.includes("?") ? "&" : "?"}wake=0`);
  if (!response.ok) throw new Error((await responseErrorText(response)) ?? `Image unavailable (${response.status})`);
  const image = await response.blob();
  if (!image.type.startsWith("image/")) throw new Error("Not an image");
  void storeImage(url, image);
  return image;
}
