import { ASSET_SOURCE } from "@shared/design/folder-layout";
import { useContext, useEffect, useState } from "react";
import type { DesignSession } from "./model/session";
import { DesignSessionContext } from "./session-context";

/** The data URLs of assets, by folder and path. An asset's name is never reused for other content. */
const assetSrcCache = new Map<string, Promise<string>>();

/** The source for an image element: for one of the design's assets its data URL, undefined until that is read. */
export function useDesignAssetSrc(src: string | undefined): string | undefined {
  const session = useContext(DesignSessionContext);
  const [loaded, setLoaded] = useState<{ readonly src: string; readonly url: string }>();
  const isAsset = session !== null && src !== undefined && ASSET_SOURCE.test(src);

  useEffect(() => {
    if (!isAsset) return undefined;
    let isCurrent = true;
    readAsset(session, src).then(
      (url) => isCurrent && setLoaded({ src, url }),
      () => {}, // the image shows without a source
    );
    return () => {
      isCurrent = false;
    };
  }, [isAsset, session, src]);

  if (!isAsset) return src;
  return loaded?.src === src ? loaded.url : undefined;
}

function readAsset({ bridge, folder }: DesignSession, src: string): Promise<string> {
  const key = `${folder}\n${src}`;
  const cached = assetSrcCache.get(key);
  if (cached) return cached;
  const reading = bridge.readAsset(folder, src);
  assetSrcCache.set(key, reading);
  reading.catch(() => assetSrcCache.delete(key));
  return reading;
}
