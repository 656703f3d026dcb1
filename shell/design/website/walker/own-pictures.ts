/*
 * Boards load pictures over https only, and a server on this computer or in the office rarely offers that. The page can
 * read the pictures of its own server, which then become files of the design.
 */

import { ignored } from "@shared/errors/ignored";
import type { PageRecord } from "../page-snapshot";
import { waitAtMost } from "./waiting";

const TIMEOUT_MS = 10_000;
const MAX_PICTURES = 300;
/** The maximum total length of the data URLs, in characters. The browser cannot return much more than this. */
const MAX_TOTAL_LENGTH = 60_000_000;

/** Returns images that the page's own server offers over plain http, as data URLs by their original URL. */
export async function readOwnPictures(root: PageRecord): Promise<Record<string, string>> {
  if (location.protocol !== "http:") return {};
  const addresses = new Set<string>();
  const open = [root];
  for (let record = open.pop(); record; record = open.pop()) {
    const backgrounds = record.s?.["background-image"]?.matchAll(/url\("([^"]*)"\)/g) ?? [];
    for (const address of [record.src, ...Array.from(backgrounds, ([, each]) => each)]) {
      if (address?.startsWith(`${location.origin}/`)) addresses.add(address);
    }
    open.push(...(record.k ?? []));
  }
  const pictures: Record<string, string> = {};
  let total = 0;
  const reading = [...addresses].slice(0, MAX_PICTURES).map(async (address) => {
    const picture = await readPicture(address).catch(ignored("the import names it as missing"));
    if (!picture || total + picture.length > MAX_TOTAL_LENGTH) return;
    total += picture.length;
    pictures[address] = picture;
  });
  await waitAtMost(TIMEOUT_MS, Promise.all(reading));
  return { ...pictures };
}

async function readPicture(address: string): Promise<string | undefined> {
  const response = await fetch(address, { cache: "force-cache" });
  const picture = await response.blob();
  if (!response.ok || !picture.type.startsWith("image/")) return undefined;
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}
