import { useEffect, useState } from "react";

/** What is known of a picture: nothing while it loads. */
export interface AvatarImage {
  readonly src?: string;
  readonly error?: string;
}

/** Every picture is fetched once and stays in memory; a failed one is tried again when it is next shown. */
const loads = new Map<string, Promise<string>>();

/** An address that an image element can show. Pictures of the app's own API exist only inside the page. */
export function loadAvatarImage(url: string): Promise<string> {
  if (!url.startsWith("/api/")) return Promise.resolve(url);
  const known = loads.get(url);
  if (known) return known;
  const load = fetchImage(url);
  loads.set(url, load);
  load.catch(() => loads.delete(url));
  return load;
}

/** The picture of an address, as soon as it is there. An empty address has none. */
export function useAvatarImage(url: string): AvatarImage {
  const [image, setImage] = useState<AvatarImage & { readonly url: string }>({ url: "" });
  useEffect(() => {
    if (url === "") return undefined;
    let isCurrent = true;
    loadAvatarImage(url).then(
      (src) => isCurrent && setImage({ url, src }),
      (error: unknown) => isCurrent && setImage({ url, error: error instanceof Error ? error.message : String(error) }),
    );
    return () => {
      isCurrent = false;
    };
  }, [url]);
  return image.url === url ? image : {};
}

async function fetchImage(url: string): Promise<string> {
  const response = await fetch(url);
  if (!response.ok) throw new Error((await refusalOf(response)) ?? `Image unavailable (${response.status})`);
  const blob = await response.blob();
  if (!blob.type.startsWith("image/")) throw new Error("Not an image");
  return URL.createObjectURL(blob);
}

async function refusalOf(response: Response): Promise<string | undefined> {
  const body: unknown = await response.json().catch(() => undefined);
  if (typeof body !== "object" || body === null || !("error" in body)) return undefined;
  return typeof body.error === "string" ? body.error : undefined;
}
