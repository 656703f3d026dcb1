/*
 * Styles refer to the design's own images as `url(assets/…)`, which the app's page cannot load. On the canvas, each of
 * these images is replaced by a CSS variable of the page. The variable is set once the image has been read, so that no
 * layer has to be rendered again.
 */
import { ASSET_PATTERN, ASSETS_DIR } from "@shared/design/folder-layout";
import type { DesignSession } from "../model/session";
import { assetRevision, awaitDesignAsset } from "../use-design-asset-src";

const PREFIX = "--design-asset-";
const ASSET_URL = new RegExp(`url\\(\\s*(["']?)(${ASSET_PATTERN})\\1\\s*\\)`, "giu");

/** The names of the variables, by folder and image. */
const variables = new Map<string, string>();
/** The images, by the blob URL in their variable. */
const sources = new Map<string, string>();
let count = 0;

export function isAssetVariable(name: string): boolean {
  return name.startsWith(PREFIX);
}

/** Replaces the `url(assets/…)` sources in CSS with the variables that contain the images. */
export function withAssetVariables(css: string, session: DesignSession | null): string {
  if (!session || !css.includes(`${ASSETS_DIR}/`)) return css;
  return css.replace(ASSET_URL, (_url, _quote, source) => `var(${assetVariableName(session, source)}, none)`);
}

/** Replaces the blob URLs in computed CSS with the design's own `assets/…` sources. */
export function withAssetSources(css: string): string {
  return css.replace(/blob:[^\s"')]+/g, (address) => sources.get(address) ?? address);
}

function assetVariableName(session: DesignSession, source: string): string {
  const key = `${session.folder}\n${source}`;
  const known = variables.get(key);
  if (known) return known;
  const name = `${PREFIX}${++count}`;
  variables.set(key, name);
  let shown: string | undefined;
  async function update(): Promise<void> {
    try {
      const url = await awaitDesignAsset(session, source);
      if (url !== shown) await setVariable(name, source, url);
      shown = url;
    } catch {
      stopFollowing();
      variables.delete(key); // A missing image is read again when the layer next changes.
    }
  }
  const stopFollowing = assetRevision.subscribe(update);
  void update();
  return name;
}

/**
 * Sets an image's variable to a blob URL. A data URL contains the whole image, which the browser would parse again at
 * each step of a drag.
 */
async function setVariable(name: string, source: string, dataUrl: string): Promise<void> {
  const picture = await fetch(dataUrl);
  const address = URL.createObjectURL(await picture.blob());
  sources.set(address, source);
  document.documentElement.style.setProperty(name, `url("${address}")`);
}
