/*
 * Styles name the design's own pictures as `url(assets/…)`, which the app's page cannot load. On the canvas, a variable
 * of the page stands for each of them. It is set once the picture has been read, so no layer has to render again.
 */
import { ASSETS_DIR } from "@shared/design/folder-layout";
import type { DesignSession } from "../model/session";
import { awaitDesignAsset } from "../use-design-asset-src";

const PREFIX = "--design-asset-";
const ASSET_URL = new RegExp(`url\\(\\s*(["']?)(${ASSETS_DIR}/[\\w.-]{1,120})\\1\\s*\\)`, "gi");

/** The names of the variables, by folder and picture. */
const variables = new Map<string, string>();
/** The pictures by the address that their variable holds. */
const sources = new Map<string, string>();
let count = 0;

export function isAssetVariable(name: string): boolean {
  return name.startsWith(PREFIX);
}

/** Replaces the `url(assets/…)` sources in CSS by the variables that hold their pictures. */
export function withAssetVariables(css: string, session: DesignSession | null): string {
  if (!session || !css.includes(`${ASSETS_DIR}/`)) return css;
  return css.replace(ASSET_URL, (_url, _quote, source) => `var(${variableOf(session, source)}, none)`);
}

/** Replaces the blob URLs in computed CSS by the design's own `assets/…` sources. */
export function withAssetSources(css: string): string {
  return css.replace(/blob:[^\s"')]+/g, (address) => sources.get(address) ?? address);
}

function variableOf(session: DesignSession, source: string): string {
  const key = `${session.folder}\n${source}`;
  const known = variables.get(key);
  if (known) return known;
  const name = `${PREFIX}${++count}`;
  variables.set(key, name);
  // A missing picture is read again with the layer's next change.
  setVariable(name, session, source).catch(() => variables.delete(key));
  return name;
}

/**
 * The variable holds a blob URL, because it is short: with a data URL, each step of a drag would parse the whole
 * picture again.
 */
async function setVariable(name: string, session: DesignSession, source: string): Promise<void> {
  const picture = await fetch(await awaitDesignAsset(session, source));
  const address = URL.createObjectURL(await picture.blob());
  sources.set(address, source);
  document.documentElement.style.setProperty(name, `url("${address}")`);
}
