/*
 * Browsers load mask images from another origin only if the site allows it, so a board could not use them by their URL.
 * The site's own page can read them, so the walker embeds small ones in the style as data URLs.
 */

import { percentEncode } from "@shared/design/folder-layout";
import { ignored } from "@shared/errors/ignored";
import type { PageRecord } from "../page-snapshot";
import { waitAtMost } from "./waiting";

const TIMEOUT_MS = 4000;
const MAX_FILES = 100;
/** The maximum length of a data URL, which leaves space for `url()` in a style value of the design format. */
const MAX_DATA_URL = 1900;
const REMOTE_URL = /url\(\s*(["']?)(https?:[^"'()]*)\1\s*\)/gi;

export async function withMasks(root: PageRecord): Promise<void> {
  const files = new Map<string, Promise<string | undefined>>();
  const readMaskOnce = (address: string) => {
    const known = files.get(address);
    if (known || files.size >= MAX_FILES) return known;
    const file = readMask(address).catch(ignored("the mask keeps its address"));
    files.set(address, file);
    return file;
  };
  const work = maskedRecords(root).map(async (record) => {
    const mask = record.s?.["mask-image"] ?? "";
    const found = new Map<string, string>();
    for (const [url, , address = ""] of mask.matchAll(REMOTE_URL)) {
      const data = await readMaskOnce(address);
      if (data) found.set(url, `url("${data}")`);
    }
    if (found.size > 0)
      record.s = { ...record.s, "mask-image": mask.replace(REMOTE_URL, (url) => found.get(url) ?? url) };
  });
  await waitAtMost(TIMEOUT_MS, Promise.all(work));
}

function maskedRecords(root: PageRecord): PageRecord[] {
  const masked: PageRecord[] = [];
  const open = [root];
  for (let record = open.pop(); record; record = open.pop()) {
    if (record.s?.["mask-image"]?.includes("url(")) masked.push(record);
    open.push(...(record.k ?? []).toReversed());
  }
  return masked;
}

/** Returns a mask file as a data URL, or undefined if it is not an SVG or too large. */
async function readMask(address: string): Promise<string | undefined> {
  const response = await fetch(address);
  if (!response.ok || !response.headers.get("content-type")?.includes("svg")) return undefined;
  const markup = (await response.text()).replace(/\s+/g, " ").trim();
  const encoded = markup.replace(/[%#<>{}"'()]/g, percentEncode);
  const url = `data:image/svg+xml,${encoded}`;
  return url.length <= MAX_DATA_URL ? url : undefined;
}
