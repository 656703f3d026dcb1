import { ASSET_SOURCE, ASSETS_DIR, assetSource } from "@shared/design/folder-layout";
import { ignored } from "@shared/errors/ignored";
import { useCallback, useContext, useSyncExternalStore } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import type { DesignSession } from "./model/session";
import { createStore } from "./model/store";
import { DesignSessionContext } from "./session-context";

/** The data URLs of assets, by folder and path. */
const assetSrcCache = new Map<string, Promise<string>>();
/** The number of times that cached assets were forgotten. Readers subscribe to it, to read theirs again. */
export const assetRevision = createStore({ count: 0 });

/**
 * Keeps the assets of an open design current while other programs replace them. Returns the function that stops this.
 */
export function followReplacedAssets({ bridge, folder }: DesignSession): () => void {
  function forgetAssets(files: readonly string[]): void {
    const keys = files.includes(ASSETS_DIR)
      ? [...assetSrcCache.keys()].filter((key) => key.startsWith(assetKey(folder, "")))
      : files.map((file) => assetKey(folder, assetSource(file)));
    const forgotten = keys.filter((key) => assetSrcCache.delete(key));
    if (forgotten.length > 0) assetRevision.set({ count: assetRevision.get().count + 1 });
  }
  forgetAssets([ASSETS_DIR]); // The folder was not watched while the design was closed.
  return bridge.onChanged((change) => change.folder === folder && forgetAssets(change.files));
}

function assetKey(folder: string, src: string): string {
  return `${folder}\n${src}`;
}

/**
 * Returns the source for an image element. For an asset of the design, that is a data URL, which is undefined until the
 * asset has been read.
 */
export function useDesignAssetSrc(src: string | undefined): string | undefined {
  const session = useContext(DesignSessionContext);
  const isAsset = session !== null && src !== undefined && ASSET_SOURCE.test(src);
  const load = useCallback(async () => (isAsset ? awaitDesignAsset(session, src) : src), [isAsset, session, src]);
  const reloadKey = useSyncExternalStore(assetRevision.subscribe, () => assetRevision.get().count);
  const { loaded } = useLoading(load, { isEnabled: isAsset, reloadKey });
  return isAsset ? loaded.value : src;
}

/**
 * The delays between attempts to read a missing image. Agents and people may save an image after the board that shows
 * it.
 */
const RETRY_DELAYS_MS = [1, 2, 4, 8, 15, 30, 60, 120, 240].map((seconds) => seconds * 1000);

/** Like `readDesignAsset`, but repeats the request for a while if the image does not exist yet. */
export async function awaitDesignAsset(session: DesignSession, src: string): Promise<string> {
  for (const delay of RETRY_DELAYS_MS) {
    const url = await readDesignAsset(session, src).catch(ignored("the request is repeated below", null));
    if (url !== null) return url;
    await new Promise((resolve) => setTimeout(resolve, delay));
  }
  return readDesignAsset(session, src);
}

/** Reads an asset of the design as a data URL. Results are cached. */
export function readDesignAsset({ bridge, folder }: DesignSession, src: string): Promise<string> {
  const key = assetKey(folder, src);
  const cached = assetSrcCache.get(key);
  if (cached) return cached;
  const reading = bridge.readAsset(folder, src);
  assetSrcCache.set(key, reading);
  reading.catch(() => assetSrcCache.delete(key));
  return reading;
}
